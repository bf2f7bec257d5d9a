-- The harbour's window: the chart, the quay behind it, and what the keeper can do.

local Keeper = require('keeper')
local Logbook = require('logbook')
local Mole = require('mole')
local Night = require('night')
local Quay = require('quay')
local Saved = require('saved')
local Sea = require('sea')
local Shop = require('shop')
local Window = require('window')

local Harbour = {}

local night, window
local rules = 'Ships need a lamp to find their berth. So do raiders.\n'
    .. 'Oil burns for two hours: light up, look who comes, and put it out in time.'
local signs = 'S ship  R raiders  ? unknown  ░ dark  * lamp  # crates  o crew  ∩ inn'
local news = ''  -- of this hour
local is_busy = false  -- the hour passes

-- Sends a command to the game server and waits for its answer: true when all is well.
local function ask(command)
    local request = NetReq(command, 2003, 2)
    NetSocketProtocol.AddRequest(request)
    WaitUntil(function() return request.isDone end)
    return request.m_err_code == 0
end

-- There is no night without a keeper: where the server doesn't answer, a box offers to ask again.
function Harbour.LoadPlayer()
    local asks_again
    MsgManager.AddListener('harbour:ask_again', function() asks_again = true end)
    while not ask('get_player') do
        asks_again = false
        MsgManager.LuaBroadcast('Error:action_open', {
            content = 'The harbour office does not answer.',
            center_btn_lb = 'Ask again',
            ok_callback = 'harbour:ask_again',
        })
        WaitUntil(function() return asks_again end)
    end
    Shop.AskForGoods()
end

local function tell(text)
    news = news == '' and text or news .. '\n' .. text
    Logbook.Write(('Hour %d. %s'):format(night.hour, text))
end

-- The player can leave at any time and goes on from here. Who leaves in the middle of an hour plays it again. What
-- was paid for is the shop's to remember.
local function keep()
    Saved.state.night = night:Kept(math.min(night.oil, Shop.PaidOil()))
    Shop.Keep(night.oil)
    Saved.Write()
end

local function describe(boat)
    local channel, kind = Night.channels[boat.channel], boat.kind
    if Night.Knows(boat) == 'heard' then return 'Something moves in the dark, ' .. channel .. '.' end
    if kind.raiders then return ('R  the %s with %d raiders, %s'):format(kind.name, kind.raiders, channel) end
    return ('S  the %s with %s for %d coins, %s'):format(kind.name, kind.cargo, kind.pays, channel)
end

local function show()
    local sea, quay, edge, rows, known = Sea.Draw(night), Quay.Draw(), {}, {}, {}
    for channel, hours in ipairs(night.lamps) do
        edge[Sea.RowOf(channel)] = hours > 0 and '*' or '|'
        window:Write(Night.channels[channel] .. '_btn/text_lb',
            (hours > 0 and 'Put out ' or 'Light ') .. Night.channels[channel])
    end
    for y = 1, Sea.height do rows[y] = table.concat(sea[y]) .. (edge[y] or '|') .. table.concat(quay[y]) end
    for _, boat in ipairs(night.boats) do
        if Night.Knows(boat) then table.insert(known, describe(boat)) end
    end
    window:Write('chart_lb', table.concat(rows, '\n'))
    window:Write('known_lb', table.concat(known, '\n'))
    window:Write('stock_lb', ('hour %d of %d    oil %d    coins %d'):format(
        night.hour, Night.hours, night.oil, night.coins))
    window:Write('news_lb', news)
    window:Write('rules_lb', Keeper.Advice(night:LightsRaiders()) or rules)
    window:Show('shop_btn', Shop.IsOpen())
end

-- Runs work that takes a while. The other buttons are ignored until it is done, and for good after dawn.
local function busy(work)
    if is_busy or night:IsOver() then return end
    is_busy = true
    StartCoroutine(function()
        work()
        keep()
        is_busy = false
    end)
end

