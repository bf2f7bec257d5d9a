/*
 * Registers the advert types with the engine's class descriptions, so that scripts can make
 * generators, hand them to a manager, and load and show videos through it. Each Describe overload
 * covers one type, and DescribeAdverts runs them together. Setters that scripts chain are wrapped
 * by Chained or SetListener, which return a shared pointer to the object they changed. The manager
 * that scripts set as Instance is held in s_instance.
 */
#include "services/adverts/describe_adverts.h"

#include "core/bus/session.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/manual.h"
#include "platform/engine/scene_object.h"
#include "services/adverts/facebook_video_advertisement.h"
#include "services/adverts/google_video_advertisement.h"
#include "services/adverts/video_advertisement_manager.h"

namespace game {
namespace Advertisement {
namespace {

using Generator = IVideoAdvertisementGenerator;
using Manager = VideoAdvertisementManager;
using GeneratorPtr = Manager::GeneratorPtr;
using ManagerPtr = std::shared_ptr<Manager>;

// Scripts set things up in a chain: make(…):SetAsTest():Disable().
template <class T, auto kMember, class... P>
std::shared_ptr<T> Chained(T& object, P... values) {
    (object.*kMember)(std::move(values)...);
    // Whatever the member returns is dropped. The object must already be owned by a shared
    // pointer, or shared_from_this throws std::bad_weak_ptr. It may give a pointer to a base, as
    // for the Facebook and Google generators, and the cast brings that back to T, so that the
    // result still has the methods of T.
    return std::static_pointer_cast<T>(object.shared_from_this());
}

// The parameter takes its type from the member itself: kListener applied to a temporary Manager
// gives an rvalue reference, which remove_cvref_t strips to the plain function type. Setting a
// listener replaces the one before it.
template <auto kListener>
ManagerPtr SetListener(Manager& manager,
                       std::remove_cvref_t<decltype(std::declval<Manager>().*kListener)> listener) {
    manager.*kListener = std::move(listener);
    return manager.shared_from_this();
}

SessionPart<ManagerPtr> s_instance;  // for scripts to keep theirs, which must not outlive them

}  // namespace

void Describe(engine::Class<IVideoAdvertisement>& c) {
    // Scripts get no more of an advert than its name; loading and showing go through the manager.
    c.ReadOnly("Name", &IVideoAdvertisement::GetName).ForScripts();
}

// What generators make, and scripts see as IVideoAdvertisement.
void Describe(engine::Class<InvalidAdvertisement>& c) {
    c.Base<IVideoAdvertisement>();
}
void Describe(engine::Class<FacebookVideoAdvertisement>& c) {
    c.Base<IVideoAdvertisement>();
}
void Describe(engine::Class<GoogleVideoAdvertisement>& c) {
    c.Base<IVideoAdvertisement>();
}

void Describe(engine::Class<Generator>& c) {
    // Disable without an argument passes true. Generate, IsEnable and IsTest are bound directly,
    // because their results are what the caller wants.
    c.Method("Generate", &Generator::Generate)
        .Method("SetAsTest", &Chained<Generator, &Generator::SetAsTest>)
        .Method("Disable", &Chained<Generator, &Generator::Disable, bool>, engine::Defaults(true))
        .Method("Enable", &Chained<Generator, &Generator::Enable>)
        .Method("IsEnable", &Generator::IsEnable)
        .Method("IsTest", &Generator::IsTest)
        .ForScripts();
}

// Adverts on the other system have placements of their own, which this client doesn't need.
void Describe(engine::Class<FacebookVideoAdvertisementGenerator>& c) {
    using Facebook = FacebookVideoAdvertisementGenerator;
    c.Base<Generator>()
        .ConstructorBy(
            [](std::string android_placement, std::string ios_placement, engine::SceneObject* host) {
                return std::make_shared<Facebook>(std::move(android_placement), host);
            },
            engine::Defaults(engine::Value()))
        .Method("EnableServerVerification",
                &Chained<Facebook, &Facebook::EnableServerVerification, std::string, std::string>)
        .ForScripts();
}

void Describe(engine::Class<GoogleVideoAdvertisementGenerator>& c) {
    using Google = GoogleVideoAdvertisementGenerator;
    // Two constructors, told apart by how many strings they get: two are placements alone, four
    // put the applications first. Of (a, b, c, d) the generator gets a and c.
    c.Base<Generator>()
        .ConstructorBy([](std::string android_placement, std::string ios_placement) {
            return std::make_shared<Google>(std::move(android_placement));
        })
        .ConstructorBy([](std::string android_application, std::string ios_application,
                          std::string android_placement, std::string ios_placement) {
            return std::make_shared<Google>(std::move(android_application), std::move(android_placement));
        })
        .Method("SetTestDeviceId", &Chained<Google, &Google::SetTestDeviceId, std::string>)
        .ForScripts();
}

void Describe(engine::Class<Manager>& c) {
    engine::SetMeaning("VideoAdvertisementManager.SetOnLoadAdvertisementSuccessfullyListener",
                       "gets how many are loaded, and the priority of the last");
    // Click, for example, gives VideoAdvertisementManager.SetOnAdvertisementClickListener. The
    // names built here have to match those of the methods registered below.
    for (const char* call : {"PerformComplete", "PerformFailed", "Click"})
        engine::SetMeaning("VideoAdvertisementManager.SetOnAdvertisement" + std::string(call) + "Listener",
                           "gets the priority");
    engine::SetMeaning(
        "VideoAdvertisementManager.SetOnLoadAdvertisementFailedListener",
        "gets the retries that are left, whether all networks were asked, the priority of the last, "
        "and why it failed");
    // Takes either a list of generators or a single one. The host and the cache count may be left
    // out, and the count is then 0. EnableRetry likewise has defaults for two of its four numbers,
    // both 0.
    c.ConstructorBy(
         [](std::vector<GeneratorPtr> generators, engine::SceneObject* host, int32_t cache_count) {
             return std::make_shared<Manager>(std::move(generators), host, cache_count);
         },
         engine::Defaults(engine::Value(), 0))
        .ConstructorBy(
            [](GeneratorPtr generator, engine::SceneObject* host, int32_t cache_count) {
                // A single generator becomes a list of one, so both forms reach the same
                // constructor.
                return std::make_shared<Manager>(std::vector{std::move(generator)}, host, cache_count);
            },
            engine::Defaults(engine::Value(), 0))
        .Method("EnableRetry", &Chained<Manager, &Manager::EnableRetry, int32_t, int32_t, int32_t, int32_t>,
                engine::Defaults(0, 0))
        .Method("Load", &Manager::Load, engine::Defaults(true))
        .Method("IsLoaded", &Manager::IsLoaded)
        .Method("GetCurrentLoadedAdvertisementPriority", &Manager::GetCurrentLoadedAdvertisementPriority)
        .Method("Show", &Manager::Show)
        .Method("Stop", &Manager::Stop)
        .Method("IsStopped", &Manager::IsStopped)
        .Method("IsShowing", &Manager::IsShowing)
        .Method("DisableGeneratorByPriority", &Manager::DisableGeneratorByPriority)
        .Method("EnableGeneratorByPriority", &Manager::EnableGeneratorByPriority)
        .Method("IsGeneratorEnable", &Manager::IsGeneratorEnable)
        .Method("SetOnLoadAdvertisementFailedListener",
                &SetListener<&Manager::mOnLoadAdvertisementFailedListener>)
        .Method("SetOnNoAdvertisementAvailableListener",
                &SetListener<&Manager::mOnNoAdvertisementAvailableListener>)
        .Method("SetOnLoadAdvertisementSuccessfullyListener",
                &SetListener<&Manager::mOnLoadAdvertisementSuccessfullyListener>)
        .Method("SetOnAdvertisementPerformCompleteListener",
                &SetListener<&Manager::mOnAdvertisementPerformCompleteListener>)
        .Method("SetOnAdvertisementPerformFailedListener",
                &SetListener<&Manager::mOnAdvertisementPerformFailedListener>)
        .Method("SetOnAdvertisementClickListener", &SetListener<&Manager::mOnAdvertisementClickListener>)
        .StaticAccessor(
            "Instance", +[] { return *s_instance; },
            +[](ManagerPtr manager) { *s_instance = std::move(manager); })
        .ForScripts();
}

}  // namespace Advertisement

void DescribeAdverts() {
    using namespace Advertisement;
    // Each base stands ahead of the types that name it in Base. A new advert type needs a Describe
    // of its own and a place in this list.
    engine::DescribeAll<IVideoAdvertisement, InvalidAdvertisement, FacebookVideoAdvertisement,
                        GoogleVideoAdvertisement, IVideoAdvertisementGenerator,
                        FacebookVideoAdvertisementGenerator, GoogleVideoAdvertisementGenerator,
                        VideoAdvertisementManager>();
}

}  // namespace game
