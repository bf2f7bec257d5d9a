-- The rules of the harbour and its window.

local Harbour = {
    lamps = {3, 3, 3, 3, 3},  -- hours that each still burns
    oil = 4,
    coins = 0,
    saved = 0,
    lost = 0,
    news = 'A quiet evening.',
}

local window
local ships = {'Anneke', 'Brother Tide', 'Corriveau', 'Dunlin', 'Elsewhere', 'Farewell Kate', 'Grey Heron', 'Halcyon'}

-- Sends a command to the game server and waits for its answer. Gives the error code, 0 when all is well.
local function ask(command, parameters)
    local request = NetReq(command, 2003, 2)
    request:AddJsonParam(parameters or '{}')
    NetSocketProtocol.AddRequest(request)
    WaitUntil(function() return request.isDone end)
    return request.m_err_code, request.m_err_msg
end

-- There is no night without a keeper: where the server doesn't answer, a box offers to ask again.
function Harbour.LoadPlayer()
    local asks_again
    MsgManager.AddListener('harbour:ask_again', function() asks_again = true end)
    while ask('get_player') ~= 0 do
        asks_again = false
        MsgManager.LuaBroadcast('Error:action_open', {
            content = 'The harbour office does not answer.',
            center_btn_lb = 'Ask again',
            ok_callback = 'harbour:ask_again',
        })
        WaitUntil(function() return asks_again end)
    end
end

function Harbour.Open()
    Manager.RegistPlugin('harbour', 0)
    Manager.PluginRegister()
    for name, action in pairs({fill_btn = Harbour.FillDarkest, buy_btn = Harbour.BuyOil}) do
        MsgManager.AddListener('harbour:action_' .. name, action)
    end
    ZRUtil.BroadcastMsgToClientWithParam('harbour:action_open', {})
    SoundManager.PlayBG('quay_at_night', 2)
end

-- Every window that opens passes here; ours is the one to fill.
function Harbour.OnWindow(payload)
    if payload.trans.name ~= 'harbour_uiwindow' then return end
    window = payload.trans
    Harbour.Show()
end

local function write(path, text)
    local label = ZRUI.GetComponent('UILabel', window, path)
    if label then label.text = text end
end

function Harbour.Show()
    if not window then return end
    local quay = {}
    for i, hours in ipairs(Harbour.lamps) do
        quay[i] = hours > 0 and '(' .. ('*'):rep(hours) .. ('.'):rep(3 - hours) .. ')' or '(---)'
    end
    write('title_lb', 'The quay at night')
    write('quay_lb', table.concat(quay, '  '))
    write('stock_lb', ('oil %d    coins %d    ships in %d, lost %d'):format(Harbour.oil, Harbour.coins, Harbour.saved, Harbour.lost))
    write('news_lb', Harbour.news)
    write('fill_btn/text_lb', 'Fill a lamp')
    write('buy_btn/text_lb', 'Buy oil')
end

local function darkest()
    local found = 1
    for i, hours in ipairs(Harbour.lamps) do
        if hours < Harbour.lamps[found] then found = i end
    end
    return found
end

function Harbour.FillDarkest()
    if Harbour.oil == 0 then
        Harbour.news = 'The can is empty.'
    else
        Harbour.oil = Harbour.oil - 1
        Harbour.lamps[darkest()] = 3
        Harbour.news = 'Mira fills a lamp.'
    end
    Harbour.Show()
    return true
end

-- The shop is the server's: it may be sold out.
function Harbour.BuyOil()
    StartCoroutine(function()
        if Harbour.coins < 2 then
            Harbour.news = 'Oil costs two coins.'
        else
            local code, message = ask('buy_oil')
            if code == 0 then
                Harbour.coins, Harbour.oil = Harbour.coins - 2, Harbour.oil + 3
                Harbour.news = 'Three measures of oil, fresh from the shop.'
            else
                Harbour.news = 'The shopkeeper shrugs: ' .. (message or 'the line to town is dead')
            end
        end
        Harbour.Show()
    end)
    return true
end

-- An hour passes: the lamps burn down, and a ship steers for one of them.
function Harbour.Hour()
    local berth = Random.RangeInt(1, #Harbour.lamps + 1)
    local ship = ships[Random.RangeInt(1, #ships + 1)]
    if Harbour.lamps[berth] > 0 then
        Harbour.saved, Harbour.coins = Harbour.saved + 1, Harbour.coins + 1
        Harbour.news = ('The %s finds lamp %d and makes fast.'):format(ship, berth)
        SoundManager.Play('ship_horn', true, false, 0.3)
    else
        Harbour.lost = Harbour.lost + 1
        Harbour.news = ('Lamp %d is dark. The %s turns back to sea.'):format(berth, ship)
    end
    for i, hours in ipairs(Harbour.lamps) do Harbour.lamps[i] = math.max(hours - 1, 0) end
    Harbour.Show()
end

function Harbour.Summary()
    return ('Dawn. %d ships in the harbour, %d gone elsewhere, %d coins in the tin.'):format(Harbour.saved, Harbour.lost, Harbour.coins)
end

return Harbour
