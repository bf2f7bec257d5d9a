/*
 * Keeps bundles, the objects loaded from them and the scene copies made of those, and lets them go
 * again one whole bundle at a time. UpdateAbObjHash ties an object to its bundle, which deletion
 * and failed loads look up later; the bundle must be open before an object is loaded from it.
 * Synchronous requests finish within the call, while background ones wait in three queues until
 * UpdateLoads starts and finishes them. Both ways end in AddObject, which trims the pool once it
 * is over its limit, passing over bundles that are still in use or under request.
 */
#include "resources/object_pool_pro.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "core/logs/debuger.h"
#include "core/scripts/script_mistake.h"
#include "core/settings/const.h"
#include "platform/engine/asset.h"
#include "platform/engine/scene.h"
#include "platform/system/guard.h"
#include "platform/system/log.h"
#include "resources/asset_names.h"
#include "resources/asset_uses.h"
#include "resources/load.h"

namespace game {
namespace {

using engine::Log;

// The first three failures of a built-in path still run its callbacks; from the fourth on they are
// dropped.
constexpr int32_t kMostBuiltinFailures = 4;

// Only the 26 ASCII letters change: 'A' is 65 and becomes 97, 'a'. Bytes of longer UTF-8 letters
// pass as they are, whatever the locale.
char Lower(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
}

// "ui/main/bag" gives "bag". Without a slash rfind returns npos, and npos + 1 wraps to 0, so the
// whole text comes back.
std::string_view AssetName(std::string_view object) {
    return object.substr(object.rfind('/') + 1);
}

// The class that loads of a pool ask for. The constructor keeps the address of the result, so it
// must refer to something that outlives the pool.
const engine::ClassInfo& KindOf(std::string_view pool_key) {
    if (pool_key == POOL_TYPE::CityBubble) return engine::ClassOf<engine::Sprite>();
    if (pool_key == POOL_TYPE::SpriteAtlas) return engine::ClassOf<engine::SpriteAtlas>();
    if (pool_key == POOL_TYPE::Video) return engine::ClassOf<engine::VideoClip>();
    return engine::ClassOf<engine::Object>();
}

void RunAll(const LoadQueue::Job& job) {
    for (const LoadQueue::Callback& callback : job.waiting)
        engine::Guarded(job.path, callback);
}

}  // namespace

// FNV-1a over the lowered letters, so "UI/Bag" and "ui/bag" land in the same bucket, as the
// comparison below requires. Without the cast, bytes above 127 would be sign-extended where char
// is signed and would flip the upper bits too.
size_t ObjectPoolPro::AnyCase::operator()(std::string_view text) const {
    size_t hash = 14695981039346656037U;
    for (const char letter : text)
        hash = (hash ^ static_cast<unsigned char>(Lower(letter))) * 1099511628211U;
    return hash;
}

// Must fold letters exactly as the hash does: texts that are equal here but hash differently would
// be missed in a lookup.
bool ObjectPoolPro::AnyCase::operator()(std::string_view left, std::string_view right) const {
    return std::ranges::equal(left, right, {}, Lower, Lower);
}

// The object pool gets the limit too but never acts on it. Trimming goes by m_max_size, in
// AddObject and UpdatePoolObjSize.
ObjectPoolPro::ObjectPoolPro(std::string_view pool_key, std::string_view pkg_name, int32_t max_size,
                             bool can_remove, int32_t update_rate)
    : remove_func(DefaultRemoveTrans),
      check_can_remove(DefaultCheckRemove),
      m_pool_key(pool_key),
      m_pkg_name(pkg_name),
      m_kind(&KindOf(pool_key)),
      m_max_size(max_size),
      m_can_remove(can_remove),
      m_update_rate(update_rate),
      m_obj_pool(max_size) {}

ObjectPoolPro::~ObjectPoolPro() {
    // Copies that outlive the pool keep what they show.
    for (const auto& [path, content] : m_contents)
        if (content.bundle) content.bundle->Unload(false);
}

void ObjectPoolPro::UnInit() {
    // What is under way has no receiver any more.
    for (LoadQueue* queue : {&m_opens, &m_loads, &m_builtin_loads})
        *queue = {};
    // The order counts. A listed bundle or one with a load under way would refuse to go, so the
    // queues and this list are emptied before ClearObj, and the listeners are dropped only after
    // they have heard of the deletions. Bundles still in use stay until the destructor.
    m_white_list.clear();
    ClearObj();
    OnObjectDeleted.Clear();
}

void ObjectPoolPro::DefaultRemoveTrans(const std::string&, Instances& instances) {
    for (engine::Ref<engine::SceneObject>& instance : instances) {
        if (!instance) continue;
        // It is there until the frame ends. Scripts tell by the tag that it no longer counts.
        instance->tag = Const::TagToDestroyed;
        engine::Scene::Destroy(instance.Get());
        instance = nullptr;
    }
}

// True for an empty list and for one whose copies have all ended. IsActive is false as well for a
// copy below a hidden parent, which is why CanRemove looks at those separately during a trim.
bool ObjectPoolPro::DefaultCheckRemove(const std::string&, const Instances& instances) {
    return std::ranges::none_of(instances,
                                [](const auto& instance) { return instance && instance->IsActive(); });
}

ObjectPoolPro::Content& ObjectPoolPro::ContentOf(std::string_view bundle) {
    const auto known = m_contents.find(bundle);
    return known != m_contents.end() ? known->second : m_contents[std::string(bundle)];
}

void ObjectPoolPro::UpdateAbObjHash(std::string_view bundle, std::string_view object) {
    Content& content = ContentOf(bundle);
    // A list, even an empty one, marks the bundle as registered: ClearObj skips a bundle without
    // one and RemoveObj reports it as an error. Deletion takes the list away, so a bundle that
    // comes back needs it made anew.
    if (!content.instances) content.instances.emplace();
    if (std::ranges::find(content.objects, object) == content.objects.end())
        content.objects.emplace_back(object);
    // The first bundle named for an object stays the answer of GetAbNameByObjName, even when
    // another bundle lists the object later. Deletion leaves this entry in place.
    if (!m_bundle_of.contains(object)) m_bundle_of.emplace(object, bundle);
}

std::string ObjectPoolPro::GetAbNameByObjName(std::string_view object) const {
    const auto found = m_bundle_of.find(object);
    return found == m_bundle_of.end() ? std::string() : found->second;
}

// Ended copies are swept out only when the vector is full, so most additions cost nothing extra.
// With room for 8 and 5 of the 8 ended, the sweep leaves 3 and the new copy becomes the fourth
// without the vector growing.
void ObjectPoolPro::AddTrans(std::string_view bundle, engine::SceneObject* instance) {
    Content& content = ContentOf(bundle);
    if (!content.instances) content.instances.emplace();
    Instances& instances = *content.instances;
    // A bundle that never goes may see thousands of copies come and go.
    if (instances.size() == instances.capacity())
        std::erase_if(instances, [](const auto& old) { return !old; });
    instances.emplace_back(instance);
}

// The copy itself lives on. It is no longer destroyed with the bundle, and IsUsed then counts it
// like any other user of the assets.
void ObjectPoolPro::RemoveTrans(std::string_view bundle, const engine::SceneObject* instance) {
    const auto content = m_contents.find(bundle);
    if (content == m_contents.end() || !content->second.instances) return;
    Instances& instances = *content->second.instances;
    const auto place = std::ranges::find(instances, instance);
    if (place != instances.end()) instances.erase(place);
}

void ObjectPoolPro::AddWhiteList(const std::string& bundle) {
    m_white_list.insert(bundle);
}

void ObjectPoolPro::RemoveWhiteList(const std::string& bundle) {
    m_white_list.erase(bundle);
}

// A hit moves the object to the most recently used end. One that ended elsewhere is dropped from
// the pool and reads as null.
engine::Object* ObjectPoolPro::GetObject(std::string_view object) {
    engine::Object* found = m_obj_pool[object].Get();
    if (found && AssetUses::IsFresh()) NoteAsked(object);
    return found;
}

// m_asked holds only names asked for since the look numbered m_asked_since. Names noted when
// Looks() was 5 are thrown away by the first note made when it is 6.
void ObjectPoolPro::NoteAsked(std::string_view object) {
    if (std::exchange(m_asked_since, AssetUses::Looks()) != AssetUses::Looks()) m_asked.clear();
    if (!m_asked.contains(object)) m_asked.emplace(object);
}

// A trim needs three things: a pool that may shrink, enough additions since the last trim and more
// objects than the limit. The count goes on while the pool is below its limit, so the trim can
// follow at once when the limit is passed.
void ObjectPoolPro::AddObject(const std::string& object, engine::Object* loaded) {
    m_obj_pool.AddObject(object, loaded);
    if (AssetUses::IsFresh()) NoteAsked(object);
    ++m_cur_update_seq;
    if (!m_can_remove || m_cur_update_seq < std::max(m_update_rate, m_patience) ||
        GetUsedSize() <= m_max_size)
        return;
    // Reset before the trim, so that objects added by listeners during it count towards the next
    // one.
    m_cur_update_seq = 0;
    // The new object's bundle is exempt, since the callbacks that will use the object have not run
    // yet.
    UpdatePoolObjSize(GetAbNameByObjName(object));
    // A pool that can't shrink is scanned again when it has grown by an eighth.
    constexpr int32_t kWorthALook = 8;
    // With a limit of 100 and 160 objects left, the next trim waits for at least 20 additions.
    // Once the pool fits again, m_update_rate alone decides.
    m_patience = GetUsedSize() > m_max_size ? GetUsedSize() / kWorthALook : 0;
}

engine::Bundle* ObjectPoolPro::GetAssetBundle(std::string_view bundle) const {
    const auto content = m_contents.find(bundle);
    return content == m_contents.end() ? nullptr : content->second.bundle.Get();
}

// The bundle passed in may be gone afterwards, so callers go on with GetAssetBundle. Passing the
// one already kept changes nothing.
void ObjectPoolPro::AddAssetBundle(std::string_view bundle, engine::Bundle* opened) {
    engine::Ref<engine::Bundle>& known = ContentOf(bundle).bundle;
    // Another caller opened the same bundle first; objects are loaded from that one already.
    if (known && known != opened) return opened->Unload(true);
    known = opened;
}

// The test for the instance list must stay first, because IsUsed reads that list unchecked. IsUsed
// also comes last since it does the most work.
bool ObjectPoolPro::CanRemove(std::string_view bundle) const {
    const auto content = m_contents.find(bundle);
    if (content == m_contents.end() || !content->second.instances) return true;
    if (m_white_list.contains(LowerCase(bundle))) return false;
    const Instances& instances = *content->second.instances;
    // A copy that is only hidden with its window comes back with it. One that is switched off itself holds
    // nothing.
    const bool comes_back = m_is_trimming && std::ranges::any_of(instances, [](const auto& instance) {
                                // An active copy below a closed window holds its bundle during a
                                // trim, but not when DeleteObj is called outside one.
                                return instance && instance->IsActiveSelf() && !instance->IsActive();
                            });
    return !comes_back && check_can_remove(content->first, instances) && !IsUsed(content->second);
}

bool ObjectPoolPro::IsUsed(const Content& content) const {
    // An open bundle answers for everything loaded from it, including assets that were never put
    // in the pool. Without one, only the pooled objects are left to ask about.
    std::vector<const engine::Object*> assets;
    if (content.bundle) {
        for (const engine::Object* asset : content.bundle->Loaded())
            assets.push_back(asset);
    } else {
        for (const std::string& object : content.objects)
            if (const auto* loaded = m_obj_pool.Peek(object); loaded && *loaded)
                assets.push_back(loaded->Get());
    }
    if (assets.empty()) return false;

    // News means that an object of this bundle was asked for since the last look. The look numbers
    // are compared because m_asked may still hold names from an earlier one.
    const bool is_news = AssetUses::IsFresh() && m_asked_since == AssetUses::Looks() &&
                         std::ranges::any_of(content.objects, [this](const std::string& object) {
                             return m_asked.contains(object);
                         });
    // During a trim such a bundle simply counts as used, which spares a new look for each one.
    // Otherwise the news is passed on to Look.
    if (is_news && m_is_trimming) return true;
    AssetUses::Look(is_news);

    // The bundle's own copies don't count as users: they are destroyed with it.
    std::unordered_set<const engine::Transform*> copies;
    for (const auto& instance : *content.instances)
        if (instance) copies.insert(&instance->GetTransform());
    const auto counts = [&](const engine::SceneObject& user) {
        // Outside a trim only active users hold an asset; during one, inactive users do as well.
        if (!m_is_trimming && !user.IsActive()) return false;
        // Climbs from the user to the root. An icon deep inside a copy reaches that copy on the
        // way and so doesn't count, while one in a foreign window does.
        for (const engine::Transform* at = &user.GetTransform(); at && !copies.empty(); at = at->Parent())
            if (copies.contains(at)) return false;
        return true;
    };
    return std::ranges::any_of(
        assets, [&](const engine::Object* asset) { return AssetUses::IsUsed(*asset, counts); });
}

// Opens are queued by bundle name and loads by object path, so both are checked. The answer rests
// on what UpdateAbObjHash has registered.
bool ObjectPoolPro::ObjInRequest(std::string_view bundle) const {
    const auto content = m_contents.find(bundle);
    if (content == m_contents.end()) return false;
    return m_opens.Has(content->first) ||
           std::ranges::any_of(content->second.objects, [this](const std::string& object) {
               return m_loads.Has(object) || m_builtin_loads.Has(object);
           });
}

void ObjectPoolPro::DeleteObj(std::string_view bundle) {
    if (!CanRemove(bundle) || ObjInRequest(bundle)) return;
    RemoveObj(bundle);
    // Looked up again because remove_func may have changed the contents. The list of objects is
    // copied for a like reason: a listener may register another object while it is walked.
    const auto content = m_contents.find(bundle);
    if (content == m_contents.end()) return;
    const std::vector<std::string> objects = content->second.objects;
    for (const std::string& object : objects) {
        m_obj_pool.DeleteObject(object);
        OnObjectDeleted.Guarded("deleted object", object);
    }
}

void ObjectPoolPro::RemoveObj(std::string_view bundle) {
    const auto content = m_contents.find(bundle);
    if (content == m_contents.end() || !content->second.instances)
        return Debuger::LogError("[RemovePrefab error. Not exist list.]: " + std::string(bundle));
    // Both are taken out before remove_func runs, so whatever that calls already finds the bundle
    // closed. The copies go first because Unload(true) takes the loaded assets along with the
    // bundle.
    Instances instances = *std::exchange(content->second.instances, std::nullopt);
    const engine::Ref<engine::Bundle> opened = std::exchange(content->second.bundle, nullptr);
    remove_func(content->first, instances);
    if (opened) opened->Unload(true);
}

// Walks a copy of the keys, least recently used first. As bundles go whole, it can end below the
// limit: with 104 objects and a limit of 100, an oldest bundle of 6 leaves 98.
void ObjectPoolPro::UpdatePoolObjSize(std::string_view kept) {
    // A listener of a deletion may load something, which must not start another round of deletions.
    if (std::exchange(m_is_trimming, true)) return;
    for (const std::string& object : m_obj_pool.KeyList()) {
        if (!ContainsObj(object)) continue;  // gone with its bundle
        const std::string bundle = GetAbNameByObjName(object);
        if (AnyCase()(bundle, kept)) continue;
        // An exception leaving this loop would keep m_is_trimming set and so block every later
        // trim, hence a guard around each deletion.
        engine::Guarded(bundle, [&] { DeleteObj(bundle); });
        if (GetUsedSize() <= m_max_size) break;
    }
    m_is_trimming = false;
}

void ObjectPoolPro::ClearObj() {
    // The names are gathered first, since listeners of a deletion may add contents during the
    // walk.
    std::vector<std::string> bundles;
    for (const auto& [bundle, content] : m_contents)
        if (content.instances) bundles.push_back(bundle);
    for (const std::string& bundle : bundles)
        DeleteObj(bundle);
}

// Loads

bool ObjectPoolPro::UpdateAssetBundle(const std::string& package, const std::string& bundle, bool synchronous,
                                      const Callback& callback) {
    const std::string file = BundleName(bundle);
    if (!synchronous) {
        // Runs when the queue starts the job, so it holds copies of the arguments. A synchronous
        // call may have opened the bundle by then; no second open is made, and FinishOpen goes by
        // what the pool holds.
        const auto open = [this, package, bundle, file] {
            if (HasAssetBundle(bundle)) return engine::AssetRequest();
            return Load(package, file, false).AssetbundleRequest().value_or(engine::AssetRequest());
        };
        m_opens.Add({bundle, package, open}, callback);
        return true;
    }
    engine::Bundle* opened = Load(package, file).AssetBundle();
    // False only for a synchronous open that failed, and the callback is not run then. True from
    // the background way means no more than queued.
    if (!opened) return false;
    AddAssetBundle(bundle, opened);
    callback();
    return true;
}

bool ObjectPoolPro::UpdateObjPoolFromAssetbundle(const std::string& package, const std::string& bundle,
                                                 const std::string& object, bool synchronous,
                                                 const Callback& callback) {
    const engine::Ref<engine::Bundle> opened = GetAssetBundle(bundle);
    const std::string name(AssetName(object));
    // False is kept for a load that threw, after which the bundle is forgotten and can be opened
    // anew. A bundle that isn't open or an object it lacks gives true without running the
    // callback.
    if (!opened) return true;
    if (!opened->Contains(name)) {
        LogScriptMistake("\"" + bundle + "\" holds no \"" + name + "\"");
        return true;
    }
    if (!synchronous) {
        const auto load = [this, opened, name] {
            return opened ? opened->LoadInBackground(name, *m_kind) : engine::AssetRequest();
        };
        // The bundle goes along as the job's source, by which FinishLoad tells a failed load from
        // a bundle that was closed meanwhile.
        m_loads.Add({object, package, load, {}, {}, opened}, callback);
        return true;
    }
    engine::Object* loaded = nullptr;
    try {
        loaded = opened->Load(name, *m_kind);
    } catch (const std::exception& error) {
        Debuger::LogError(std::string("load assetbundle has exception :") + error.what());
        ForgetAssetBundle(bundle);
        return false;
    }
    if (!loaded) {
        LogScriptMistake(object + " load failed,please check assets !");
        return true;
    }
    AddObject(object, loaded);
    callback();
    return true;
}

void ObjectPoolPro::UpdateObjPoolFromResource(const std::string& object, bool synchronous,
                                              const Callback& callback) {
    if (!synchronous) {
        const auto load = [this, object] { return engine::Assets::LoadInBackground(object, *m_kind); };
        return m_builtin_loads.Add({object, "", load}, callback);
    }
    engine::Object* loaded = engine::Assets::Load(object, *m_kind);
    if (!loaded) {
        const std::string failure = object + " load failed,please check assets !";
        if (m_pool_key != POOL_TYPE::View) return LogScriptMistake(failure);
        // Whoever writes a window has to see that it can't open.
        return Log::Write(engine::LogLevel::Exception, failure);
    }
    AddObject(object, loaded);
    callback();
}

void ObjectPoolPro::ForgetAssetBundle(std::string_view bundle) {
    // What came out of it whole may be on the screen.
    const engine::Ref<engine::Bundle> bad = std::exchange(ContentOf(bundle).bundle, nullptr);
    if (bad) bad->Unload(false);
}

void ObjectPoolPro::UpdateLoads(int32_t max_load_num) {
    using Finish = void (ObjectPoolPro::*)(const LoadQueue::Job&);
    const std::pair<LoadQueue*, Finish> queues[] = {{&m_opens, &ObjectPoolPro::FinishOpen},
                                                    {&m_loads, &ObjectPoolPro::FinishLoad},
                                                    {&m_builtin_loads, &ObjectPoolPro::FinishBuiltin}};
    // Each queue gets the full max_load_num; it is not shared among the three.
    for (const auto& [queue, finish] : queues)
        queue->StartDue(max_load_num);
    // A callback may empty the queues, through UnInit for one, so each path is checked again
    // before its job is taken.
    for (const auto& [queue, finish] : queues)
        for (const std::string& path : queue->Finished())
            if (queue->Has(path)) (this->*finish)(queue->Take(path));
}

void ObjectPoolPro::FinishOpen(const LoadQueue::Job& job) {
    if (auto* opened = dynamic_cast<engine::Bundle*>(job.request.Get())) AddAssetBundle(job.path, opened);
    // Goes by the pool and not by the request, because another caller may have opened the bundle
    // in the meantime. If it is missing, the callbacks run only when FetchAgain returns true.
    if (!HasAssetBundle(job.path)) {
        Debuger::LogError("get assete bundle error path = " + job.path);
        if (!BadCopies::FetchAgain(job.package, BundleName(job.path))) return;
    }
    RunAll(job);
}

void ObjectPoolPro::FinishLoad(const LoadQueue::Job& job) {
    // An open bundle that yields no object is treated as damaged: it is forgotten, and the
    // callbacks depend on FetchAgain. If the bundle was closed meanwhile, they run without the
    // object, so they must not take it for granted.
    if (engine::Object* loaded = job.request.Get()) {
        AddObject(job.path, loaded);
    } else if (job.source) {  // else another's damage closed it, and this one may be well
        Debuger::LogError("get obj from assetbundle error path = " + job.path);
        const std::string bundle = GetAbNameByObjName(job.path);
        ForgetAssetBundle(bundle);
        if (!BadCopies::FetchAgain(job.package, BundleName(bundle))) return;
    }
    RunAll(job);
}

void ObjectPoolPro::FinishBuiltin(const LoadQueue::Job& job) {
    if (engine::Object* loaded = job.request.Get()) {
        AddObject(job.path, loaded);
    } else {
        Debuger::Log("get obj from resources error path = " + job.path);
        // Counted by path, and a success in between takes nothing off. Callers that ask again
        // after each failure are thus stopped at the fourth.
        if (++m_failures[job.path] >= kMostBuiltinFailures) return;
    }
    RunAll(job);
}

}  // namespace game
