#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/scene_object.h"

namespace game {

// What scripts call to find, show and arrange the objects of screens. A target is a transform and a path
// below it; values come before it. A missing target is reported and changes nothing.
class ZRUI {
  public:
    using Transform = engine::Transform;
    using Path = std::optional<std::string>;  // left out or empty: the transform itself

    enum ZRUIErrorLevel : int32_t { Error = 0, Exception = 1 };  // log, or raise; anything else is silent
    static void SetErrorLevel(int32_t level) { sErrorLevel = level; }
    static void ReportError(const std::string& error);

    static Transform* GetTrans(Transform* trans, const Path& path);
    // Searches breadth first, beginning with the start.
    static Transform* FindTrans(Transform* par_trans, std::string_view name, bool include_unactive = true);
    static Transform* FindTransByEndName(Transform* par_trans, std::string_view name,
                                         bool include_unactive = true);
    static std::vector<Transform*> GetAllTrans(Transform* root, std::string_view tran_name);
    // The plugin of the window that the target lies in.
    static std::string GetTransViewNames(Transform* trans, const Path& path);

    static bool GetActive(Transform* trans, const Path& path = {});
    static bool GetActiveSelf(Transform* trans, const Path& path = {});
    // Switches on the target and everything below it, but switches off the target alone.
    static void SetActive(bool active, Transform* trans, const Path& path = {});
    static void SetActiveSelf(bool active, Transform* trans, const Path& path = {});
    static void HideOrShowView(Transform* trans, bool show);
    static void SetLayer(int layer, Transform* trans, const Path& path = {});

    static engine::Component* GetComponent(std::string_view comp, Transform* trans, const Path& path = {});
    static std::optional<std::vector<engine::Component*>> GetComponentList(std::string_view comp,
                                                                           Transform* trans,
                                                                           const Path& path = {});
    static engine::Component* AddComponent(std::string_view comp, Transform* trans, const Path& path = {});
    static void SetComponentEnable(std::string_view comp_name, bool enable, Transform* trans,
                                   const Path& path = {});
    static void SetAllRigidbodyIsKinematic(bool isKinematic, Transform* trans, const Path& path = {});

    static engine::SceneObject* AddChild(Transform* parent, const engine::SceneObject* original);
    static void SetChild(Transform* parent, Transform* child);
    static void DestroyAllChilds(Transform* parent);
    static void DestroyChildrenWhenFrameEnd(Transform* parent);
    static void DestroySelf(Transform* trans);

    static void SetTransPos(float x, float y, float z, Transform* trans, const Path& path = {});
    static void SetTransWorldPos(float x, float y, float z, Transform* trans, const Path& path = {});
    static void SetTransAngles(float x, float y, float z, Transform* trans, const Path& path = {});
    static void SetLocalScale(float x, float y, float z, Transform* trans, const Path& path = {});

    static void SendMessage(std::string_view msg, Transform* trans, const Path& path = {});
    static void SendMessageWithParam(std::string_view msg, engine::Value value, Transform* trans,
                                     const Path& path = {});
    static void Reload();
    static void LoadMainSceneFinish();
    static bool IsPad();

    // What higher layers hand in at start-up.
    struct FromAbove {
        std::function<void()> finish_main_scene = [] {};
    };
    static FromAbove& HandedIn();

  private:
    static inline int32_t sErrorLevel = Error;  // until it is set again, also over a reload
};

}  // namespace game
