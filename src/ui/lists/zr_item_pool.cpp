/*
 * Lends out copies of named templates and takes them back, so that a list can use its items again.
 * Init sets the parent and files its children: the first of a name becomes the template, further
 * ones become free items. GetItem prefers a free item to a new copy, ends what its last use left
 * running and switches it on; AddItem takes it back under its name. Switching items runs callbacks
 * that may change the pool, which is why loops here go over copies and references are tested
 * again.
 */
#include "ui/lists/zr_item_pool.h"

#include <algorithm>
#include <utility>

#include "core/bus/name_params.h"
#include "core/logs/debuger.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene.h"
#include "platform/toolkit/ui_tweener.h"
#include "platform/toolkit/ui_widget.h"
#include "ui/api/tween_values.h"
#include "ui/api/zrui.h"
#include "ui/widgets/restore_gray_color.h"

namespace game {

using engine::Ref;
using engine::Transform;

namespace {

void EndFormerUse(Transform& item) {
    engine::Motion::Settle(item.Owner());
    for (auto* tree : item.Owner().GetAllBelow<RestoreGrayColor>(true))
        if (tree->IsGray()) tree->Reset();
}

// A fade takes only what is shown, so it has left what lay hidden meanwhile at some alpha.
void TakeAlphas(const Transform& original, const Transform& item) {
    auto* from = original.Owner().Get<engine::UIWidget>();
    auto* widget = item.Owner().Get<engine::UIWidget>();
    // What appears by itself does so once; its alpha in the template is only the first one.
    const auto runs = [](const engine::UITweener* tweener) { return tweener && tweener->IsEnabled(); };
    const bool appears = runs(original.Owner().Get<engine::UITweenAlpha>()) ||
                         runs(original.Owner().Get<engine::UITweenColor>());
    if (from && widget && !appears) widget->SetAlpha(engine::AtRest(*from, kColorAlpha<engine::UIWidget>));
    for (int i = 0; i < item.ChildCount(); ++i) {
        // Children are paired by place first and by name where that fails. With A, B in the
        // template and A, Row, B in the item, the third child finds nothing at its place and is
        // paired with B by name, while Row has no partner and keeps its alpha.
        const Transform* child = item.GetChild(i);
        const Transform* same = original.GetChild(i);
        // The item may have more children than its template, such as the rows of a list in it.
        if (!same || same->Name() != child->Name()) same = original.Find(child->Name());
        if (same) TakeAlphas(*same, *child);
    }
}

// A template that was made invisible together with its window doesn't tell how its copies should look.
bool IsSeen(const Transform& original) {
    // One widget that rests above zero alpha is enough. A template without widgets counts as
    // unseen, so no alphas are taken from it.
    return std::ranges::any_of(original.Owner().GetAllBelow<engine::UIWidget>(true), [](auto* widget) {
        return engine::AtRest(*widget, kColorAlpha<engine::UIWidget>) > 0;
    });
}

// None when the callbacks that run as the item is switched on have destroyed it.
Transform* HandOut(Ref<Transform> item, std::string name, bool active_all_children) {
    if (active_all_children)
        ZRUI::SetActive(true, item.Get());
    else
        ZRUI::SetActiveSelf(true, item.Get());
    if (!item) return nullptr;
    item->Owner().name = std::move(name);
    item->SetLocalPosition({});
    item->SetLocalScale(engine::Vector3::One());
    return item.Get();
}

}  // namespace

void ZRItemPool::Init(Transform* parent) {
    m_item_dict.clear();
    m_item_template_dict.clear();
    m_parent_trans = parent;
    if (!parent) return;
    // Items cleared in this frame are still children and are skipped: one of them could otherwise
    // become a template and be gone when the frame ends.
    for (const Ref<Transform>& child : Items(parent->Children().begin(), parent->Children().end()))
        if (std::ranges::find(m_cleared, child) == m_cleared.end()) AddItem(child.Get(), false, NO_INDEX);
}

void ZRItemPool::AddItem(Transform* tran, bool insert_from_head, int index) {
    if (!tran) return;
    m_item_index_dict[index] = tran;
    std::string& name = tran->Owner().name;
    if (name.find('[') != std::string::npos) name = Util::RemoveParamList(name);
    // Both lookups create missing entries, so HasItem is true as soon as the template has come
    // through here. A template that was destroyed reads as null, and the next item returned takes
    // its place.
    Items& free = m_item_dict[name];
    Transform* original = m_item_template_dict[name].Get();
    if (!original) return AddTemplateItem(tran);
    // The template is only switched off. Among the free items it would be lent out and no longer
    // be there to copy.
    if (original == tran) return tran->Owner().SetActive(false);
    // A second return of the same item must not list it twice, or two users would get it.
    if (std::ranges::find(free, Ref(tran)) != free.end()) return;
    // Ends a march: the pool's owner may park free items out of sight.
    engine::Motion::TakeOver(tran, engine::kLocalPosition.name);
    free.insert(insert_from_head ? free.begin() : free.end(), tran);
}

void ZRItemPool::AddItemOf(std::string_view name, Transform* tran, bool insert_from_head, int index) {
    if (tran) tran->Owner().name = name;
    AddItem(tran, insert_from_head, index);
}

void ZRItemPool::AddTemplateItem(Transform* tran) {
    if (!tran) return;
    std::string& name = tran->Owner().name;
    name = Util::RemoveParamList(name);
    Ref<Transform>& original = m_item_template_dict[name];
    if (!original) original = tran;
}

bool ZRItemPool::HasItem(std::string_view name) const {
    return m_item_dict.find(name) != m_item_dict.end();
}

void ZRItemPool::Withdraw(const Transform* tran) {
    for (auto& [name, free] : m_item_dict)
        std::erase(free, Ref<Transform>(tran));
}

// Chooses in this order: the item last returned under this index, which needs no forced draw call;
// the first one still active; the last in the list. With A off, B on and C off, an index that last
// held C gives C and an unknown index gives B; with B off as well, it gives C.
Transform* ZRItemPool::TakeFree(Items& free, int index) const {
    std::erase(free, nullptr);
    if (free.empty()) return nullptr;
    auto chosen = free.end();
    if (const auto last = m_item_index_dict.find(index); last != m_item_index_dict.end() && last->second)
        chosen = std::ranges::find(free, last->second);
    if (chosen == free.end())
        chosen = std::ranges::find_if(free, [](const auto& item) { return item->Owner().IsActiveSelf(); });
    if (chosen == free.end()) --chosen;
    Transform* item = chosen->Get();
    free.erase(chosen);
    EndFormerUse(*item);
    return item;
}

Transform* ZRItemPool::GetItem(std::string_view name, int index, bool active_all_children) {
    const auto known = m_item_dict.find(name);
    if (known == m_item_dict.end()) {
        Debuger::LogError("[Error, GetItem !m_item_dict.ContainsKey:" + std::string(name));
        return nullptr;
    }
    // Taken out of the free list before its callbacks run, so that a callback asking the pool for
    // an item can't get the same one.
    Transform* item = TakeFree(known->second, index);
    const Transform* original = m_item_template_dict[known->first].Get();
    if (item && original && !item->Owner().IsActiveSelf() && IsSeen(*original)) TakeAlphas(*original, *item);
    if (!item) {
        if (!original) return nullptr;
        item = &engine::Scene::Instantiate(original->Owner(), m_parent_trans.Get())->GetTransform();
    }
    if (m_parent_trans && item->Parent() != m_parent_trans.Get()) item->SetParent(m_parent_trans.Get());
    return HandOut(item, std::string(name), active_all_children);
}

void ZRItemPool::Renew(Transform& item, const std::string& name) {
    EndFormerUse(item);
    HandOut(&item, name, true);
}

bool ZRItemPool::JudgeItemNeedForceDrawCall(int index, const Transform* trans) const {
    const auto last = m_item_index_dict.find(index);
    return last == m_item_index_dict.end() || last->second != trans;
}

template <class Wanted>
ZRItemPool::Items ZRItemPool::Others(Wanted wanted) const {
    Items others;
    for (const auto& [name, free] : m_item_dict)
        std::ranges::copy_if(free, std::back_inserter(others), wanted);
    for (const auto& [name, original] : m_item_template_dict)
        if (wanted(original)) others.push_back(original);
    std::ranges::copy_if(m_cleared, std::back_inserter(others), wanted);
    return others;
}

// Switching one item off may destroy others in the copied list, so each is tested again at its
// turn.
void ZRItemPool::SetOtherDeactive() {
    for (const Ref<Transform>& item :
         Others([](const Ref<Transform>& item) { return item && item->Owner().IsActiveSelf(); }))
        if (item) item->Owner().SetActive(false);
}

void ZRItemPool::HideTemplates(const Transform* parent) {
    if (!parent) return;
    for (const Ref<Transform>& item : Items(parent->Children().begin(), parent->Children().end()))
        if (item) item->Owner().SetActive(false);
}

void ZRItemPool::SetOtherPosition(engine::Vector3 pos) {
    for (const Ref<Transform>& item : Others([](const Ref<Transform>& item) { return bool(item); }))
        item->SetPosition(pos);
}

void ZRItemPool::ClearAllItem() {
    // Drops what has really gone since the last call, so that the list doesn't grow with each
    // clearing.
    std::erase(m_cleared, nullptr);
    for (auto& [name, free] : m_item_dict) {
        // Moved out first: switching an item off may bring others back into the pool, which would
        // otherwise change the list under the loop.
        const Items cleared = std::exchange(free, {});
        for (auto item = cleared.rbegin(); item != cleared.rend(); ++item) {
            // Switched off first, or it would count in the content's bounds until the frame ends.
            if (*item) (*item)->Owner().SetActive(false);
            if (*item) engine::Scene::Destroy(&(*item)->Owner());
            m_cleared.push_back(*item);
        }
    }
}

}  // namespace game
