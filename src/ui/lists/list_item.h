#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/transform.h"

namespace game {

// What a list knows of one of its entries. Only entries near the view have an object.
struct ListItem {
    enum class Status {
        UnInit,    // not measured
        UnValue,   // measured; an object that it may hold doesn't show its value
        Using,     // in view
        CanReuse,  // out of view, with an object that shows its value; another entry may take it
        Reusing,   // another entry has taken its object
    };

    // How an entry comes, goes or moves after a refresh.
    struct Animation {
        enum class Status { None, New, Add, Remove, Move };

        Status m_status = Status::None;
        double m_start_time = 0;
        double m_delay = 0;
        double m_duration = 0;
        double m_horizontal_scale_delay = 0;
        engine::Vector3 m_position;  // where a moved entry was; how far away a new one starts

        double BeginTime() const { return m_start_time + m_delay; }
        double EndTime() const { return BeginTime() + m_duration; }
    };

    // The object, the value and the entry's index.
    using ValueCallback = engine::Function<void(engine::Transform*, engine::Value, int)>;

    int m_idx = 0;
    engine::Ref<engine::Transform> m_trans;
    engine::Vector3 m_position;  // of its centre, below the objects panel
    engine::Vector2 m_size;
    engine::Vector2 m_margin;
    bool m_is_static_size = true;  // the size doesn't depend on the value
    bool m_is_updated = false;     // its value was changed, and its size may have changed with it
    std::string m_gap_id;
    std::string m_name;  // of its template
    engine::Value m_data;
    ValueCallback m_set_value_func;
    Status m_status = Status::UnInit;
    std::optional<std::string> m_hash;  // identifies the value in the next refresh
    Animation m_anim_param;
    std::shared_ptr<void> m_rest;  // while animated: registers scale and alpha at rest, for copies of the row
    bool m_is_filling = false;     // its value callback runs, and its object must not be taken

    bool IsAnimated() const { return m_anim_param.m_status != Animation::Status::None; }
    bool WasPlaced() const { return !(m_position == engine::Vector3()) && !(m_size == engine::Vector2()); }
    engine::Rectangle Box() const {
        return {m_position.x - m_size.x / 2, m_position.y - m_size.y / 2, m_size.x, m_size.y};
    }
};

}  // namespace game
