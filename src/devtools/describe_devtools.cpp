/*
 * Tells the engine's class descriptions about the recorder and the debug overlays. Every Describe
 * overload here fills in one type with its base, fields or static functions, and DescribeDevtools
 * passes those types to DescribeAll in one call before it goes on to the previews and the test
 * scaffolds.
 */
#include "devtools/describe_devtools.h"

#include "devtools/animation_preview.h"
#include "devtools/auto_test.h"
#include "devtools/main_city_person_path_edit_tool.h"
#include "devtools/overlays.h"
#include "devtools/show_lua_c_func_call.h"
#include "devtools/test_scaffolds.h"
#include "devtools/test_ui_window.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace game {

using engine::Class;

// The functions that record and upload are not named here, only the start, the stop and the id.
void Describe(Class<AutoTest>& c) {
    c.Static("StartTest", &AutoTest::StartTest)
        .Static("StopTest", &AutoTest::StopTest)
        .Static("GetTestId", &AutoTest::GetTestId)
        .ForScripts();
}

// The overlays that nothing switches are for scripts to place.
void Describe(Class<DebugOverlay>& c) {
    c.Base<engine::Component>();
}
void Describe(Class<ShowFPS>& c) {
    c.Base<DebugOverlay>();
}
void Describe(Class<ShowLuaMemory>& c) {
    c.Base<DebugOverlay>();
}
void Describe(Class<ShowNetwork>& c) {
    c.Base<DebugOverlay>();
}
void Describe(Class<DebugInfo>& c) {
    c.Base<DebugOverlay>();
}
void Describe(Class<ProfilerPanel>& c) {
    c.Base<DebugOverlay>().StaticField("OpenProfile", &ProfilerPanel::OpenProfile).ForScripts();
}
// The quoted names stand apart from the C++ members: renaming a member leaves the registered name
// as it was.
void Describe(Class<ShowLuaCFuncCall>& c) {
    c.Base<DebugOverlay>()
        .Field("scene_name", &ShowLuaCFuncCall::scene_name)
        .Field("show_general", &ShowLuaCFuncCall::show_general)
        .Static("AddNewLuaCallFunc", &ShowLuaCFuncCall::AddNewLuaCallFunc)
        .ForScripts();
}

void Describe(Class<MainCityPersonPathEditTool>& c) {
    c.Base<DebugOverlay>()
        .Field("point_list_root", &MainCityPersonPathEditTool::point_list_root)
        .Field("point_template", &MainCityPersonPathEditTool::point_template);
}

void Describe(Class<TestUIWindow>& c) {
    c.Base<engine::Component>();
}

// A further type needs both its own Describe overload and a place in this list.
void DescribeDevtools() {
    engine::DescribeAll<AutoTest, DebugOverlay, ShowFPS, ShowLuaMemory, ShowNetwork, DebugInfo, ProfilerPanel,
                        ShowLuaCFuncCall, MainCityPersonPathEditTool, TestUIWindow>();
    DescribePreviews();
    DescribeTestScaffolds();
}

}  // namespace game
