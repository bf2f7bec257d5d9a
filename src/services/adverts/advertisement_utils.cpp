/*
 * Carries work from whatever thread an advert network calls on to the main thread. Post puts the
 * work into one queue for the whole process, and Update empties it. RunOnMainThread chooses
 * between running at once and posting, by the thread that Started recorded, and
 * CheckAndInvokeCallback goes through it. Until Started has run, no thread counts as the main one,
 * so RunOnMainThread queues what it gets.
 */
#include "services/adverts/advertisement_utils.h"

#include <deque>
#include <mutex>
#include <thread>

#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/log.h"
#include "services/adverts/video_advertisement.h"

namespace game::Advertisement {
namespace {

using engine::Log;

const std::string kTag = "Advertisement.AdvertisementUtils : ";

struct Queue {
    std::mutex lock;
    std::deque<std::function<void()>> work;
    // Changed only while lock is held but read without it, so Update costs one atomic read when
    // nothing waits.
    std::atomic<bool> is_empty{true};
    std::atomic<std::thread::id> main_thread{};  // none before the first frame
};

Queue& TheQueue() {
    static auto* s_queue = new Queue;  // the networks' threads may outlive the statics
    return *s_queue;
}

}  // namespace

AdvertisementAdvancedSettings& AdvertisementAdvancedSettings::Instance() {
    static AdvertisementAdvancedSettings s_settings;
    return s_settings;
}

bool AdvertisementHelper::IsRunInMainThread() {
    const std::thread::id main_thread = TheQueue().main_thread;
    if (main_thread == std::thread::id())
        Log::Warning(kTag + "can not call IsRunInMainThread while helper not started");
    // The id of no thread never equals that of a running one, so this is false before Started.
    return main_thread == std::this_thread::get_id();
}

void AdvertisementHelper::Post(std::function<void()> work) {
    Queue& queue = TheQueue();
    const std::lock_guard guard(queue.lock);
    queue.work.push_back(std::move(work));
    queue.is_empty = false;
}

void AdvertisementHelper::AddPauseListener(const PauseListener& listener) {
    mOnPauseEvent.Remove(listener);
    mOnPauseEvent.Add(listener);
}

void AdvertisementHelper::Started() {
    TheQueue().main_thread = std::this_thread::get_id();
}

void AdvertisementHelper::Update() {
    Queue& queue = TheQueue();
    // Also runs what the work itself posts, in the same call: if A posts B while running, a later
    // turn of the loop takes B. Work that posts itself each time would never let the frame end.
    while (!queue.is_empty) {
        std::function<void()> work;
        {
            // Released before the work runs, so that networks can post meanwhile.
            const std::lock_guard guard(queue.lock);
            work = std::move(queue.work.front());
            // Off the queue before it runs, so work that throws isn't run a second time.
            queue.work.pop_front();
            queue.is_empty = queue.work.empty();
        }
        work();
    }
}

int64_t AdvertisementUtils::GetCurrentTimestamp() {
    return engine::Time::UnixMilliseconds();
}

engine::SceneObject& AdvertisementUtils::GetHostObject(const std::string& name) {
    engine::SceneObject* host = engine::Scene::Find(name);
    return host ? *host : *engine::SceneObject::Create(name);
}

AdvertisementHelper& AdvertisementUtils::GetHelper() {
    static engine::Ref<AdvertisementHelper> s_helper;
    if (!s_helper) s_helper = GetHostObject().GetOrAdd<AdvertisementHelper>();
    return *s_helper;
}

void AdvertisementUtils::CheckAndInvokeCallback(const std::function<void()>& callback,
                                                const IVideoAdvertisement& advertisement) {
    if (!callback) return;
    if (advertisement.IsDestroyed())
        return Log::Warning(kTag + "advertisement(" + advertisement.GetName() +
                            ") is destroyed , skip the callback");
    RunOnMainThread(callback);
}

void AdvertisementUtils::RunOnMainThread(std::function<void()> work) {
    if (AdvertisementHelper::IsRunInMainThread())
        work();
    else
        AdvertisementHelper::Post(std::move(work));
}

bool AdvertisementUtils::IsDisposed(const engine::ScriptValue* script) {
    // A callback with no script behind it has nothing that could be disposed, so it may run.
    if (!script || script->IsOpen()) return false;
    Log::Warning(kTag +
                 "lua state is destroyed , execute callback failed , exception info : "
                 "func has been disposed");
    return true;
}

}  // namespace game::Advertisement
