/*
 * Makes, places and reuses copies of objects below one parent, in two separate ways. After an Init
 * with a template or with the parent's children, create_item_list and item_in_use_list run in
 * parallel: AddItem takes a free copy or makes one, ReturnItem frees it, and Instantiate shows a
 * given number in a grid. After the Init with kinds, GopInstantiate stacks groups of rows, one
 * group a call, and carries the height reached from call to call. The Init has to match the
 * functions used later.
 */
#include "ui/lists/obj_instantian.h"

#include <algorithm>
#include <cmath>

#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/running_text.h"
#include "platform/toolkit/ui_widget.h"

namespace game {

using engine::Ref;
using engine::Scene;
using engine::SceneObject;
using engine::Transform;
using engine::Vector3;

void ObjInstantian::Init(Transform* parent, SceneObject* original, float height, float width, int per_row) {
    cur_parent = parent;
    // Read before the original may be destroyed below; Place gives this name to the copies.
    create_item_name = original->name;
    if (original->GetTransform().Parent() == parent) {
        instantiate_obj = Scene::Instantiate(*original);
        instantiate_obj->SetActive(false);  // the template lies in the scene and must not run
        Scene::DestroyNow(original);
    } else {
        instantiate_obj = original;
    }
    create_item_height = height;
    create_item_weight = width;
    create_item_line_num = static_cast<float>(per_row);
}

void ObjInstantian::Init(Transform* parent, float height, float width, int per_row, bool force_bounds) {
    cur_parent = parent;
    create_item_line_num = static_cast<float>(per_row);
    for (Transform* child : std::vector<Transform*>(parent->Children())) {
        create_item_list.emplace_back(child);
        item_in_use_list.push_back(false);
        Util::SetActive(child, false);
    }
    // Without children there is no template, and Make and AddItem return null.
    if (create_item_list.empty()) return;
    Transform& first = *create_item_list.front();
    create_item_name = first.Name();
    instantiate_obj = &first.Owner();
    // One size serves the whole grid: the given one, or else the bounds of the first child,
    // whatever the others measure.
    const Vector3 size =
        force_bounds ? Vector3(width, height) : engine::UIWidget::RelativeBounds(first, true).Size();
    create_item_weight = size.x;
    create_item_height = size.y;
}

Transform* ObjInstantian::Make() {
    SceneObject* made = instantiate_obj ? Scene::Instantiate(*instantiate_obj, cur_parent.Get()) : nullptr;
    if (!made) return nullptr;
    // Both lists grow together, as an index has to mean the same item in both. A new copy counts
    // as in use at once.
    create_item_list.emplace_back(&made->GetTransform());
    item_in_use_list.push_back(true);
    return &made->GetTransform();
}

// A reused copy may still carry the parent, name, transform and running text of its last use, so
// all of these are set anew.
void ObjInstantian::Place(Transform& item, const std::string& name, Vector3 position) {
    item.SetParent(cur_parent.Get());
    item.Owner().name = name;
    engine::RunningText::EndBelow(item.Owner());
    item.ResetLocal();
    item.SetLocalPosition(position);
    if (cur_parent) item.Owner().SetLayer(cur_parent->Owner().layer);
}

Transform* ObjInstantian::AddItem() {
    Transform* item = nullptr;
    for (size_t i = 0; i < create_item_list.size() && !item; ++i) {
        if (item_in_use_list[i] || !create_item_list[i]) continue;
        item_in_use_list[i] = true;
        item = create_item_list[i].Get();
    }
    if (!item) item = Make();
    if (!item) return nullptr;
    Util::SetActive(item, true);
    Place(*item, create_item_name, {});
    return item;
}

// An object that isn't in create_item_list is still switched and moved below the parent, but keeps
// its name and isn't handed out later.
void ObjInstantian::ReturnItem(Transform* item, bool active_state) {
    if (!item) return;
    Util::SetActive(item, active_state);
    if (item->Parent() != cur_parent.Get()) item->SetParent(cur_parent.Get());
    auto own = std::find(create_item_list.begin(), create_item_list.end(), item);
    if (own == create_item_list.end()) return;
    item_in_use_list[static_cast<size_t>(own - create_item_list.begin())] = false;
    item->Owner().name = create_item_name;
}

void ObjInstantian::ReturnAllItem() {
    // Walks over a copy of the list, so that a change to the list while items are switched off
    // doesn't disturb the loop.
    for (const auto& item : References(create_item_list))
        ReturnItem(item.Get(), false);
}

void ObjInstantian::DeleteItem(Transform* item) {
    auto own = std::find(create_item_list.begin(), create_item_list.end(), item);
    if (!item || own == create_item_list.end()) return;
    // The flag goes first, while `own` still gives the index; erasing the item makes the iterator
    // invalid.
    item_in_use_list.erase(item_in_use_list.begin() + (own - create_item_list.begin()));
    create_item_list.erase(own);
    Scene::DestroyNow(&item->Owner());
    // The deleted item may have been the template itself, as after the Init from children. The
    // first one left then takes its place, or Make would have nothing to copy.
    if (!instantiate_obj && !create_item_list.empty() && create_item_list.front())
        instantiate_obj = &create_item_list.front()->Owner();
}

// The first item may be the template, so it is kept and merely returned.
void ObjInstantian::DestoryAllItem() {
    while (create_item_list.size() > 1) {
        if (create_item_list[1]) {
            DeleteItem(create_item_list[1].Get());
        } else {
            // DeleteItem ignores null, so an entry whose object is gone is erased here; otherwise
            // the loop would not end.
            create_item_list.erase(create_item_list.begin() + 1);
            item_in_use_list.erase(item_in_use_list.begin() + 1);
        }
    }
    if (!create_item_list.empty()) ReturnItem(create_item_list.front().Get(), false);
}

void ObjInstantian::Clear() {
    for (const auto& item : std::exchange(create_item_list, {}))
        if (item) Scene::DestroyNow(&item->Owner());
    item_in_use_list.clear();
}

// Shows the first `count` items and hides the rest. With 3 in a row, width 100 and height 50, item
// 4 has column 1 and row 1 and is placed at x 100, y -(25 + 50) = -75. Without re_pos an item
// keeps its position, which Place would otherwise reset.
void ObjInstantian::Instantiate(int count, Transforms& result, bool re_pos) {
    result.clear();
    for (int i = 0; i < count; ++i) {
        const auto index = static_cast<size_t>(i);
        Transform* item = index < create_item_list.size() ? create_item_list[index].Get() : Make();
        if (!item) continue;
        item_in_use_list[index] = true;
        const Vector3 kept = item->LocalPosition();
        const float row = std::floor(static_cast<float>(i) / create_item_line_num);
        const float column = std::fmod(static_cast<float>(i), create_item_line_num);
        Place(*item, create_item_name,
              re_pos
                  ? Vector3(create_item_weight * column, -(create_item_height / 2 + row * create_item_height))
                  : kept);
        Util::SetActive(item, true);
        // A shadow separates an item from the next one, so the last item shows none.
        if (Transform* shadow = item->Find("shadow_trans")) shadow->Owner().SetActive(i != count - 1);
        result.push_back(item);
    }
    for (size_t i = static_cast<size_t>(std::max(count, 0)); i < create_item_list.size(); ++i) {
        item_in_use_list[i] = false;
        if (!create_item_list[i]) continue;
        create_item_list[i]->Owner().name = create_item_name;
        create_item_list[i]->Owner().SetActive(false);
    }
}

ObjInstantian::Transforms ObjInstantian::Instantiate(int count, bool re_pos) {
    Transforms result;
    Instantiate(count, result, re_pos);
    return result;
}

void ObjInstantian::Init(Transform* parent, std::vector<Item> kinds) {
    cur_parent = parent;
    m_item_list = std::move(kinds);
    // The children are walked from last to first, so the front of a kind's list, which
    // GopInstantiate copies, is the last child of that name.
    for (int i = parent->ChildCount() - 1; i >= 0; --i) {
        Transform* child = parent->GetChild(i);
        auto* widget = child->Owner().Add<engine::UIWidget>();
        for (int kind = static_cast<int>(m_item_list.size()) - 1; kind >= 0; --kind) {
            const Item& item = m_item_list[static_cast<size_t>(kind)];
            if (item.m_name != child->Name()) continue;
            widget->SetRect(0, 0, static_cast<float>(item.m_width), static_cast<float>(item.m_height));
            m_has_create_trans_dict[kind].emplace_back(child);
            child->Owner().SetActive(false);
        }
    }
}

// Lays out one group of a kind below the groups before it. A layout starts with is_first_line,
// which forgets the used objects and hides those of all kinds; later calls with the same kind go
// on behind the objects already used.
void ObjInstantian::GopInstantiate(int count, Transforms& result, int kind, bool is_first_line, int top_gap) {
    if (kind < 0 || kind >= static_cast<int>(m_item_list.size())) {
        Debuger::LogError("ERROR, NO THIS OBJECT");
        return;
    }
    if (is_first_line) {
        m_has_used_trans_dict.clear();
        for (const auto& [index, made] : m_has_create_trans_dict)
            for (const auto& item : made)
                if (item) item->Owner().SetActive(false);
    }
    result.clear();
    auto known = m_has_create_trans_dict.find(kind);
    if (known == m_has_create_trans_dict.end() || known->second.empty() || !known->second.front()) {
        Debuger::LogError("ERROR, NO THIS OBJECT");
        return;
    }
    References& made = known->second;
    References& used = m_has_used_trans_dict[kind];
    const Item& item = m_item_list[static_cast<size_t>(kind)];
    const auto height = static_cast<float>(item.m_height), width = static_cast<float>(item.m_width);
    const int per_row = std::max(item.m_line_num, 1);
    // Centres the row on x 0: three items of width 100 are placed at -100, 0 and 100.
    const float first_x = width / 2 * static_cast<float>(1 - per_row);

    for (int i = 0; i < count; ++i) {
        // used.size() is the index of the next free object. One that was destroyed is replaced in
        // its slot, so that the indexes of `used` and `made` keep matching.
        Transform* object = used.size() < made.size() ? made[used.size()].Get() : nullptr;
        if (!object) {
            object = &Scene::Instantiate(made.front()->Owner(), cur_parent.Get())->GetTransform();
            if (used.size() < made.size())
                made[used.size()] = object;
            else
                made.emplace_back(object);
        }
        used.emplace_back(object);
        object->Owner().SetActive(true);
        if (i == 0) {
            // y is the distance of the row's centre from the top. A first group of height 40 with
            // gap 10 is centred at 10 + 20 = 30. A following one of height 60 without a gap is
            // centred at 30 + 20 + 30 + 3 = 83, where 3 is a twentieth of its own height.
            float y = static_cast<float>(top_gap) + height / 2;
            if (!is_first_line) y += m_insert_position_y + height / 20 + m_last_trans_height / 2;
            m_insert_position_y = y;
        } else if (i % per_row == 0) {
            m_insert_position_y += height;
        }
        Place(*object, item.m_name,
              {first_x + width * static_cast<float>(i % per_row), -m_insert_position_y});
        m_last_trans_height = height;
        result.push_back(object);
    }
    for (size_t i = used.size(); i < made.size(); ++i) {
        if (!made[i]) continue;
        made[i]->Owner().name = item.m_name;
        made[i]->Owner().SetActive(false);
    }
}

}  // namespace game
