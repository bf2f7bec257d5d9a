/*
 * Checks the script calls for labels, inputs, bars, check boxes, tabs, colours and containers by
 * running Lua text and comparing what it returns. Two tables cover missing targets and missing
 * components, with the result and the log line expected for them. The other tests add components
 * to a, a child of w, or to new objects, and read the state back, some after letting frames pass.
 * Script globals such as l and s carry over from one Run to the next, so later steps in a test
 * build on earlier ones.
 */
#include "platform/engine/input.h"
#include "platform/toolkit/ui_label.h"
#include "ui/script_api_test.h"

namespace game {
namespace {

class WidgetCallsTest : public ScriptApiTest {};

// One row of the two tables below: a call, what Run has to give back for it, and the log line.
struct Missing {
    const char* call;
    // As Run writes it: nil comes out as "nothing", as it does for a global that was never set.
    const char* result;
    const char* report;  // in the log, or nothing of its own
};

// A missing target is logged and nothing changes; at the strict level it raises an error in the script.
TEST_F(WidgetCallsTest, MissingTargetsAreReportedInTheirOwnWords) {
    // Reports may echo the arguments: a table given as text appears as str:table, a path as
    // path:p. They are compared letter by letter, so their spelling here has to match ZRUI
    // exactly.
    const Missing kCalls[] = {
        {"SetText({'x'}, nil)", "", "SetText trans null,str:table"},
        {"SetText({'x'}, nil, '')", "", "SetText trans null,path:,str:table"},
        {"GetText(nil)", "", "Text trans null"},
        {"GetTextFont(nil)", "-1", "Text trans null"},
        {"GetTextLength(nil)", "0", "Text trans null"},
        {"GetClickCharacterIndex(Vector2(0, 0), nil)", "-1", "GetClickCharacterIndex trans null"},
        {"GetUILabelProcessedText(nil)", "nothing", "GetUILabelProcessedText Get trans null"},
        {"SetTextShadow(true, nil, 'p')", "", "SetTextShadow trans null,path:p"},
        {"SetTextBold(true, nil)", "", "SetTextBold trans null"},
        {"GetInputText(nil)", "", "GetInputText trans null"},
        {"SetInputText('x', nil)", "", "Text trans null"},
        {"SetInputCharacterLimit(3, nil)", "", "SetInputCharacterLimit trans null"},
        {"SetInputHide(nil)", "", "SetInputHide trans null"},
        {"SetImg('x', nil)", "", "Img trans null"},
        {"SetIcon('x', nil)", "", "SetIcon trans null"},
        {"SetImgSize(1, 1, nil)", "", "SetImgSize trans null"},
        {"SetTextureFillDirVertical(nil, 'p')", "", "SetTextureVertical trans null"},
        {"UpdateUIRootScale(nil, 'p')", "", "UpdataUIRootScale trans null"},
        {"GetCheckBox(nil)", "false", "UIToggle component is null"},
        {"GetProgressBar(nil)", "0", "UISlider component is null"},
        {"TweenProgressBar(1, 1, 1, nil)", "nothing", "UISlider trans is null"},
        {"TweenNumber(nil, 0, 1)", "nothing", "TweenNumber trans is null"},
        {"GetWidgetDepth(nil, 'p')", "0", "trans null"},
        {"SetPanelDepth(1, nil)", "", "SetPanelDepth trans null"},
        {"RefreshUIPanel(nil)", "", "RefreshUIPanel trans null"},
        {"ResetAllUIButtonColor(nil)", "", "ResetAllUIButtonColor trans null"},
        {"SetRenderLayerOrder(1, 1, nil)", "", "SetRenderLayerOrder trans null"},
        {"SetRenderQueue(1, nil)", "", "SetRenderQueue trans null"},
        {"SetDirty(nil)", "", "SetDirty trans null"},
        {"ForceSetRenderContainer(nil)", "", "ForceSetRenderContainer trans null"},
        {"SetPanelClipOffset(Vector2(1, 1), nil)", "", ""},
        {"SetCanvasSortingOrder(1, nil)", "", ""},
        {"SetUILabelOutline8(true, nil)", "", ""},
    };
    for (const Missing& missing : kCalls) {
        SCOPED_TRACE(missing.call);
        engine::LogCapture log;
        const std::string call = std::string("return ZRUI.") + missing.call;
        EXPECT_EQ(Run(call), missing.result);
        // Rows without a report of their own skip the count but still have to raise at the strict
        // level below.
        if (*missing.report) {
            EXPECT_EQ(log.Count(std::string("[ZRUI Error]:") + missing.report), 1);
        }
        // The level is static and outlives the row, so it has to go back to Error before the next
        // call is expected to return a plain result.
        ZRUI::SetErrorLevel(ZRUI::Exception);
        EXPECT_EQ(Run(call), "!");
        ZRUI::SetErrorLevel(ZRUI::Error);
    }
}

TEST_F(WidgetCallsTest, MissingComponentsAndWrongArgumentsHarmNobody) {
    // a exists here but is bare, so the target is found and the component isn't.
    const Missing kCalls[] = {
        {"SetText({'x'}, a)", "", "Text lbl null：a"},
        {"GetText(a)", "", "Text lbl null"},
        {"GetInputText(a)", "", "Input null"},
        {"SetInputChangeCallback(nil, a)", "", "Input null"},
        {"SetImg('x', a)", "", "component is null"},
        {"SetCheckBox(true, a)", "", "UIToggle component is null"},
        {"SetProgressBar(1, a)", "", "UISlider component is null"},
        {"SetProgressBarCanvas(1, a)", "", "Slider component is null"},
        {"TweenNumber(a, 0, 1)", "nothing", "TweenNumber UILabel is null"},
        {"UpdateUIRootScale(a, '')", "", "UIRoot component null"},
    };
    for (const Missing& missing : kCalls) {
        SCOPED_TRACE(missing.call);
        engine::LogCapture log;
        EXPECT_EQ(Run(std::string("return ZRUI.") + missing.call), missing.result);
        EXPECT_EQ(log.Count(std::string("[ZRUI Error]:") + missing.report), 1);
    }
    // These raise even at the normal level: a value of the wrong type, a parameter that is no
    // number, a pattern that doesn't parse.
    for (const char* call : {"SetText(1, a)", "SetImgSize('wide', 1, a)", "SetPanelDepth({}, a)",
                             "SetInputText('x', 5)", "GetParams('[x]')", "Matches('aa', '(')"}) {
        EXPECT_EQ(Run(std::string("return ZRUI.") + call), "!") << call;
    }
    // Run once more because last_error is to hold this call's message, and the loop ended on
    // another call.
    EXPECT_EQ(Run("ZRUI.SetImgSize('wide', 1, a)"), "!");
    EXPECT_NE(last_error.find("invalid arguments to method: ZRUI.SetImgSize"), std::string::npos)
        << last_error;
}

TEST_F(WidgetCallsTest, NamesCarryNumbersAndTextsCanBeSearched) {
    // Old numbers are dropped before new ones go in front: [9]btn with 1 and -2 becomes
    // [1][-2]btn. [0-9]* also matches nothing at a and b, and such matches are left out. The
    // replacement ba contains a itself, so text already put in must not be searched again.
    const std::pair<const char*, const char*> kCalls[] = {
        {"ZRUI.SetParams('[9]btn', {1, -2})", "[1][-2]btn"},
        {"ZRUI.SetParams('[9]btn', {})", "btn"},
        {"ZRUI.RemoveParams('a[1]')", ""},
        {"table.concat(ZRUI.GetParams('[1][-2]btn'), ',')", "1,-2"},
        {"table.concat(ZRUI.GetParams('btn[4]'), ',')", "4"},
        {"table.concat(ZRUI.Matches('a12b345', '[0-9]*'), ',')", "12,345"},
        {"ZRUI.StringReplace('aaa', 'a', 'ba')", "bababa"},
        {"ZRUI.InsertColorForString('#FFFFFFFF', 'ok')", "[FFFFFF]ok[-]"},
        {"ZRUI.GetMonthDayTimeTelve(0)", "1970-01-01 12:00 AM"},
    };
    for (const auto& [call, result] : kCalls)
        EXPECT_EQ(Run(std::string("return ") + call), result) << call;

    // With a cost that grows with the square this takes minutes.
    EXPECT_EQ(Run("local long = ('a'):rep(300000) return #ZRUI.Matches(long, 'a') == 300000,\n"
                  "#ZRUI.Matches(long .. '\\255' .. long, 'a') == 600000,\n"
                  "#ZRUI.StringReplace(long, 'a', 'bc') == 600000"),
              "true true true");
}

TEST_F(WidgetCallsTest, TextsKeepWhatWasNotAskedFor) {
    // Of several texts in the table the first becomes the label's text.
    EXPECT_EQ(Run("l = add(a, 'UILabel') ZRUI.SetText({'one', 'two'}, a) return l.text"), "one");
    // Bold is the lowest bit of the style: 2 becomes 3 and then 2 again, so the other bit
    // survives. The second call reaches the same label by path from w.
    EXPECT_EQ(Run("l.fontStyle = 2 ZRUI.SetTextBold(true, a) local bold = l.fontStyle\n"
                  "ZRUI.SetTextBold(false, w, 'a') return bold, l.fontStyle"),
              "3 2");
    engine::LogCapture log;
    EXPECT_EQ(Run("ZRUI.SetText({}, w, 'a') return l.text"), "");
    EXPECT_TRUE(log.Contains("[ZRUI Error]:doc param null:a"));
    // The text is cut to seven digits and the ellipsis. At a font size as large as the box is
    // wide, no digit is left, just the ellipsis.
    EXPECT_EQ(Run("t = add(a, 'CanvasText', {fontSize = 10}) add(a, 'CanvasRectangle').sizeDelta = "
                  "Vector2(50, 10)\n"
                  "ZRUI.SetCanvasTextWithEllipsis('12345678901234567890', a) local cut = t.text\n"
                  "t.fontSize = 50 ZRUI.SetCanvasTextWithEllipsis('123', a) return cut, t.text"),
              "1234567… …");
}

TEST_F(WidgetCallsTest, APrefixStaysWhenThePlayerTypes) {
    Run("add(a, 'UIInput') ZRUI.InputActive(a, '@Anna ')");
    // Typed before the frame in which the input field takes it up.
    engine::Input::Type("hello");
    Frames(1);
    EXPECT_EQ(Run("return ZRUI.GetInputText(a)"), "@Anna hello");
}

TEST_F(WidgetCallsTest, InputsCanChangeInSilence) {
    // The second callback replaces the first, or n would reach 101. The fourth argument of
    // SetInputText keeps the callback quiet, so silent is 0 and the later change to y counts 1.
    EXPECT_EQ(Run("i = add(a, 'UIInput') n = 0\n"
                  "ZRUI.SetInputChangeCallback(function() n = n + 100 end, a)\n"
                  "ZRUI.SetInputChangeCallback(function() n = n + 1 end, a)\n"
                  "ZRUI.SetInputText('x', a, nil, true) local silent = n ZRUI.SetInputText('y', a)\n"
                  "return silent, n, ZRUI.GetInputText(a)"),
              "0 1 y");
}

TEST_F(WidgetCallsTest, BarsAndBoxesKeepTheirLimits) {
    Run("s = add(a, 'UISlider') ZRUI.SetProgressBarValueRange(0.25, 1.5, a)");
    // 0 is raised to the lower limit of 0.25, and 7 ends at 1 although the upper limit was given
    // as 1.5. A range with its ends swapped, 0.6 to 0.4, leaves the value at 1.
    EXPECT_EQ(Run("ZRUI.SetProgressBar(0, a) local low = ZRUI.GetProgressBar(a) ZRUI.SetProgressBar(7, a)\n"
                  "ZRUI.SetProgressBarValueRange(0.6, 0.4, a) return low, ZRUI.GetProgressBar(a)"),
              "0.25 1");
    EXPECT_EQ(
        Run("b, c = make('b', w), make('c', w)\n"
            "one, two = add(b, 'UIToggle', {group = 3}), add(c, 'UIToggle', {group = 3})\n"
            "ZRUI.SetCheckBox(true, b) ZRUI.SetCheckBox(true, c, nil, false, true) local both = one.value\n"
            "ZRUI.SetCheckBox(false, c) ZRUI.SetCheckBox(true, c) return both, one.value, two.group"),
        "true false 3");
}

TEST_F(WidgetCallsTest, NumbersEndOnTheLastOneAskedFor) {
    Run("l = add(a, 'UILabel') ZRUI.TweenNumber(a, 10.9, 110, 1)");
    Frames(1, 0);
    // At the very start 10.9 is shown as 10: decimals are cut off, not rounded.
    EXPECT_EQ(Run("return l.text"), "10");
    Frames(5);
    // A loose bound: a straight line from 10.9 to 110 would be at about 60 by now.
    EXPECT_GT(std::stoi(Run("return l.text")), 40);
    // Appending in OnUpdate works because the count writes the number anew before it; otherwise
    // the word would pile up.
    Run("ZRUI.TweenNumber(a, 0, 9, 0.5):OnUpdate(function() l.text = l.text .. ' gold' end)");
    Frames(12);
    EXPECT_EQ(Run("return l.text"), "9 gold") << "and the older count has ended";
    Run("ZRUI.TweenNumber(a, 0, 9, 0.5, 1, function(number) heard = number l.text = 'x' end)");
    Frames(2);
    // Another text put into the label midway doesn't stop a count that has a callback: it still
    // hears the last number, 9.
    Run("l.text = 'news'");
    Frames(5);
    EXPECT_EQ(Run("return heard"), "9");
    // A float can't hold 123456789 exactly, so the count needs a wider type to end on the right
    // digits.
    Run("ZRUI.TweenNumber(a, 60, 123456789, 0.2)");
    Frames(9);
    EXPECT_EQ(Run("return l.text"), "123456789");
    Run("ZRUI.TweenNumber(a, 0, 900, 1):OnUpdate(function() l.text = l.text .. ' gold' end)\n"
        "ZRUI.TweenNumber(a, 300, 500, 0.2)");
    Frames(20);
    EXPECT_EQ(Run("return l.text"), "500") << "the older count no longer appends";
    Run("ZRUI.TweenNumber(a, 0, 900, 1):OnComplete(function() over = 'in time' end)\n"
        "ZRUI.TweenNumber(a, 300, 500, 0.2)");
    Frames(6);
    // The newer count has ended after 0.2 seconds, but the replaced one doesn't report its end
    // early: its OnComplete comes when its own second is over.
    EXPECT_EQ(Run("return over"), "nothing");
    Frames(6);
    EXPECT_EQ(Run("return over"), "in time");
    Run("ZRUI.TweenNumber(a, 1, 300, 1):OnComplete(function() over = l.text end)");
    Frames(2);
    // Hiding the label two frames into the count brings it to its end: within a frame the label
    // shows 300 and OnComplete has seen that text.
    Run("ZRUI.SetActiveSelf(false, a)");
    Frames(1);
    EXPECT_EQ(Run("return l.text, over"), "300 300") << "hidden";
    // last is set after the label is destroyed, so it also proves that the callback ran to its
    // end.
    Run("gone = make('gone', w) add(gone, 'UILabel')\n"
        "ZRUI.TweenNumber(gone, 0, 9, 1, 1, function() Object.DestroyNow(gone.object) last = true end)");
    Frames(3);
    EXPECT_EQ(Run("return last"), "true") << "a callback may destroy the label";
}

TEST_F(WidgetCallsTest, ACountRunsOnANewLabelWithATypewriter) {
    // The text is set right after the count is asked for, before any frame; the count isn't ended
    // by that and still reaches 500.
    Run("l = add(a, 'UILabel') add(a, 'TypewriterEffect')\n"
        "ZRUI.TweenNumber(a, 0, 500, 1) ZRUI.SetText({'0'}, a)");
    Frames(20);
    EXPECT_EQ(Run("return l.text"), "500");
}

TEST_F(WidgetCallsTest, ACountThatHasEndedLeavesItsLabelAlone) {
    // An action on a count under way, then the texts expected in the label and in a copy of it. A
    // count that was killed, completed or overwritten must not write again, neither by itself nor
    // through the typewriter.
    const std::pair<const char*, const char*> kCases[] = {
        {"count:Kill() l.text = 'next'", "next next"},
        {"count:Complete() l.text = 'next'", "next next"},
        {"count:OnComplete(function() l.text = 'next' type() end) count:Complete()", "next next"},
        {"l.text = 'next' type()", "next next"},
        {"type()", "100 100"},  // it types what would have come out
    };
    Run("l = add(a, 'UILabel') add(a, 'TypewriterEffect')\n"
        "function type() ZRUI.ResetTypeWriterEffect(a, nil) end");
    for (const auto& [what, texts] : kCases) {
        Run("count = ZRUI.TweenNumber(a, 0, 100, 1)");
        Frames(3);
        // The copy is made in the same script, before another frame, so it is taken in the very
        // state the action leaves.
        Run(std::string(what) + " copy = SceneObject.Instantiate(a.object):GetComponent('UILabel')");
        // Long enough for what was left of the one-second count to show itself.
        Frames(20);
        EXPECT_EQ(Run("return l.text, copy.text"), texts) << what;
    }
}

TEST_F(WidgetCallsTest, WidgetsBecomeClickableAndBack) {
    // Called twice on purpose: there must still be one OnClickHandle. The collider takes its width
    // of 40 from the widget.
    EXPECT_EQ(Run("add(a, 'UIWidget', {width = 40, height = 20}) ZRUI.SetClickable(a, true)\n"
                  "ZRUI.SetClickable(a, true) local box = ZRUI.GetComponent('BoxCollider', a)\n"
                  "local size = ZRUI.GetBoxColliderSize(a) return box.center.z, size.x, box.isTrigger,\n"
                  "#ZRUI.GetComponentList('OnClickHandle', a)"),
              "-10 40 true 1");
    // Both components are gone within the same script, without waiting for a frame.
    EXPECT_EQ(Run("ZRUI.SetClickable(a, false) return ZRUI.GetComponent('BoxCollider', a),\n"
                  "ZRUI.GetComponent('OnClickHandle', a)"),
              "nothing nothing");
}

TEST_F(WidgetCallsTest, StylesAreColours) {
    Run("l = add(a, 'UILabel') s = add(make('s', w), 'UISprite')");
    // The red of the label, then of the sprite, out of 255. The rows run on the same widgets one
    // after another, so default also has to undo dark. A colour after the colon applies to both.
    const std::pair<const char*, const char*> kStyles[] = {
        {"gray", "183 0"}, {"dark", "85 85"}, {"default", "183 255"}, {"gray:#FF0000", "255 255"}};
    for (const auto& [style, red] : kStyles)
        EXPECT_EQ(Run(std::string("ZRUI.SetDisplayStyle(w, '") + style +
                      "') return math.floor(l.color.r * 255 + 0.5), math.floor(s.color.r * 255 + 0.5)"),
                  red)
            << style;
    // The label keeps a red of 1 and doesn't take the 0 of #000000.
    EXPECT_EQ(Run("ZRUI.SetStyle(a, 'dark:#000000:') return l.color.r"), "1");
}

TEST_F(WidgetCallsTest, GrayTreesGetTheirOwnColoursBack) {
    // Gray is asked for twice: the second call must not remember the gray as the sprite's own
    // colour, or the green of 0.5 would be lost.
    EXPECT_EQ(Run("s = add(a, 'UISprite', {color = Color(1, 0.5, 0, 1)}) box = add(a, 'BoxCollider')\n"
                  "add(w, 'RestoreGrayColor') ZRUI.SetBtnGray(w, true) ZRUI.SetBtnGray(w, true)\n"
                  "local gray, clickable = s.color.r, box.enabled ZRUI.SetBtnGray(w, false)\n"
                  "return gray, clickable, s.color.g, box.enabled"),
              "0 false 0.5 true");
    // Hiding a gray tree gives colours and colliders back without a call to SetBtnGray.
    EXPECT_EQ(Run("ZRUI.SetBtnGray(w, true) ZRUI.SetActiveSelf(false, w) return s.color.g, box.enabled"),
              "0.5 true");
    // w is still hidden when gray is asked for, so showing it afterwards finds its own colours.
    EXPECT_EQ(Run("ZRUI.SetBtnGray(w, true) ZRUI.SetActiveSelf(true, w) return s.color.g, box.enabled"),
              "0.5 true")
        << "what is hidden isn't reached";
    EXPECT_EQ(Run("ZRUI.SetColor('#00FF0080', a) ZRUI.SetBtnGray(w, false) return s.color.g, s.alpha"),
              "0.5 1")
        << "the colour from the first time it was shown";
    EXPECT_EQ(Run("local card = make('card', w) card.object:SetActive(false) local box = add(make('buy', "
                  "card), 'BoxCollider')\n"
                  "add(card, 'RestoreGrayColor') card.object:SetActive(true) ZRUI.SetBtnGray(card, true) "
                  "return box.enabled"),
              "false")
        << "a child's collider, which isn't active yet when the card is first shown";
    EXPECT_EQ(
        Run("local card = make('card', w) local lock = make('lock', card) add(lock, 'BoxCollider')\n"
            "local box = add(make('buy', card), 'BoxCollider') add(card, 'UISprite') add(card, "
            "'RestoreGrayColor')\n"
            "lock.object:SetActive(false) ZRUI.SetBtnGray(card, true) local clickable = box.enabled\n"
            "local copy = SceneObject.Instantiate(card.object, w).transform ZRUI.SetBtnGray(copy, false)\n"
            "local copied = ZRUI.GetComponent('BoxCollider', copy, 'buy').enabled\n"
            "ZRUI.SetBtnGray(card, false) local again = box.enabled\n"
            "lock.object:SetActive(true) ZRUI.SetBtnGray(card, true)\n"
            "return clickable, copied, again, box.enabled"),
        "false true true false")
        << "not that of a lock which was hidden since";
}

TEST_F(WidgetCallsTest, TabsAreShownByTheirOwnNames) {
    EXPECT_EQ(
        Run("one, two = make('one', a), make('two', a) add(a, 'ZRTabGroup', {m_trans_list = {one, two}})\n"
            "ZRUI.SetTab(one) ZRUI.SetTab(a, 'two')\n"
            "return ZRUI.GetTabActiveName(a), ZRUI.GetActive(one), ZRUI.GetActive(two)"),
        "two false true");
}

TEST_F(WidgetCallsTest, ContainersAreMeasuredAndMarked) {
    // A width of 0 keeps the measured 40, while 50 takes the place of the height of 20. Asking for
    // the size marks the container dirty again, as the fourth value shows. The last two values
    // come from GetBlockSpacingInfo, which hands the given 7 back.
    EXPECT_EQ(Run("add(a, 'UIWidget', {width = 40, height = 20}) r = add(a, 'RenderContainer')\n"
                  "r.m_is_dirty = false ZRUI.ForceSetRenderContainer(a, '', 0, 50) local size = r.m_size\n"
                  "local dirty = r.m_is_dirty r.m_is_dirty = false ZRUI.GetRenderContainerSize(a)\n"
                  "return size.x, size.y, dirty, r.m_is_dirty, ZRUI.GetBlockSpacingInfo('', 'b', 7)"),
              "40 50 true true false 7");
    // Without numbers the forced height is dropped, and the refresh measures 20 again.
    EXPECT_EQ(Run("ZRUI.ForceSetRenderContainer(a) r:ForceRefresh() return r.m_size.y, r.m_is_dirty"),
              "20 true");
    // Extents are half the size: 20 for a width of 40.
    EXPECT_EQ(Run("return ZRUI.CalculateRelativeWidgetBounds(a).extents.x"), "20");
}

}  // namespace
}  // namespace game
