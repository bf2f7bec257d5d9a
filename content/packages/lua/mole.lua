-- The fight at the mole: three of the quay against a boat of raiders. The client's battle decides it; the player
-- sees who stands where, and helps with lamp oil.

local Json = require('json')
local Tidings = require('tidings')
local Window = require('window')

local Mole = {}

-- Who fights, by their numbers in the battle. Distances in cells, times in seconds.
local fighters = {
    {name = 'Mira', letter = 'M', attack = 75, health = 1300, range = 1},
    {name = 'Tom', letter = 'T', attack = 90, health = 1600, range = 1},
    {name = 'Jory', letter = 'J', attack = 60, health = 900, range = 8, kind = 1},
    {name = 'raider', letter = 'r', attack = 85, health = 1300, range = 1},
}
local raider = #fighters
local first_raider = 101  -- the battle numbers the other side from here

-- What oil can do. The types are the battle's.
local fire = {skill_id = 1, skill_type = 0, skill_value = 350, skill_range = 5, skill_duration = 1,
              counter_list = {10000, 10000, 10000, 10000, 10000}, command_point_list = {1}}
local beacon = {skill_id = 2, skill_type = 7, skill_value = 7000, skill_duration = 8, command_point_list = {1}}

-- The mole lies along the field's z axis.
local mole = {left = 44, right = 56, near = 40, far = 74, rows = 3}

local window, news, result

Tidings.On('RTSBattle:action_battle_success', function() result = 'won' end)
Tidings.On('RTSBattle:action_battle_lose', function() result = 'lost' end)

local function send(action, parameters)
    ZRUtil.BroadcastMsgToClient('RTSBattle:' .. action, Json.Text(parameters or {}))
end

local function places(count, z, direction)
    local list = {}
    for i = 1, count do
        local x = mole.left + (i - 0.5) * (mole.right - mole.left) / count
        list[i] = {pos = {x = x, y = 0, z = z}, direction = direction}
    end
    return list
end

local function stats(fighter)
    return {a0 = fighter.attack, a1 = fighter.health, a2 = 30, a3 = 10, a4 = fighter.range, a5 = fighter.attack,
            a6 = fighter.health, a7 = fighter.kind or 0, a8 = 1, a9 = 15}
end

-- Everybody on the mole: number, place, and whether they have fallen.
local function people()
    local root = ZRUI.FindTrans(BattleSceneMgr.Instance.transform, 'ai_root')
    local list = {}
    for i = 0, root.childCount - 1 do
        local figure = root:GetChild(i)
        list[i + 1] = {
            number = tonumber(figure.name:match('%d+')),
            place = figure.position,
            has_fallen = ZRUI.GetComponent('Animator', figure, 'skin').stateName == 'Die',
        }
    end
    return list
end

local function show()
    local rows, standing = {}, {0, 0}
    for row = 1, mole.rows do
        rows[row] = {}
        for z = mole.near, mole.far do table.insert(rows[row], '·') end
    end
    for _, one in ipairs(people()) do
        local is_raider = one.number >= first_raider
        local across = (one.place.x - mole.left) / (mole.right - mole.left)
        local row = math.max(1, math.min(mole.rows, math.floor(across * mole.rows) + 1))
        local column = math.max(1, math.min(#rows[row], math.floor(one.place.z - mole.near) + 1))
        rows[row][column] = one.has_fallen and '_' or fighters[is_raider and raider or one.number].letter
        if not one.has_fallen then
            local side = is_raider and 2 or 1
            standing[side] = standing[side] + 1
        end
    end
    for row, letters in ipairs(rows) do rows[row] = table.concat(letters) end
    window:Write('mole_lb', table.concat(rows, '\n'))
    window:Write('sides_lb', ('%d of us, %d of them    oil %d'):format(
        standing[1], standing[2], BattleSceneMgr.Instance:GetCurCommandPoint()))
    window:Write('news_lb', news)
end

local function use(skill, words)
    if BattleSceneMgr.Instance:GetCurCommandPoint() == 0 then
        news = 'The can is empty.'
        return false
    end
    news = words
    send('action_skill_clicked', {skill_id = skill.skill_id})
    return true
end

-- At the raider who has come farthest, and whoever is near.
local function throw_fire()
    local target
    for _, one in ipairs(people()) do
        local is_nearer = not target or one.place.z < target.z
        if one.number >= first_raider and not one.has_fallen and is_nearer then target = one.place end
    end
    if target and use(fire, 'Burning oil flies over the mole.') then
        send('action_click', {name = 'valid_collider', position = {x = target.x, y = 0, z = target.z}})
    end
end

local function raise_beacon() use(beacon, 'The beacon flares up. Everybody strikes faster.') end

local function begin()
    window:Show('begin_btn', false)
    window:Show('fire_btn', true)
    window:Show('beacon_btn', true)
    news = 'They come over the stones.'
    send('action_battle_begin')
end

local function open()
    window = window or Window.New('mole', {begin = begin, fire = throw_fire, beacon = raise_beacon})
    if not BattleSceneMgr.Instance then ResMgr.LoadScene('ui/scene/rtsbattle/battle_scene') end
    WaitFrames(1)
end

local function enter(raiders, oil)
    local commanders, enemies = {}, {}
    for number, fighter in ipairs(fighters) do commanders[number] = stats(fighter) end
    for i = 1, raiders do enemies[i] = raider end
    send('action_parse_commander_info', commanders)
    send('action_enter_detect')
    send('action_init_troop_pos', {
        self_pos = places(raider - 1, mole.near + 4, 1), enemy_pos = places(raiders, mole.far - 4, 5),
        enemy_id = enemies,
    })
    send('action_on_scene_loaded', {map_id = 1})
    send('action_enter_attack', {
        battle_key = 'mole',
        enter_param = Json.Text({floor_id = 1, honor_point = oil, troop = Json.nothing, skill = {fire, beacon}}),
    })
    for i = 1, raider - 1 do send('action_create_commander', {commander_id = i, pos_index = i}) end
end

-- Each battle has a field of its own.
local function field() return BattleSceneMgr.Instance and BattleSceneMgr.Instance.NavigateMap end

-- Waits for the end of the fight with a boat's crew. Returns whether it was won, and the oil that is left. Leaving the
-- battle, or beginning another, counts as lost.
function Mole.Fight(boat, oil)
    open()
    enter(boat.raiders, oil)
    local own_field = field()
    result, news = nil, 'Mira, Tom and Jory wait. Fire burns all who stand close together.'
    window:Open()
    window:Write('title_lb', 'The ' .. boat.name .. ' lands at the mole')
    window:Write('begin_btn/text_lb', 'To arms')
    window:Write('fire_btn/text_lb', 'Throw fire (1 oil)')
    window:Write('beacon_btn/text_lb', 'Beacon (1 oil)')
    window:Show('begin_btn', true)
    window:Show('fire_btn', false)
    window:Show('beacon_btn', false)
    while not result and field() == own_field do
        show()
        oil = BattleSceneMgr.Instance:GetCurCommandPoint()
        WaitSeconds(0.2)
    end
    if result then WaitSeconds(1) end
    if field() == own_field then
        oil = BattleSceneMgr.Instance:GetCurCommandPoint()
        send('action_quit_scene')
    end
    window:Close()
    return result == 'won', oil
end

return Mole
