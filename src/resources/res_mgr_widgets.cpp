// What widgets show: fonts, atlases and icons.
#include <algorithm>
#include <map>
#include <memory>
#include <utility>

#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "core/settings/device_description.h"
#include "core/settings/util_user_data.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/last_asked.h"
#include "platform/system/device.h"
#include "platform/system/guard.h"
#include "platform/toolkit/canvas.h"
#include "platform/toolkit/hud_text.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "resources/asset_places.h"
#include "resources/asset_update_manager.h"
#include "resources/atlas_stand_ins.h"
#include "resources/icon_holder.h"
#include "resources/res_mgr.h"
#include "resources/res_mgr_state.h"

namespace game {
namespace {

using engine::Font;
using engine::Object;
using engine::Ref;
using engine::SceneObject;
using engine::SpriteAtlas;
using engine::Texture;
using engine::Transform;
using engine::UILabel;
using engine::UITexture;

// InitFont uses it for the white list and for the load, so that the entry names the very prefab
// that is loaded.
constexpr const char* kFontTemplate = "prefab/ui/label_font";

// Both tables hold Refs that can become empty when their object is destroyed, so readers test the
// Ref as well as the key.
struct Found {
    std::map<std::string, Ref<engine::UIAtlas>> atlases;
    // The transparent comparison lets SetFont search with a string_view without building a string.
    std::map<std::string, Ref<Font>, std::less<>> fonts;
};

SessionPart<Found> s_found;

// The fonts lie in a template: each child has a label with the font that the child is named after.
void InitFont() {
    auto& fonts = s_found->fonts;
    // One living font is enough for the table to count as filled. It is rebuilt only when it is
    // empty or all its fonts are gone.
    if (std::ranges::any_of(fonts, [](const auto& font) { return static_cast<bool>(font.second); })) return;
    fonts.clear();
    // Listed before the load is asked for, so the template is not in the pool without its entry.
    ResMgr::SetPrefabWhiteList(kFontTemplate, true);
    ResMgr::LoadObject(kFontTemplate,
                       [](Object* object) {
                           const auto* holder = dynamic_cast<SceneObject*>(object);
                           // A failed load leaves the table empty, so the next call of InitFont
                           // tries again.
                           if (!holder) return;
                           for (const UILabel* label : holder->GetAllBelow<UILabel>(true))
                               s_found->fonts[label->Name()] = label->trueTypeFont;
                       },
                       {});
}

// A widget keeps its own font when the table has no such one.
template <class Text>
void SetFont(Text& text, std::string_view name) {
    const auto font = s_found->fonts.find(name);
    if (font == s_found->fonts.end() || !font->second) return;
    // The two kinds of text name their font field differently, and the branch that doesn't fit the
    // type must not be compiled. UILabel and HudText take the second.
    if constexpr (std::is_same_v<Text, engine::CanvasText>)
        text.font = font->second;
    else
        text.trueTypeFont = font->second;
}

// Picks the high atlas unless two things hold at once: the device lacks ETC2 and the low bundle is
// already downloaded. A device without ETC2 therefore still gets the high one while the low one is
// missing.
void RequestSpriteAtlas(const std::string& tag, const ResMgr::AtlasHandler& callback) {
    std::string path = ResMgr::ATLAS_HIGH_PATH + tag;
    const std::string low_path = ResMgr::ATLAS_LOW_PATH + tag;
    if (!engine::Device::Facts()->supports_etc2 &&
        AssetUpdateManager::IsAssetDownloaded("spriteatlas", BundleName(low_path), false, NORMAL_DOWNLOAD))
        path = low_path;
    // The callback is called exactly once: with the atlas when it has loaded or, by this deleter, with none
    // when a failed load drops its handler.
    const std::shared_ptr<ResMgr::AtlasHandler> waiting(
        new ResMgr::AtlasHandler(callback), [](ResMgr::AtlasHandler* handler) {
            // Once an answer was given, the handler is empty, so this reaches the requester only
            // when none came.
            engine::Guarded("a sprite atlas that isn't there", [&] { (*handler)(nullptr); });
            delete handler;
        });
    ResMgr::Load(POOL_TYPE::SpriteAtlas, "spriteatlas", LowerCase(path),
                 [waiting](Object* object) {
                     // Taken out before it is called, so that even a callback that throws leaves
                     // nothing for the deleter to call a second time.
                     const ResMgr::AtlasHandler answer = std::exchange(*waiting, {});
                     answer(dynamic_cast<SpriteAtlas*>(object));
                 },
                 true, {});
}

void PutOn(SceneObject& object, Texture& texture, const std::string& name) {
    auto* widget = object.GetOrAdd<UITexture>();
    // The name is set on the texture itself, so every widget that shows this texture sees it.
    texture.name = name;
    widget->mainTexture = &texture;
    // Only this icon gets a border of 6 on all four sides and the Focus type; for others the
    // widget keeps its settings. The name compared already has s_dyn_prefix in front if the icon
    // is from the package.
    if (name != "1000-1") return;
    widget->border = {6, 6, 6, 6};
    widget->type = UITexture::Type::Focus;
}

}  // namespace

bool IsPackageIcon(std::string_view icon) {
    return AssetUpdateManager::HasAssetKey(kIconPackage, std::string(icon).append(kBundleExtension));
}

// An icon "a" that the package lists stays "a"; otherwise it becomes TEXTURE_PATH followed by "a".
// ResMgr::LoadIcon compares the result with the icon to tell the cases apart, so an unchanged name
// must keep meaning a package icon.
std::string IconPath(std::string_view icon) {
    return IsPackageIcon(icon) ? std::string(icon) : ResMgr::TEXTURE_PATH + std::string(icon);
}

void AnswerAtlasRequests() {
    // Made once and kept for good, so that a later start hands Remove the same object that an
    // earlier one added. Two starts then leave one registration, and a request isn't answered
    // twice.
    static const auto* s_answer =
        new engine::Function<void(std::string, engine::Function<void(SpriteAtlas*)>)>(RequestSpriteAtlas);
    // Every start of the client comes here.
    SpriteAtlas::requested.Remove(*s_answer);
    SpriteAtlas::requested.Add(*s_answer);
}

void ResMgr::ProcessAssetAltas(SceneObject* object) {
    if (!object) return;
    ReplaceAtlases(*object, [](const std::string& stand_in) {
        const std::string name = LowerCase(stand_in);
        Ref<engine::UIAtlas>& atlas = s_found->atlases[name];
        if (!atlas)
            if (const auto* holder = dynamic_cast<SceneObject*>(GetAtlas(name)))
                atlas = holder->GetBelow<engine::UIAtlas>(true);
        return atlas.Get();
    });
}

void ResMgr::ProcessLabelFont(SceneObject* object) {
    if (!object) return;
    InitFont();
    // Still empty after InitFont means that the template has not filled the table by now. The
    // report goes out, and the loop below changes nothing, as SetFont skips names it can't find.
    if (s_found->fonts.empty()) {
        const std::string text = "---[bugtracker]:ResMgr.ProcessLabelFont--font is null,UID:" +
                                 std::to_string(UtilUserData::GetUserId()) + Util::GetDevice();
        MsgManager::Broadcast("system:action_send_operate_log", engine::Table{{"log_content", text}});
    }
    for (UILabel* label : object->GetAllBelow<UILabel>(true))
        SetFont(*label, label->fontStyle == UILabel::FontStyle::Bold ? "label_bold" : "label");
}

// Gives all labels below the transform the one named font, whatever their style, unlike
// ProcessLabelFont.
void ResMgr::ProcessTransFont(Transform* transform, std::string_view font) {
    if (!transform) return;
    InitFont();
    for (UILabel* label : transform->Owner().GetAllBelow<UILabel>(true))
        SetFont(*label, font);
}

// The handler runs once, before this returns, with what Load returned. It gets none if that is
// nothing or no SpriteAtlas.
void ResMgr::LoadSpriteAtlas(std::string_view path, const AtlasHandler& handler, std::string_view name) {
    handler(dynamic_cast<SpriteAtlas*>(
        Load(POOL_TYPE::SpriteAtlas, "spriteatlas", LowerCase(path), {}, true, name)));
}

// For a package icon the result tells whether its bundle was there before the call, not whether
// the picture is shown; for others it is the result of the load. The unnamed argument is ignored.
bool ResMgr::LoadIcon(Transform* transform, std::string_view icon, std::string_view, bool is_default,
                      const TextureHandler& handler, bool synchronous) {
    if (!transform) return false;
    SceneObject& object = transform->Owner();
    const std::string path = IconPath(icon);
    const bool is_package_icon = path == icon;
    const std::string name = (is_package_icon ? s_dyn_prefix : "") + std::string(icon);
    const bool was_here = is_package_icon && AssetUpdateManager::IsAssetDownloaded(
                                                 kIconPackage, BundleName(icon), false, NORMAL_DOWNLOAD);

    // Clears the old picture while the new one is on its way. It also lets show take any picture
    // found later as one that arrived since this call.
    object.GetOrAdd<UITexture>()->mainTexture = nullptr;
    // A default icon stands in for the one that the widget waits for now.
    const IconHolder* present = object.Get<IconHolder>();
    // If the widget waits for "a" and "b" is loaded as the default, awaited is "a" and name comes
    // from "b". The default is then shown only as long as the holder still asks for "a".
    const std::string awaited = is_default && present ? present->IconName() : std::string(icon);
    const auto show = [target = Ref<SceneObject>(&object), awaited, name, is_default,
                       handler](Texture* texture) {
        // By now the widget may be destroyed or its holder may want another icon. The texture is
        // dropped then, and the handler isn't called.
        const IconHolder* holder = target ? target->Get<IconHolder>() : nullptr;
        if (!texture || !holder || holder->IconName() != awaited) return;
        // A default that arrives late must not cover the real icon. The reverse is allowed: the
        // real icon replaces a default.
        if (is_default && target->Get<UITexture>() && target->Get<UITexture>()->mainTexture) return;
        PutOn(*target, *texture, name);
        handler(texture);
    };
    const bool is_loaded = LoadIcon(path, &object, show, synchronous);
    return is_package_icon ? was_here : is_loaded;
}

// Expects a path as IconPath builds it and adds no prefix. The handler gets none for an object
// that is no Texture.
bool ResMgr::LoadIcon(std::string_view icon, SceneObject*, const TextureHandler& handler, bool synchronous) {
    return Load(POOL_TYPE::Texture, kIconPackage, icon,
                [handler](Object* object) { handler(dynamic_cast<Texture*>(object)); }, synchronous, {});
}

void ResMgr::ProcessWexiTextFont(SceneObject* object) {
    if (!object) return;
    InitFont();
    for (engine::CanvasText* text : object->GetAllBelow<engine::CanvasText>(true))
        SetFont(*text, text->fontStyle == UILabel::FontStyle::Bold ? "wexi_text_bold" : "wexi_text");
}

void ResMgr::ProcessHudTextLabel(std::string_view name, Transform* transform) {
    if (!transform) return;
    InitFont();
    for (engine::HudText* text : transform->Owner().GetAllBelow<engine::HudText>(true))
        SetFont(*text, name);
}

// The icon goes on as it is written, without IconPath, and the caller's handler is not called.
bool ResMgr::LoadWexiIcon(std::string_view icon, SceneObject* parent, const TextureHandler&,
                          bool synchronous) {
    // The ticket is drawn at the request and tested on arrival; a texture whose ticket no longer
    // holds is dropped.
    const auto show = [target = Ref<SceneObject>(parent),
                       ticket = engine::LastAsked::For(parent, kPicture)](Texture* texture) {
        auto* image = target ? target->Get<engine::CanvasRawImage>() : nullptr;
        if (texture && image && ticket) image->texture = texture;
    };
    return LoadIcon(icon, parent, show, synchronous);
}

void ResMgr::LoadCityBubbleIcon(std::string_view path, std::string_view icon, SceneObject* parent,
                                const TextureHandler&, bool synchronous) {
    // The package name comes from the pool, so without one nothing is loaded.
    ObjectPoolPro* pool = Pool(POOL_TYPE::CityBubble);
    if (!pool) return;
    const auto show = [target = Ref<SceneObject>(parent),
                       ticket = engine::LastAsked::For(parent, kPicture)](Object* object) {
        auto* sprite = dynamic_cast<engine::Sprite*>(object);
        if (!sprite || !target || !ticket) return;
        // A SpriteRenderer goes first; the CanvasImage is used only where there is none. An object
        // with neither stays as it is.
        if (auto* renderer = target->Get<engine::SpriteRenderer>())
            renderer->sprite = sprite;
        else if (auto* image = target->Get<engine::CanvasImage>())
            image->sprite = sprite;
    };
    // Here the path chooses the bundle and the icon names the asset in it.
    Load(POOL_TYPE::CityBubble, pool->PackageName(), path, show, synchronous, icon);
}

}  // namespace game
