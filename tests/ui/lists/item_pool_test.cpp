#include "ui/lists/zr_item_pool.h"

#include "toolkit_test.h"
#include "ui/describe_ui.h"
#include "ui/lists/list_item_pool.h"
#include "ui/widgets/restore_gray_color.h"

namespace game {
namespace {

using engine::Transform;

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
        rows[i]->Owner().name = "[" + std::to_string(i) + "]row";
        rows[i]->Owner().SetActive(i == 2);
        pool.AddItem(rows[i], false, i);
        pool.AddItem(rows[i], true, i);
    }
    EXPECT_FALSE(pool.JudgeItemNeedForceDrawCall(1, rows[1]));
    EXPECT_TRUE(pool.JudgeItemNeedForceDrawCall(9, rows[1]));
    EXPECT_EQ(pool.GetItem("row", 1, false), rows[1]);
    EXPECT_EQ(rows[1]->Name(), "row");
    EXPECT_EQ(pool.GetItem("row", 9, false), rows[2]);
    EXPECT_EQ(pool.GetItem("row", 9, false), rows[3]);
    EXPECT_EQ(pool.GetItem("row", 9, false), rows[0]);
    EXPECT_EQ(pool.GetItem("row", 9, false)->Parent(), parent) << "a new copy";
}

TEST_F(ItemPoolTest, NeverHandsOutATemplateOrWhatIsGone) {
    pool.AddItem(original, true, 0);
    EXPECT_FALSE(original->Owner().IsActiveSelf());
    Transform* row = pool.GetItem("row", 0, true);
    EXPECT_NE(row, original);
    pool.AddItem(row, true, 0);
    engine::Scene::DestroyNow(&row->Owner());
    EXPECT_TRUE(pool.GetItem("row", 0, true));
    const engine::LogCapture log;
    EXPECT_FALSE(pool.GetItem("column", 0, true));
    EXPECT_TRUE(log.Contains("[Error, GetItem !m_item_dict.ContainsKey:column"));
}

// Small lists hand their rows back as they stand.
TEST_F(ItemPoolTest, WhatWasSoldOutCanBeBoughtWhenTheRowShowsSomethingElse) {
    original->Owner().Add<engine::BoxCollider>();
    original->Owner().Add<RestoreGrayColor>();
    Transform* row = pool.GetItem("row", 0, true);
    row->Owner().Get<RestoreGrayColor>()->SetGray();
    pool.AddItem(row, false, 0);
    ASSERT_EQ(pool.GetItem("row", 0, true), row);
    EXPECT_TRUE(row->Owner().Get<engine::BoxCollider>()->IsEnabled());
}

TEST_F(ItemPoolTest, APlainListIsFilledWithCopies) {
    ListItemPool copies;
    copies.Init(parent);
    EXPECT_EQ(parent->ChildCount(), 0);
    for (int i = 0; i < 2; ++i) {
        const Transform* row = copies.AddItem("row");
        ASSERT_TRUE(row);
        EXPECT_EQ(row->Parent(), parent);
        EXPECT_FALSE(row->Owner().IsActiveSelf());
    }
    EXPECT_FALSE(copies.AddItem("column"));
    copies.ReturnItems();
    EXPECT_EQ(parent->ChildCount(), 0);
    EXPECT_TRUE(copies.AddItem("row"));
}

}  // namespace
}  // namespace game
