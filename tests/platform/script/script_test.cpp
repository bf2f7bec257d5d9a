/*
 * Checks the bridge between C++ classes and scripts by running short scripts and comparing their
 * results as text. The classes at the top exist to be described to the bridge: Desk offers static
 * functions for conversions and overloads, Courier is shared by both sides and holds functions,
 * and Animal and Dog are components that can be destroyed. The fixture describes them, creates a
 * ScriptState and binds the classes; Run then executes a text and joins its results or gives the
 * error after "! ". Globals persist between calls of Run within a test, and many cases build on
 * that.
 */
#include "platform/script/script_state.h"

#include "engine_test.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/manual.h"
#include "platform/script/libraries.h"
#include "platform/script/looper.h"

namespace engine {
namespace {

// The two enumerations are described differently. Mood is a plain number in scripts, so its values
// can be added up. Colour is told apart from numbers, which lets Desk.Paint choose between its two
// forms: Paint(1, 1) is a size and Paint(1, Colour.Blue) a colour.
enum class Mood { Calm, Angry };
enum class Colour { Red, Blue };

struct Item {
    int id = 0;
    std::string label;
    std::vector<int> marks;
    void Mark(int mark) { marks.push_back(mark); }
};
void Describe(Class<Item>& c) {
    c.Constructor<>()
        .Field("id", &Item::id)
        .Field("label", &Item::label)
        .Field("marks", &Item::marks)
        .Method("Mark", &Item::Mark)
        .ForScripts();
}

// Speak is virtual and is described here only, so a script that calls it on a Dog gets "wuff"
// through the override. Its default of 1 makes the argument optional, and the manual lists it as
// [whole number = 1].
struct Animal : Component {
    int legs = 4;
    Event<std::string> onSound;
    virtual std::string Speak(int times) { return std::string(static_cast<size_t>(times), 'm'); }
    void Shout() { onSound("aaa"); }
};
void Describe(Class<Animal>& c) {
    c.Base<Component>()
        .Field("legs", &Animal::legs)
        .Method("Speak", &Animal::Speak, Defaults(1))
        .Method("Shout", &Animal::Shout)
        .Event("onSound", &Animal::onSound)
        .ForScripts();
}
struct Dog : Animal {
    std::string Speak(int) override { return "wuff"; }
};
void Describe(Class<Dog>& c) {
    c.Base<Animal>().ForScripts();
}

// A value that scripts know as a text.
struct Seal {
    std::string text;
};
// Applied on the way to scripts, with MakeSeal for the way back. The added word shows that both
// ran: 'letter' becomes a Seal with that text and returns as the plain string "sealed letter".
Value OpenSeal(const Seal& seal) {
    return "sealed " + seal.text;
}
Seal MakeSeal(const Value& value) {
    return {value.As<std::string>()};
}
void Describe(Class<Seal>& c) {
    c.AsPlainValue<OpenSeal, MakeSeal>();
}

// Shared by scripts and client, with a function that either may set.
struct Courier : std::enable_shared_from_this<Courier> {
    static inline int s_alive = 0;
    static inline std::shared_ptr<Courier> s_on_duty;
    Courier() { ++s_alive; }
    ~Courier() { --s_alive; }
    std::shared_ptr<Courier> Rest() { return shared_from_this(); }
    // Stores any script value, even a table that contains this courier. The member is named in
    // KeepsScripts below, so that such a ring between client and scripts can still be freed.
    void Carry(Value value) { load = std::move(value); }
    Value load;

    Function<int(int)> on_arrival;
    Event<int> on_way;
    std::vector<Item> items{{1, "hat", {}}, {2, "box", {}}};
    std::vector<std::string> notes;
    std::vector<Vector3> stops;
    Vector3 place;
};
void Describe(Class<Courier>& c) {
    // Vectors and lists of plain values read from these members are copies, whereas records in
    // items write through to the courier. The on_duty field is static and is the tests' way to
    // hand a courier from one side to the other.
    c.Constructor<>()
        .Method("Rest", &Courier::Rest)
        .State("on_arrival", &Courier::on_arrival)
        .State("items", &Courier::items)
        .State("notes", &Courier::notes)
        .State("stops", &Courier::stops)
        .State("place", &Courier::place)
        .Event("on_way", &Courier::on_way)
        .StaticField("on_duty", &Courier::s_on_duty)
        .Constant("SPEED", 30)
        .Method("Carry", &Courier::Carry)
        .KeepsScripts(&Courier::load)
        .ForScripts();
}

struct Desk {
    // These statics outlive a single test. The fixture clears s_kept when it ends, but s_count and
    // s_item keep their last values, so the case that adds 5 to count and expects 5 relies on
    // being the first to write it.
    static inline int s_count = 0;
    static inline Function<int(int)> s_kept;
    static inline std::shared_ptr<Item> s_item = std::make_shared<Item>();

