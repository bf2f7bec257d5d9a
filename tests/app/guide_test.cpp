/*
 * Runs guides the way scripts do, with two behavior trees that the Lua code builds, one from a
 * table and one from JSON. The tree triggers picks the first guide that is not done and whose
 * condition holds, and its OnStartGuide callback runs the tree guide. The steps of that tree call
 * back into Lua, where each callback adds words to said; the tests compare this text. A step waits
 * until finish ends it, and the end of the tree marks guide 8 as done.
 */
#include "platform/trees/behavior_tree.h"
#include "script_test.h"

namespace game {
namespace {

// Guides as scripts run them: one tree decides which guide starts, another one is the guide.
constexpr const char* kMain = R"lua(
said = ''
local function say(text) said = said .. text .. ' ' end
local function tree(name, definition)
    local made = SceneObject.Create(name):AddComponent('BehaviorTree')
    made:Load(definition)
    return made
end

city_level, done, steps = 3, {}, {}
TriggerGuide.OnCheck = function(id) return done[id] == true end
TriggerCondition.OnCheck = function(condition) return city_level >= tonumber(condition.Num) end

local triggers = tree('triggers', {task = 'TriggerActionSelector', children = {
    {task = 'TriggerGuide', fields = {GuideId = 7, ActionTypes = {405}}, children = {
        {task = 'TriggerCondition', fields = {Condition = {Type = 204, Num = '5'}}}}},
    {task = 'TriggerGuide', fields = {GuideId = 8, ActionTypes = {405}}}}})

local guide = tree('guide', [[{"task": "GuideOpera", "fields": {"IsAtomic": false}, "children": [
    {"task": "PlotClick", "name": "Click", "fields": {"Focus": {"ViewName": "Shop", "NodeName": "buy"}}},
    {"task": "PlotCondition", "fields": {"Condition": {"Type": 225}}, "children": [
        {"task": "PlotDialog", "fields": {"Dialog": {"Descriptions": ["100", "101"]}}},
        {"task": "PlotNotifyMessage", "fields": {"Message": {"Head": {"Key1": "a"}}}}]}]}]])
for _, step in ipairs(guide:GetGuidePlots()) do steps[step.id] = step end
steps[1].Focus.NodeName = steps[1].Focus.NodeName .. '_btn'

Plot.SetEvent(function(id)
    current = steps[id]
    say('start ' .. current:ToString())
    if current.Focus then say(current.Focus.ViewName .. '/' .. current.Focus.NodeName) end
    if current.Dialog then say(#current.Dialog.Descriptions .. ' texts') end
    if current.Message then say('message ' .. current.Message.Head.Key1) end
end, function(id) say('end') end)
local every_condition_holds = PlotCondition.OnCheck
PlotCondition.OnCheck = function(condition) return condition.Type == 0 and every_condition_holds(condition) end
TriggerGuide.OnStartGuide = function(id)
    say('guide ' .. id)
    guide:Run()
end
handler = guide:AddBehaviorEnd(function(ended) say('over ' .. ended.status) done[8] = true end)

function built(level)
    said, city_level = '', level
    TriggerActionSelector.ActionType = 405
    triggers:Run()
    return said
end
local kept = setmetatable({}, {__mode = 'k'})
local function keep(is_removed)
    local ended, owned, handler = tree('ended', {task = 'Success'}), {}, nil
    kept[owned] = true
    handler = ended:AddBehaviorEnd(function() return handler, owned end)
    if is_removed then ended:RemoveBehaviorEnd(handler) end
    Object.DestroyNow(ended.object)
end
function keep_two()
    keep(true)
    keep(false)
end
function is_freed()
    collectgarbage()
    return tostring(next(kept) == nil)
end
function finish() current:FinishPlot(true) end
function all_said() return said end
)lua";

class GuideScript : public ScriptTest {
  protected:
    // The script replaces the checks and changes a step's NodeName while it loads, so all of that
    // is in place before the first question.
    GuideScript() : ScriptTest(kMain) { Start(); }
};

TEST_F(GuideScript, ScriptsDecideWhichGuideRunsAndHow) {
    // Guide 7 needs level 5 and the city has 3, so the selector goes on to guide 8, which has no
    // condition. The "_btn" shows that the step uses the field as the script changed it.
    EXPECT_EQ(Ask("built", 3), "guide 8 start 1:Click Shop/buy_btn ");
    Ask("finish");
    Frames(1);
    // The replaced OnCheck accepts no condition whose Type is not 0, so 225 fails. The tree
    // therefore skips the dialog, the first child, and starts the message, step 4.
    EXPECT_EQ(Ask("all_said"), "guide 8 start 1:Click Shop/buy_btn end start 4:PlotNotifyMessage message a ");
    Ask("finish");
    Frames(1);
    // The handler of the tree's end says "over" with the status and sets done[8], on which the
    // next two questions depend.
    EXPECT_TRUE(Ask("all_said").ends_with("end over 2 "));
    EXPECT_EQ(Ask("built", 3), "") << "it is done, and the other one's condition does not hold";
    // 5 >= 5 holds now. The same guide tree starts again from its first step, and "_btn" is there
    // once, as it was added at loading.
    EXPECT_EQ(Ask("built", 5), "guide 7 start 1:Click Shop/buy_btn ");
}

// A callback often knows its own handler.
TEST_F(GuideScript, AnEndedTreeHoldsNoFunction) {
    // Makes two trees whose end handler refers to itself and to a table: one handler is removed
    // first, the other is still added when its tree is destroyed. The table is a weak key of kept,
    // so it vanishes from there once nothing holds the function.
    Ask("keep_two");
    Frames(2);
    EXPECT_EQ(Ask("is_freed"), "true");
}

// A reload closes the scripts while a step waits for them.
TEST_F(GuideScript, AGuideOutlivesItsScripts) {
    Ask("built", 3);
    // Takes away the scripts alone; the object with the guide's tree stays in the scene, its first
    // step unfinished.
    engine::Scene::DestroyNow(engine::Scene::Find("Game")->Get<LuaManager>());
    // Begins after the scripts are gone, so that just what Stop causes is counted.
    const engine::LogCapture log;
    auto* guide = engine::Scene::Find("guide")->Get<engine::BehaviorTree>();
    EXPECT_TRUE(guide->IsActive());
    guide->Stop();
    EXPECT_EQ(log.Count("func has been disposed"), 1);
    engine::SceneObject::Create("next")->Add<LuaManager>();
    // The new scripts have an empty done and trees of their own, so guide 8 starts from the
    // beginning.
    EXPECT_EQ(Ask("built", 3), "guide 8 start 1:Click Shop/buy_btn ") << "the next scripts begin anew";
}

}  // namespace
}  // namespace game
