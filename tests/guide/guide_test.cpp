/*
 * Loads small guide trees built in code, runs them and checks which steps, branches and guides
 * start and how the tree ends. The scripts' side is played by callbacks that are static, hence
 * shared by all trees; tests install them, record each call in a short string and compare that
 * string as a trace. Other tests cover the records behind the tasks: which fields an editor shows,
 * their labels and the refusal of unknown names. The last test follows a cover that stands in for
 * a button in the scene.
 */
#include "core/bus/session.h"
#include "guide/behavior_extend.h"
#include "guide/describe_guide.h"
#include "guide/field_markers.h"
#include "guide/weak_load_controller.h"
#include "platform/engine/record.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_button.h"
#include "platform/trees/describe.h"
#include "toolkit_test.h"

namespace game::BTGuide {
namespace {

using engine::BehaviorTree;
using engine::List;
using engine::Table;
using engine::TaskStatus;
using engine::Value;

class GuideTest : public EngineTest {
  protected:
    // gtest builds a new fixture for each test, so these descriptions are requested again and
    // again within one process and must bear it.
    GuideTest() {
        engine::DescribeToolkit();
        engine::DescribeTrees();
        DescribeGuide();
        tree = engine::SceneObject::Create("tree")->Add<BehaviorTree>();
    }
    ~GuideTest() override {
        // Has to happen before the base destructor clears the scene: destroying a tree ends its
        // running step, which would call a handler that refers to locals of a finished test.
        Plot::Plot::SetEvent({}, {});
        Session::End();
        Trigger::TriggerActionSelector::SetActionType(Trigger::kNoAction);
    }
    // Builds a node in the form Load reads; nested children make the tree. Nodes are numbered from
    // the root down, so in a GuideOpera with two steps the root is 0 and the steps are 1 and 2.
    static Table Node(const char* task, Table fields = {}, List children = {}) {
        return {
            {"task", task}, {"name", task}, {"fields", std::move(fields)}, {"children", std::move(children)}};
    }
    BehaviorTree* tree;
};

// The names of the rules that hold, for a record as an author fills it in.
template <class T>
std::string Holding(const char* json) {
    T record;
    // Fields absent from the JSON keep their defaults, so "{}" asks about an untouched record.
    engine::ReadRecord(engine::ClassOf<T>(), &record, json);
    std::string names;
    // Looks for properties whose names begin with the six letters "Enable" and drops those
    // letters. The result follows the order in which the properties are declared, and each name is
    // followed by a space.
    for (const auto& property : engine::ClassOf<T>().Properties())
        if (property->name.starts_with("Enable") && property->get(*property, &record).template As<bool>())
            names += property->name.substr(6) + " ";
    return names;
}

TEST_F(GuideTest, EditorsShowTheFieldsThatMatter) {
    EXPECT_EQ(Holding<Plot::Condition>("{}"), "");
    EXPECT_EQ(Holding<Plot::Condition>(R"({"Type":5})"), "ID Num ");
    EXPECT_EQ(Holding<Plot::Dialog>("{}"), "ButtonStatus ");
    EXPECT_EQ(Holding<Plot::Dialog>(R"({"RoleStyle":1,"Descriptions":[],"ButtonStatus":2})"), "RoleId ");
    // Filling in RoleId brings up the role's further fields, which the previous record, with
    // RoleStyle alone, did not show.
    EXPECT_EQ(Holding<Plot::Dialog>(R"({"RoleStyle":1,"RoleId":"7","ButtonStatus":5,"CircleWaitTime":0})"),
              "RoleId RoleShowRhythm RoleHideRhythm RoleRotation ShowMirror ButtonStatus CircleWaitTime "
              "EffectExtend ");
    EXPECT_EQ(Holding<Plot::Focus>("{}"), "EffectExtend ");
    // While NodeName and FuncName are both empty, both are offered. Naming a GetDocParamFun brings
    // up DocFuncParams.
    EXPECT_EQ(Holding<Plot::Focus>(R"({"FocusType":1,"ViewName":"a","ShowHint":true,"GetDocParamFun":"f"})"),
              "NodeName FuncName GetDocParamFun DocFuncParams ");
    // The two names exclude each other, so filling in both leaves no rule holding, not even their
    // own.
    EXPECT_EQ(Holding<Plot::Focus>(R"({"FocusType":1,"ViewName":"a","NodeName":"n","FuncName":"f"})"), "");
    EXPECT_EQ(
        Holding<Plot::Focus>(R"({"FocusType":1,"ViewName":"a","FuncName":"f","ShowArrow":true})"),
        "FuncName FuncParams CanClick CanPress CanDrag ShowArrow ShowHint ArrowTrackAnim ArrowDirection "
        "ArrowOffset SizeArrow ");
    // Compared with the record before, NodeName brings Paths in place of FuncParams,
    // ArrowTrackAnim adds the duration, and ShowHint adds the hint fields and GetDocParamFun.
    EXPECT_EQ(Holding<Plot::Focus>(
                  R"({"FocusType":1,"ViewName":"a","NodeName":"n","ShowArrow":true,"ArrowTrackAnim":true,)"
                  R"("ShowHint":true})"),
              "NodeName Paths CanClick CanPress CanDrag ShowArrow ShowHint ArrowTrackAnim ArrowDirection "
              "ArrowOffset SizeArrow ArrowTrackDuration HintLocation HintOffset HintDocId GetDocParamFun ");
}

TEST_F(GuideTest, EveryFieldHasALabelAndSixteenHaveNamedValues) {
    int named = 0;
    // Kept by hand: a new class is checked only once its name is added here.
    for (const char* name : {"KeyValuePair",
                             "Condition",
                             "Dialog",
                             "Focus",
                             "MessageHead",
                             "MessageBody",
                             "Message",
                             "Plot",
                             "PlotClick",
                             "PlotDialog",
                             "PlotDialogFocus",
                             "PlotMessageFocus",
                             "PlotNotifyMessage",
                             "PlotWaitMessage",
                             "GuideOpera",
                             "PlotCondition",
                             "TriggerGuide",
                             "TriggerCondition",
                             "TriggerConditionInScene",
                             "TriggerConditionViewShow"}) {
        const engine::ClassInfo* type = engine::ClassInfo::Find(name);
        ASSERT_TRUE(type) << name;
        for (const auto& field : type->Properties()) {
            if (!field->stored) continue;
            // Markers are looked up by class and field name, so a field renamed without its marker
            // fails here.
            const Attribute::Markers* markers = Attribute::Find(*type, field->name);
            ASSERT_TRUE(markers && !markers->alias.Alias.empty()) << name << "." << field->name;
            // Adds 1 for a field that names an enum. The total of 16 has to be changed along with
            // the markers.
            named += !markers->numbers.EnumType.empty();
        }
    }
    EXPECT_EQ(named, 16);
}

TEST_F(GuideTest, MisspeltFieldsOfRecordsAreErrors) {
    // The unknown name sits in a record, in an element of a list, and in a record within a record,
    // so the check must reach all these depths.
    const std::pair<const char*, Table> cases[] = {
        {"PlotClick", {{"Focus", Table{{"NodName", "buy"}}}}},
        {"PlotClick", {{"Focus", Table{{"FuncParams", List{Table{{"key", "a"}}}}}}}},
        {"PlotNotifyMessage", {{"Message", Table{{"Head", Table{{"Key3", "a"}}}}}}},
    };
    for (const auto& [task, fields] : cases)
        EXPECT_THROW(tree->Load(Node(task, fields)), engine::ArgumentError) << task;
}

TEST_F(GuideTest, AStepRunsUntilItIsFinished) {
    std::string said;
    // Writes a step's number and "(" at its start and ")" at its end, so "1()2(" means that step 1
    // is over and step 2 is running.
    Plot::Plot::SetEvent([&](int32_t id) { said += std::to_string(id) + "("; },
                         [&](int32_t) { said += ")"; });
    tree->Load(Node("GuideOpera", {}, {Node("PlotClick"), Node("PlotDialog")}));
    tree->Run();
    const auto plots = Plot::BehaviorExtend::GetGuidePlots(*tree);
    ASSERT_EQ(plots.size(), 2u);
    EXPECT_EQ(plots[0]->ToString(), "1:PlotClick");
    EXPECT_EQ(plots[0]->ExecutionStatus, TaskStatus::Running);
    plots[0]->FinishPlot(false);
    // A second finish of the same step must not report a second end. The next step is looked for
    // only after a frame has passed.
    plots[0]->FinishPlot(true);
    Frames(1);
    EXPECT_EQ(said, "1()2(");
    EXPECT_EQ(plots[0]->ExecutionStatus, TaskStatus::Inactive);
    plots[1]->FinishPlot(false);
    Frames(1);
    EXPECT_EQ(said, "1()2()");
    EXPECT_EQ(tree->Status(), TaskStatus::Failure);

    // Finished before its first update.
    Plot::Plot::SetEvent([&](int32_t id) { plots[static_cast<size_t>(id - 1)]->FinishPlot(true); }, {});
    // The start handler now finishes each step while it is starting. Numbers begin at 1 because
    // the root is 0, hence id - 1 as the index. The tree must get through both steps within Run,
    // without a frame.
    tree->Run();
    EXPECT_EQ(tree->Status(), TaskStatus::Success);
}

TEST_F(GuideTest, AConditionRunsOneOfItsBranches) {
    struct Case {
        int children;
        std::vector<bool> answers;  // one for each question
        TaskStatus status;
        int asked;
    };
    // The first answer picks the branch: true the first child, false the second. Where there are
    // two children a second question follows, and its opposite answer must not change the outcome.
    // A lone child with a false answer leaves nothing to run, so the tree fails after one
    // question.
    for (const Case& c : std::initializer_list<Case>{{2, {true, false}, TaskStatus::Success, 2},
                                                     {2, {false, true}, TaskStatus::Failure, 2},
                                                     {1, {false}, TaskStatus::Failure, 1}}) {
        int asked = 0;
        Plot::PlotCondition::OnCheck.Set([&](std::shared_ptr<Plot::Condition> condition) {
            // Reverse is handed on to the handler and not applied by the node: an answer of true
            // still leads to the first branch.
            EXPECT_TRUE(condition->Reverse);
            // at throws if more questions come than the case has answers for.
            return static_cast<bool>(c.answers.at(static_cast<size_t>(asked++)));
        });
        List children{Node("Success")};
        if (c.children == 2) children.push_back(Node("Failure"));
        tree->Load(Node("PlotCondition", {{"Condition", Table{{"Reverse", true}}}}, children));
        tree->Run();
        EXPECT_EQ(tree->Status(), c.status);
        EXPECT_EQ(asked, c.asked);
    }
    // There are just two outcomes, so a third child is refused at loading.
    EXPECT_THROW(tree->Load(Node("PlotCondition", {}, {Node("Success"), Node("Success"), Node("Success")})),
                 engine::ArgumentError);
}

TEST_F(GuideTest, AConditionMayStopItsTree) {
    std::string said;
    Plot::Plot::SetEvent([&](int32_t) { said += "("; }, [&](int32_t) { said += ")"; });
    tree->Load(Node("GuideOpera", {}, {Node("PlotCondition", {}, {Node("PlotClick")}), Node("PlotDialog")}));
    // Stops the tree from inside the check, then answers true through the comma operator. The node
    // must notice the stop before it starts its branch.
    Plot::PlotCondition::OnCheck.Set([&](std::shared_ptr<Plot::Condition>) { return tree->Stop(), true; });
    tree->Run();
    EXPECT_EQ(said, "") << "no step starts in a stopped tree";
    // Without a handler the tree can still be run after the stop, and exactly one step starts.
    Plot::PlotCondition::OnCheck.Set({});
    tree->Run();
    EXPECT_EQ(said, "(");
}

TEST_F(GuideTest, TheEndOfAStepMayRunTheTreeAgain) {
    std::string said;
    int runs = 1;
    Plot::Plot::SetEvent([&](int32_t id) { said += std::to_string(id) + "("; },
                         [&](int32_t) {
                             said += ")";
                             // Asks for one more run from inside the end of a step. The counter is
                             // needed because a restart ends the running step, which would call
                             // this again without end.
                             if (runs-- > 0) tree->Run();
                         });
    tree->Load(Node("PlotClick"));
    tree->Run();
    // Loading ends step 0 of the old tree, and the handler asks for a run in the middle of it.
    // That run must use the new tree, where PlotClick is number 1.
    tree->Load(Node("GuideOpera", {}, {Node("PlotClick")}));
    EXPECT_EQ(said, "0()1(") << "the new tree";
    runs = 1;
    // Ends step 1, whose handler asks for another run while this one is under way; the two
    // requests together give one start.
    tree->Run();
    EXPECT_EQ(said, "0()1()1(") << "once, though asked twice";
    runs = 1;
    // Destroying the tree ends its step as well, but the run requested by the handler must come to
    // nothing.
    engine::Scene::DestroyNow(tree);
    EXPECT_EQ(said, "0()1()1()") << "no more, since the tree is gone";
}

class TriggerTest : public GuideTest {
  protected:
    TriggerTest() {
        Trigger::TriggerGuide::OnStartGuide.Set([this](int32_t id) { started += std::to_string(id) + " "; });
        // Leaves a "?" for each question and calls a guide done when its number equals done. Zero,
        // the initial value, matches none of the guides used here.
        Trigger::TriggerGuide::OnCheck.Set([this](int32_t id) {
            started += "?";
            return id == done;
        });
    }
    // Sends one action through the tree and returns the trace of it. The run must use the action
    // up, or the next run would react to it again.
    std::string Happens(int32_t action) {
        started.clear();
        Trigger::TriggerActionSelector::SetActionType(action);
        tree->Run();
        EXPECT_EQ(Trigger::TriggerActionSelector::ActionType(), Trigger::kNoAction);
        return started;
    }
    std::string started;
    int32_t done = 0;
};

TEST_F(TriggerTest, TheFirstGuideThatReactsStarts) {
    auto guide = [](int id, List actions, bool again, List children = {}) {
        return Node("TriggerGuide",
                    {{"GuideId", id}, {"ActionTypes", std::move(actions)}, {"CanReTrigger", again}},
                    std::move(children));
    };
    // Guide 1 reacts to 5 but its child fails, guide 2 takes 5 or 6, guide 3 may repeat, and guide
    // 4 keeps the default actions.
    tree->Load(Node("TriggerActionSelector", {},
                    {guide(1, {5}, false, {Node("Failure")}), guide(2, {5, 6}, false, {Node("Success")}),
                     guide(3, {6, 5}, true), Node("TriggerGuide", {{"GuideId", 4}})}));
    EXPECT_EQ(Happens(Trigger::kNoAction), "");
    EXPECT_EQ(Happens(0), "?4 ") << "a new trigger reacts to 0";
    EXPECT_EQ(Happens(7), "");
    // Guide 1 is asked about and dropped because of its failing child; guide 2 is asked about and
    // starts, so guide 3 is never reached.
    EXPECT_EQ(Happens(5), "??2 ");
    EXPECT_EQ(Happens(6), "?2 ");
    done = 2;
    // Guide 2 is asked about and found done. Guide 3 may start again at will, so it starts without
    // a question.
    EXPECT_EQ(Happens(6), "?3 ");
    EXPECT_EQ(Happens(6), "3 ") << "a guide found done is not asked about again";
    EXPECT_EQ(Happens(6), "3 ");

    const engine::LogCapture log;
    // The first guide has no number and keeps -1, which is logged as an error but does not keep
    // guide 9 from starting. With no start handler set, that start is only logged.
    tree->Load(Node("TriggerActionSelector", {}, {Node("TriggerGuide"), guide(9, {5}, true)}));
    Trigger::TriggerGuide::OnStartGuide.Set({});
    Happens(5);
    EXPECT_TRUE(log.Contains("[TriggerGuide] Error:Invalid GuideID:-1, 1:TriggerGuide"));
    EXPECT_TRUE(log.Contains("default start: 9"));
}

// A guide that is over as soon as it starts is itself an action, which may start the next guide.
TEST_F(TriggerTest, TheStartOfAGuideMayCauseTheNextAction) {
    tree->Load(Node("TriggerActionSelector", {},
                    {Node("TriggerGuide", {{"GuideId", 1}, {"ActionTypes", List{5}}}),
                     Node("TriggerGuide", {{"GuideId", 2}, {"ActionTypes", List{2}}})}));
    std::vector<int32_t> next;
    Trigger::TriggerGuide::OnStartGuide.Set([&](int32_t id) {
        started += std::to_string(id) + " ";
        // An empty list ends the chain. Otherwise the last entry becomes the next action, so {2,
        // 5} is used as 5, then 2.
        if (next.empty()) return;
        Trigger::TriggerActionSelector::SetActionType(next.back());
        next.pop_back();
        tree->Run();
    });
    next = {2, 5};  // the same action again, then another one
    Trigger::TriggerActionSelector::SetActionType(5);
    tree->Run();
    // Leaves time for runs that were requested from within a start handler.
    Frames(4);
    // Guide 1 starts for the first 5 and again for the second, then guide 2 for the 2. Each action
    // is handled once, although it was set during another's run.
    EXPECT_EQ(started, "?1 ?1 ?2 ");
    EXPECT_EQ(Trigger::TriggerActionSelector::ActionType(), Trigger::kNoAction);
}

TEST_F(TriggerTest, ConditionsAskTheScripts) {
    std::string asked;
    Trigger::TriggerCondition::OnCheck.Set([](std::shared_ptr<Plot::Condition> c) { return c->ID == "yes"; });
    Trigger::TriggerConditionInScene::OnCheck.Set([&](int32_t scene) {
        asked += std::to_string(scene) + " ";
        return scene == 12;
    });
    Trigger::TriggerConditionViewShow::OnCheck.Set([](std::string name) { return name == "open"; });
    struct Case {
        const char* task;
        Table fields;
        bool holds;
    };
    // An empty scene list holds without a question, while an absent one falls back to scene 0.
    // IsShowing false turns the answer about a view round. Reverse is again left to the handler,
    // which ignores it here.
    for (const Case& c : std::initializer_list<Case>{
             {"TriggerCondition", {{"Condition", Table{{"ID", "yes"}, {"Reverse", true}}}}, true},
             {"TriggerCondition", {}, false},
             {"TriggerConditionInScene", {{"TriggerScenes", List{}}}, true},
             {"TriggerConditionInScene", {}, false},
             {"TriggerConditionInScene", {{"TriggerScenes", List{2, 12, 14}}}, true},
             {"TriggerConditionViewShow", {{"ViewName", "open"}}, true},
             {"TriggerConditionViewShow", {{"ViewName", "shut"}}, false},
             {"TriggerConditionViewShow", {{"ViewName", "open"}, {"IsShowing", false}}, false},
             {"TriggerConditionViewShow", {{"ViewName", "shut"}, {"IsShowing", false}}, true}}) {
        tree->Load(Node(c.task, c.fields));
        tree->Run();
        EXPECT_EQ(tree->Status(), c.holds ? TaskStatus::Success : TaskStatus::Failure) << c.task;
    }
    // Scenes are asked about in order until one fits: 0 comes from the default list, then 2 and
    // 12, and 14 is not needed.
    EXPECT_EQ(asked, "0 2 12 ");

    Trigger::TriggerCondition condition;
    *condition.Condition = {225, "3", "1", true};
    // "[!]" marks Reverse, a known type is shown by name, and the two texts follow in brackets. An
    // unknown type, as below, is shown by its number.
    EXPECT_EQ(condition.ToString(), "[!]HasAlliance[3;1]");
    *condition.Condition = {999, "", "", false};
    EXPECT_EQ(condition.ToString(), "999[;]");
}

TEST_F(GuideTest, ACoverFollowsItsButton) {
    // The name is cut at the first "[" that has a "]" after it, so "a[1]b[2]" becomes "a"; stray
    // or swapped brackets stay as they are.
    for (const auto& [name, plain] : std::map<std::string, std::string>{
             {"ok_btn[3]", "ok_btn"}, {"a[1]b[2]", "a"}, {"a]", "a]"}, {"a]b[", "a]b["}, {"a", "a"}})
        EXPECT_EQ(WeakLoadController::WithoutParameter(name), plain);

    auto button = [](const char* name, float x) {
        auto* object = engine::SceneObject::Create(name);
        object->Add<engine::UIButton>();
        object->GetTransform().SetPosition({x, 0, 0});
        return object;
    };
    engine::SceneObject* first = button("ok_btn[12]", 1);
    engine::SceneObject* cover_object = engine::SceneObject::Create("cover");
    cover_object->Add<WeakLoadController>()->SetButton(&first->GetTransform());
    // Turns false once the cover is destroyed, which a plain pointer could not tell.
    const engine::Ref<engine::SceneObject> cover(cover_object);
    Frames(2);
    EXPECT_FALSE(first->IsActive());

    // The list shows the place again, with another of its buttons.
    first->GetTransform().SetPosition({5, 0, 0});
    // It differs from the first button only in its parameter and stands 0.005 away from the old
    // place, close enough for the cover to take it over and move to 1.005.
    engine::SceneObject* second = button("ok_btn[7]", 1.005f);
    first->SetActive(true);
    Frames(1);
    EXPECT_FALSE(second->IsActive());
    EXPECT_TRUE(first->IsActive());
    ASSERT_TRUE(cover);
    EXPECT_EQ(cover->GetTransform().Position().x, 1.005f);

    // Now 0.015 away from the cover, which is too far: with no button left at its place the cover
    // removes itself, and the button stays visible.
    second->GetTransform().SetPosition({1.02f, 0, 0});
    second->SetActive(true);
    Frames(1);
    EXPECT_FALSE(cover) << "nothing stands at the place";
    EXPECT_TRUE(second->IsActive());

    engine::SceneObject* other = engine::SceneObject::Create("cover");
    other->Add<WeakLoadController>()->SetButton(&second->GetTransform());
    other->SetActive(false);
    Frames(1);
    EXPECT_TRUE(second->IsActive()) << "a hidden cover gives its button back";
}

}  // namespace
}  // namespace game::BTGuide
