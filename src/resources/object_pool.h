#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <list>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

namespace game {

// Objects by key, in the order of their last use, least recently used first. It never lets anything go by
// itself. An object that ended elsewhere reads as missing.
template <class Key, class T>
class ObjectPoolNew {
  public:
    using KeyView = std::conditional_t<std::is_same_v<Key, std::string>, std::string_view, Key>;
    using Objects = std::list<std::pair<const Key, T>>;

    explicit ObjectPoolNew(int32_t size) : m_pool_size(size) {}
    ObjectPoolNew(const ObjectPoolNew&) = delete;
    ObjectPoolNew& operator=(const ObjectPoolNew&) = delete;

    void SetMaxPoolSize(int32_t size) { m_pool_size = size; }
    int32_t GetMaxPoolSize() const { return m_pool_size; }
    int32_t GetUsedSize() const { return static_cast<int32_t>(m_places.size()); }
    int32_t GetObjectSize() const { return GetUsedSize(); }

    bool ContainsKey(const KeyView& key) const { return m_places.contains(key); }

    // A hit becomes the most recently used. The object is left alone when there is none.
    bool GetObject(const KeyView& key, T& object) {
        const T* found = Find(key);
        if (found) object = *found;
        return found != nullptr;
    }
    T operator[](const KeyView& key) {
        const T* found = Find(key);
        return found ? *found : T();
    }
    // A look that counts for no use.
    const T* Peek(const KeyView& key) const {
        const auto found = m_places.find(key);
        return found == m_places.end() ? nullptr : &found->second->second;
    }

    void AddObject(const KeyView& key, T object) {
        const auto place = m_objects.emplace(m_objects.end(), Key(key), std::move(object));
        DeleteObject(key);
        m_places.emplace(place->first, place);
    }
    void DeleteObject(const KeyView& key) {
        const auto found = m_places.find(key);
        if (found == m_places.end()) return;
        const auto place = found->second;
        m_places.erase(found);
        m_objects.erase(place);
    }
    void ClearObjList() { Clear(); }
    void Clear() {
        m_places.clear();
        m_objects.clear();
    }

    // The live pool, for a look at each pair of key and object.
    const Objects& GetObjectHash() const { return m_objects; }
    std::vector<Key> KeyList() const {
        std::vector<Key> keys;
        keys.reserve(m_objects.size());
        for (const auto& [key, object] : m_objects)
            keys.push_back(key);
        return keys;
    }

  private:
    const T* Find(const KeyView& key) {
        const auto found = m_places.find(key);
        if (found == m_places.end()) return nullptr;
        const auto place = found->second;
        if constexpr (std::is_constructible_v<bool, const T&>) {
            if (!static_cast<bool>(place->second)) {
                m_places.erase(found);
                m_objects.erase(place);
                return nullptr;
            }
        }
        m_objects.splice(m_objects.end(), m_objects, place);
        return &place->second;
    }

    int32_t m_pool_size;
    Objects m_objects;
    // Texts lie in the pairs of the list.
    std::unordered_map<KeyView, typename Objects::iterator> m_places;
};

// An ObjectPoolNew with a capacity. What goes, goes by its owner's word: the pool itself ends nothing.
template <class Key, class T>
class ObjectPool {
  public:
    using KeyView = typename ObjectPoolNew<Key, T>::KeyView;
    using HandleFunc = std::function<void(const Key&, const T&)>;
    using MatchFunc = std::function<bool(const Key&, const T&)>;
    using HandleAddFunc = std::function<void()>;

    HandleFunc HandleRemove;             // an entry leaves
    MatchFunc CanRemove;                 // may it? Without this, the least recently used always may
    HandleAddFunc HandlePreAddCallback;  // before every addition

    explicit ObjectPool(int32_t size) : m_pool(size) {}

    void SetMaxPoolSize(int32_t size) { m_pool.SetMaxPoolSize(size); }
    int32_t GetUsedSize() const { return m_pool.GetUsedSize(); }
    int32_t GetObjectSize() const { return m_pool.GetUsedSize(); }
    bool ContainsKey(const KeyView& key) const { return m_pool.ContainsKey(key); }
    bool GetObject(const KeyView& key, T& object) { return m_pool.GetObject(key, object); }
    T operator[](const KeyView& key) { return m_pool[key]; }
    const auto& GetObjectHash() const { return m_pool.GetObjectHash(); }

