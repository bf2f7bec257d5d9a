/*
 * Checks a helper that fills a parent with copies of a template: one at a time, as a grid of equal
 * cells, or as several kinds of rows stacked below each other. Each test builds its templates
 * under one shared root, calls Init once, and then compares positions, names and active states.
 * Init must come after the templates are in place, since it looks for them under the root and
 * hides or removes them.
 */
#include "ui/lists/obj_instantian.h"

#include "engine_test.h"
#include "platform/toolkit/describe.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Transform;

class ObjInstantianTest : public EngineTest {
  protected:
    ObjInstantianTest() { engine::DescribeToolkit(); }

    Transform* root = &SceneObject::Create("root")->GetTransform();
    ObjInstantian copies;
};

TEST_F(ObjInstantianTest, ReturnedCopiesComeBackReset) {
    const engine::Ref<SceneObject> original = SceneObject::Create("lamp", root);
    SceneObject::Create("flame", &original->GetTransform());
    // Only the root gets this layer, after its children exist, so the 9 found on a flame below
    // must have been handed down to the copy's child.
    root->Owner().layer = 9;
    copies.Init(root, original.Get(), 0, 0, 1);
    EXPECT_FALSE(original);
    EXPECT_EQ(root->ChildCount(), 0);
    copies.AddItem();
    Transform* second = copies.AddItem();
    copies.AddItem();
    second->Owner().name = "mine";
    second->SetLocalPosition({1, 2, 3});
    // A user may rename, move and unhook a copy. Returning it must undo all three, because the
    // next AddItem hands out this same object.
    second->SetParent(nullptr);
    copies.ReturnItem(second, false);
    EXPECT_FALSE(second->GetChild(0)->Owner().IsActiveSelf());
    EXPECT_EQ(copies.AddItem(), second);
    EXPECT_EQ(second->Name(), "lamp");
    EXPECT_EQ(second->Parent(), root);
    EXPECT_EQ(second->LocalPosition(), engine::Vector3());
    EXPECT_TRUE(second->GetChild(0)->Owner().IsActive());
    EXPECT_EQ(second->GetChild(0)->Owner().layer, 9);
    EXPECT_EQ(copies.GetItemCount(), 3);
}

TEST_F(ObjInstantianTest, RowsHoldSoManyEach) {
    SceneObject* first = SceneObject::Create("cell", root);
    SceneObject::Create("shadow_trans", &first->GetTransform());
    copies.Init(root, 20, 50, 2, true);
    EXPECT_FALSE(first->IsActive());
    const auto items = copies.Instantiate(5, true);
    // Cells are 50 wide and 20 high, two to a row, so row r is centred at -(r + 0.5) * 20. The "!"
    // marks a hidden shadow_trans, expected on the fifth cell only.
    std::string places;
    for (const Transform* item : items)
        places += std::to_string(int(item->LocalPosition().x)) + "," +
                  std::to_string(int(item->LocalPosition().y)) +
                  (item->GetChild(0)->Owner().IsActive() ? " " : "! ");
    EXPECT_EQ(places, "0,-10 50,-10 0,-30 50,-30 0,-50! ");
    // Asking for fewer reuses the first copies and switches the rest off, so pointers from the
    // earlier call stay valid.
    EXPECT_EQ(copies.Instantiate(2, true).size(), 2u);
    EXPECT_TRUE(items[1]->Owner().IsActive());
    EXPECT_FALSE(items[2]->Owner().IsActive());
    copies.DeleteItem(items[0]);  // the original, too: the next one takes its place
    EXPECT_EQ(copies.Instantiate(5, true).size(), 5u);
}

TEST_F(ObjInstantianTest, KindsStandBelowEachOther) {
    SceneObject::Create("head", root);
    SceneObject::Create("row", root);
    copies.Init(root, {{"head", 100, 300, 1}, {"row", 40, 60, 3}});
    ObjInstantian::Transforms heads, rows;
    copies.GopInstantiate(1, heads, 0, true, 0);
    copies.GopInstantiate(4, rows, 1, false, 6);
    EXPECT_EQ(heads[0]->LocalPosition(), engine::Vector3(0, -50));
    // 100 of the head, the gap, a twentieth and half of a row
    EXPECT_EQ(rows[0]->LocalPosition(), engine::Vector3(-60, -128));
    EXPECT_EQ(rows[2]->LocalPosition(), engine::Vector3(60, -128));
    EXPECT_EQ(rows[3]->LocalPosition(), engine::Vector3(-60, -168));
    copies.GopInstantiate(2, rows, 1, true, 0);
    EXPECT_FALSE(heads[0]->Owner().IsActive());
    // There is no third kind, so the call must leave the list as the previous one filled it, with
    // two rows.
    copies.GopInstantiate(1, rows, 2, true, 0);
    EXPECT_EQ(rows.size(), 2u);
}

}  // namespace
}  // namespace game
