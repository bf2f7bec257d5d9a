-- The chart: the sea in front of the quay under the fog of the world map, which the lamps lift.

local Night = require('night')

local Sea = {width = 24, height = 2 * #Night.channels - 1}

local hour_width = Sea.width / Night.width
local reach = {[0] = 18, [1] = 12}  -- of a lamp: along its channel, and in the rows beside it
local fog, mask

function Sea.Open()
    local sea = SceneObject.Create('sea')
    local renderer = sea:AddComponent('MeshRenderer')
    renderer.material = Material.Create(nil)
    fog = sea:AddComponent('WorldMapFog')
    mask = renderer.material:GetTexture('_MaskTex')
end

function Sea.RowOf(channel) return 2 * channel - 1 end

local function is_lit(lamps, x, y)
    for channel, hours in ipairs(lamps) do
        local across = math.abs(Sea.RowOf(channel) - y)
        if hours > 0 and reach[across] and x > Sea.width - reach[across] then return true end
    end
    return false
end

function Sea.Light(lamps)
    local cells = {[true] = {x = {}, y = {}}, [false] = {x = {}, y = {}}}
    for y = 1, Sea.height do
        for x = 1, Sea.width do
            local list = cells[is_lit(lamps, x, y)]
            table.insert(list.x, x)
            table.insert(list.y, y)
        end
    end
    for lit, list in pairs(cells) do fog:SetGridXYListVisible(list.x, list.y, lit) end
end

-- The rows of the chart, each a list of letters.
function Sea.Draw(night)
    local rows = {}
    for y = 1, Sea.height do
        rows[y] = {}
        for x = 1, Sea.width do
            -- Each cell of the fog is two pixels wide.
            rows[y][x] = mask:GetPixel(2 * x, 2 * y).a > 0 and '░' or '·'
        end
    end
    for _, boat in ipairs(night.boats) do
        local known = Night.Knows(boat)
        local x = Sea.width - math.floor((boat.distance - 0.5) * hour_width)
        if known then
            rows[Sea.RowOf(boat.channel)][x] = known == 'heard' and '?' or boat.kind.raiders and 'R' or 'S'
        end
    end
    return rows
end

return Sea
