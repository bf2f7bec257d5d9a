/*
 * Runs small behavior trees and compares the trace they write with the expected one. A leaf
 * appends "name(" when it starts and ")" when it ends, and the tree appends " ended" at its own
 * end, so "w()f() ended" shows order and completion at once. The trace and the work for a leaf are
 * globals, because Load makes the leaves and the tests hold no pointer to them; the fixture clears
 * both for each test.
 */
#include "platform/trees/behavior_tree.h"

#include "engine_test.h"
#include "platform/engine/class_builder.h"
#include "platform/trees/describe.h"

namespace engine {
namespace {

std::string s_said;

// Tells what happens to it, and does what the test wants at its first update.
struct Leaf : Task {
    std::string result = "Success";
    // With 2, the first two updates answer Running and the third gives the result.
    int passes = 0;
    static inline std::function<void()> at_update;

    void Start() override {
        s_said += name + "(";
        // The name is written first, so "b()" in a trace shows that End follows even a Start that
        // threw.
        if (result == "throws") throw std::runtime_error("no");
    }
    TaskStatus Update() override {
        // Emptied before the call, so work that restarts the tree is not run again by the new
        // leaf. The leaf reads its fields afterwards, so it must outlive whatever its work does to
        // the tree.
        if (auto work = std::exchange(at_update, nullptr)) work();
        if (passes-- > 0) return TaskStatus::Running;
        return result == "Success" ? TaskStatus::Success : TaskStatus::Failure;
    }
    void End() override { s_said += ")"; }
};

void Describe(Class<Leaf>& c) {
    c.Base<Task>().Field("result", &Leaf::result).Field("passes", &Leaf::passes).Constructor<>();
}

Table Make(const char* task, const char* name, List children, Table fields = {}) {
    return {{"task", task}, {"name", name}, {"children", std::move(children)}, {"fields", std::move(fields)}};
}
Value Node(const char* name, const char* result = "Success", int passes = 0) {
    return Make("Leaf", name, {}, {{"result", result}, {"passes", passes}});
}

class BehaviorTreeTest : public EngineTest {
  protected:
    BehaviorTreeTest() {
        DescribeTrees();
        DescribeAll<Leaf>();
        s_said.clear();
        Leaf::at_update = nullptr;
        tree = SceneObject::Create("tree")->Add<BehaviorTree>();
        tree->onEnded.Add([](BehaviorTree*) { s_said += " ended"; });
    }
    // The number at the end is the status: 0 while running, 1 for failure, 2 for success.
    std::string Run(const Value& definition, int frames = 0) {
        s_said.clear();
        tree->Load(definition);
        tree->Run();
        Frames(frames);
        return s_said + " " + std::to_string(static_cast<int>(tree->Status()));
    }
    BehaviorTree* tree;
};

TEST_F(BehaviorTreeTest, CompositesRunWhatTheyShould) {
    const Value fails = Node("f", "Failure"), works = Node("w"), breaks = Node("b", "throws");
    Table off = Node("x").As<Table>();
    off.Set("disabled", true);
    struct Case {
        const char* task;
        List children;
        const char* said;
    };
    // A disabled child is passed over and a throwing one counts as failed. With nothing to run, a
    // Sequence succeeds and a Selector fails. In the last case the inner Sequence fails at f, so
    // the Selector tries its second child.
    for (const Case& c : std::initializer_list<Case>{
             {"Sequence", {works, fails, works}, "w()f() ended 1"},
             {"Sequence", {works, off, works}, "w()w() ended 2"},
             {"Sequence", {works, breaks, works}, "w()b() ended 1"},
             {"Sequence", {}, " ended 2"},
             {"Sequence", {off}, " ended 2"},
             {"Selector", {fails, works, works}, "f()w() ended 2"},
             {"Selector", {breaks, off, works}, "b()w() ended 2"},
             {"Selector", {fails}, "f() ended 1"},
             {"Selector", {}, " ended 1"},
             {"Selector", {Make("Sequence", "s", {works, fails}), works}, "w()f()w() ended 2"}})
        EXPECT_EQ(Run(Make(c.task, "root", c.children)), c.said);
}

TEST_F(BehaviorTreeTest, ARunLastsUntilItsTasksAreDone) {
    const Table slow = Make("Sequence", "root", {Node("a", "Success", 2), Node("b")});
    EXPECT_EQ(Run(slow, 1), "a( 0");
    // The leaf a ends at its third update, so five frames that counted would have finished it.
    tree->Owner().SetActive(false);
    Frames(5);
    EXPECT_EQ(s_said, "a(") << "it rests while its object does";
    tree->Owner().SetActive(true);
    Frames(2);
    EXPECT_EQ(s_said, "a()b() ended");

    Run(slow);
    Scene::Destroy(&tree->Owner());
    Frames(3);
    EXPECT_EQ(s_said, "a()") << "what runs is ended, but the tree did not come to its end";
}

// A step's callback may do anything to the tree that it belongs to.
TEST_F(BehaviorTreeTest, TasksMayStopRestartReplaceAndDestroyTheirTree) {
    const Table two = Make("Sequence", "root", {Node("a"), Node("b")});
    struct Case {
        std::function<void()> work;
        const char* said;
    };
    // A run cut short closes its open leaf without " ended"; a run that gets to its end says so.
    // Destroying the object comes last because the cases share one tree.
    for (const Case& c :
         std::initializer_list<Case>{{[this] { tree->Stop(); }, "a()"},
                                     {[this] { tree->Run(); }, "a()a()b() ended"},
                                     {[this] { tree->Load(Node("new")); }, "a()"},
                                     {[this] { tree->Load(Node("new")), tree->Run(); }, "a()new() ended"},
                                     {[this] { Scene::DestroyNow(&tree->Owner()); }, "a()"}}) {
        Leaf::at_update = c.work;
        Run(two, 0);
        Frames(3);
        EXPECT_EQ(s_said, c.said);
    }
}

TEST_F(BehaviorTreeTest, AFaultyDefinitionLeavesTheTreeAsItWas) {
    tree->Load(Node("old"));
    std::string deep = "{\"task\":\"Leaf\"}";
    for (int i = 0; i < 200; ++i)
        deep = R"({"task":"Sequence","children":[)" + deep + "]}";
    for (const std::string& text :
         {std::string("["), std::string("{}"), std::string(R"({"task":"Transform"})"),
          std::string(R"({"task":"Task"})"), std::string(R"({"task":"Leaf","fields":{"result":[1]}})"),
          std::string(R"({"task":"Leaf","fields":{"resullt":"x"}})"),
          std::string(R"({"task":"Sequence","childs":[{"task":"Leaf"}]})"),
          std::string(R"({"task":"Leaf","children":[{"task":"Leaf"}]})"), deep})
        EXPECT_THROW(tree->Load(text), Error) << text.substr(0, 60);
    Value wide = Node("x");  // few tables that stand for more tasks than there is room for
    // Each round uses the last value twice, so 60 rounds stand for 2 to the 60th leaves. The load
    // has to refuse them by count, before it builds them.
    for (int i = 0; i < 60; ++i)
        wide = Make("Sequence", "x", {wide, wide});
    EXPECT_THROW(tree->Load(wide), ArgumentError);
    tree->Run();
    EXPECT_EQ(s_said, "old() ended");
    tree->Load(std::string(R"({"task":"Leaf","name":"text"})"));
    tree->Run();
    EXPECT_EQ(s_said, "old() endedtext() ended");
}

}  // namespace
}  // namespace engine
