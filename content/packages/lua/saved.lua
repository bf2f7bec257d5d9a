-- What the game remembers on this device: a table that outlives the game. Change it, then write it. What belongs
-- together is changed before the same write: it is kept all together or, when the game is killed, not at all.
--
--     local Saved = require('saved')
--     Saved.state.coins = (Saved.state.coins or 0) + 5
--     Saved.Write()

local Json = require('json')

local Saved = {}

local file = ZRUtil.GetPersistentDataPath() .. '/saved.json'
local former = file .. '.before'  -- serves when the file is damaged

-- JSON keys are strings: the number key 7 is written as "#7", and a leading "#" is doubled.
local function pack(value, name, above)
    local function refuse(reason) error(('Saved.Write: %s %s'):format(name, reason), 0) end
    local kind = type(value)
    if kind == 'number' and (value ~= value or math.abs(value) == math.huge) then refuse('is no finite number') end
    local is_plain = kind == 'string' or kind == 'number' or kind == 'boolean' or kind == 'cdata'  -- a long id
    if is_plain and next(above) then return value end
    if kind ~= 'table' then refuse('is a ' .. kind .. ', which can\'t be kept') end
    if above[value] then refuse('leads back to itself') end
    above[value] = true
    local packed, is_list, kind_of_names = {}, #value > 0, nil
    for key in pairs(value) do
        local is_whole = type(key) == 'number' and key % 1 == 0
        if not is_whole and type(key) ~= 'string' then refuse('has the name ' .. tostring(key)) end
        kind_of_names = kind_of_names or type(key)
        if type(key) ~= kind_of_names then refuse('has both numbers and texts as names') end
        is_list = is_list and is_whole and key >= 1 and key <= #value
    end
    for index = 1, is_list and #value or 0 do is_list = is_list and value[index] ~= nil end
    for key, entry in pairs(value) do
        local is_number = type(key) == 'number'
        local own_name = is_list and key or is_number and ('#%.17g'):format(key) or key:gsub('^#', '##')
        packed[own_name] = pack(entry, name .. (is_number and ('[%.17g]'):format(key) or '.' .. key), above)
    end
    above[value] = nil
    return packed
end

local function unpacked(value)
    if type(value) ~= 'table' then return value end
    local result = {}
    for key, entry in pairs(value) do
        if type(key) == 'string' then key = tonumber(key:match('^#([^#].*)$') or '') or key:gsub('^##', '#') end
        result[key] = unpacked(entry)
    end
    return result
end

-- Nothing where there is no such file, or a damaged one. A file that can't be read for the moment may be a good one, and
-- beginning anew would write over it.
local function read(path)
    local code, text = ZRFileUtil.LoadString(path, '')
    if code ~= 0 and ZRFileUtil.ExistFile(path) then error(path .. ' is there, but can\'t be read', 0) end
    local state = Json.Value(text or '')
    return type(state) == 'table' and unpacked(state) or nil, text
end

local good  -- the text of the last state that was read or written
Saved.state, good = read(file)
if not Saved.state then Saved.state, good = read(former) end
if not Saved.state then Saved.state, good = {}, nil end

-- Returns whether the state was saved. A value that can't be saved raises an error that names it, and the file stays as
-- it was.
function Saved.Write()
    local is_packed, packed = pcall(pack, Saved.state, 'Saved.state', {})
    if not is_packed then error(packed, 2) end
    local text = Json.Text(packed)
    if text == good then return true end
    local is_read, back = pcall(Json.Value, text)
    if not is_read or type(back) ~= 'table' or Json.Text(back) ~= text then
        error('Saved.Write: Saved.state could not be read again: it is too large or too deep', 2)
    end
    if good then ZRFileUtil.SaveString(former, good) end
    if ZRFileUtil.SaveString(file, text) ~= 0 then return false end
    good = text
    return true
end

return Saved
