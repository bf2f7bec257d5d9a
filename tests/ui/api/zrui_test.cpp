#include "ui/script_api_test.h"

namespace game {
namespace {

class ZruiTest : public ScriptApiTest {
  protected:
    ZruiTest() { Run("b = make('b', a) x1 = make('x', b) x2 = make('x', w)"); }
};

TEST_F(ZruiTest, TargetsAreFoundByPathAndByName) {
    EXPECT_EQ(
        Run("return ZRUI.GetTrans(w, 'a/b/x') == x1, ZRUI.GetTrans(w, '') == w, ZRUI.GetTrans(w, 'a/x')"),
        "true true nothing");
    EXPECT_EQ(Run("return ZRUI.FindTrans(w, 'x') == x2, #ZRUI.GetAllTrans(w, 'x'), "
                  "ZRUI.GetTransViewNames(x1), ZRUI.GetTransViewNames(w)"),
              "true 2 Shop ");
    EXPECT_EQ(Run("ZRUI.SetActiveSelf(false, x2) return ZRUI.FindTrans(w, 'x', false) == x1"), "true");
}

TEST_F(ZruiTest, SwitchingOnReachesEverythingBelow) {
    EXPECT_EQ(Run("ZRUI.SetActiveSelf(false, b) ZRUI.SetActive(false, w, 'a')\n"
                  "ZRUI.SetActiveSelf(true, a) local own = ZRUI.GetActive(x1) ZRUI.SetActive(true, a) return "
                  "own, ZRUI.GetActive(x1)"),
              "false true");
    EXPECT_EQ(Run("ZRUI.DestroyChildrenWhenFrameEnd(w) local before = w.childCount ZRUI.DestroyAllChilds(w) "
                  "return before, w.childCount"),
              "2 0");
}

TEST_F(ZruiTest, MissingTargetsAreReportedByLevel) {
    engine::LogCapture log;
    EXPECT_EQ(Run("return ZRUI.GetActive(nil, 'p')"), "false");
    EXPECT_EQ(log.Count("[ZRUI Error]:GetTrans trans null : path is p"), 1);
    EXPECT_EQ(log.Count("[ZRUI Error]:GetActive trans null"), 1);
    EXPECT_EQ(Run("ZRUI.SetActive(true, w, 'none')"), "");
    EXPECT_EQ(log.Count("[ZRUI Error]:SetActive trans null,path:none"), 1);
    EXPECT_EQ(Run("ZRUI.SetErrorLevel(1) return ZRUI.GetActive(nil)"), "!");
    EXPECT_EQ(Run("ZRUI.SetErrorLevel(2) return ZRUI.GetActive(nil)"), "false");
    EXPECT_EQ(log.Count("[ZRUI Error]"), 3);
}

}  // namespace
}  // namespace game
