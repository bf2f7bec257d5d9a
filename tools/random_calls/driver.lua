-- Makes random calls in quick succession. run.py defines before this: SEED, END (a time), CLASSES (from the reference),
-- ASSETS (names of the game's content) and MESSAGES (bus keys, and the payload names they read).
local seed = SEED
local state = seed % 2147483647 + 1
local function Dice(n) -- 1 to n; a generator of its own, since the calls may seed the game's
    state = state * 48271 % 2147483647
    return state % n + 1
end
local function Pick(list) return list[Dice(#list)] end

local known = {} -- instances by class, the newest few
local function Keep(class, value)
    if type(value) ~= 'userdata' then return end
    local list = known[class] or {}
    known[class] = list
    list[#list < 12 and #list + 1 or Dice(12)] = value
end

local numbers = {0, 1, -1, 2, 3, 5, 7, 10, 100, 1000, 0.5, 2147483647, -2147483648, 1e18, 0 / 0, math.huge, 4294967296}
local texts = {'', 'a', 'Loading', 'Loading_uiwindow', 'Harbour', 'Harbour_uiwindow', 'Error', 'title_lb', 'text_lb', 'icon',
    '1001-31', 'BGM_Loading', 'ship_horn', 'prefab/ui/text_button', 'system:game_load', 'system:reload', 'info', '{"a":[1,2]}',
    '[1,2,3]', '1,2,3', '%s%d[', '../x', 'UI_root', 'ä€😀', string.rep('x', 3000), '3', 'get_player'}
for name, class in pairs(CLASSES) do
    texts[#texts + 1] = name
    for _, member in ipairs(class.members) do
        if member.name:find('^action_') then texts[#texts + 1] = name:gsub('Ctl$', '') .. ':' .. member.name end
    end
end
table.sort(texts)

-- Calls that end the session are made rarely, so that state can build up.
local function EndsSession(name)
    return name:lower():find('reload') or name:find('game_load') or name:find('Loading') or name:find('UnInit') or name:find('^action_err')
end

-- An object anywhere in the scene, hidden ones too.
local function Wander()
    local place = known.Transform and Pick(known.Transform)
    for _ = 1, Dice(8) do
        if not place or place.childCount == 0 then break end
        place = place:GetChild(Dice(place.childCount) - 1)
    end
    if place and place.name ~= 'Game' and place.name ~= 'ManagerHelper' then -- without these the run would stop
        Keep('Transform', place)
        Keep('SceneObject', place.object)
        return place
    end
end

local Value
local function Listener(...) if Dice(3) == 1 then return Value('anything', 3) end end
function Value(kind, depth)
    depth = depth or 0
    if Dice(40) == 1 then return nil end
    if Dice(60) == 1 then kind = 'anything' end
    if kind == 'whole number' then return Dice(2) == 1 and Dice(20) or math.floor(Pick(numbers)) end
    if kind == 'number' then return Dice(2) == 1 and Dice(100) / 10 or Pick(numbers) end
    if kind == 'text' then
        local source = Dice(4)
        if source == 1 then
            local place = Wander()
            if place then return place.name end
        end
        local text = Pick(source == 2 and ASSETS or texts)
        return EndsSession(text) and Dice(400) > 1 and 'a' or text
    end
    if kind == 'boolean' then return Dice(2) == 1 end
    if kind:find('^function') then return Listener end
    if kind:find('^list of ') then
        local list = {}
        if depth < 3 then for i = 1, Dice(5) - 1 do list[i] = Value(kind:sub(9), depth + 1) end end
        return list
    end
    if kind == 'table' then
        local made = {}
        if depth < 3 then for _ = 1, Dice(4) - 1 do made[Pick(texts)] = Value('anything', depth + 1) end end
        return made
    end
    if kind == 'anything' then
        return Value(Pick({'number', 'text', 'boolean', 'table', 'function', 'list of number', 'SceneObject', 'Transform'}), depth + 1)
    end
    local class = CLASSES[kind]
    if class and class.component and Dice(4) == 1 or not known[kind] then
        if class and class.component then
            local object = known.SceneObject and Dice(2) == 1 and Pick(known.SceneObject) or SceneObject.Create(Pick(texts))
            Keep('SceneObject', object)
            local ok, made = pcall(object.AddComponent, object, kind)
            if ok then Keep(kind, made) return made end
        elseif kind == 'Transform' then
            local object = SceneObject.Create(Pick(texts))
            Keep('SceneObject', object)
            Keep(kind, object.transform)
        elseif class and class.constructor then
            local values = {}
            for i, parameter in ipairs(class.constructor) do values[i] = Value(parameter, depth + 1) end
            local ok, made = pcall(_G[kind], unpack(values, 1, #class.constructor))
            if ok then Keep(kind, made) return made end
        end
    end
    return known[kind] and Pick(known[kind]) or nil
end

local names = {}
for name in pairs(CLASSES) do if #CLASSES[name].members > 0 then names[#names + 1] = name end end
table.sort(names)
local calls = 0
local function Call(name, target)
    local class = CLASSES[name]
    local member = Pick(class.members)
    if EndsSession(member.name) and Dice(400) > 1 then return end
    calls = calls + 1
    if member.static then target = _G[name] end
    if target == nil then return end
    if member.kind == 'field' then
        if Dice(2) == 1 and not member.read_only then
            target[member.name] = Value(member.type)
        else
            Keep(member.type, target[member.name])
        end
        return
    end
    local values, count = {}, #member.parameters
    for i = 1, count do values[i] = Value(member.parameters[i]) end
    if Dice(8) == 1 then count = Dice(count + 1) - 1 end
    local result
    if member.static then result = target[member.name](unpack(values, 1, count))
    else result = target[member.name](target, unpack(values, 1, count)) end
    if member.result then Keep(member.result, result) end
end

-- Records the sample game's messages, to send them again with changes.
local Json = require('json')
local told = {}
local client = ZRUtil
ZRUtil = setmetatable({BroadcastMsgToClient = function(key, text)
    told[#told < 60 and #told + 1 or Dice(60)] = {key, text}
    return client.BroadcastMsgToClient(key, text)
end}, {__index = client, __newindex = client})

local function Change(value)
    if Dice(12) == 1 then return Value('anything', 2) end
    if type(value) ~= 'table' or value == Json.nothing then return value end
    local made = {}
    for key, entry in pairs(value) do made[key] = Change(entry) end
    return made
end

local function Payload(names, depth)
    local made = {}
    for _ = 1, Dice(6) do
        local name, kind = Pick(names), Dice(6)
        made[name] = kind == 1 and depth < 3 and Payload(names, depth + 1)
            or kind == 2 and depth < 3 and {Payload(names, depth + 1), Payload(names, depth + 1)}
            or kind == 3 and Value('text') or kind == 4 and Value('boolean') or Dice(2) == 1 and Dice(12) or Value('number')
    end
    return made
end

-- Parts of the sample game, which go on by themselves while everything else happens.
local parts = {
    function() require('mole').Fight({name = 'Kite', raiders = Dice(4)}, Dice(4)) end,
    function()
        local Quay = require('quay')
        Quay.Open()
        Quay.Land(Dice(5), Dice(4))
    end,
    function() require('sea').Open() end,
    function() require('shop').BuyBarrel(print) end,
    function() require('harbour').PlayOneNight() end,
}

local deeds = {
    function() -- one call
        local name = Pick(names)
        Call(name, Value(name))
    end,
    function() -- several to the same object
        local name = Pick(names)
        local target = Value(name)
        for _ = 1, Dice(8) do pcall(Call, name, target) end
    end,
    function() -- an object hidden, shown, moved elsewhere, copied or destroyed
        local place = Wander()
        local deed = Dice(12)
        if deed <= 4 then place.object:SetActive(false)
        elseif deed <= 9 then place.object:SetActive(true)
        elseif deed == 10 then place.parent = Wander()
        elseif deed == 11 then Keep('SceneObject', SceneObject.Instantiate(place.object))
        elseif Dice(10) == 1 then SceneObject.Destroy(place.object) end
    end,
    function() -- a message
        local heard = Pick(MESSAGES)
        local key = Pick(heard.keys)
        if EndsSession(key) and Dice(400) > 1 then return end
        client.BroadcastMsgToClient(key, Json.Text(Payload(heard.names, 1)))
    end,
    function() -- a message that has been told before
        if #told == 0 then return end
        local key, text = unpack(Pick(told))
        client.BroadcastMsgToClient(key, Dice(2) == 1 and text or Json.Text(Change(Json.Value(text))))
    end,
    function()
        if Dice(200) == 1 then StartCoroutine(function() pcall(Pick(parts)) end) end
    end,
}

local function Start()
    for _, name in ipairs({'UI_root', 'Harbour_uiwindow', 'Loading_uiwindow'}) do
        local object = SceneObject.Find(name)
        if object then
            Keep('SceneObject', object)
            Keep('Transform', object.transform)
        end
    end
end

state = (seed * 31 + os.time()) % 2147483647 + 1 -- a different sequence after each reload

local function Step()
    if os.time() >= END then
        print('calls', calls)
        return ZRUtil.Quit()
    end
    if Dice(900) == 1 then client.BroadcastMsgToClient('Error:action_err_reload', '{}') end
    for _ = 1, Dice(20) do
        local ok, message = pcall(Pick(deeds))
        if not ok and type(message) == 'string' and message:find('too long without') then break end
    end
end

function Main() end
function MainInit()
    ZRUtil.UpdateIsFinishedLogin()
    Start()
    local function Watch()
        Looper.add_onUpdate(Looper, Step)
    end
    Watch()
    StartCoroutine(function()
        while true do -- in case a call has removed the per-frame listener
            WaitFrames(30)
            Step()
        end
    end)
end
