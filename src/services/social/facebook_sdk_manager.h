#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/function.h"
#include "services/social/social_records.h"
#include "services/social/social_task.h"

namespace game {

// The player's account at the social network: who it is, who the friends are, and what they ask of each
// other. Switched off, it answers every call at once with an error. Main thread.
//
// For a screen that invites friends; the client has none yet.
class FacebookSDKManager {
  public:
    using Strings = std::vector<std::string>;
    using Picture = engine::Ref<engine::Texture>;
    using Pictures = std::map<std::string, Picture>;  // by friend
    using Callback = std::function<void(bool succeeded, Social::ResultState state)>;
    using PictureCallback = std::function<void(bool succeeded, Social::ResultState state, Picture picture)>;
    using InviteCallback =
        std::function<void(bool succeeded, Social::ResultState state, std::optional<Social::InviteResult>)>;
    using PicturesCallback = std::function<void(bool succeeded, std::optional<Pictures> pictures)>;

    static FacebookSDKManager& GetInstance();

    bool IsEnable() const { return m_is_enable; }
    void Enable() { m_is_enable = true; }
    void Disable() { m_is_enable = false; }
    static bool IsInitialized();
    static bool IsLogined();

    void Init(std::function<void()> callback = {});
    // Without permissions, the usual ones.
    void Login(Callback callback, Strings permissions = {});
    // Whatever of start, login and profile is missing, in this order. When the profile can't be had, the
    // callback is called twice.
    void LoginAutomatically(Callback callback, Strings permissions = {});
    void Logout();
    void ClearProfile();
    void TryGetToken();

    void UpdateUserProfile(Callback callback, Strings fields = {});
    void UpdateAllProfile(Callback callback) { UpdateUserProfile(std::move(callback)); }
    void UpdateBaseProfile(Callback callback);
    void UpdateFriendsProfile(Callback callback);
    void UpdateInviteRequest(Callback callback);
    void UpdateFriendsProfileOnly(Callback callback);
    void DeleteInviteRequest(const std::string& id, Callback callback);

    void GetPictureByUserId(const std::string& id, PictureCallback callback);
    void GetCurrentPicture(PictureCallback callback) { GetPictureByUserId("me", std::move(callback)); }
    void GetFriendsPicture(PicturesCallback callback);

    void ShareLink(const std::string& link, Callback callback);  // an argument error for what is no address

    struct Notice {
        std::string message;
        Strings recipients;
        std::string title;
        std::string data;
    };
    // Filters count only without recipients.
    void Notify(const Notice& notice, InviteCallback callback, const Strings& filters = {});
    void NotifyGameFriends(const Notice& notice, InviteCallback callback);
    void InviteFriends(const Notice& notice, InviteCallback callback);

    static void CancelAllTask() { Social::Task::CancelAll(); }

    // For scripts: a callback that takes one list of plain values.
    using ScriptCallback = engine::Function<void(engine::List)>;
    static Callback GetResultCallbackWrap(ScriptCallback callback);
    static InviteCallback GetInviteResultCallbackWrap(ScriptCallback callback);

    struct Profile {
        Social::OptionalText id, name, email, picture_url, first_name, last_name, middle_name, name_format,
            short_name;
    };
    const Profile& GetProfile() const { return m_profile; }
    Social::OptionalText Token() const { return m_is_enable ? m_token : std::nullopt; }
    const Strings& ValidPermissionList() const { return m_valid_permissions; }
    const std::vector<Social::FriendPtr>& FriendList() const { return m_friends; }
    const std::vector<Social::InviteRequest>& InviteRequestList() const { return m_invite_requests; }

  private:
    using Reply = const engine::SocialNetwork::Reply*;

    Social::TaskPtr InitTask(std::function<void()> callback);
    Social::TaskPtr LoginTask(Callback callback, Strings permissions);
    Social::TaskPtr ProfileTask(Callback callback, Strings fields);
    Social::TaskPtr PictureTask(const std::string& id, PictureCallback callback);
    void FetchFriendsPictures(const PicturesCallback& callback);
    void TakeProfile(const JSONObject& json, const Social::Fields& fields, Social::RawText& raw);

    bool m_is_enable = true;
    bool m_wants_login = false;  // false after a logout, even while a login's reply is pending
    int m_logouts = 0;
    Profile m_profile;
    Social::OptionalText m_token;
    Strings m_valid_permissions;
    std::vector<Social::FriendPtr> m_friends;
    std::vector<Social::InviteRequest> m_invite_requests;
};

}  // namespace game
