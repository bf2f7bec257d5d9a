/*
 * Runs a world map written in Lua and plays the user's fingers on it. Presses and moves go in
 * through Input, the following frames carry them to the script's drag, scale and click handlers,
 * and Ask calls a global function of the script and compares its answer as text. The camera's
 * place and size carry over from one step to the next, so each expected rectangle builds on the
 * gestures before it.
 */
#include "platform/engine/screen.h"
#include "script_test.h"

namespace game {
namespace {

using engine::Input;

// A small world map as scripts make it: the camera follows the fingers, alliances have borders and names, and
// the fog lifts where the player taps.
constexpr const char* kMain = R"lua(
local function make(name, parent, ...)
    local object = SceneObject.Create(name, parent)
    for _, class in ipairs({...}) do object:AddComponent(class) end
    return object
end

local ground = make('ground', nil, 'BoxCollider')
local box = ground:GetComponent('BoxCollider')
box.center, box.size = Vector3(180, 0, 180), Vector3(360, 0, 360)

eye = make('eye', nil, 'Camera', 'SceneCamera', 'WorldMapCamera')
eye.transform.localPosition, eye.transform.localAngles = Vector3(60, 10, 60), Vector3(90, 0, 0)
local lens = eye:GetComponent('Camera')
lens.orthographic, lens.orthographicSize = true, 10
view = eye:GetComponent('WorldMapCamera')
view.pressRoot = ground.transform

-- A finger holds on to the ground below it, and two pull it apart.
touches = eye:GetComponent('SceneCamera')
touches.onDrag = function(_, way)
    local unit = 2 * lens.orthographicSize / Screen.height
    local place = eye.transform.localPosition
    eye.transform.localPosition = Vector3(place.x - way.x * unit, place.y, place.z - way.y * unit)
end
touches.onScale = SceneCamera.FloatDelegate(function(_, way)
    lens.orthographicSize = math.max(5, lens.orthographicSize - way * 0.01)
end)

local land = make('land')
local pool = make('item_pool', land.transform)
for _, name in ipairs({'alliance_territory_border', 'alliance_territory_invalid_border'}) do
    make(name, pool.transform, 'LineRenderer', 'MeshFilter')
end
shown = make('item_root', land.transform)
borders = land:AddComponent('AllianceTerritoryBorderGenerator')
borders.IsBaseView = true
borders:SetData(0, 0, {200, 201, 205}, {200, 200, 200}, {9007199254740993LL, 9007199254740993LL, 7},
    {1, 1, 1}, {2, 2, 2}, {9007199254740993LL, 7}, {'#FF0000FF', '#0000FFFF'})

local name = make('name of the north', nil)
function names_at()
    WorldMarchRoadUtil.UpdateItem2ScreenPos({name.transform}, lens, shown.transform:GetChild(0))
    return name.transform.position
end

local fog, grid = make('fog', nil, 'WorldMapFog', 'MeshRenderer'), make('cells', nil, 'MeshFilter', 'CityEditCell')
touches.onClick = function()
    local place = touches.lastWorldPosition
    fog:GetComponent('WorldMapFog'):SetGridXYListVisible({math.floor(place.x)}, {math.floor(place.z)}, true)
    near = near or make('near fog', nil, 'RhombusGridFog')
    near:GetComponent('RhombusGridFog'):SetGridXYListVisible({45, 46}, {45, 45}, true, true, 450045)
    grid:GetComponent('CityEditCell'):InitEditCell(4, 4, 1, 0.9)
    grid:GetComponent('CityEditCell'):UpdateUV({0, 10000}, {2, 3})
    tapped = place
end
function state()
    local rect = view.ViewZoneMapCoordsRect
    return string.format('%d %d %d %d', rect.x, rect.y, rect.width, rect.height)
end
function edited() return #grid:GetComponent('MeshFilter').mesh.vertices end
function drawn() return shown.transform.childCount end
)lua";

class WorldMapScript : public ScriptTest {
  protected:
    WorldMapScript() : ScriptTest(kMain) {
        // The lens shows 20 units from bottom to top, so with 1000 pixels a pixel is 0.02 units.
        engine::Screen::SetResolution(1000, 1000, true);
        Start();
    }
};

TEST_F(WorldMapScript, FingersMoveTheCameraOverBordersAndFog) {
    // The numbers fit ten map coordinates to a unit and one more on each side: 60 * 10 - 100 - 1 =
    // 499, and 200 + 2 = 202.
    EXPECT_EQ(Ask("state"), "499 499 202 202");
    int finger = Input::Press({500, 500});
    Frames(2);
    // 100 pixels to the right move the camera 2 units to the left, from 60 to 58, which is 20
    // coordinates: 499 becomes 479.
    Input::Move(finger, {600, 500});
    Frames(2);
    Input::Release(finger);
    Frames(10);
    EXPECT_EQ(Ask("state"), "479 499 202 202") << "the ground came along with the finger";

    int one = Input::Press({400, 500}), two = Input::Press({600, 500});
    Frames(2);
    // The distance between the fingers grows by 200 pixels, which takes 200 * 0.01 = 2 off the
    // lens size of 10. At size 8 the view is 160 + 2 wide, and around the unmoved centre (580,
    // 600) it begins at 499 and 519.
    Input::Move(two, {800, 500});
    Frames(2);
    Input::Release(one);
    Input::Release(two);
    Frames(10);
    EXPECT_EQ(Ask("state"), "499 519 162 162") << "two fingers brought it nearer";

    // The three entries given to SetData carry two different ids, and two objects are drawn. The
    // long id is 2^53 + 1, which a double can't hold, so it has to go through as an integer.
    EXPECT_EQ(Ask("drawn"), "2");
    // The script passes the first drawn border along here, so this makes sense only once something
    // is drawn.
    EXPECT_NE(Ask("names_at"), "");
    // Pressed and released at one place with no frame in between, which still has to count as a
    // click.
    Input::Release(Input::Press({500, 500}));
    Frames(15);
    // The click handler sets this in its last line, so it also shows that the calls for both kinds
    // of fog and for the edit cells came through.
    EXPECT_FALSE(Manager::GameLua()->Global("tapped").IsNone());
    // Four by four cells with four vertices each.
    EXPECT_EQ(Ask("edited"), "64");
}

}  // namespace
}  // namespace game
