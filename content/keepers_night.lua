-- Plays the sample game where nobody is at the keys: the old keeper minds the lamps for a night. He sees what a player
-- sees, presses the same buttons, and says what he does.

local Harbour = require('harbour')

local channels = {'north', 'middle', 'south'}
local hour = 6        -- columns of the chart that a boat crosses in an hour
local has_fought, has_read = false, false

local function Say(text) print('The old keeper ' .. text) end

local function Find(name)
    local object = SceneObject.Find('UI_root/' .. name .. '_uiwindow')
    return object and object.transform
end

local function Press(window, button)
    ZRUI.GetComponent('OnClickHandle', Find(window), button .. '_btn'):OnClick()
    WaitSeconds(0.3)  -- for the window to show what came of it
end

local function Read(path) return ZRUI.GetComponent('UILabel', Find('harbour'), path).text end

local function Stock()
    local now, _, oil = Read('stock_lb'):match('hour (%d+) of (%d+)%s+oil (%d+)')
    return tonumber(now), tonumber(oil)
end

-- What the chart shows of each channel: the boat that is there within the hour, and whether the lamp burns.
local function Look()
    local rows, seen = {}, {}
    for row in Read('chart_lb'):gmatch('[^\n]+') do table.insert(rows, row) end
    for number, channel in ipairs(channels) do
        local sea, lamp = rows[2 * number - 1]:match('^(.-)([|*])')
        local near = sea:gsub('[\194-\244][\128-\191]*', '.'):sub(-hour)
        seen[channel] = {boat = near:match('[SR?]'), is_lit = lamp == '*'}
    end
    return seen
end

local function Light(channel, reason)
    local _, oil = Stock()
    if oil == 0 then
        Say('finds the can empty and sends for a barrel of oil.')
        Press('harbour', 'shop')
        WaitUntil(function() return select(2, Stock()) > 0 or Read('news_lb'):find('shut') end)
    end
    Say(('lights the %s lamp: %s.'):format(channel, reason))
    Press('harbour', channel)
end

-- Whether to fight: against a small crew, and against any towards the end of the night.
local function CanBeat(channel)
    return Stock() >= 6 or Read('known_lb'):find('with 2 raiders, ' .. channel, 1, true)
end

local function MindTheLamps()
    for _, channel in ipairs(channels) do
        local seen = Look()[channel]
        if seen.boat and not seen.is_lit then
            Light(channel, seen.boat == 'S' and 'a ship needs her berth' or 'something moves out there')
            seen = Look()[channel]
        end
        if seen.boat == 'R' and seen.is_lit then
            if has_fought or not CanBeat(channel) then
                Say(('sees raiders and puts out the %s lamp.'):format(channel))
                Press('harbour', channel)
            else
                Say('sees raiders. This time they shall land.')
            end
        end
    end
end

local function Fight()
    has_fought = true
    WaitSeconds(0.5)
    Say('calls Mira, Tom and Jory to arms.')
    Press('mole', 'begin')
    Press('mole', 'beacon')
    WaitSeconds(3)  -- until they stand close together
    if Find('mole') then Press('mole', 'fire') end
    WaitUntil(function() return not Find('mole') end)
end

local function PassHour()
    local before = Stock()
    Press('harbour', 'wait')
    while not Find('harbour') or Stock() == before or Find('mole') do
        if Find('mole') then Fight() end
        WaitFrames(1)
    end
    WaitSeconds(0.3)
end

local function ReadLogbook()
    has_read = true
    Say('has a look at the logbook. Its last line: ' .. Read('news_lb'):match('[^\n]*$'))
    Press('harbour', 'log')
    WaitSeconds(0.5)
    Press('logbook', 'close')
end

local function PlayNight()
    WaitUntil(function() return Find('harbour') end)
    WaitSeconds(0.5)
    while Find('harbour') and Stock() < 12 do
        MindTheLamps()
        PassHour()
        if has_fought and not has_read then ReadLogbook() end
    end
end

function MainInit()
    StartCoroutine(function()
        Harbour.LoadPlayer()
        ZRUtil.UpdateIsFinishedLogin()
        WaitUntil(function() return BinDatabase.LoginOver end)
        StartCoroutine(PlayNight)
        print(Harbour.PlayOneNight())
        ZRUtil.Quit()
    end)
end
