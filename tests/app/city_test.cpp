/*
 * Drives the city's crowd and the first chapter's map from a Lua script and checks where things
 * end up. The script builds scene objects, commands them with broadcast messages that carry JSON
 * text, and leaves global functions behind. The tests let frames pass and call those functions by
 * name through Ask, comparing the answers as text. State stays in the script between calls, so
 * remember has to come before resting, and chapter before shown.
 */
#include "folders.h"
#include "script_test.h"

namespace game {
namespace {

// The quay of the sample game with its people, a square for small figures, and the first chapter's map, as
// scripts make and command them.
constexpr const char* kMain = R"lua(
local function make(path, parent, ...)
    local object
    for name in path:gmatch('[^/]+') do
        object = SceneObject.Create(name, parent)
        parent = object.transform
    end
    for _, class in ipairs({...}) do object:AddComponent(class) end
    return object.transform
end
local function tell(key, text, figure)
    ZRUtil.BroadcastMsgToClientWithParam(key, {str = text, trans = figure})
end

local city = make('city')
local people = make('model_root', city)
city.object:AddComponent('MainCityPeopleManager')
tell('MainCityPeople:action_scene_info', '{"scene_id": 1, "people_num": 12, "build_pos_list": [101, 102, 103]}')

local square = make('square', nil, 'NpcMgr')
local walks = square.object:GetComponent('NpcMgr')
walks:AddListener()
local cells = {}
for x = 0, 9 do
    for y = 0, 9 do
        local open = (x ~= 5 or y == 2) and 1 or 0
        cells[#cells + 1] = ('{"grid_id":%d,"x":%d,"y":%d,"can_walk":%d,"position":{"x":%d,"y":0,"z":%d}}')
            :format(x * 10 + y, x, y, open, x, y)
    end
end
tell('MainCityNpc:action_init_grid_basic_info',
    '{"size": 10, "grid_id_2_coord_list": [' .. table.concat(cells, ',') .. ']}')
local figures = {}
for i = 1, 15 do
    figures[i] = make('figure/position_root', nil, 'SpriteRenderer', 'ZRSpriteAnimation').parent
    tell('MainCityNpc:action_add_random_npc', ('{"ori_id": %d, "speed": 1}'):format(i), figures[i])
end

local function all()
    local places = {}
    for i, figure in ipairs(figures) do places[i] = figure.localPosition end
    for i = 0, people.childCount - 1 do places[#places + 1] = people:GetChild(i).localPosition end
    return places
end
local before
function remember() before = all() end
function resting()  -- since then
    local count = 0
    for i, place in ipairs(all()) do
        if Vector3.Distance(place, before[i]) < 0.5 then count = count + 1 end
    end
    return count
end
function way()
    local steps = {}
    for _, cell in ipairs(walks:GenerateWalkPath({x = 4, y = 1}, {x = 6, y = 1}, false)) do
        steps[#steps + 1] = cell.x .. cell.y
    end
    return table.concat(steps, ' ')
end
function way_into_a_wall()
    return tostring(walks:GenerateWalkPath({x = 4, y = 1}, {x = 5, y = 1}, false))
end

function chapter()
    local map = make('chapter')
    for _, name in ipairs({'hero_model_root', 'monster_model_root', 'eff_root', 'bubble_root'}) do
        local models = map:Find('model_root') or make('model_root', map)
        make(name, models)
    end
    local scene = make('scene_root', map)
    map.object:AddComponent('RPGSelectChapterManager')
    ResMgr.LoadPrefab('UI/Scene/RPGSelectChapter/RpgSelectChapter_map_1', nil, nil, scene.object)
    scene:GetChild(0).object.name = 'RpgSelectChapter_map_1'
    for _, command in ipairs({
        '"type": 1, "chapter_id": 1', '"type": 2, "name": "mira"',
        '"type": 4, "target_pos": "0,0,0", "next_pos": "3,0,1", "needAnim": false',
        '"type": 12, "nodeIndex": 1, "isShow": true, "needAnim": true',
        '"type": 14, "nodeIndex": 1, "isShow": true, "needAnim": true',
        '"type": 13, "nodeIndex": 3, "isShow": true, "needAnim": true',
        '"type": 21, "nodeIndex": 3, "star": 3, "boss_id": 1',
        '"type": 15, "nodeIndex": 3, "isShow": true, "needAnim": true',
        '"type": 5, "target_pos": "3,0,1"'}) do
        tell('RPGSelectChapter:allAction', '{' .. command .. '}')
    end
    function shown()
        local names = {}
        for _, path in ipairs({'opened_node_root/opened_node_', 'unopened_node_root/unopened_node_', 'road_root/road_',
                               'resule_info_root/info_item_'}) do
            for i = 1, 3 do
                local thing = scene:Find('RpgSelectChapter_map_1/chapter_root/' .. path .. i)
                if thing and thing.object.activeSelf then names[#names + 1] = thing.name end
            end
        end
        local hero = map:Find('model_root/hero_model_root/hero').position
        return table.concat(names, ' ') .. (' %g %g'):format(hero.x, hero.z)
    end
end
)lua";

// Both tests share this script, whose grid of 10 by 10 cells is closed along x = 5 except at y =
// 2.
class CityScript : public ScriptTest {
  protected:
    CityScript() : ScriptTest(kMain) {
        // The folder goes into the device facts before Start(), so that it is already known to
        // whatever Start() sets going.
        engine::Device::Change(
            [](engine::DeviceFacts& facts) { facts.builtin_folder = SOURCE_FOLDER "/content/builtin"; });
        Start();
    }
};

TEST_F(CityScript, AllAreOnTheirWayAfterHalfAnHour) {
    // A way is written as the x and y of each step run together, start and goal included. The
    // straight line from 4,1 to 6,1 would cross the closed cell 5,1, so the path slants through
    // the gap at 5,2 and back.
    EXPECT_EQ(Ask("way"), "41 52 61");
    // The goal itself is a closed cell, so there is no path; the script's tostring turns the nil
    // into text that can be compared.
    EXPECT_EQ(Ask("way_into_a_wall"), "nil");
    // That is 18000 frames, half an hour at ten frames a second.
    Frames(30 * 60 * 10);
    // This snapshot is what resting measures against. Both list the figures first and then the
    // children of model_root, so an index has to mean the same body in both. Each poll compares
    // with this one snapshot and not with the poll before, so even a slow walker stops counting as
    // resting once it is 0.5 away from its old place.
    Ask("remember");
    // A person may be at home, and three figures are to spare.
    EXPECT_TRUE(FramesUntil([] { return std::stoi(Ask("resting")) <= 3; }, 1200)) << Ask("resting");
}

TEST_F(CityScript, TheChapterMapShowsWhatItIsTold) {
    // The function shown doesn't exist until chapter has run, because chapter defines it over its
    // own map and scene.
    Ask("chapter");
    Frames(10);
    // The names come in the order opened, unopened, road, info, with numbers 1 to 3 tried in each
    // group and inactive things left out. Their numbers agree with the nodeIndex values in the
    // commands; the closing 3 1 is the hero's x and z, from the last command's target_pos of
    // 3,0,1.
    EXPECT_EQ(Ask("shown"), "opened_node_1 unopened_node_3 road_1 info_item_3 3 1");
}

}  // namespace
}  // namespace game
