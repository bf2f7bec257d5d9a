/*
 * Tests the two pools that hand out copies of template rows: ZRItemPool, which remembers the index
 * a row had, and the plainer ListItemPool. The usual path is Init with the parent of the
 * templates, GetItem for a copy, AddItem to give it back, and GetItem again to see which row
 * returns and in what state. Much of it concerns what a used row still carries, such as tweens,
 * greyed colliders, alpha and names. ClearAllItem has to be followed by Init before the pool is
 * used again.
 */
#include "ui/lists/zr_item_pool.h"

#include "platform/toolkit/ui_tweener.h"
#include "platform/toolkit/ui_widget.h"
#include "platform/tween/tween.h"
#include "toolkit_test.h"
#include "ui/describe_ui.h"
#include "ui/lists/list_item_pool.h"
#include "ui/widgets/restore_gray_color.h"
#include "ui/widgets/zr_curve_move.h"

namespace game {
namespace {

using engine::Transform;

// Puts one template called "row" under the parent before Init, so that the pool has something to
// copy by that name.
class ItemPoolTest : public ToolkitTest {
  protected:
    ItemPoolTest() {
        DescribeUi();
        parent = MakeTransform("parent", root);
        original = MakeTransform("row", parent);
        pool.Init(parent);
    }
    Transform* parent;
    Transform* original;
    ZRItemPool pool;
};

TEST_F(ItemPoolTest, GivesBackWhatAnIndexHadElseWhatIsActive) {
    Transform* rows[4];
    for (int i = 0; i < 4; ++i)
        rows[i] = pool.GetItem("row", i, true);
    EXPECT_NE(rows[0], original);
    for (int i = 0; i < 4; ++i) {
        // Lists may rename their rows. The pool has to find the row by its index all the same, and
        // returns it under the template's name.
        rows[i]->Owner().name = "[" + std::to_string(i) + "]row";
        rows[i]->Owner().SetActive(i == 2);
        // Each row is given back twice. If the pool kept two entries for it, the calls below would
        // hand out one row to two users.
        pool.AddItem(rows[i], false, i);
        pool.AddItem(rows[i], true, i);
    }
    // Row 1 was last used for index 1, so it needs no forced draw there, but does for index 9.
    EXPECT_FALSE(pool.JudgeItemNeedForceDrawCall(1, rows[1]));
    EXPECT_TRUE(pool.JudgeItemNeedForceDrawCall(9, rows[1]));
    EXPECT_EQ(pool.GetItem("row", 1, false), rows[1]);
    EXPECT_EQ(rows[1]->Name(), "row");
    // No row belonged to index 9. The active row 2 comes first, then the hidden ones from the
    // latest given back: 3, then 0. Row 1 is already out, so the fifth call has to make a copy.
    EXPECT_EQ(pool.GetItem("row", 9, false), rows[2]);
    EXPECT_EQ(pool.GetItem("row", 9, false), rows[3]);
    EXPECT_EQ(pool.GetItem("row", 9, false), rows[0]);
    EXPECT_EQ(pool.GetItem("row", 9, false)->Parent(), parent) << "a new copy";
}

TEST_F(ItemPoolTest, NeverHandsOutATemplateOrWhatIsGone) {
    // Giving back the template itself hides it, and the next request must still yield a copy.
    pool.AddItem(original, true, 0);
    EXPECT_FALSE(original->Owner().IsActiveSelf());
    Transform* row = pool.GetItem("row", 0, true);
    EXPECT_NE(row, original);
    pool.AddItem(row, true, 0);
    // The row ends while the pool holds it. The pool has to notice that and return a living one
    // for the same index.
    engine::Scene::DestroyNow(&row->Owner());
    EXPECT_TRUE(pool.GetItem("row", 0, true));
    const engine::LogCapture log;
    EXPECT_FALSE(pool.GetItem("column", 0, true));
    EXPECT_TRUE(log.Contains("[Error, GetItem !m_item_dict.ContainsKey:column"));
}

// Small lists hand their rows back as they stand: sold out, blinking, on their way.
TEST_F(ItemPoolTest, ARowRemembersNothingOfWhatItHasShown) {
    // The template gets its components before the first copy is made, as copies take over what it
    // has then.
    original->Owner().Add<engine::BoxCollider>();
    original->Owner().Add<RestoreGrayColor>();
    Transform* row = pool.GetItem("row", 0, true);
    row->Owner().Get<RestoreGrayColor>()->SetGray();
    auto* pulse = row->Owner().Add<engine::UITweenScale>();
    pulse->to = engine::Vector3::One() * 2;
    pulse->style = engine::UITweener::Style::PingPong;
    pulse->Play(true);
    int arrived = 0;
    // The move takes half a second, so three frames leave it under way when the row is given back.
    row->Owner().Add<ZRCurveMove>()->Begin({{}, {9, 9}}, 0.5f, [&] { ++arrived; });
    Frames(3);
    // The scale and the position must really be off by now, or the checks after the return would
    // prove nothing.
    EXPECT_NE(row->LocalScale().x, 1);
    EXPECT_NE(row->LocalPosition().x, 0);
    pool.AddItem(row, false, 0);
    ASSERT_EQ(pool.GetItem("row", 0, true), row);
    // A tween or move that was still running would show within these frames, by changing the scale
    // or position again.
    Frames(20);
    EXPECT_TRUE(row->Owner().Get<engine::BoxCollider>()->IsEnabled());
    EXPECT_EQ(row->LocalScale().x, 1);
    EXPECT_EQ(row->LocalPosition().x, 0);
    EXPECT_EQ(arrived, 1) << "whoever waits for it is told";
}

// A window that fades out leaves its rows invisible. Those that are hidden then aren't reached when it fades
// in.
TEST_F(ItemPoolTest, ARowThatLayHiddenIsAsVisibleAsItsTemplate) {
    original->Owner().SetActive(false);
    const auto widget = [](const Transform* row, const char* path) {
        return row->Find(path)->Owner().Get<engine::UIWidget>();
    };
    for (const char* name : {"half", "fades_in"})
        Make<engine::UIWidget>(name, original);
    widget(original, "half")->SetAlpha(0.5f);
    widget(original, "fades_in")->SetAlpha(0);
    // A part with an alpha tween of its own is left alone: its template has alpha 0, yet the row's
    // part keeps the 1 that it gets below.
    widget(original, "fades_in")->Owner().Add<engine::UITweenAlpha>();
    Transform* row = pool.GetItem("row", 0, true);
    // A second part named "half", which the template has once. Both are expected to come back with
    // the 0.5 of that name.
    Make<engine::UIWidget>("half", row);  // like the rows of a list in it
    Frames(15);
    for (const bool hidden : {true, false}) {
        for (const Transform* part : row->Children())
            part->Owner().Get<engine::UIWidget>()->SetAlpha(part->Name() == "half" ? 0 : 1);
        row->Owner().SetActive(!hidden);
        pool.AddItem(row, false, 0);
        ASSERT_EQ(pool.GetItem("row", 0, true), row);
        // A row that was hidden when it was given back gets 0.5 from the template. One that was
        // visible keeps its 0, since a fade of the window still reaches it.
        for (const Transform* part : row->Children())
            EXPECT_EQ(part->Owner().Get<engine::UIWidget>()->Alpha(), part->Name() != "half" ? 1
                                                                      : hidden               ? 0.5f
                                                                                             : 0);
    }

    // The window is invisible until its data has come; the fade that shows it doesn't reach the template.
    for (const Transform* part : original->Children())
        part->Owner().Get<engine::UIWidget>()->SetAlpha(0);
    // With the template at 0, the hidden row keeps its own alpha, be it 1 or 0.
    for (const float alpha : {1.0f, 0.0f}) {
        widget(row, "half")->SetAlpha(alpha);
        row->Owner().SetActive(false);
        pool.AddItem(row, false, 0);
        ASSERT_EQ(pool.GetItem("row", 0, true), row);
        EXPECT_EQ(widget(row, "half")->Alpha(), alpha);
    }
}

TEST_F(ItemPoolTest, ANewStartLeavesOutWhatWasCleared) {
    // A Ref turns empty when its object ends, which the check below needs. A plain pointer would
    // dangle.
    engine::Ref<Transform> cleared = pool.GetItem("row", 0, true);
    pool.AddItem(cleared.Get(), false, 0);
    pool.ClearAllItem();
    // Init runs in the same frame as the clearing. It must not take the cleared row for a
    // template, even if that is still below the parent.
    pool.Init(parent);
    const engine::Ref<Transform> row = pool.GetItem("row", 0, true);
    Frames(1);
    EXPECT_FALSE(cleared);
    EXPECT_TRUE(row);
}

TEST_F(ItemPoolTest, WhatIsParkedStaysThere) {
    Transform* troop = pool.GetItem("row", 0, true);
    int arrived = 0;
    engine::Tween::MoveLocal(troop, {100, 0, 0}, 0.5f).OnComplete([&] { ++arrived; });
    Frames(2);
    pool.AddItem(troop, true, ZRItemPool::NO_INDEX);
    // Moves what is parked out of sight. A tween that was still running would pull the row back
    // towards 100 in the frames that follow.
    pool.SetOtherPosition({-9999, 0, 0});
    Frames(10);
    EXPECT_EQ(troop->Position().x, -9999);
    EXPECT_EQ(arrived, 1) << "whoever waits for it is told";
}

TEST_F(ItemPoolTest, APlainListIsFilledWithCopies) {
    ListItemPool copies;
    copies.Init(parent);
    // Init takes the templates out of the parent, so whatever is counted there later is a copy.
    EXPECT_EQ(parent->ChildCount(), 0);
    for (int i = 0; i < 2; ++i) {
        const Transform* row = copies.AddItem("row");
        ASSERT_TRUE(row);
        EXPECT_EQ(row->Parent(), parent);
        // Copies come switched off, and the caller has to show them.
        EXPECT_FALSE(row->Owner().IsActiveSelf());
    }
    EXPECT_FALSE(copies.AddItem("column"));
    // Returning the copies empties the parent, but the template stays known and can be copied
    // again.
    copies.ReturnItems();
    EXPECT_EQ(parent->ChildCount(), 0);
    EXPECT_TRUE(copies.AddItem("row"));
}

}  // namespace
}  // namespace game
