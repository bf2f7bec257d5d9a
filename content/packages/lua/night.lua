-- The rules of one night, without anything that the player sees.
--
-- Boats come out of the dark through three channels and need four hours to the quay. Where a lamp burns when
-- they arrive, they land: ships pay, raiders fight. Where it is dark, they go elsewhere.

local Json = require('json')

local Night = {
    hours = 12,
    channels = {'north', 'middle', 'south'},
    width = 4,  -- of the water, in hours
}
Night.__index = Night

local lamp_hours = 2  -- from one measure of oil
local sight = 3       -- how far a lamp reaches

local ships = {
    {name = 'Anneke', cargo = 'salt', pays = 2},
    {name = 'Brother Tide', cargo = 'herring', pays = 2},
    {name = 'Corriveau', cargo = 'wine', pays = 4},
    {name = 'Dunlin', cargo = 'letters', pays = 3},
    {name = 'Farewell Kate', cargo = 'timber', pays = 3},
    {name = 'Grey Heron', cargo = 'tea', pays = 4},
    {name = 'Halcyon', cargo = 'silk', pays = 5},
}
local raiders = {
    {name = 'Long Knife', raiders = 2, pays = 3},
    {name = 'Black Gull', raiders = 3, pays = 5},
    {name = 'Widowmaker', raiders = 4, pays = 8},
}

local function shuffled(...)
    local all = {}
    for _, list in ipairs({...}) do
        for _, entry in ipairs(list) do table.insert(all, Random.RangeInt(1, #all + 2), entry) end
    end
    return all
end

function Night.New(more_oil)
    local night = setmetatable({hour = 0, oil = 6 + more_oil, coins = 0, saved = 0, lost = 0, beaten = 0}, Night)
    night.lamps = {0, 0, 0}  -- hours that each still burns
    night.boats = {}
    night.waiting = shuffled(ships, raiders)
    night:Send(2)
    night:Send(Night.width)
    return night
end

-- A night that was left goes on from what Kept gave.
function Night.GoOn(kept, more_oil)
    local night = setmetatable(Json.Value(Json.Text(kept)), Night)
    night.oil = night.oil + more_oil
    return night
end

-- The night as it is now, with less oil in the can.
function Night:Kept(less_oil)
    local kept = Json.Value(Json.Text(self))
    kept.oil = kept.oil - less_oil
    return kept
end

-- The next boat enters one of the channels, so many hours away from the quay.
function Night:Send(distance)
    local boat = table.remove(self.waiting)
    if not boat then return end
    table.insert(self.boats, {kind = boat, channel = Random.RangeInt(1, #self.channels + 1), distance = distance})
end

-- Whether a lamp shows raiders the way.
function Night:LightsRaiders()
    for _, boat in ipairs(self.boats) do
        if boat.is_seen and boat.kind.raiders and self.lamps[boat.channel] > 0 then return true end
    end
    return false
end

function Night:IsOver() return self.hour >= self.hours end

-- Who was in the light once is known from then on.
function Night:Look()
    for _, boat in ipairs(self.boats) do
        if self.lamps[boat.channel] > 0 and boat.distance <= sight then boat.is_seen = true end
    end
end

-- What the keeper knows of a boat: 'seen', 'heard' or nothing.
function Night.Knows(boat) return boat.is_seen and 'seen' or boat.distance == 1 and 'heard' or nil end

-- Lights a lamp, or puts it out. Gives false when the can is empty.
function Night:Turn(channel)
    if self.lamps[channel] > 0 then
        self.lamps[channel] = 0
    elseif self.oil > 0 then
        self.oil = self.oil - 1
        self.lamps[channel] = lamp_hours
    else
        return false
    end
    self:Look()
    return true
end

-- Gives the boats that landed and those that went elsewhere.
function Night:PassHour()
    self.hour = self.hour + 1
    local landed, gone, coming = {}, {}, {}
    for _, boat in ipairs(self.boats) do
        boat.distance = boat.distance - 1
        local list = boat.distance > 0 and coming or self.lamps[boat.channel] > 0 and landed or gone
        table.insert(list, boat)
    end
    self.boats = coming
    for channel, hours in ipairs(self.lamps) do self.lamps[channel] = math.max(hours - 1, 0) end
    if self.hour + Night.width <= self.hours then self:Send(Night.width) end
    self:Look()
    return landed, gone
end

function Night:Summary()
    return ('Dawn. Ships at the quay: %d, gone elsewhere: %d, raiders beaten: %d. Coins in the tin: %d.'):format(
        self.saved, self.lost, self.beaten, self.coins)
end

return Night
