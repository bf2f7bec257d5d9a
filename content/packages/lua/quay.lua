-- The quay behind the lamps. Crews walk from their berth to the inn, around crates and barrels.

local Json = require('json')

local Quay = {width = 11}

local plan = {
    '·····#·····',
    '···#·······',
    '···#··#···∩',
    '······#····',
    '··#·····#··',
}
local inn = {x = 11, y = 3}
local size = 11  -- the client's grids are square
local people

local function id_of(x, y) return x * 100 + y end

-- The plan's letters, some of which take more than one byte.
local function letters(text) return text:gmatch('[%z\1-\127\194-\244][\128-\191]*') end

function Quay.Open()
    people = SceneObject.Create('people').transform
    people.object:AddComponent('NpcMgr'):AddListener()
    local cells = {}
    for y = 1, size do
        local letter = letters(plan[y] or '')
        for x = 1, size do
            local is_free = plan[y] and letter() ~= '#'
            table.insert(cells, {
                grid_id = id_of(x, y), x = x - 1, y = y - 1, can_walk = is_free and 1 or 0,
                position = {x = x, y = 0, z = y},
            })
        end
    end
    ZRUtil.BroadcastMsgToClient('MainCityNpc:action_init_grid_basic_info',
        Json.Text({size = size, grid_id_2_coord_list = cells}))
end

-- They come ashore one after the other. Who has reached the inn is gone.
function Quay.Land(row, count)
    StartCoroutine(function()
        for _ = 1, count do
            ZRUtil.BroadcastMsgToClientWithParam('MainCityNpc:action_soldier_train_end', {
                str = Json.Text({ori_id = id_of(1, row), target_id = id_of(inn.x, inn.y), speed = 2.5}),
                trans = SceneObject.Create('sailor', people).transform,
            })
            WaitSeconds(0.8)
        end
    end)
end

function Quay.Draw()
    local rows = {}
    for y, line in ipairs(plan) do
        rows[y] = {}
        for letter in letters(line) do table.insert(rows[y], letter) end
    end
    for i = 0, people.childCount - 1 do
        local place = people:GetChild(i).localPosition
        rows[math.floor(place.z + 0.5)][math.floor(place.x + 0.5)] = 'o'
    end
    return rows
end

return Quay
