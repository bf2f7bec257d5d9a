/*
 * Describes the grid records, the walking figure and its manager to the engine by name.
 * DescribeWalks passes the types to DescribeAll, and a Describe overload for each names its base,
 * fields or methods. Path results pass through OrNone on their way to scripts, so C++ callers see
 * an empty vector where scripts see nil.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "world/describe_world.h"
#include "world/walks/npc_ctl.h"
#include "world/walks/npc_mgr.h"

namespace game {

using engine::Class;

// Scripts get nil where there is no way.
static std::optional<NpcMgr::Path> OrNone(NpcMgr::Path path) {
    // The path is moved only in the branch where it has cells, after the check has read it.
    return path.empty() ? std::nullopt : std::optional(std::move(path));
}

// Open to scripts because the paths they get back are lists of these cells.
void Describe(Class<PathBlockNode>& c) {
    c.Field("x", &PathBlockNode::x)
        .Field("y", &PathBlockNode::y)
        .Field("IsWall", &PathBlockNode::IsWall)
        .Field("Pos", &PathBlockNode::Pos)
        .ForScripts();
}

// This record and the three after it are the ones NpcMgr fills from JSON text.
void Describe(Class<SceneGrid>& c) {
    c.Field("grid_id", &SceneGrid::grid_id)
        .Field("x", &SceneGrid::x)
        .Field("y", &SceneGrid::y)
        .Field("can_walk", &SceneGrid::can_walk)
        .Field("position", &SceneGrid::position);
}

void Describe(Class<BasicNpcGridInfo>& c) {
    c.Field("size", &BasicNpcGridInfo::size)
        .Field("grid_id_2_coord_list", &BasicNpcGridInfo::grid_id_2_coord_list);
}

void Describe(Class<UserGrid>& c) {
    c.Field("id", &UserGrid::id).Field("status", &UserGrid::status);
}

void Describe(Class<UserNpcGridInfo>& c) {
    c.Field("grid_id_list", &UserNpcGridInfo::grid_id_list);
}

void Describe(Class<NpcCtl>& c) {
    c.Base<engine::Component>();
}

// NpcRestart is left out here: figures reach it through the message that AddListener binds.
void Describe(Class<NpcMgr>& c) {
    c.Base<engine::Component>()
        .Method("AddListener", &NpcMgr::AddListener)
        .Method("RemoveListener", &NpcMgr::RemoveListener)
        .Method("InitBasicGridInfo", &NpcMgr::InitBasicGridInfo)
        .Method("UpdateGridInfo", &NpcMgr::UpdateGridInfo)
        .Method("CreateNpcMoveToTarget", &NpcMgr::CreateNpcMoveToTarget)
        .Method("CreateRandomNpcMoveToTarget", &NpcMgr::CreateRandomNpcMoveToTarget)
        .Method("RemoveNpcCtl", &NpcMgr::RemoveNpcCtl)
        .Method("GenerateWalkPath",
                [](NpcMgr& walks, engine::Vector2 start, engine::Vector2 end, bool ignore_diagonal) {
                    // A lambda stands here instead of a method pointer because the result must be
                    // converted by OrNone.
                    return OrNone(walks.GenerateWalkPath(start, end, ignore_diagonal));
                })
        .Method("GetRandomActivePath",
                [](NpcMgr& walks, int x, int y, bool ignore_diagonal) {
                    return OrNone(walks.GetRandomActivePath(x, y, ignore_diagonal));
                })
        .ForScripts();
}

void DescribeWalks() {
    engine::DescribeAll<PathBlockNode, SceneGrid, BasicNpcGridInfo, UserGrid, UserNpcGridInfo, NpcCtl,
                        NpcMgr>();
}

}  // namespace game
