/*
 * Draws the progress of the boot from the table that comes with each message, and moves the bar by
 * itself between messages. Opening and progress messages both go to Render, which stores the
 * table, restarts the clock and replaces the sampling loop. Each sample works out a target from
 * the table and the time passed, and moves the bar if that lies ahead of what the slider shows.
 * The slider itself holds the shown value, so a new table with a lower target leaves the bar where
 * it is.
 */
#include "screens/loading_view.h"

#include <algorithm>

#include "core/json/json.h"
#include "core/scene/scene_graph.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "core/text/numbers.h"
#include "platform/engine/assets.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/system/clock.h"
#include "platform/system/random.h"
#include "platform/toolkit/ui_picture.h"
#include "platform/toolkit/ui_slider.h"
#include "ui/api/ui_util.h"

namespace game {
namespace {

using engine::Assets;
using engine::SceneObject;
using engine::Table;
using engine::Texture;
using engine::Transform;

constexpr float kDesignRatio = 1.7786666f;  // 1334 by 750

// Does nothing if the place, its widget or the texture is missing, so after a failed load the
// former picture stays.
void Show(Transform* place, Texture* texture) {
    auto* widget = place ? place->Owner().Get<engine::UITexture>() : nullptr;
    if (widget && texture) widget->mainTexture = texture;
}

// The language's own version, or that of the first language.
template <class T>
T* LoadForLanguage(const std::string& path) {
    T* own = Assets::Load<T>(path + std::to_string(ConfigUtil::GetIntField(ConfigType::LanguageId)));
    return own ? own : Assets::Load<T>(path + "0");
}

// Two decimals, and a comma between thousands.
std::string Grouped(float number) {
    std::string result = Util::FixedToString(static_cast<double>(number), 2);
    // The last six characters are three digits, the point and two decimals, so the first comma
    // goes before them: "1234567.00" has 10 characters and gets commas at 4 and 1, giving
    // "1,234,567.00". The bound of 1 for negative numbers keeps a comma from following the minus
    // sign.
    for (int at = static_cast<int>(result.size()) - 6; at > (number < 0 ? 1 : 0); at -= 3)
        result.insert(static_cast<size_t>(at), ",");
    return result;
}

}  // namespace

void LoadingView::view_init(const Table&) {
    // A screen of 1024 by 768 has a ratio of 1.333, so the background grows by about 1.33. Wider
    // screens than the design keep the scale.
    const float ratio =
        static_cast<float>(engine::Screen::Width()) / static_cast<float>(engine::Screen::Height());
    Transform* background = Find("window_bg_root");
    if (background && ratio < kDesignRatio)
        background->SetLocalScale(engine::Vector3::One() * (kDesignRatio / ratio));
    // Sample moves the bar forward only, so the return to 0 has to happen here.
    UiUtil::SetSlider(Find("loading_progress_bar"), 0);

    bg_obj_1 = Assets::Load<Texture>("texture/loading_bg");
    Show(Find("bg_icon_1"), bg_obj_1.Get());
    Show(Find("logo_icon"), LoadForLanguage<Texture>("texture/loading_logo_"));
    SetDepthAboveBasic(92);
    Util::SetActive(&Owner(), true);
    if (Transform* info = Find("info_root")) UiUtil::SetLabel(info->Find("info_lb"), RandomTip());
    m_tip_label.clear();
}

std::string LoadingView::RandomTip() {
    auto* text = LoadForLanguage<engine::TextAsset>("Config/loading_");
    if (!text) return {};
    const JSONObject tips = JSONObject(text->bytes)["doc_loading"];
    const int count = tips.list_count();
    return count > 0 ? tips[engine::Random::Range(0, count)].str() : std::string();
}

engine::Step LoadingView::view_open(Table map) {
    Render(std::move(map));
    co_return;
}

engine::Step LoadingView::view_check_progress(Table map) {
    Render(std::move(map));
    co_return;
}

void LoadingView::Render(Table map) {
    // The old loop stops before the table and the start time change, so that one loop at a time
    // runs and the passed time belongs to the new table.
    m_sampling.Stop();
    m_invoke_param = std::move(map);
    m_start_time = engine::Time::RealSinceStart();
    m_tip_label = m_invoke_param["tip_label"].As<std::string>();
    SetUpdateAssetInfo();
    m_sampling = Run(KeepSampling());
}

// In real time: the game that is being loaded again may have been paused.
engine::Step LoadingView::KeepSampling() {
    // During a download a new table arrives about every 0.05 seconds and restarts this loop. The
    // short first wait lets a sample happen before that; a first wait of 0.1 would be cut off each
    // time.
    for (co_await engine::RealSeconds{0.01};; co_await engine::RealSeconds{0.1})
        Sample();
}

float LoadingView::Progress() const {
    return UiUtil::GetSlider(Find("loading_progress_bar"));
}

void LoadingView::Sample() {
    if (!m_invoke_param.Has("progress")) return;
    const auto passed = static_cast<float>(engine::Time::RealSinceStart() - m_start_time);
    // With progress 0.2, rate 0.04 and max_progress 0.3, the target is 0.24 after one second and
    // stays at 0.3 from 2.5 seconds on.
    const float target =
        std::min(m_invoke_param.Get<float>("progress") + m_invoke_param["rate"].Or<float>(0) * passed,
                 m_invoke_param.Get<float>("max_progress"));
    const float shown = Progress();
    if (!(target > shown)) return;
    // They differ at the first sample, when m_last_progress is -1, or if the slider was changed by
    // something other than the last finished MoveBar. The trail then starts from where the thumb
    // is now.
    if (m_last_progress != shown) PlaceTrail();
    Run(MoveBar(target));
}

engine::Step LoadingView::MoveBar(float target) {
    UiUtil::SetSlider(Find("loading_progress_bar"), target);
    // The thumb gets the rest of the frame to follow the slider before the trail is placed by its
    // position.
    co_await engine::EndOfFrame{};
    m_last_progress = target;
    PlaceTrail();
}

SceneObject* LoadingView::AddEffect(const SceneObject& effect) {
    Transform* body = Find("body");
    if (!body) return nullptr;
    SceneObject* added = engine::Scene::Instantiate(effect, body);
    added->SetLayer(body->Owner().layer);
    return added;
}

void LoadingView::PlaceTrail() {
    if (!mTrailEffect) {
        auto* effect = Assets::Load<SceneObject>("animation/Eff_UI_LoadingLine_trail");
        mTrailEffect = effect ? AddEffect(*effect) : nullptr;
    }
    Transform* thumb = Find("thumb");
    if (!mTrailEffect || !thumb) return;
    mTrailEffect->GetTransform().SetPosition(thumb->Position());
    mTrailEffect->GetTransform().Translate({10, 0, 0});
}

void LoadingView::SetUpdateAssetInfo() {
    Transform* label = Find("loading_lb");
    if (!label) return;
    const bool has_sizes = m_invoke_param.Has("loaded_size") || m_invoke_param.Has("total_size");
    Util::SetActive(label, has_sizes);
    m_download_text.clear();
    if (!has_sizes) return;
    const auto loaded = m_invoke_param["loaded_size"].Or<float>(0),
               total = m_invoke_param["total_size"].Or<float>(0);
    m_download_text = m_tip_label + Grouped(total > 0 ? loaded * 100 / total : 100) + "%";
    if (!Const::IS_RELEASE) m_download_text += m_invoke_param["extra_info"].As<std::string>();
    UiUtil::SetLabel(label, m_download_text);
}

engine::Step LoadingView::view_close(Table) {
    if (bg_obj_1) Assets::Release(bg_obj_1.Get());
    for (auto* effect : {&mTrailEffect, &mLogoEffect})
        engine::Scene::Destroy(effect->Get());
    m_sampling.Stop();
    Owner().SetActive(false);
    co_return;
}

// Loads the effect at its first use only, however often the animation asks for it meanwhile.
engine::Step LoadingView::PlayEffect(engine::Ref<SceneObject>& effect, const char* path) {
    if (!effect) {
        engine::AssetRequest request = Assets::LoadInBackground(path);
        while (!request.IsDone())
            co_await engine::NextFrame{};
        auto* loaded = dynamic_cast<SceneObject*>(request.Get());
        // Asked again after the wait, because another call may have added the effect meanwhile. A
        // failed load leaves the reference empty, and the next call tries again.
        if (!effect && loaded) effect = AddEffect(*loaded);
    }
    if (effect) effect->SetActive(true);
}

engine::Step LoadingView::PlayLogoEffect() {
    // Has to be read before the wait, since afterwards the reference is filled either way.
    // Position and textures are set just for a new effect.
    const bool is_new = !mLogoEffect;
    co_await PlayEffect(mLogoEffect, "animation/Eff_UI_LoadingLogo_b");
    if (!is_new || !mLogoEffect) co_return;
    if (Transform* logo = Find("logo_icon")) mLogoEffect->GetTransform().SetPosition(logo->Position());
    auto* texture = Assets::Load<Texture>("texture/loading_logo_icon");
    for (const char* name : {"logo_icon_a", "logo_icon_b"})
        Show(Util::GetTrans(&mLogoEffect->GetTransform(), name), texture);
}

engine::Step LoadingView::PlayLoadingEffect() {
    co_await PlayEffect(mLoadingEffect, "animation/Eff_loading");
}

}  // namespace game
