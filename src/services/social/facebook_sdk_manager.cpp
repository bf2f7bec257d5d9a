/*
 * Signs the player in to Facebook and fetches the profile, friends, invitations and pictures. Each
 * operation is a task that pairs a question to SocialNetwork with a receiver, which judges the
 * reply, stores what it brought and then runs the caller's callback. Tasks are requested singly or
 * joined in a TaskGroup, as for the automatic login and the friends' pictures. While the manager
 * is disabled, the requests answer their callback at once and send nothing. Logout clears the
 * stored data and marks replies under way as outdated, so that a previous user's profile or
 * friends aren't stored afterwards.
 */
#include "services/social/facebook_sdk_manager.h"

#include <utility>

#include "platform/system/error.h"
#include "platform/system/log.h"
#include "platform/system/url_text.h"

namespace game {
namespace {

using engine::Log;
using engine::SocialNetwork;
using Social::Fields;
using Social::Judge;
using Social::ResultState;
using Social::TaskGroup;
using Social::TaskPtr;
using Reply = const SocialNetwork::Reply*;
using ReplyTask = Social::CallTask<Reply>;

const ResultState kDisabled{ResultState::STATE_ERROR};
const ResultState kCancelled{ResultState::STATE_CANCELLED};

// Callbacks are optional throughout, and calling an empty std::function would throw, so they are
// run through here.
template <class Callback, class... P>
void Call(const Callback& callback, P&&... values) {
    if (callback) callback(std::forward<P>(values)...);
}

void Complain(const std::string& text) {
    Log::Error("FacebookSDKManager : " + text);
}

// A question, and a receiver that only wants to know whether it went well.
TaskPtr SimpleTask(std::function<void(SocialNetwork::Receiver)> send, std::string failure,
                   FacebookSDKManager::Callback callback, const char* message = " , message : ") {
    // The message is kept as a bare pointer, not copied, so it has to be a literal or something
    // else that outlives the task. The failure text is moved in and may be temporary.
    return std::make_shared<ReplyTask>(std::move(send), [failure = std::move(failure), message,
                                                         callback = std::move(callback)](Reply reply) {
        const ResultState state = Judge(reply);
        if (!state.IsSuccess()) Complain(failure + state.ToString() + message + state.message);
        Call(callback, state.IsSuccess(), state);
        return state.IsSuccess();
    });
}

auto Get(const std::string& path) {
    // The path is captured by value, since the task may be requested long after the caller's
    // string is gone.
    return [path](SocialNetwork::Receiver receiver) {
        SocialNetwork::Get().Graph(SocialNetwork::Method::Get, path, std::move(receiver));
    };
}

}  // namespace

FacebookSDKManager& FacebookSDKManager::GetInstance() {
    // Never deleted, so the tasks can capture this and still find it valid when a late reply
    // arrives.
    static auto* s_instance = new FacebookSDKManager;
    return *s_instance;
}

bool FacebookSDKManager::IsInitialized() {
    return SocialNetwork::Get().IsStarted();
}

// Asks the SDK and not m_token, so it can be true before TryGetToken has copied anything.
bool FacebookSDKManager::IsLogined() {
    return SocialNetwork::Get().CurrentToken().has_value();
}

// --- signing in ------------------------------------------------------------------------------------------

TaskPtr FacebookSDKManager::InitTask(std::function<void()> callback) {
    return std::make_shared<Social::CallTask<bool>>(
        [](std::function<void(bool)> receiver) {
            // Once the SDK has started, the task succeeds at once, so initializing twice does no
            // second start.
            if (IsInitialized()) return receiver(true);
            SocialNetwork::Get().Start([receiver] { receiver(true); });
        },
        [this, callback = std::move(callback)](bool) {
            // The SDK may still hold a login from an earlier run; its token and user id are taken
            // over before the callback runs.
            TryGetToken();
            Call(callback);
            return true;
        });
}

TaskPtr FacebookSDKManager::LoginTask(Callback callback, Strings permissions) {
    if (permissions.empty()) permissions = {"public_profile", "email", "user_friends"};
    // Set when the task is built, not when it is sent. A logout while the task still waits in a
    // chain therefore cancels the login too.
    m_wants_login = true;
    return std::make_shared<ReplyTask>(
        [permissions = std::move(permissions)](SocialNetwork::Receiver receiver) {
            SocialNetwork::Get().LogIn(permissions, std::move(receiver));
        },
        [this, callback = std::move(callback)](Reply reply) {
            ResultState state = Judge(reply);
            if (!m_wants_login) {  // logged out while the answer was on its way
                // The SDK may have just completed a login that the player no longer wants. It has
                // to be undone before TryGetToken, which would otherwise bring back the token and
                // user id that Logout cleared.
                SocialNetwork::Get().LogOut();
                state = kCancelled;
            }
            TryGetToken();
            if (!state.IsSuccess())
                Complain("login failed , state : " + state.ToString() + " , message : " + state.message);
            Call(callback, state.IsSuccess(), state);
            return state.IsSuccess();
        });
}

void FacebookSDKManager::Init(std::function<void()> callback) {
    // The callback runs here as well, so code that waits for the start goes on even when the
    // manager is disabled.
    if (!m_is_enable) return Call(callback);
    InitTask(std::move(callback))->Request();
}

void FacebookSDKManager::Login(Callback callback, Strings permissions) {
    if (!m_is_enable) return Call(callback, false, kDisabled);
    LoginTask(std::move(callback), std::move(permissions))->Request();
}

void FacebookSDKManager::LoginAutomatically(Callback callback, Strings permissions) {
    if (!m_is_enable) return Call(callback, false, kDisabled);
    // Serial, because the login needs a started SDK and the profile needs a login.
    const auto chain = std::make_shared<TaskGroup>(TaskGroup::Order::Serial);
    if (!IsInitialized()) chain->AddTask(InitTask({}));
    if (!IsLogined())
        chain->AddTask(LoginTask({}, std::move(permissions)));
    else
        TryGetToken();  // a login whose task was cancelled may have succeeded
    // The task notes m_logouts now, while the chain is built, so a logout during the login also
    // voids the profile.
    chain->AddTask(ProfileTask(callback, {}));
    chain->ExecuteFinishedCallback = [callback](bool succeeded) {
        if (!succeeded) Call(callback, false, kDisabled);
    };
    chain->Request();
}

void FacebookSDKManager::Logout() {
    m_wants_login = false;
    // Replies keep the count they were asked under. Asked at 2 and answered at 3, a reply is
    // cancelled even if someone has logged in again by then, which m_wants_login alone couldn't
    // show.
    ++m_logouts;
    SocialNetwork::Get().LogOut();
    ClearProfile();
}

// Leaves m_wants_login and m_logouts alone, so by itself it doesn't stop replies under way from
// filling these members again.
void FacebookSDKManager::ClearProfile() {
    m_profile = {};
    m_token.reset();
    m_valid_permissions.clear();
    m_friends.clear();
    m_invite_requests.clear();
}

void FacebookSDKManager::TryGetToken() {
    const auto token = SocialNetwork::Get().CurrentToken();
    // Without a token the stored values stay as they are; clearing them is up to Logout.
    if (!token) return;
    m_token = token->text;
    m_profile.id = token->user_id;
    m_valid_permissions = token->permissions;
}

// --- the player and the friends --------------------------------------------------------------------------

TaskPtr FacebookSDKManager::ProfileTask(Callback callback, Strings names) {
    // The same list builds the question and reads the reply, so only what was asked for is
    // touched.
    const Fields fields(std::move(names));
    return std::make_shared<ReplyTask>(
        Get("/me?" + fields.ToString()),
        [this, fields, callback = std::move(callback), logouts = m_logouts](Reply reply) {
            // A reply from before a logout describes the previous user.
            const ResultState state = logouts == m_logouts ? Judge(reply) : kCancelled;
            if (state.IsSuccess()) {
                Social::RawText raw(reply->raw);
                TakeProfile(JSONObject(reply->raw, false), fields, raw);
            } else {
                Complain("update user profile failed");
            }
            // Runs after the members are updated, so the callback can already read the new
            // profile.
            Call(callback, state.IsSuccess(), state);
            return state.IsSuccess();
        });
}

// Updates only the fields that were asked for, so a request for friends alone leaves names and
// picture as they were.
void FacebookSDKManager::TakeProfile(const JSONObject& json, const Fields& fields, Social::RawText& raw) {
    const auto read = [&](const char* key) {
        if (!json.HasField(key))
            Log::Info("FacebookSDKManager : key : " + std::string(key) + " is not exist");
        return Social::ReadText(json, key);
    };
    if (fields.Contains(Fields::ID)) {
        const Social::OptionalText id = read(Fields::ID);
        // The id is only compared. The one from the token stays, even when the two differ.
        if (id && id != m_profile.id) Complain("the id in result is not as same as the id in token");
    }
    // Ties each key to the member that takes its text. A further plain text needs just another row
    // here, besides its field name and member.
    const std::pair<const char*, Social::OptionalText*> kTexts[] = {
        {Fields::NAME, &m_profile.name},
        {Fields::FIRST_NAME, &m_profile.first_name},
        {Fields::LAST_NAME, &m_profile.last_name},
        {Fields::MIDDLE_NAME, &m_profile.middle_name},
        {Fields::NAME_FORMAT, &m_profile.name_format},
        {Fields::SHORT_NAME, &m_profile.short_name},
        {Fields::EMAIL, &m_profile.email},
    };
    for (const auto& [key, text] : kTexts)
        if (fields.Contains(key)) *text = read(key);
    if (fields.Contains(Fields::PICTURE)) {
        // Without a picture in the reply the earlier address is kept.
        if (json.HasField("picture"))
            m_profile.picture_url = Social::DecodePictureUrl(json["picture"]);
        else
            Complain("the picture info is not exist , result : " + raw.Take());
    }
    if (fields.Contains(Fields::FRIENDS)) {
        if (!json.HasField("friends")) {
            Complain("the friends is not exist , result : " + raw.Take());
        } else {
            // From here on the old list is gone, so friends without data leave it empty. A reply
            // with no friends key at all keeps the earlier list.
            m_friends.clear();
            if (json["friends"].HasField("data"))
                m_friends = Social::DecodeFriends(json["friends"]["data"], raw);
            else
                Complain("the data of friends is not exist , result : " + raw.Take());
        }
    }
    // A reply without this key is passed over without a complaint and keeps the earlier requests.
    if (fields.Contains(Fields::APP_REQUESTS) && json.HasField("apprequests")) {
        m_invite_requests.clear();
        if (json["apprequests"].HasField("data"))
            m_invite_requests = Social::DecodeRequests(json["apprequests"]["data"], raw);
        else
            Complain("the data of app request is null , result : " + raw.Take());
    }
}

void FacebookSDKManager::UpdateUserProfile(Callback callback, Strings fields) {
    if (!m_is_enable) return Call(callback, false, kDisabled);
    ProfileTask(std::move(callback), std::move(fields))->Request();
}

void FacebookSDKManager::UpdateBaseProfile(Callback callback) {
    // Friends and requests aren't asked for, so their lists stay untouched.
    UpdateUserProfile(std::move(callback),
                      {Fields::ID, Fields::FIRST_NAME, Fields::LAST_NAME, Fields::MIDDLE_NAME, Fields::NAME,
                       Fields::NAME_FORMAT, Fields::SHORT_NAME, Fields::EMAIL, Fields::PICTURE});
}

void FacebookSDKManager::UpdateFriendsProfile(Callback callback) {
    UpdateUserProfile(std::move(callback), {Fields::FRIENDS});
}

void FacebookSDKManager::UpdateInviteRequest(Callback callback) {
    UpdateUserProfile(std::move(callback), {Fields::APP_REQUESTS});
}

void FacebookSDKManager::UpdateFriendsProfileOnly(Callback callback) {
    if (!m_is_enable) return Call(callback, false, kDisabled);
    // This address answers with the list at the top level under data, not nested under friends as
    // in a profile. That is why it doesn't go through TakeProfile.
    std::make_shared<ReplyTask>(
        Get("/me/friends?fields=id,name,first_name,picture"),
        [this, logouts = m_logouts, callback = std::move(callback)](Reply reply) {
            // The same check as in ProfileTask: a list asked for before a logout belongs to the
            // previous user.
            const ResultState state = logouts == m_logouts ? Judge(reply) : kCancelled;
            if (!state.IsSuccess()) {
                Complain("get friends profile failed");
            } else {
                Social::RawText raw(reply->raw);
                const JSONObject json(reply->raw, false);
                // Here a reply without data leaves the earlier friends in place.
                if (json.HasField("data"))
                    m_friends = Social::DecodeFriendsOnly(json["data"], raw);
                else
                    Complain("data in friends querying is not exist , result : " + raw.Take());
            }
            Call(callback, state.IsSuccess(), state);
            return state.IsSuccess();
        })
        ->Request();
}

void FacebookSDKManager::DeleteInviteRequest(const std::string& id, Callback callback) {
    if (!m_is_enable) return Call(callback, false, kDisabled);
    // Only the request at Facebook is deleted. The copy in m_invite_requests stays until
    // UpdateInviteRequest fetches the list again.
    SimpleTask(
        [id](SocialNetwork::Receiver receiver) {
            // Escaped, so that a slash or question mark in the id can't turn the path into another
            // one.
            SocialNetwork::Get().Graph(SocialNetwork::Method::Delete, "/" + engine::EscapeUriPart(id),
                                       std::move(receiver));
        },
        "delete invite request failed , state : ", std::move(callback), ", message : ")
        ->Request();
}

// --- pictures --------------------------------------------------------------------------------------------

TaskPtr FacebookSDKManager::PictureTask(const std::string& id, PictureCallback callback) {
    return std::make_shared<ReplyTask>(
        Get("/" + engine::EscapeUriPart(id) + "/picture"), [callback = std::move(callback)](Reply reply) {
            const ResultState state = Judge(reply);
            if (!state.IsSuccess())
                Complain("get user picture failed , state : " + state.ToString() +
                         " , message : " + state.message);
            // The reply can be null after a failure, and the callback then gets an empty picture.
            Call(callback, state.IsSuccess(), state, reply ? reply->picture : Picture());
            return state.IsSuccess();
        });
}

void FacebookSDKManager::GetPictureByUserId(const std::string& id, PictureCallback callback) {
    if (!m_is_enable) return Call(callback, false, kDisabled, Picture());
    PictureTask(id, std::move(callback))->Request();
}

void FacebookSDKManager::GetFriendsPicture(PicturesCallback callback) {
    // No map at all, unlike the empty map of a download in which no picture arrived.
    if (!m_is_enable) return Call(callback, false, std::nullopt);
    // A list that is already there is used as it stands. Friends are fetched only when there are
    // none.
    if (!m_friends.empty()) return FetchFriendsPictures(callback);
    UpdateFriendsProfile([this, callback](bool succeeded, const ResultState&) {
        if (succeeded)
            FetchFriendsPictures(callback);
        else
            Call(callback, false, std::nullopt);
    });
}

void FacebookSDKManager::FetchFriendsPictures(const PicturesCallback& callback) {
    // Shared by the picture tasks and the final callback, so it lives until the last of them is
    // gone.
    const auto pictures = std::make_shared<Pictures>();
    // The pictures may arrive in any order, since each is stored under its friend's id.
    const auto group = std::make_shared<TaskGroup>(TaskGroup::Order::Concurrent);
    for (const Social::FriendPtr& one : m_friends)
        group->AddTask(PictureTask(
            one->id, [pictures, id = one->id](bool succeeded, const ResultState&, Picture picture) {
                if (succeeded && picture)
                    pictures->emplace(id, picture);
                else
                    Complain("get friend picture failed , id : " + id);
            }));
    group->ExecuteFinishedCallback = [pictures, callback](bool succeeded) {
        // The map is passed on after a failure too, with the pictures that did arrive.
        Call(callback, succeeded, *pictures);
    };
    group->Request();
}

// --- telling friends -------------------------------------------------------------------------------------

void FacebookSDKManager::ShareLink(const std::string& link, Callback callback) {
    if (!m_is_enable) return Call(callback, false, kDisabled);
    if (const size_t scheme = link.find("://"); scheme == std::string::npos || scheme == 0)
        throw engine::ArgumentError("no absolute address: " + link);
    SimpleTask(
        [link](SocialNetwork::Receiver receiver) {
            SocialNetwork::Get().ShareLink(link, std::move(receiver));
        },
        "share link failed , state : ", std::move(callback))
        ->Request();
}

void FacebookSDKManager::Notify(const Notice& notice, InviteCallback callback, const Strings& filters) {
    if (!m_is_enable) return Call(callback, false, kDisabled, std::nullopt);
    // Named recipients take precedence, and the filters go along only when there are none. The
    // request is a copy, as the notice may be gone before the task has finished.
    const SocialNetwork::AppRequest request{notice.message, notice.recipients,
                                            notice.recipients.empty() ? filters : Strings(), notice.data,
                                            notice.title};
    std::make_shared<ReplyTask>(
        [request](SocialNetwork::Receiver receiver) {
            SocialNetwork::Get().Ask(request, std::move(receiver));
        },
        [callback = std::move(callback)](Reply reply) {
            const ResultState state = Judge(reply);
            if (!state.IsSuccess())
                Complain("send notification failed , state : " + state.ToString() +
                         " , message : " + state.message);
            Call(callback, state.IsSuccess(), state,
                 reply ? Social::DecodeInviteResult(reply->raw) : std::nullopt);
            return state.IsSuccess();
        })
        ->Request();
}

void FacebookSDKManager::NotifyGameFriends(const Notice& notice, InviteCallback callback) {
    // The filter counts only if the notice names no recipients, and the same goes for
    // InviteFriends.
    Notify(notice, std::move(callback), {"app_users"});
}

void FacebookSDKManager::InviteFriends(const Notice& notice, InviteCallback callback) {
    Notify(notice, std::move(callback), {"app_non_users"});
}

// --- scripts ---------------------------------------------------------------------------------------------

FacebookSDKManager::Callback FacebookSDKManager::GetResultCallbackWrap(ScriptCallback callback) {
    // Stays empty, so that Call skips it. A wrapper around nothing would look like a real
    // callback.
    if (!callback) return nullptr;
    return [call = Social::Wrapped(std::move(callback))](bool succeeded, const ResultState& state) {
        call({succeeded, state.state, state.message});
    };
}

FacebookSDKManager::InviteCallback FacebookSDKManager::GetInviteResultCallbackWrap(ScriptCallback callback) {
    if (!callback) return nullptr;
    return [call = Social::Wrapped(std::move(callback))](bool succeeded, const ResultState& state,
                                                         const std::optional<Social::InviteResult>& result) {
        // The script gets five values every time. Without a result, 0 and null hold the places of
        // the request id and the recipients, so the positions don't shift.
        engine::List values{succeeded, state.state, state.message, 0, nullptr};
        if (result) {
            values[3] = result->request_id;
            values[4] = result->to_ids;
        }
        call(std::move(values));
    };
}

}  // namespace game