    // Entries with the same bundle path leave together.
    void AddObject(const KeyView& key, T object, const std::string& bundle = {}) {
        if (HandlePreAddCallback) HandlePreAddCallback();
        std::erase(m_leaving, key);
        m_pool.AddObject(key, std::move(object));
        if (!bundle.empty() && !IsSameAssetBundle(key, bundle)) Group(bundle).emplace_back(key);
        if (GetUsedSize() <= m_pool.GetMaxPoolSize() || m_is_trimming) return;
        if (CanRemove) return ForceCheckDel(key, bundle);
        const Trimming trimming(*this);
        DeleteObject(m_pool.GetObjectHash().front().first);
    }

    // Lets entries go until the rest fits, except the given one and its bundle.
    void ForceCheckDel(const KeyView& added, const std::string& bundle = {}) {
        // A handler may find that its entry is in use after all and put it back. That entry stays, and what
        // is then too much waits for the next addition: two such entries would otherwise push each other out
        // for ever.
        if (m_is_trimming) return;
        const Trimming trimming(*this);
        const Key kept(added);
        for (const Key& key : m_pool.KeyList()) {
            if (GetUsedSize() - static_cast<int32_t>(m_leaving.size()) <= m_pool.GetMaxPoolSize()) break;
            const T* object = m_pool.Peek(key);
            if (!object || key == kept || IsLeaving(key) || IsSameAssetBundle(key, bundle)) continue;
            const T held = *object;
            if (!CanRemove || !CanRemove(key, held)) continue;
            for (const Key& other : GetSameAssetBundleKeyList(key))
                if (ContainsKey(other) && other != kept && !IsLeaving(other)) m_leaving.push_back(other);
            if (HandleRemove) HandleRemove(key, held);
        }
    }

    void DeleteObject(const KeyView& key) {
        const T* object = m_pool.Peek(key);
        if (!object) return;
        const Key removed(key);
        const T held = *object;
        m_pool.DeleteObject(removed);
        if (HandleRemove) HandleRemove(removed, held);
    }
    // All that may go, the most recently used first.
    void ClearObjList() {
        const std::vector<Key> keys = m_pool.KeyList();
        for (auto key = keys.rbegin(); key != keys.rend(); ++key) {
            const T* object = m_pool.Peek(*key);
            if (object && (!CanRemove || CanRemove(*key, T(*object)))) DeleteObject(*key);
        }
    }
    void Clear() { m_pool.Clear(); }  // without calling the listeners

    bool IsSameAssetBundle(const KeyView& key, const std::string& bundle) const {
        return std::ranges::any_of(m_groups, [&](const auto& group) {
            return group.first == bundle && std::ranges::find(group.second, key) != group.second.end();
        });
    }
    std::vector<Key> GetSameAssetBundleKeyList(const KeyView& key) const {
        const std::string bundle = GetAssetPathByKey(key);
        for (const auto& group : m_groups)
            if (!bundle.empty() && group.first == bundle) return group.second;
        return {Key(key)};
    }
    std::string GetAssetPathByKey(const KeyView& key) const {
        for (const auto& group : m_groups)
            if (std::ranges::find(group.second, key) != group.second.end()) return group.first;
        return {};
    }

  private:
    struct Trimming {
        explicit Trimming(ObjectPool& pool) : pool(pool) { pool.m_is_trimming = true; }
        ~Trimming() {
            for (const Key& key : std::exchange(pool.m_leaving, {}))
                pool.m_pool.DeleteObject(key);
            pool.m_is_trimming = false;
        }
        ObjectPool& pool;
    };

    bool IsLeaving(const Key& key) const { return std::ranges::find(m_leaving, key) != m_leaving.end(); }
    std::vector<Key>& Group(const std::string& bundle) {
        for (auto& group : m_groups)
            if (group.first == bundle) return group.second;
        return m_groups.emplace_back(bundle, std::vector<Key>()).second;
    }

    ObjectPoolNew<Key, T> m_pool;
    std::vector<std::pair<std::string, std::vector<Key>>> m_groups;
    std::vector<Key> m_leaving;  // they stay until the handlers of a trim have run
    bool m_is_trimming = false;
};

}  // namespace game
