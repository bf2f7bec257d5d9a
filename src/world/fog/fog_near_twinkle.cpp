/*
 * Keeps a record of renderers, begin time and colours for each flashing object. Update works out
 * the colour of the moment from it and puts it into the materials. ClearTwink drops the record and
 * puts its renderers on a waiting list, which the next Update, or SwitchedOff if that comes first,
 * sets back to the resting colour.
 */
#include "world/fog/fog_near_twinkle.h"

#include <algorithm>

#include "core/scripts/script_mistake.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"

namespace game {

void FogNearTwinkle::SetGridTwinkle(const Transforms& trans_list, int twinkle_type,
                                    const Floats& twink_time_list, const Floats& twinkle_offset_x_list,
                                    const Floats& twinkle_offset_y_list, bool is_twinkle) {
    // Stopping needs just the objects, so the other lists may be empty here and are not checked
    // until later.
    if (!is_twinkle) {
        for (const engine::Transform* trans : trans_list)
            ClearTwink(trans);
        return;
    }
    // The lists may be longer than the objects' list, but not shorter, since each is read at the
    // object's index.
    if (std::min({twink_time_list.size(), twinkle_offset_x_list.size(), twinkle_offset_y_list.size()}) <
        trans_list.size()) {
        LogScriptMistake("flashing objects refused: lists of different lengths");
        return;
    }
    for (size_t i = 0; i < trans_list.size(); ++i) {
        engine::Transform* trans = trans_list[i];
        if (!trans) continue;
        std::vector<engine::Renderer*> renderers;
        // An object's own renderer takes precedence; those below it are used when it has none.
        if (auto* own = trans->Owner().Get<engine::Renderer>())
            renderers.push_back(own);
        else
            renderers = trans->Owner().GetAllBelow<engine::Renderer>(true);
        for (engine::Renderer* renderer : renderers)
            if (engine::Material* material = renderer->GetMaterial())
                material->Set("_FlashOffset",
                              engine::Vector4{twinkle_offset_x_list[i], twinkle_offset_y_list[i], 0, 0});
        // Replaces an earlier record, so a repeated call gives the object a new begin time and new
        // colours.
        m_twink_id_dict[trans] = {{renderers.begin(), renderers.end()},
                                  twink_time_list[i],
                                  WorldMapFog::ColorOf(WorldMapFog::FogTwinkleColorList, twinkle_type)};
    }
}

void FogNearTwinkle::ClearTwink(const engine::Transform* trans) {
    auto found = trans ? m_twink_id_dict.find(trans) : m_twink_id_dict.end();
    if (found == m_twink_id_dict.end()) return;
    const Renderers& renderers = found->second.renderers;
    // Copied before the erase, because the list is part of the record.
    m_clear_twink.insert(m_clear_twink.end(), renderers.begin(), renderers.end());
    m_twink_id_dict.erase(found);
    // While this isn't running no Update comes to empty the waiting list, so it is done at once.
    if (!IsRunning()) SwitchedOff();
}

// Resets the pending colours now: by the next update the objects may have been reused.
void FogNearTwinkle::SwitchedOff() {
    Show(std::exchange(m_clear_twink, {}), WorldMapFog::kNoTwinkleColor);
}

void FogNearTwinkle::Reset() {
    m_twink_id_dict.clear();
    m_clear_twink.clear();
}

void FogNearTwinkle::Update() {
    // The resting colour goes first: an object that was cleared and set again since the last frame
    // then ends up with its flashing colour.
    Show(std::exchange(m_clear_twink, {}), WorldMapFog::kNoTwinkleColor);
    if (m_twink_id_dict.empty()) return;
    // Drops the records of objects that have been destroyed, whose references are now empty.
    std::erase_if(m_twink_id_dict, [](const auto& item) { return !item.first; });
    double now = engine::Time::RealSinceStart();
    for (const auto& [trans, record] : m_twink_id_dict)
        Show(record.renderers, record.colors.At(now, record.begin_time));
}

void FogNearTwinkle::Show(const Renderers& renderers, engine::Color color) {
    for (const auto& renderer : renderers)
        if (engine::Material* material = renderer ? renderer->GetMaterial() : nullptr)
            material->Set("_Color", color);
}

}  // namespace game