    // Three functions share the script name Pick, and the kind of the argument decides: 3 gives
    // "int", '3' gives "text" and a transform gives "transform".
    static std::string Pick(int) { return "int"; }
    static std::string Pick2(std::string_view) { return "text"; }
    static std::string Pick3(Transform*) { return "transform"; }
    // The text parameter is an out value. A script passes a placeholder for it and gets two
    // results, so Load('a', '') returns 0 and "content of a"; leaving the placeholder out is an
    // error.
    static int Load(std::string_view path, std::string& text) {
        text = "content of " + std::string(path);
        return 0;
    }
    // Whole numbers up to 2^53 return as ordinary numbers. 9007199254740993 is one more, has no
    // exact double, and so comes back as a 64-bit cdata.
    static int64_t Echo(int64_t value) { return value; }
    static void Fail() { throw InputOutputError("Disk full"); }
    static int Call(Function<int(int)> f, int x) { return f(x); }
    static void Keep(Function<int(int)> f) { s_kept = f; }
    // Holds only if the same script function, passed twice, arrives as equal Function values.
    static bool SameAsKept(Function<int(int)> f) { return f == s_kept; }
    static Table Round(Table table) { return table; }
    static std::vector<std::string> Reverse(std::vector<std::string> list) {
        return {list.rbegin(), list.rend()};
    }
    static std::shared_ptr<Item> Shared() { return s_item; }
    static void Put(std::shared_ptr<Item> item) { s_item = std::move(item); }
    // Takes an Item by reference, and a script may pass a plain table with the fields instead:
    // {label = 'y', id = 8} gives "y8".
    static std::string Label(const Item& item) { return item.label + std::to_string(item.id); }
    static std::vector<int> Doubled(std::vector<int> numbers) {
        for (int& number : numbers)
            number *= 2;
        return numbers;
    }
    static std::map<int, std::string> Seats(std::map<int, std::string> seats) {
        seats[40] = "new";
        return seats;
    }
    static std::set<std::string> Kinds(std::set<std::string> kinds) { return kinds; }
    // The list must not be empty, since front has nothing to return then.
    static std::string Named(std::vector<Transform*> all) { return all.front()->Name(); }
    // Shares the name Send with SendAt. With a default for the last number it takes two or three
    // arguments, so ('a', 7, 8) could fit both once 7 is read as a text; the form that needs no
    // such conversion wins. ('a', 7) is refused, because it looks like SendAt with a number
    // forgotten.
    static std::string Send(std::string, std::string, int) { return "to a house"; }
    static std::string SendAt(std::string, int, int) { return "at an hour"; }
    static std::string Paint(float, float) { return "size"; }
    static std::string PaintIn(float, Colour colour) { return "colour " + std::to_string(int(colour)); }
    static Seal Reseal(Seal seal) { return seal; }
    static Mood Turn(Mood mood) { return mood == Mood::Calm ? Mood::Angry : Mood::Calm; }
};
void Describe(Class<Desk>& c) {
    c.Static("Pick", &Desk::Pick)
        .Static("Pick", &Desk::Pick2)
        .Static("Pick", &Desk::Pick3)
        .Static("Load", &Desk::Load)
        .Static("Echo", &Desk::Echo)
        .Static("Fail", &Desk::Fail)
        .Static("Call", &Desk::Call)
        .Static("Keep", &Desk::Keep)
        .Static("SameAsKept", &Desk::SameAsKept)
        .Static("Round", &Desk::Round)
        .Static("Reverse", &Desk::Reverse)
        .Static("Shared", &Desk::Shared)
        .Static("Put", &Desk::Put)
        .Static("Label", &Desk::Label)
        .Static("Doubled", &Desk::Doubled)
        .Static("Seats", &Desk::Seats)
        .Static("Kinds", &Desk::Kinds)
        .Static("Named", &Desk::Named)
        .Static("Turn", &Desk::Turn)
        .Static("Send", &Desk::Send, Defaults(0))
        .Static("Send", &Desk::SendAt)
        .Static("Paint", &Desk::Paint)
        .Static("Paint", &Desk::PaintIn)
        .Static("Reseal", &Desk::Reseal)
        .StaticField("count", &Desk::s_count)
        .ForScripts();
}

class ScriptTest : public EngineTest {
  protected:
    // The classes, enumerations and runtime are described before the state is created, and
    // BindClasses comes last to make them known to it.
    ScriptTest() {
        DescribeAll<Item, Animal, Dog, Seal, Courier, Desk>();
        NamedEnumeration<Colour>("Colour").Name("Red", Colour::Red).Name("Blue", Colour::Blue);
        Enumeration<Mood>("Mood").Name("Calm", Mood::Calm).Name("Angry", Mood::Angry);
        DescribeScriptRuntime();
        // Modules are looked up in files, and an empty optional means that there is none by that
        // name. The loader keeps a pointer to this fixture; files is declared before state and
        // thus destroyed after it.
        state = std::make_unique<ScriptState>(
            ScriptLoader{[this](const std::string& name) -> std::optional<std::string> {
                             auto file = files.find(name);
                             if (file == files.end()) return std::nullopt;
                             return file->second;
                         },
                         nullptr});
        state->BindClasses();
    }
    ~ScriptTest() override {
        // This body runs before the members are destroyed, so script functions kept in statics are
        // let go while their state still exists, and no test inherits them.
        Desk::s_kept = nullptr;
        Courier::s_on_duty = nullptr;
    }