local function turn(channel)
    if is_busy or night:IsOver() then return end
    news = night:Turn(channel) and '' or 'The can is empty.'
    Sea.Light(night.lamps)
    keep()
end

local function land(boat)
    local kind = boat.kind
    if not kind.raiders then
        night.saved, night.coins = night.saved + 1, night.coins + kind.pays
        tell(('The %s makes fast and pays %d coins.'):format(kind.name, kind.pays))
        SoundManager.Play('ship_horn', true, false, 0.3)
        Quay.Land(Sea.RowOf(boat.channel), kind.pays)
        return
    end
    local has_won, left
    window:Close()
    SoundManager.PlayBG('to_arms', 1)
    local before = night.oil
    has_won, left = Mole.Fight(kind, before)
    night.oil = night.oil - before + left  -- a barrel may have come meanwhile
    SoundManager.PlayBG('quay_at_night', 2)
    window:Open()
    if has_won then
        night.beaten, night.coins = night.beaten + 1, night.coins + kind.pays
        tell(('The %s is beaten. Her boat brings %d coins.'):format(kind.name, kind.pays))
    else
        local loot = math.ceil(night.coins / 2)
        night.coins = night.coins - loot
        tell(('The %s takes %d coins from the tin.'):format(kind.name, loot))
    end
end

local function pass_hour()
    local landed, gone = night:PassHour()
    news = ''
    for _, boat in ipairs(gone) do
        if boat.kind.raiders then
            tell('Oars go by in the dark. Nobody lands.')
        else
            night.lost = night.lost + 1
            tell(('The %s finds no light and sails on.'):format(boat.kind.name))
        end
    end
    for _, boat in ipairs(landed) do land(boat) end
    if news == '' then news = 'A quiet hour.' end
    Sea.Light(night.lamps)
end

-- What was paid for. Gives whether there was any.
local function collect()
    local oil = Shop.Collect()
    if oil == 0 then return false end
    night.oil, news = night.oil + oil, ''
    tell(('From the chandler: %d measures of oil.'):format(oil))
    return true
end

local function buy_barrel()
    if not Shop.IsOpen() then return end
    news = 'The chandler looks for his key.'
    Shop.BuyBarrel(function(text) news = text end)
    if not collect() and Shop.IsOpen() then news = 'The chandler keeps his shop shut.' end
end

local function open()
    local buttons = {
        north = function() turn(1) end,
        middle = function() turn(2) end,
        south = function() turn(3) end,
        wait = function() busy(pass_hour) end,
        shop = function() StartCoroutine(buy_barrel) end,
        log = Logbook.Open,
    }
    for name, press in pairs(buttons) do
        buttons[name] = function()
            press()
            Keeper.Sees(name)
        end
    end
    window = Window.New('harbour', buttons)
    Sea.Open()
    Quay.Open()
    window:Open()
    window:Write('title_lb', 'The quay at night')
    window:Write('signs_lb', signs)
    window:Write('wait_btn/text_lb', 'Wait an hour')
    window:Write('shop_btn/text_lb', 'Barrel of oil ' .. Shop.Price())
    window:Write('log_btn/text_lb', 'Logbook')
    SoundManager.PlayBG('quay_at_night', 2)
end

local function begin()
    local kept = Saved.state.night
    if kept then
        night, news = Night.GoOn(kept, Shop.PaidOil()), 'The night goes on.'
    else
        night = Night.New(Shop.PaidOil())
        tell('Evening falls, and boats are out there.')
    end
end

-- Gives the result in a sentence.
function Harbour.PlayOneNight()
    begin()
    Keeper.Begin()
    open()
    Sea.Light(night.lamps)
    keep()
    collect()
    Shop.OnLateGoods(collect)
    while is_busy or not night:IsOver() do
        show()
        WaitSeconds(0.1)
    end
    show()
    WaitSeconds(1)
    window:Close()
    local summary = night:Summary()
    Logbook.Write(summary)
    Saved.state.night = nil
    Saved.Write()
    return summary
end

return Harbour
