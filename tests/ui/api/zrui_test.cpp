/*
 * Runs short Lua snippets against the scripting interface and compares what they return, as one
 * string, with the expected text. The constructor adds three objects to those of the base fixture,
 * and the tests search, switch, destroy and misuse them through ZRUI. Snippets of one test share
 * their globals, so a later Run relies on what an earlier one left behind.
 */
#include "audio_fx/describe_audio_fx.h"
#include "ui/script_api_test.h"

namespace game {
namespace {

class ZruiTest : public ScriptApiTest {
  protected:
    // Gives w/a/b/x as x1 and w/x as x2: the same name at two depths, which lets a search show
    // which one it prefers.
    ZruiTest() { Run("b = make('b', a) x1 = make('x', b) x2 = make('x', w)"); }
};

TEST_F(ZruiTest, TargetsAreFoundByPathAndByName) {
    EXPECT_EQ(
        Run("return ZRUI.GetTrans(w, 'a/b/x') == x1, ZRUI.GetTrans(w, '') == w, ZRUI.GetTrans(w, 'a/x')"),
        "true true nothing");
    // The nearer x2 wins over the deeper x1. The check after this one switches x2 off and passes
    // false, which makes the search go past it.
    EXPECT_EQ(Run("return ZRUI.FindTrans(w, 'x') == x2, #ZRUI.GetAllTrans(w, 'x'), "
                  "ZRUI.GetTransViewNames(x1), ZRUI.GetTransViewNames(w)"),
              "true 2 Shop ");
    EXPECT_EQ(Run("ZRUI.SetActiveSelf(false, x2) return ZRUI.FindTrans(w, 'x', false) == x1"), "true");
}

TEST_F(ZruiTest, SwitchingOnReachesEverythingBelow) {
    // SetActiveSelf(true, a) leaves b off, so x1 stays inactive; SetActive(true, a) switches b on
    // as well.
    EXPECT_EQ(Run("ZRUI.SetActiveSelf(false, b) ZRUI.SetActive(false, w, 'a')\n"
                  "ZRUI.SetActiveSelf(true, a) local own = ZRUI.GetActive(x1) ZRUI.SetActive(true, a) return "
                  "own, ZRUI.GetActive(x1)"),
              "false true");
    // The deferred call still leaves a and x2 in place, hence 2; DestroyAllChilds takes effect at
    // once.
    EXPECT_EQ(Run("ZRUI.DestroyChildrenWhenFrameEnd(w) local before = w.childCount ZRUI.DestroyAllChilds(w) "
                  "return before, w.childCount"),
              "2 0");
}

// A callback mostly mentions the very thing that calls it. Once that has ended, both are gone.
TEST_F(ZruiTest, WhatHasEndedHoldsNoFunctionOfTheScripts) {
    DescribeAudioFx();
    // Functions are weak keys of held, so the table keeps none alive. A function captures its
    // thing and the thing stores the function, a cycle the collector can free only if the engine
    // side holds no strong reference. The check on made keeps an empty table from proving nothing:
    // the script makes 43 functions.
    EXPECT_EQ(
        Run("held, made = setmetatable({}, {__mode = 'k'}), 0\n"
            "function about(thing)\n"
            "  local f = function() return thing end held[f] = true made = made + 1 return f end\n"
            "function fill(class, members)\n"
            "  local thing = add(make(class, a), class)\n"
            "  for name in members:gmatch('%S+') do thing[name] = about(thing) end return thing end\n"
            "local v = fill('ViewBaseLua', 'UpdateCallback LateUpdateCallback')\n"
            "v:SetTouchOtherCallback(about(v)) v:SetTouchSelfCallback(about(v))\n"
            "fill('OnUIEventHandle', 'onClick onPress onDrag') fill('SceneCamera', 'onClick onScale')\n"
            "fill('UIInput', 'onChange onSubmit onCancel onTouch onSelect') fill('UIButton', 'onClick')\n"
            "fill('UITweenAlpha', 'onFinished') fill('UISlider', 'onChange onSubmit')\n"
            "fill('SpringPosition', 'onFinished') fill('MyFontAnimation', 'animationOver')\n"
            "fill('ZRReward', 'm_trans_callback m_clk_callback') fill('ZRTweenLabel', 'onFinished')\n"
            "fill('ZRDrag', 'DragLeftCallback') fill('JoystickComponent', 'JoystickExecuted')\n"
            "fill('ColliderTriggerListener', 'onEnter onExit')\n"
            "for _, class in ipairs {'ZRListView', 'ZRListView2'} do\n"
            "  local l = fill(class, '') l:AddItems('row', true, {1, 2}, about(l), about(l))\n"
            "  l:SetCameraLeaveStableRectCallback(about(l)) end\n"
            "for _, class in ipairs {'ZRList', 'ZRSelect', 'ZRGrid'} do\n"
            "  local l = fill(class, '') l:AddItems('row', {1, 2}, about(l)) end\n"
            "local m = fill('ZRMarquee', '') m:AddItems('row', {1}, about(m), true)\n"
            "for _, target in ipairs {a, w} do\n"
            "  local t = Tween.MoveLocal(target, Vector3(1, 0, 0), 0.2)\n"
            "  t:OnStart(about(t)) t:OnUpdate(about(t)) t:OnComplete(about(t)) end\n"
            "return made > 40"),
        "true");
    Frames(1);
    // The tween on w outlives a, so its three functions can only go when it runs out in the frames
    // that follow.
    Run("ZRUI.DestroySelf(a) a = nil");
    Frames(4);
    // Two passes, because what a finalizer still reaches in the first is freed in the second.
    EXPECT_EQ(Run("collectgarbage() collectgarbage() return next(held) == nil"), "true");
}

TEST_F(ZruiTest, MissingTargetsAreReportedByLevel) {
    engine::LogCapture log;
    EXPECT_EQ(Run("return ZRUI.GetActive(nil, 'p')"), "false");
    EXPECT_EQ(log.Count("[ZRUI Error]:GetTrans trans null : path is p"), 1);
    EXPECT_EQ(log.Count("[ZRUI Error]:GetActive trans null"), 1);
    EXPECT_EQ(Run("ZRUI.SetActive(true, w, 'none')"), "");
    EXPECT_EQ(log.Count("[ZRUI Error]:SetActive trans null,path:none"), 1);
    // At level 1 the call ends in "!" instead of false, and level 2 stays silent, so the count
    // remains at the 2 + 1 messages from before.
    EXPECT_EQ(Run("ZRUI.SetErrorLevel(1) return ZRUI.GetActive(nil)"), "!");
    EXPECT_EQ(Run("ZRUI.SetErrorLevel(2) return ZRUI.GetActive(nil)"), "false");
    EXPECT_EQ(log.Count("[ZRUI Error]"), 3);
}

}  // namespace
}  // namespace game
