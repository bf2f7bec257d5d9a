/*
 * Puts icon textures on widgets by name and shares the loaded ones through a pool. LoadIcon gets a
 * texture from FindTexture, which tries the pool, the assets and the downloaded packages, then
 * records the target as a user and shows the texture. If a package is not there yet, the target
 * gets a DynamicLoadIcon that waits for it, and LoadIcon returns false. Before the pool drops a
 * texture, its callbacks consult the user lists, so both have to be updated together.
 */
#include "ui/icons/icon_ctrl.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "core/logs/debuger.h"
#include "core/settings/const.h"
#include "net/udp_sender.h"
#include "platform/engine/assets.h"
#include "platform/engine/bundle.h"
#include "platform/engine/scene.h"
#include "platform/services/crash_service.h"
#include "platform/toolkit/ui_picture.h"
#include "resources/asset_names.h"
#include "resources/asset_places.h"
#include "resources/asset_update_manager.h"
#include "resources/dynamic_load_icon.h"
#include "resources/object_pool.h"
#include "resources/resource_manager.h"

namespace game {
namespace {

using engine::Ref;
using engine::Texture;
using engine::Transform;
using engine::UITexture;

constexpr int kCapacity = 70;
constexpr int kDownloadPriority = 10;
constexpr const char* kWindowBackgrounds[] = {"1001-31", "1001-32"};

using Users = std::vector<Ref<Transform>>;

struct Cache {
    Cache() : textures(kCapacity) {
        textures.HandleRemove = [](const std::string& key, const Ref<Texture>& texture) {
            IconCtrl::RemoveIconTexture(key, texture.Get());
        };
        textures.CanRemove = [](const std::string& key, const Ref<Texture>& texture) {
            return IconCtrl::CanRemoveIconTexture(key, texture.Get());
        };
    }
    ObjectPool<std::string, Ref<Texture>> textures;
    std::unordered_map<std::string, Users> users;  // by texture
};

Cache& Icons() {
    static auto* s_cache = new Cache;
    return *s_cache;
}

void StopWaiting(const Transform& target, bool is_default) {
    // A default icon is shown while the target waits.
    if (is_default) return;
    if (auto* waiter = target.Owner().Get<DynamicLoadIcon>()) waiter->StopSetIcon();
}

Texture* ReadFromPackage(const std::string& name, const std::string& file) {
    // A missing bundle is reported and downloaded again, while a bundle without the texture is
    // just logged. Both give null.
    engine::Bundle* bundle = ResourceManager::LoadAssetBundleFormLocal(kIconPackage, file);
    if (!bundle) {
        engine::CrashService::Get().Report("Asset Error", "IconCtl:" + name + " is null", "");
        AssetUpdateManager::AssetReDownload(kIconPackage, file);
        return nullptr;
    }
    auto* texture = dynamic_cast<Texture*>(bundle->Load(name));
    // With false, the texture loaded from the bundle outlives it; it is still used below.
    bundle->Unload(false);
    if (!texture) {
        const std::string error = "[LoadIcon]assetbundle error:" + name;
        Debuger::LogError(error);
        UDPSender::sendMessageOnlyDeviceid(error);
        return nullptr;
    }
    // This name becomes the pool key in LoadIcon: "1203" is kept as "dyn_1203", which is what
    // FindTexture looks up first.
    texture->name = IconCtrl::GetDynTextureName(name);
    return texture;
}

Texture* FindTexture(Transform& target, const std::string& name, bool is_default) {
    if (Const::IS_LOCAL_ICON)
        if (Texture* texture = IconCtrl::LoadTexture(name)) return texture;
    if (const Ref<Texture> known = Icons().textures[IconCtrl::GetDynTextureName(name)]) return known.Get();
    // Other icons are pooled under their plain name and can be loaded at once, so a wait for an
    // earlier icon ends here.
    if (!IsPackageIcon(name)) {
        StopWaiting(target, is_default);
        const Ref<Texture> known = Icons().textures[name];
        return known ? known.Get() : IconCtrl::LoadTexture(name);
    }
    const std::string file = name + std::string(kBundleExtension);
    if (!AssetUpdateManager::IsAssetDownloaded(kIconPackage, file, true, kDownloadPriority)) {
        // Null here means not yet: the waiter remembers the name.
        target.Owner().GetOrAdd<DynamicLoadIcon>()->SetIcon(name);
        return nullptr;
    }
    StopWaiting(target, is_default);
    return ReadFromPackage(name, file);
}

void AddUser(const std::string& key, Transform& target) {
    Users& users = Icons().users[key];
    // A target is listed once, however often it loads the same icon.
    if (std::ranges::find(users, &target) == users.end()) users.emplace_back(&target);
}

void RemoveUser(const std::string& key, Transform& target) {
    const auto found = Icons().users.find(key);
    if (found == Icons().users.end()) return;
    std::erase(found->second, &target);
    // The entry goes with its last user, so that LoadIcon's contains() does not find a texture
    // nobody uses.
    if (found->second.empty()) Icons().users.erase(found);
}

// Screens mark the place of an icon with a sprite, which the icon replaces.
void TakePlaceOfSprite(UITexture& widget) {
    auto* sprite = widget.Owner().GetBelow<engine::UISprite>(true);
    if (!sprite) return;
    // Depth, size and colour have to be copied before the sprite is destroyed.
    widget.depth = sprite->depth;
    widget.SetSize(sprite->Width(), sprite->Height());
    widget.color = sprite->color;
    engine::Scene::DestroyNow(sprite);
}

}  // namespace

void IconCtrl::UnInit() {
    Icons().users.clear();
    // Copied before Clear, because the textures still have to be released afterwards.
    const auto textures = Icons().textures.GetObjectHash();
    Icons().textures.Clear();
    for (const auto& [key, texture] : textures)
        if (texture) engine::Assets::Release(texture.Get());
}

Texture* IconCtrl::LoadTexture(const std::string& name) {
    return IsAssetName(name) ? engine::Assets::Load<Texture>("texture/" + name) : nullptr;
}

std::string IconCtrl::GetDynTextureName(const std::string& name) {
    return "dyn_" + name;
}

bool IconCtrl::LoadIcon(Transform* target, const std::string& name, bool is_default) {
    if (!target) {
        Debuger::LogError("[Load Icon obj null]: " + name);
        return false;
    }
    const Ref<UITexture> widget = target->Owner().GetOrAdd<UITexture>();
    const Ref<Texture> texture = FindTexture(*target, name, is_default);
    if (!texture || !widget) return false;

    StopWaiting(*target, is_default);
    const std::string key = texture->name;
    // Bookkeeping is needed just for a texture with a user list here; one set by other means is
    // simply replaced.
    if (widget->mainTexture && Icons().users.contains(widget->mainTexture->name)) {
        if (widget->mainTexture->name == key) {
            AddUser(key, *target);
            Icons().textures[key];  // used again
            return true;
        }
        RemoveUser(widget->mainTexture->name, *target);
    }
    // Cleared before AddObject, so that the old texture no longer counts as shown by this widget
    // if the pool makes room.
    widget->mainTexture = nullptr;
    AddUser(key, *target);
    if (!Icons().textures[key]) Icons().textures.AddObject(key, texture);
    TakePlaceOfSprite(*widget);
    widget->mainTexture = texture;
    if (is_default && !target->Owner().Get<DynamicLoadIcon>()) widget->type = UITexture::Type::Simple;
    return true;
}

bool IconCtrl::CanRemoveIconTexture(const std::string& key, Texture* texture) {
    if (!texture) {
        Debuger::LogError("error, remove obj is null");
        return false;
    }
    // These keys stay in the pool even without users; UnInit still releases them.
    if (std::ranges::find(kWindowBackgrounds, key) != std::end(kWindowBackgrounds)) return false;
    const auto found = Icons().users.find(texture->name);
    // The test also tidies the list: users that are gone or show another texture are dropped. Of
    // three users, one destroyed, one showing another icon and one still showing this, one remains
    // and the answer is no.
    if (found == Icons().users.end()) return true;
    // Hidden widgets count as users too.
    std::erase_if(found->second, [texture](const Ref<Transform>& user) {
        const auto* widget = user ? user->Owner().Get<UITexture>() : nullptr;
        return !widget || widget->mainTexture != texture;
    });
    return found->second.empty();
}

void IconCtrl::RemoveIconTexture(const std::string& key, Texture* texture) {
    if (!texture) return;
    if (!CanRemoveIconTexture(key, texture)) {
        // A texture still in use goes back into the pool under the same key instead of being
        // released.
        Icons().textures.AddObject(key, texture);
        return;
    }
    // Comes before Release, since the key is read from the texture's own name.
    Icons().users.erase(texture->name);
    engine::Assets::Release(texture);
}

}  // namespace game
