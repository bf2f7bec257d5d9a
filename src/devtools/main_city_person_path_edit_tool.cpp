/*
 * Turns a JSON list of points and edges into scene objects, lets the pointer edit them and writes
 * them back. Started loads the file and hooks up the touch events; the handlers then change
 * vec_pos_list and m_edges, which DrawGui marks and Save writes out. Edges refer to the points
 * themselves, and their numbers are worked out only when text is needed.
 */
#include "devtools/main_city_person_path_edit_tool.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "core/files/file_util.h"
#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "platform/engine/keyboard.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"

namespace game {
namespace {

using engine::Scene;
using engine::Transform;
using engine::Vector3;

// AddPoint gives this name and PointOf recognises points by it, so the two must agree.
constexpr const char* kPoint = "point";
constexpr int kPointLayer = 8;

// Seven significant digits: 12.345678 becomes "12.34568". Negative zero also equals 0 and is
// replaced, or it would be written as "-0".
std::string Text(float number) {
    char text[32];
    std::snprintf(text, sizeof text, "%.7G", static_cast<double>(number == 0 ? 0 : number));
    return text;
}

// Missing elements count as 0, so that the points after a damaged one keep their numbers.
double Element(const JSONObject& list, int index) {
    if (!list.IsArray() || index >= list.list_count()) return 0;
    const JSONObject element = list.GetListAt(index);
    if (element.IsNumber()) return element.AsDouble();
    return element.IsString() ? std::strtod(element.AsString().c_str(), nullptr) : 0;
}

void LogMissing(const char* key) {
    Debuger::LogError("config.json没有" + std::string(key) + "字段");
}

// "[", the entries with a comma after each but the last, "]"
std::string Block(const char* key, const std::vector<std::string>& entries) {
    std::string text = "\t\"" + std::string(key) + "\": [\n";
    // The last entry is told by its address, not by its text: two points at one place give equal
    // strings, and only the final one goes without a comma.
    for (const std::string& entry : entries)
        text += "\t\t[" + entry + "]" + (&entry == &entries.back() ? "\n" : ",\n");
    return text + "\t]";
}

}  // namespace

std::string MainCityPersonPathEditTool::FilePath() {
    return engine::Device::Facts()->application_folder +
           "/Resources/model/main_city/main_city_walk_character/config.json";
}

void MainCityPersonPathEditTool::Started() {
    camera = Owner().Get<engine::Camera>();
    Load(CFileUtil::LoadFile(FilePath()));
    m_touches = Owner().Get<SceneCamera>();
    // Without a SceneCamera the points are still shown and can be saved, but not edited. The
    // handlers use m_touches unchecked because they are hooked up only after this test.
    if (!m_touches) return;
    m_touches->onDrag = {this, &MainCityPersonPathEditTool::OnDrag};
    m_touches->onScroll = {this, &MainCityPersonPathEditTool::OnScroll};
    m_touches->onClick = {this, &MainCityPersonPathEditTool::OnClick};
    m_touches->onDoubleClick = {this, &MainCityPersonPathEditTool::OnDoubleClick};
}

void MainCityPersonPathEditTool::Load(const std::string& text) {
    const JSONObject root(text, false);
    const JSONObject vertices = root["vertex"], edges = root["edge"];
    // Returns before anything is cleared, so a text without a vertex list leaves the present
    // points and edges alone.
    if (!vertices.IsArray()) return LogMissing("vertex");
    // Counts on DestroyNow taking the child away at once; if the child stayed until later, this
    // loop would not end.
    while (point_list_root && point_list_root->ChildCount() > 0)
        Scene::DestroyNow(&point_list_root->GetChild(point_list_root->ChildCount() - 1)->Owner());
    vec_pos_list.clear();
    m_edges.clear();
    for (int i = 0; i < vertices.list_count(); ++i) {
        const JSONObject place = vertices.GetListAt(i);
        Transform& point = AddPoint();
        point.SetLocalPosition({static_cast<float>(Element(place, 0)), static_cast<float>(Element(place, 1)),
                                static_cast<float>(Element(place, 2))});
        // The last point loaded becomes the current one, so a first click on empty ground is
        // joined to it.
        last_click_go = &point;
    }
    if (!edges.IsArray()) return LogMissing("edge");
    for (int i = 0; i < edges.list_count(); ++i) {
        const JSONObject edge = edges.GetListAt(i);
        const double a = Element(edge, 0), b = Element(edge, 1);
        const auto count = static_cast<double>(vec_pos_list.size());
        // File numbers start at 1. With three points, [1, 3] joins entries 0 and 2 of the list,
        // while [0, 2] and [2, 4] are logged and left out. A missing element reads as 0 and fails
        // here too. The check is made on doubles, before the cast, because casting a negative or
        // huge value to size_t is undefined.
        if (a >= 1 && b >= 1 && a <= count && b <= count)
            m_edges.push_back(
                {vec_pos_list[static_cast<size_t>(a) - 1], vec_pos_list[static_cast<size_t>(b) - 1]});
        else
            Debuger::LogError("config.json: edge " + std::to_string(i + 1) + " leads to no point");
    }
}

// The number is the place in the list plus one: once the second of three points is erased, the
// third becomes 2, and its edges are saved with that number.
int MainCityPersonPathEditTool::NumberOf(const Point& point) const {
    const auto found = std::find(vec_pos_list.begin(), vec_pos_list.end(), point);
    return found == vec_pos_list.end() ? 0 : static_cast<int>(found - vec_pos_list.begin()) + 1;
}

std::string MainCityPersonPathEditTool::Text() const {
    std::vector<std::string> vertices, edges;
    for (const Point& point : vec_pos_list) {
        // An empty reference still gets a row of zeros, since leaving it out would shift the
        // numbers of the points after it. Places are local to the root, as Load sets them.
        const Vector3 place = point ? point->LocalPosition() : Vector3();
        vertices.push_back(game::Text(place.x) + ", " + game::Text(place.y) + ", " + game::Text(place.z));
    }
    for (const Edge& edge : m_edges)
        edges.push_back(std::to_string(NumberOf(edge.pos1)) + ", " + std::to_string(NumberOf(edge.pos2)));
    // The three leading values are constants here; Load reads only the two lists.
    return "{\n\t\"max_people\": 15,\n\t\"max_speed\": 2.5,\n\t\"min_speed\": 1,\n" +
           Block("vertex", vertices) + ",\n" + Block("edge", edges) + "\n}";
}

void MainCityPersonPathEditTool::Save() const {
    // Throws if the folder cannot be made, before the file is touched.
    std::filesystem::create_directories(std::filesystem::path(FilePath()).parent_path());
    engine::ReplaceWholeFile(FilePath(), Text());
    Debuger::LogError("保存成功");
}

void MainCityPersonPathEditTool::DrawGui() {
    if (engine::Gui::Button({40, 20, 100, 25}, "保存配置")) Save();
    if (IsConnecting())
        engine::Gui::Label({40, 60, 100, 20}, "连接点模式");
    else
        engine::Gui::Label({40, 60, 300, 20}, "添加点模式(按住control/command进入连接点模式)");
    for (const Point& point : vec_pos_list) {
        if (!point || !camera) continue;
        // A point made without a template has no child and is marked at its own place.
        const Transform& body = point->ChildCount() > 0 ? *point->GetChild(0) : *point;
        const Vector3 place = camera->WorldToScreen(body.Position());
        const engine::Vector2 screen = engine::Screen::Size();
        const bool is_in_view =
            place.z > 0 && place.x >= 0 && place.x < screen.x && place.y >= 0 && place.y < screen.y;
        if (!is_in_view) continue;  // a touch there would meet something else
        engine::Gui::Mark({place.x, place.y}, (point == last_click_go ? "✓ " : "") + std::string(kPoint) +
                                                  " " + std::to_string(NumberOf(point)));
    }
}

bool MainCityPersonPathEditTool::IsConnecting() {
    return engine::Keyboard::IsDown("left ctrl") || engine::Keyboard::IsDown("left cmd");
}

// The pointer hits the child with the collider, so the point is the parent of what was hit. A null
// object or one without a parent gives null, which the handlers take as a hit beside the points.
Transform* MainCityPersonPathEditTool::PointOf(const SceneObject* object) {
    Transform* parent = object ? object->GetTransform().Parent() : nullptr;
    return parent && parent->Name().ends_with(kPoint) ? parent : nullptr;
}

Transform& MainCityPersonPathEditTool::AddPoint() {
    Transform* root = point_list_root.Get();
    SceneObject* point =
        point_template ? Scene::Instantiate(*point_template, root) : SceneObject::Create(kPoint, root);
    // Set for template copies as well, whose own name and layer may differ.
    point->name = kPoint;
    point->SetLayer(kPointLayer);
    vec_pos_list.emplace_back(&point->GetTransform());
    return point->GetTransform();
}

void MainCityPersonPathEditTool::Select(Transform* point) {
    // The old point shrinks before the new one grows, so choosing the same point twice leaves it
    // at 2 and not at 1.
    if (last_click_go) last_click_go->SetLocalScale({1, 1, 1});
    last_click_go = point;
    if (point) point->SetLocalScale({2, 2, 2});
}

void MainCityPersonPathEditTool::OnClick(SceneObject* object) {
    // A click on the tool's own button reaches the ground behind it too.
    if (!IsRunning() || (m_touches->currentTouch && engine::Gui::Covers(m_touches->currentTouch->pos)))
        return;
    Transform* point = PointOf(object);
    // Decided before a point is added, while a null point still means empty ground. A click on the
    // ground joins the new point to the current one; a click on a point joins the two only while
    // the connect key is held, and otherwise just selects it.
    const bool is_joined = last_click_go && (!point || IsConnecting());
    if (!point) {
        point = &AddPoint();
        point->SetPosition(m_touches->lastWorldPosition);
    }
    if (is_joined) m_edges.push_back({point, last_click_go});
    Select(point);
}

void MainCityPersonPathEditTool::OnDoubleClick(SceneObject* object) {
    Transform* point = PointOf(object);
    if (!point || !IsRunning()) return;
    // Edges go along with their point, or they would be saved with the number 0. The object is
    // destroyed last, so that the pointer stays valid while both lists are searched.
    std::erase_if(m_edges, [&](const Edge& edge) { return edge.pos1 == point || edge.pos2 == point; });
    std::erase(vec_pos_list, Point(point));
    Scene::DestroyNow(&point->Owner());
}

void MainCityPersonPathEditTool::OnDrag(SceneObject* object, engine::Vector2 way) {
    if (!IsRunning()) return;
    if (Transform* point = PointOf(object)) {
        // Hidden, so that the ray finds the ground and not the point itself.
        object->SetActive(false);
        // With no current touch the ray is skipped and the point goes to the last world position
        // known.
        if (m_touches->currentTouch) m_touches->Raycast(m_touches->currentTouch->pos);
        object->SetActive(true);
        point->SetPosition(m_touches->lastWorldPosition);
        return;
    }
    // A drag of (30, 0) shifts the view by about (1.41, 0, -1.41), a distance of 2, and (0, 30) by
    // (1.41, 0, 1.41). The height stays.
    constexpr float kUnit = 1.4142135f / 30;  // the view looks at the ground from a corner
    GetTransform().SetLocalPosition(GetTransform().LocalPosition() +
                                    Vector3{(way.x + way.y) * kUnit, 0, (way.y - way.x) * kUnit});
}

void MainCityPersonPathEditTool::OnScroll(SceneObject*, float way) {
    // The angle stays within 1 to 30: at 28, a scroll of 5 ends at 30.
    if (camera && IsRunning()) camera->fieldOfView = std::clamp(camera->fieldOfView + way, 1.0f, 30.0f);
}

}  // namespace game
