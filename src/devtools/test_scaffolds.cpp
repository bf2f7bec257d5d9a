/*
 * Holds small components for trying out scripts, camera control, tweens and floating texts by
 * hand, together with their descriptions for the engine. Each component finds what it needs in
 * Started and then reacts to keys in Update or to callbacks from the input. References that may be
 * unset or whose object may be gone are tested before use. DescribeTestScaffolds registers all the
 * classes in one go.
 */
#include "devtools/test_scaffolds.h"

#include <algorithm>

#include "core/logs/debuger.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/keyboard.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/tween/tween.h"
#include "resources/lua_res_loader.h"

namespace game {

using engine::Component;
using engine::Vector2;

void TestLuaClient::Started() {
    m_scripts = std::make_unique<engine::ScriptState>(LuaResLoader::Source());
    // The classes must be bound before Main.lua runs, since its top level may already use them.
    m_scripts->BindClasses();
    m_scripts->RunFile("Main.lua");
    // Main exists only after the file has run. When it is no function, RawScript gives null and
    // nothing is called.
    const engine::Value main = m_scripts->Global("Main");
    if (main.RawScript()) main.RawScript()->Call(nullptr, 0);
}

void TestVixScroll::Started() {
    m_camera = Owner().Get<engine::Camera>();
    auto* touches = Owner().Get<SceneCamera>();
    // Without a SceneCamera on the same object there is no input to listen to. A missing camera is
    // dealt with in OnScroll, so dragging works without one.
    if (!touches) return;
    touches->onDrag = {this, &TestVixScroll::OnDrag};
    touches->onScroll = {this, &TestVixScroll::OnScroll};
}

void TestVixScroll::OnDrag(engine::SceneObject*, Vector2 way) {
    // The camera moves against the drag, so the scene seems to follow the finger.
    GetTransform().MoveLocal({-way.x, -way.y, 0});
}

void TestVixScroll::OnScroll(engine::SceneObject*, float way) {
    // The limits keep the size above zero: 0.3 with a way of -0.5 ends at 0.1, and 9.8 with 0.5
    // ends at 10.
    if (m_camera) m_camera->orthographicSize = std::clamp(m_camera->orthographicSize + way, 0.1f, 10.0f);
}

void MyTest::Started() {
    if (go) go->GetTransform().Rotate({0, 5, 0});
}

void MyTest::Update() {
    if (image && engine::Keyboard::WentDown("return"))
        engine::Tween::To<float>([picture = image] { return picture->color.a; },
                                 [picture = image](float alpha) { picture->color.a = alpha; }, 0, 2)
            .SetTarget(image.Get());
    if (go && engine::Keyboard::IsDown("a")) {
        const float time = engine::Time::Delta();
        // Scaled by the frame's time, so the pace does not depend on the frame rate. Speed.y
        // drives the z axis: {3, 4} over 0.02 moves by {0.06, 0, 0.08}.
        go->GetTransform().Translate({Speed.x * time, 0, Speed.y * time});
    }
}

void MyTest::MyTestExecutedFun(Component*, Vector2 amount) {
    Debuger::LogError(std::to_string(amount.x) + "  " + std::to_string(amount.y));
}

void HudTestController::Started() {
    // A static switch, so it holds for the whole program and not just for this scene.
    engine::UICamera::need_send_log = false;
    for (engine::HudText* text : Owner().GetAllBelow<engine::HudText>(true))
        hud_text_list.emplace_back(text);
}

void HudTestController::Update() {
    if (!engine::Keyboard::WentDown("space")) return;
    // The list was taken once in Started: texts created later do not join it, and those destroyed
    // since are skipped.
    for (const auto& text : hud_text_list)
        if (text) text->Add("-233", engine::Color::White())->GetTransform().SetLocalPosition({});
}

void Describe(engine::Class<TestLuaClient>& c) {
    c.Base<Component>();
}
void Describe(engine::Class<TestVixScroll>& c) {
    c.Base<Component>();
}
void Describe(engine::Class<ZRDynDocEditor>& c) {
    c.Base<Component>().Field("m_doc", &ZRDynDocEditor::m_doc).Field("m_id", &ZRDynDocEditor::m_id);
}
void Describe(engine::Class<MyTest>& c) {
    c.Base<Component>()
        .Field("image", &MyTest::image)
        .Field("go", &MyTest::go)
        .Field("Speed", &MyTest::Speed)
        .Method("MyTestExecutedFun", &MyTest::MyTestExecutedFun);
}
void Describe(engine::Class<HudTestController>& c) {
    c.Base<Component>();
}
void Describe(engine::Class<NewBehaviourScript>& c) {
    c.Base<Component>();
}

void DescribeTestScaffolds() {
    // A new component here needs its own Describe above and a place in this list.
    engine::DescribeAll<TestLuaClient, TestVixScroll, ZRDynDocEditor, MyTest, HudTestController,
                        NewBehaviourScript>();
}

}  // namespace game
