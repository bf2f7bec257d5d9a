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

local function read(path)
    local _, text = ZRFileUtil.LoadString(path, '')
    local state = Json.Value(text or '')
    return type(state) == 'table' and state or nil, text
end

local good  -- the text of the last state that was read or written
Saved.state, good = read(file)
if not Saved.state then Saved.state, good = read(former) end
if not Saved.state then Saved.state, good = {}, nil end

-- Gives whether it is kept.
function Saved.Write()
    local text = Json.Text(Saved.state)
    if text == good then return true end
    if good then ZRFileUtil.SaveString(former, good) end
    if ZRFileUtil.SaveString(file, text) ~= 0 then return false end
    good = text
    return true
end

return Saved
