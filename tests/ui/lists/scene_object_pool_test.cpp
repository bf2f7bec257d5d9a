/*
 * Checks a pool that keeps templates by name, hands out copies and takes them back. A copy finds
 * its way home by its object's name, so renaming it cuts it off.
 */
#include "ui/lists/scene_object_pool.h"

#include "engine_test.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::Transform;

class SceneObjectPoolTest : public EngineTest {
  protected:
    SceneObjectPoolTest() { m_pool.Init(m_root); }

    Transform* m_root = &SceneObject::Create("pool")->GetTransform();
    SceneObjectPool m_pool;
};

TEST_F(SceneObjectPoolTest, TakesCopiesBackByTheirNames) {
    auto* tree = SceneObject::Create("tree");
    tree->tag = "first";
    m_pool.Add(tree);
    // A second template of a known name doesn't replace the first, as the tag of the copy shows.
    m_pool.Add(SceneObject::Create("tree"));
    Transform* copy = m_pool.Get("tree");
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Owner().tag, "first");
    EXPECT_EQ(copy->Parent(), m_root);

    copy->SetParent(nullptr);
    copy->SetLocalPosition({1, 2, 3});
    m_pool.Return(copy);
    EXPECT_EQ(copy->Parent(), m_root);
    EXPECT_EQ(copy->LocalPosition(), engine::Vector3());
    EXPECT_TRUE(copy->Owner().IsActive());
    EXPECT_EQ(m_pool.Get("tree"), copy);

    // Under an unknown name Return leaves the copy alone, and Get has to supply another one.
    copy->Owner().name = "mine";
    copy->SetParent(nullptr);
    m_pool.Return(copy);
    EXPECT_EQ(copy->Parent(), nullptr);
    EXPECT_NE(m_pool.Get("tree"), copy);

    // Dropping a name also destroys copies that were renamed and moved out of the pool.
    const engine::Ref<Transform> held = copy;
    m_pool.Destory("tree");
    EXPECT_FALSE(held);
    EXPECT_FALSE(m_pool.Check("tree"));
    EXPECT_EQ(m_pool.Get("tree"), nullptr);
}

}  // namespace
}  // namespace game