    // Joins the results with spaces; nil reads as "nothing". An error comes back as "! " and its
    // message, so a case compares both kinds of outcome as plain text.
    std::string Run(const std::string& text) {
        try {
            std::string joined;
            for (const Value& value : state->RunText(text, "test"))
                joined += (joined.empty() ? "" : " ") + value.Describe();
            return joined;
        } catch (const ScriptError& error) {
            // The place is left out: a tail call has none.
            std::string text = error.what();
            // Drops the 8 characters of "test:1: ". An error from a later line of the script keeps
            // its place.
            if (text.rfind("test:1: ", 0) == 0) text = text.substr(8);
            // Without a traceback find gives npos, and substr then keeps the whole message.
            return "! " + text.substr(0, text.find("\nstack traceback"));
        }
    }

    std::map<std::string, std::string> files;
    std::unique_ptr<ScriptState> state;
};

TEST_F(ScriptTest, ContainersAreTables) {
    EXPECT_EQ(Run("return table.concat(Desk.Doubled({1, -2, 3}), ' ')"), "2 -4 6");
    EXPECT_EQ(Run("return table.concat(Desk.Doubled({'2', '0'}), ' ')"), "4 0");
    EXPECT_EQ(Run("return #Desk.Doubled({}), #Desk.Doubled(Desk.Doubled({5}))"), "0 1");
    // Seats adds key 40 itself, which shows that the returned table is the converted map. Number
    // keys stay numbers, negative ones too, so the text '7' finds nothing.
    EXPECT_EQ(Run("local s = Desk.Seats({[7] = 'a', [-1] = 'b'}) return s[7], s[-1], s[40], s['7']"),
              "a b new nothing");
    EXPECT_EQ(Run("return table.concat(Desk.Kinds({'b', 'a', 'b'}))"), "ab");
    // A text that is no number, a number too large for an int, and a text as the key of a map with
    // int keys must each fail instead of being bent into shape.
    for (const char* wrong : {"Desk.Doubled({1, 'x'})", "Desk.Doubled({1, 1e300})", "Desk.Seats({x = 'a'})"})
        EXPECT_EQ(Run(wrong).substr(0, 1), "!") << wrong;
    // A list of objects holds no gaps.
    state->SetGlobal("gone", &SceneObject::Create("gone")->GetTransform());
    EXPECT_EQ(Run("return Desk.Named({gone})"), "gone");
    // The global still refers to the destroyed object. The call must be refused before Named uses
    // the first element.
    Scene::DestroyNow(Scene::Find("gone"));
    EXPECT_EQ(Run("return Desk.Named({gone})").substr(0, 1), "!");
}

TEST_F(ScriptTest, ScriptsReadBackTheirListener) {
    state->SetGlobal("dog", SceneObject::Create("dog")->Add<Dog>());
    // Reading the event gives back the very function that was assigned, not a new wrapper around
    // it.
    EXPECT_EQ(Run("local f = function() end dog.onSound = f return dog.onSound == f"), "true");
    EXPECT_EQ(Run("dog.onSound = nil return dog.onSound"), "nothing");
}

TEST_F(ScriptTest, NumbersKeepTheirDigitsAsTextsAndKeys) {
    // Sixteen-digit numbers keep all their digits as text, while 0.1 + 0.2 still shows as the
    // short "0.3". Reverse turns the four entries around, so index 4 holds the first one given.
    // Among table keys, the text '5' and the number 5 stay different, and '007' keeps its zeros.
    // tostring, format and concat in scripts follow the same rule for long numbers.
    static constexpr struct {
        const char* script;
        const char* result;
    } kCases[] = {
        {"return Desk.Reverse({1234567890123456, 9007199254740993LL, 0.1 + 0.2, -7})[4]", "1234567890123456"},
        {"return Desk.Reverse({1234567890123456, 9007199254740993LL, 0.1 + 0.2, -7})[3]", "9007199254740993"},
        {"return Desk.Reverse({1234567890123456, 9007199254740993LL, 0.1 + 0.2, -7})[2]", "0.3"},
        {"local t = Desk.Round({[123456789012345] = 'a', [123456789012346] = 'b', name = 'c', [0.5] = 'd'})\n"
         "return t[123456789012345], t[123456789012346], t.name, t[0.5]",
         "a b c d"},
        {"local t = Desk.Round({['5'] = 'text'}) return t['5'], t[5]", "text nothing"},
        {"return tostring(1234567890123456), tostring(-5), tostring(0.5), tostring(1/0), tostring(nil)",
         "1234567890123456 -5 0.5 inf nil"},
        {"local id = 1234567890123456\n"
         "return ('%s|%d|%.1f|%s'):format(id, id, id, 0.5), table.concat({'a', id, 'c'}, ','), "
         "('%.17g'):format(1.7976931348623157e308), pcall(table.concat, {id, {}})",
         "1234567890123456|1234567890123456|1234567890123456.0|0.5 a,1234567890123456,c "
         "1.7976931348623157e+308 false invalid value (table) at index 2 in table for 'concat'"},
        {"local t = Desk.Round({'first', ['007'] = 'agent'}) return t[1], t['007']", "first agent"},
    };
    for (const auto& test : kCases)
        EXPECT_EQ(Run(test.script), test.result) << test.script;
}

TEST_F(ScriptTest, ValuesKeepTheirMeaningBothWays) {
    // Overloads and conversions come first, then errors, members and constants. A failed call
    // names the method and lists the kinds it takes; if there is one form, it also says which kind
    // it expected. An error thrown in C++ reaches the script as its bare message, and one raised
    // two calls deep, through Desk.Call, still arrives as "inner".
    static constexpr struct {
        const char* script;
        const char* result;
    } kCases[] = {
        {"return Desk.Pick(3), Desk.Pick('3'), Desk.Pick(SceneObject.Create('x').transform)",
         "int text transform"},
        {"return Desk.Load('a', '')", "0 content of a"},
        {"return Desk.Load('a')", "! invalid arguments to method: Desk.Load; it takes (text, out text)"},
        {"return Desk.Pick({})",
         "! invalid arguments to method: Desk.Pick; it takes (whole number) or (text) or (Transform)"},
        {"return Desk.Echo(2^53)", "9007199254740992"},
        {"local big = Desk.Echo(9007199254740993LL); return type(big), tostring(big), Desk.Echo(big) == big",
         "cdata 9007199254740993LL true"},
        {"return Desk.Echo(0.5)",
         "! invalid arguments to method: Desk.Echo: expected a whole number, got a number; it takes "
         "(whole number)"},
        {"return Desk.Fail()", "! Disk full"},
        {"return select(2, pcall(Desk.Fail))", "Disk full"},
        {"return table.concat(Desk.Reverse({'a', 'b', 'c'}), '')", "cba"},
        {"local t = Desk.Round({a = 1, b = {c = 'deep'}, [3] = true}); return t.a, t.b.c, t[3]",
         "1 deep true"},
        {"return Desk.Call(function(x) return x * 2 end, 21)", "42"},
        {"return Desk.Call(function(x) return Desk.Call(function(y) error('inner') end, x) end, 1)",
         "! inner"},
        {"Desk.count = Desk.count + 5; return Desk.count", "5"},
        {"Desk.nothing = 1", "! Desk has no member \"nothing\" to write"},
        {"return Desk.nothing", "nothing"},
        {"local i = Item(); i.id = 7; i.label = 'x'; i.marks = {1, 2}; return Desk.Label(i), #i.marks",
         "x7 2"},
        {"return Desk.Label({label = 'y', id = 8})", "y8"},
        {"Desk.Shared().id = 9; return Desk.Shared().id, Desk.Shared() == Desk.Shared()", "9 true"},
        {"local i = Item(); Desk.Put(i); local t = {[Desk.Shared()] = 'kept'} return t[i]", "kept"},
        {"return Desk.Turn(Mood.Calm) == Mood.Angry", "true"},
        {"local v = Vector3(1, 2); v.x = 5; return v.x, v.y, v.z, v:add(Vector3(1, 1, 1)).y", "5 2 0 3"},
        {"return tostring(Vector3(1, 2.5))", "Vector3(1, 2.5, 0)"},
        {"return Vector3.add(5)", "! Vector3:add needs its object in front (use \":\")"},
        {"return #'\\0a\\255', Desk.Pick('\\0')", "3 text"},
        // A number stands for a text, unless something was forgotten.
        {"return Desk.Send('a', 7, 8), Desk.Send('a', 'b'), Desk.Send(5, 'b')",
         "at an hour to a house to a house"},
        {"return Desk.Send('a', 7)",
         "! invalid arguments to method: Desk.Send; it takes (text, text, [whole number = 0]) or (text, "
         "whole "
         "number, whole number)"},
        {"return Desk.Paint(1, 1), Desk.Paint(1, Colour.Blue), Colour.Red == Colour.Red",
         "size colour 1 true"},
        {"Mood.Calm = 3", "! \"Calm\" is a constant and can't be changed"},
        {"Courier().SPEED = 3", "! \"SPEED\" is a constant and can't be changed"},
        {"local all = 0 for name, mood in pairs(Mood) do all = all + #name + mood end return all, "
         "Courier.SPEED",
         "10 30"},
        {"return Desk.Reseal('letter'), type(Desk.Reseal('letter'))", "sealed letter string"},
        {"return Desk.Reverse('one')",
         "! invalid arguments to method: Desk.Reverse: expected a list, got a text; put braces around it: "
         "{'one'}; it takes (list of text)"},
        {"local c = Courier() return c == c:Rest()", "true"},
    };
    // The cases share one state and run in order, so what one leaves in a global or in a static of
    // Desk is there for the next.
    for (const auto& test : kCases)
        EXPECT_EQ(Run(test.script), test.result) << test.script;
}

TEST_F(ScriptTest, ThePageOfClassesTellsHowEachMemberIsUsed) {
    const std::string page = ScriptManual();
    for (const char* line : {
             "\n## Dog\n\nHas all members of Animal.\n",
             "\n    .legs: whole number\n",
             "\n    .onSound: function(text)\n",
             "\n    :Speak([whole number = 1]) -> text\n",
             "\n    Desk.Load(text, out text) -> whole number, text\n",
             "\n    Desk.Call(function(whole number) -> whole number, whole number) -> whole number\n",
             "\n    Desk.Reverse(list of text) -> list of text\n",
             "\n    Desk.Shared() -> Item\n",
             "\n    Item()",
             "\n    Mood.Angry = 1\n",
         })
        EXPECT_NE(page.find(line), std::string::npos) << line;

    // Everything that the page lists besides classes is there.
    OpenScriptLibraries(*state);
    // The looper puts its own functions into the state, and the manual lists those too, so it has
    // to be prepared before the names are looked up.
    SceneObject::Create("Game")->Add<ScriptLooper>()->Prepare(*state);
    std::istringstream runtime(kRuntimeManual);
    int listed = 0;
    for (std::string line; std::getline(runtime, line);) {
        // Entries are the lines indented by four spaces. The name ends at the first bracket or
        // space, so an entry "    Run(text)" would give "Run".
        if (line.rfind("    ", 0) != 0) continue;
        const std::string name = line.substr(4, line.find_first_of("( ", 4) - 4);
        EXPECT_NE(Run("return " + name + " ~= nil"), "false") << name;
        ++listed;
    }
    // Keeps the loop from passing on a manual in which it found no entries.
    EXPECT_GT(listed, 10);
}

TEST_F(ScriptTest, ArgumentsHaveTheNamesThatTheBuildHasFound) {
    // Each line holds a method, one letter per argument for its kind, and the names. A line is
    // used if its letters fit the described arguments, with "?" fitting anything: "ww" doesn't fit
    // Desk.Call, whose first argument is a function, and "tt" has one too many for Desk.Echo. For
    // Desk.Reverse the exact "l" beats "?", and the later "-" doesn't displace the name found.
    SetArgumentNames(
        "Desk.Load t? path text\nDesk.Call ?w f x\nDesk.Call ww wrong kinds\nDesk.Echo tt too many\n"
        "Desk.Reverse ? other\nDesk.Reverse l names\nDesk.Reverse l -\n");
    SetMeaning("Desk.Echo", "what was given");
    const std::string page = ScriptManual();
    for (const char* line :
         {"\n    Desk.Load(path: text, out text: text) -> whole number, text\n",
          "\n    Desk.Call(f: function(whole number) -> whole number, x: whole number) -> ",
          "\n    Desk.Reverse(names: list of text) -> list of text\n",
          "\n    :add_onSound(listener: function(text))\n",
          "\n    Desk.Echo(whole number) -> whole number\n        what was given\n"})
        EXPECT_NE(page.find(line), std::string::npos) << line;
    // The names belong to the whole process and not to this fixture, so they are removed for the
    // tests that follow.
    SetArgumentNames("");
}

TEST_F(ScriptTest, ObjectsHaveOneIdentityAndReportTheirEnd) {
    // The component is used as a table key and found again through GetComponent with the name of
    // its base class, which works only if both calls give the same script object.
    EXPECT_EQ(Run("o = SceneObject.Create('box'); d = o:AddComponent('Dog'); t = {[d] = 'kept'}\n"
                  "return d:Speak(), d.legs, t[o:GetComponent('Animal')], d.object == o, d.name"),
              "wuff 4 kept true box");
    // A listener added twice is called twice, so the first Shout adds six letters. Removing it
    // once leaves one call and three more letters, and nil clears the rest: nine in all.
    EXPECT_EQ(Run("heard = ''; f = function(s) heard = heard .. s end; d:add_onSound(f); d:add_onSound(f); "
                  "d:Shout()\n"
                  "d:remove_onSound(f); d:Shout(); d.onSound = nil; d:Shout(); return heard"),
              "aaaaaaaaa");
    // The script still holds o and d. From here on, calls and reads through them must raise an
    // error, while tostring still answers.
    Scene::DestroyNow(Scene::Find("box"));
    EXPECT_EQ(Run("return d:Speak()"), "! the object has been destroyed");
    EXPECT_EQ(Run("return d.legs"), "! the object has been destroyed");
    EXPECT_EQ(Run("return tostring(d)"), "destroyed object");
    EXPECT_EQ(Run("return SceneObject.Find('box')"), "nothing");
}

TEST_F(ScriptTest, FunctionsOutliveTheirStateWithoutHarm) {
    EXPECT_EQ(Run("f = function(x) return x + 1 end; Desk.Keep(f); return Desk.SameAsKept(f), "
                  "Desk.SameAsKept(function() end)"),
              "true false");
    EXPECT_EQ(Desk::s_kept(1), 2);
    // A second copy of the function, held by the client, which must stay callable after the state
    // is gone: it then logs a message and returns 0, the default of its result type.
    auto kept = Desk::s_kept;
    state.reset();
    LogCapture log;
    EXPECT_EQ(Desk::s_kept(1), 0);
    EXPECT_TRUE(log.Contains("func has been disposed"));
}

TEST_F(ScriptTest, FunctionsOfTheClientCanBeWrappedAndGivenBack) {
    auto courier = Courier::s_on_duty = std::make_shared<Courier>();
    const Function<int(int)> own = [](int x) { return x + 1; };
    courier->on_arrival = own;
    // Reading the member twice must give the same script function, or the comparison would fail.
    EXPECT_EQ(Run("old = Courier.on_duty.on_arrival return old(4), old == Courier.on_duty.on_arrival"),
              "5 true");
    EXPECT_EQ(Run("return old('x')").substr(0, 1), "!");
    // The script function calls the client's own inside it: (1 + 1) * 10 = 20.
    Run("Courier.on_duty.on_arrival = function(x) return old(x) * 10 end");
    EXPECT_EQ(courier->on_arrival(1), 20);
    // Giving the function back must unwrap it. If it were wrapped once more, it would no longer
    // equal the one set at the start.
    Run("Courier.on_duty.on_arrival = old");
    EXPECT_EQ(courier->on_arrival, own);

    // Of several listeners, a script gets one function that calls them all.
    int sum = 0;
    courier->on_way.Add([&](int x) { sum += x; });
    courier->on_way.Add([&](int x) { sum += 10 * x; });
    // The name all stands for both listeners at the time of reading, and the assignment replaces
    // them with one function. Calling with 1 passes 2 on, so sum becomes 2 + 20 = 22. If all
    // followed the event instead, the new function would call itself.
    Run("local c = Courier.on_duty local all = c.on_way c.on_way = function(x) all(x + 1) end");
    courier->on_way(1);
    EXPECT_EQ(sum, 22);
    Run("old = nil");
}

TEST_F(ScriptTest, AnInstanceWhoseFunctionMentionsItIsFreed) {
    // Three rounds of a full collection, each followed by an empty script, so that instances which
    // need more than one pass to be freed are gone as well.
    const auto collect = [this] {
        for (int i = 0; i < 3; ++i) {
            state->CollectGarbage();
            Run("");
        }
    };
    // Each of these five couriers is held by its own functions and by the table it carries, a ring
    // through client and scripts that no one else refers to.
    Run("for i = 1, 5 do local c = Courier() c.on_arrival = function() return #c.items end\n"
        "c.on_way = function() c = nil end c:Carry({c}) end");
    // This courier is held by the client alone, the next by a script global. With the five above
    // that makes 7, and just these two may survive.
    Run("local c = Courier() c.on_arrival = function(x) return x + #c.items end Courier.on_duty = c");
    Run("kept = Courier() kept.on_arrival = function(x) return kept and x end");
    EXPECT_EQ(Courier::s_alive, 7);
    collect();
    EXPECT_EQ(Courier::s_alive, 2);
    // Held by the client alone, and handed from the scripts to the client later.
    EXPECT_EQ(Courier::s_on_duty->on_arrival(1), 3);
    // Hands the second courier to the client, which drops the first. The function tests the global
    // kept, so it is set to 5 and not to nil; on_arrival(7) then still returns 7.
    EXPECT_EQ(Run("Courier.on_duty = kept kept = 5"), "");
    collect();
    EXPECT_EQ(Courier::s_alive, 1);
    EXPECT_EQ(Courier::s_on_duty->on_arrival(7), 7);
    Courier::s_on_duty = nullptr;
    collect();
    EXPECT_EQ(Courier::s_alive, 0);
}

// The collector works in small steps between the calls, so that calls meet things which it is about to end.
TEST_F(ScriptTest, CallsDoNotDisturbTheCollector) {
    // With the collector stopped, it moves only when the test says so, which makes the order of
    // calls and collection steps repeatable.
    Run("collectgarbage('stop')");
    for (int i = 0; i < 5; ++i) {
        Run("old = {} for i = 1, 50 do old[i] = Courier() end");
        state->CollectGarbage();
        // The couriers have just been through a full collection when they receive their functions
        // and are dropped, so they must be found as garbage anew.
        Run("for _, c in ipairs(old) do c.on_arrival = function() end end old = nil");
        // Every small step is a script call of its own, so calls fall between the phases of a
        // collection.
        for (int step = 0; step < 1000; ++step)
            Run("collectgarbage('step', 0)");
    }
    Run("collectgarbage('restart')");
    // Finishes whatever the small steps left over; none of the 250 couriers may remain.
    for (int i = 0; i < 4; ++i) {
        state->CollectGarbage();
        Run("");
    }
    EXPECT_EQ(Courier::s_alive, 0);
}

TEST_F(ScriptTest, RecordsInAListWriteThrough) {
    auto courier = Courier::s_on_duty = std::make_shared<Courier>();
    // Script lists count from 1, so items[2] is the second element here. Writing to a record
    // changes the courier's own list, without assigning the list again.
    Run("c = Courier.on_duty c.items[2].label = 'bag' first = c.items[1] first.id = 5 first.label = 'cap'");
    EXPECT_EQ(courier->items[0].label + courier->items[1].label, "capbag");
    EXPECT_EQ(courier->items[0].id, 5);
    // One that has left the list is the script's own.
    Run("c.items = {c.items[2]} first.id = 6 c = nil first = nil");
    EXPECT_EQ(courier->items.size(), 1u);
    EXPECT_EQ(courier->items[0].id, 2);
}

TEST_F(ScriptTest, ListsAndVectorsAreCopiesWhateverTheLayoutOfTheScript) {
    auto courier = Courier::s_on_duty = std::make_shared<Courier>();
    courier->stops.resize(3);
    // A list or vector that was read must be assigned back to take effect: writing c.place.x
    // directly changes nothing, while p does after c.place = p. The last case is the contrast, as
    // records in items do write through: marks becomes {7} and Mark appends 8.
    static constexpr struct {
        const char* script;
        const char* result;
    } kCases[] = {
        {"c = Courier.on_duty; c.notes[1] = 'a'; return #c.notes, type(c.notes), c.notes == c.notes",
         "0 table false"},
        {"local n = c.notes; n[1] = 'a'; c.notes = n; n[1] = 'z'; return c.notes[1]", "a"},
        {"local s = c.stops[1]; s.x = 5; c.stops[2].x = 1; return c.stops[1].x, c.stops[2].x, s.x", "0 0 5"},
        {"local all = c.stops; all[2].x = 4; c.stops = all; return c.stops[2] == Vector3(4, 0, 0)", "true"},
        {"c.place.x = 1; local p = c.place; p.y = 2; c.place = p; return c.place.x, c.place.y", "0 2"},
        {"c.items[1].marks = {7}; c.items[1]:Mark(8); return table.concat(c.items[1].marks)", "78"},
    };
    for (const auto& one : kCases) {
        std::string in_lines = one.script;
        // Each case runs a second time with line breaks for semicolons, since the result must not
        // depend on how the script is laid out.
        std::ranges::replace(in_lines, ';', '\n');
        EXPECT_EQ(Run(one.script), one.result) << one.script;
        // The first run may have left a note behind, so notes is emptied. The global c is still
        // there from the first case.
        EXPECT_EQ(Run("c.notes = {} " + in_lines), one.result) << in_lines;
    }
}

TEST_F(ScriptTest, AMisspeltMemberIsReportedOnceWithItsPlace) {
    LogCapture log;
    EXPECT_EQ(Run("for i = 1, 3 do local x = Courier().on_arival end\nreturn Courier.SPED"), "nothing");
    EXPECT_EQ(log.Count("test:1: Courier has no member \"on_arival\"; it reads as nil"), 1);
    EXPECT_EQ(log.Count("test:2: Courier has no member \"SPED\"; it reads as nil"), 1);
    // These members exist but some of them hold nothing, and that is no mistake to report, so the
    // count stays at 2.
    Run("return Courier().on_arrival, Courier().SPEED, Courier().on_duty");
    EXPECT_EQ(log.Count("has no member"), 2);
}

TEST_F(ScriptTest, OnlyHarmlessLibrariesAndTextChunks) {
    EXPECT_EQ(Run("return io, ffi, os.execute, os.remove, package.loadlib, loadfile, jit"),
              "nothing nothing nothing nothing nothing nothing nothing");
    EXPECT_EQ(Run("return pcall(require, 'ffi')").substr(0, 5), "false");
    // A dumped function is binary code, and load must refuse it; a loaded one would be described
    // as a function. Chunks given as text still work, as the next line shows.
    EXPECT_NE(Run("return load(string.dump(function() return 1 end))").substr(0, 7), "a funct");
    EXPECT_EQ(Run("return loadstring('return 6 * 7')()"), "42");
    files["ui/list"] = "return {size = 3}";
    files["bad"] = "return +";
    // The second require returns the table of the first, so a module runs once.
    EXPECT_EQ(Run("return require('ui/list').size, require('ui/list') == require('ui/list')"), "3 true");
    EXPECT_NE(Run("return require('bad')").find("unexpected symbol"), std::string::npos);
    EXPECT_NE(Run("return require('none')").find("no file 'none'"), std::string::npos);
}

TEST_F(ScriptTest, LibrariesForBytesAndMessages) {
    OpenScriptLibraries(*state);
    // In the first case 200 doesn't fit a signed byte and returns as 200 - 256 = -56; the parts
    // take 2 + 3 + 1 + 3 bytes with the closing zero, so the next position is 10. In 'Bc0' the
    // byte 3 gives the length of the text after it. For pb, keys beyond 2^53 return as texts, an
    // enum number without a name is kept, and a message that contains itself ends with an error
    // instead of endless nesting.
    static constexpr struct {
        const char* script;
        const char* result;
    } kCases[] = {
        {"return struct.unpack('>Hi3bs', struct.pack('>Hi3bs', 513, -2, 200, 'ab'))", "513 -2 -56 ab 10"},
        {"return struct.pack('>I4', 1) == '\\0\\0\\0\\1', struct.size('!bi'), struct.unpack('Bc0', "
         "'\\3abcd')",
         "true 8 abc 5"},
        {"return struct.unpack('i', 'abc')", "! data string too short"},
        {"local most = ('\\255'):rep(8) local id = struct.unpack('<L', most)\n"
         "return tostring(id), struct.pack('<L', id) == most, (struct.unpack('d', struct.pack('d', id))) == "
         "2^64",
         "18446744073709551615ULL true true"},
        {"return (struct.unpack('i4', struct.pack('i4', '-7'))), (struct.unpack('l', struct.pack('l', "
         "'9007199254740993')))",
         "-7 9007199254740993"},
        {"return struct.pack('L', '18446744073709551615') == ('\\255'):rep(8)", "true"},
        {"return select('#', struct.unpack('<d', struct.pack('<d', 0.5)))", "2"},
        {"pb.load('package t; message A { required int64 id = 1; repeated string names = 2; optional A next "
         "= 3; }')\n"
         "local b = pb.encode('t.A', {id = 5, names = {'x', 'y'}, next = {id = 6}})\n"
         "local a = pb.decode('t.A', b) return a.id, #a.names, a.names[2], a.next.id, a.next.next",
         "5 2 y 6 nothing"},
        {"pb.load('message M { map<int64, string> names = 1; repeated int32 list = 2; }', 'maps')\n"
         "local m = pb.decode('M', pb.encode('M', {names = {[7] = 'x', ['9007199254740993'] = 'y'}, list = "
         "{4}}))\n"
         "return m.names[7], m.names['9007199254740993'], #m.list, #pb.decode('M', pb.encode('M', "
         "m)).names[7]",
         "x y 1 1"},
        {"return pb.encode('M', {list = {1, nil, 3}})",
         "! field \"M.list\" needs a list; there is a key \"3\" where 2 is expected"},
        {"pb.load('syntax = \"proto3\"; enum Kind { NONE = 0; } message S { map<bool, int32> on = 1; Kind "
         "kind = "
         "2; }')\n"
         "local s = pb.decode('S', pb.encode('S', {on = {[true] = 1, ['false'] = 2}, kind = 9}))\n"
         "s = pb.decode('S', pb.encode('S', s)) return s.on[true], s.on[false], s.kind",
         "1 2 9"},
        {"return pb.encode('t.A', {id = 'no'})", "! field \"t.A.id\" can't hold a text"},
        {"return pb.decode('t.A', '\\255\\255')", "! the bytes are no t.A"},
        {"local t = {id = 1}; t.next = t; return pb.encode('t.A', t)", "! message nested too deep"},
        {"return lpeg.match(lpeg.R('09')^1, '123a')", "4"},
    };
    // Order matters here too: the later pb cases use messages that earlier ones have loaded.
    for (const auto& test : kCases)
        EXPECT_EQ(Run(test.script), test.result) << test.script;
}

TEST_F(ScriptTest, CoroutinesWaitOnTheGameClock) {
    SceneObject::Create("Game")->Add<ScriptLooper>()->Prepare(*state);
    Run("Looper.onUpdate = function() end");  // takes no coroutine its turn
    Run("log = ''; StartCoroutine(function() log = log .. 'a'; WaitFrames(2); log = log .. 'b'; "
        "WaitSeconds(0.35)\n"
        "log = log .. 'c'; WaitUntil(function() return done end); log = log .. 'd'; error('end') end)");
    EXPECT_EQ(Run("return log"), "a");
    EXPECT_EQ(Run("WaitSeconds(1)"),
              "! WaitSeconds works only in a coroutine: StartCoroutine(function() WaitSeconds(...) end)");
    // The misspelt name reads as nil, and WaitUntil must complain right away instead of waiting on
    // something it can't call.
    EXPECT_EQ(Run("StartCoroutine(function() said = select(2, pcall(WaitUntil, misspelt)) end) return said"),
              "WaitUntil takes a function, got nil");
    Frames(2);
    EXPECT_EQ(Run("return log"), "ab");
    Frames(4);
    // Setting done changes nothing yet, because the condition is asked again in the next frame.
    EXPECT_EQ(Run("done = true; return log"), "abc");
    LogCapture log;
    Frames(1);
    EXPECT_EQ(Run("return log"), "abcd");
    EXPECT_TRUE(log.Contains("test:2: end"));
    // The condition stops its own coroutine and then returns true. Being stopped must win, or log
    // would become 'on'.
    Run("thread = StartCoroutine(function() WaitUntil(function() StopCoroutine(thread) return true end) log "
        "= 'on' "
        "end)");
    Frames(2);
    EXPECT_EQ(Run("return log"), "abcd");
}

TEST_F(ScriptTest, AListenerThatIsRemovedIsNotCalledAnyMore) {
    SceneObject::Create("Game")->Add<ScriptLooper>()->Prepare(*state);
    // The first listener removes the second while the event is already being called. The second
    // must be skipped at once, and the third must not be lost because of the gap.
    Run("calls = ''\n"
        "local function second() calls = calls .. '2' end\n"
        "local function third() calls = calls .. '3' end\n"
        "Looper:add_onUpdate(function() calls = calls .. '1' Looper:remove_onUpdate(second) end)\n"
        "Looper:add_onUpdate(second) Looper:add_onUpdate(third)");
    Frames(1);
    EXPECT_EQ(Run("return calls"), "13");
}

}  // namespace
}  // namespace engine
