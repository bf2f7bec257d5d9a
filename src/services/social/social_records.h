#pragma once

#include <cstdint>
#include <ctime>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json/json.h"
#include "platform/services/social_network.h"

// What the social network tells of the player and the player's friends. A text that it left out is none.
namespace game::Social {

using OptionalText = std::optional<std::string>;

// How a reply was judged.
struct ResultState {
    enum State : int32_t {
        STATE_NORMAL,
        STATE_RESULT_IS_NULL,
        STATE_ERROR,
        STATE_CANCELLED,
        STATE_EMPTY_RESPONSE
    };
    int32_t state = STATE_NORMAL;
    std::string message;

    bool IsSuccess() const { return state == STATE_NORMAL; }
    std::string ToString() const;
};
ResultState Judge(const engine::SocialNetwork::Reply* reply);

// What a question about the player asks for.
class Fields {
  public:
    static constexpr const char* ID = "id";
    static constexpr const char* FIRST_NAME = "first_name";
    static constexpr const char* LAST_NAME = "last_name";
    static constexpr const char* MIDDLE_NAME = "middle_name";
    static constexpr const char* NAME = "name";
    static constexpr const char* NAME_FORMAT = "name_format";
    static constexpr const char* SHORT_NAME = "short_name";
    static constexpr const char* EMAIL = "email";
    static constexpr const char* PICTURE = "picture";
    static constexpr const char* FRIENDS = "friends{id,name,first_name,picture}";
    static constexpr const char* APP_REQUESTS = "apprequests.limit(100)";

    explicit Fields(std::vector<std::string> fields = {});  // none: all of them
    std::string ToString() const;
    bool Contains(const std::string& field) const;

  private:
    std::vector<std::string> m_fields;
};

struct Friend {
    std::string id;
    std::string name;
    OptionalText first_name;
    OptionalText picture_url;

    bool operator==(const Friend& other) const { return id == other.id; }
    std::string ToString() const;
};
using FriendPtr = std::shared_ptr<Friend>;

// What a friend asks of the player.
struct InviteRequest {
    OptionalText created_time, from_id, from_name, message, to_id, to_name, id, data;

    std::optional<std::tm> CreatedDateTime() const;  // as written, without its time zone
    std::string ToString() const;
};

// Whom the player asked.
struct InviteResult {
    std::string request_id;
    std::vector<std::string> to_ids;

    std::string ToString() const;
};

// A reply's own words for log lines: whole only once, as thousands of its entries may be odd.
class RawText {
  public:
    explicit RawText(const std::string& text) : m_text(text) {}
    std::string Take();

  private:
    const std::string& m_text;
    bool m_is_taken = false;
};

// Each logs what is missing and goes on without it.
OptionalText ReadText(const JSONObject& json, const char* key);
OptionalText DecodePictureUrl(const JSONObject& picture);
std::vector<FriendPtr> DecodeFriends(const JSONObject& data, RawText& raw);
std::vector<FriendPtr> DecodeFriendsOnly(const JSONObject& data, RawText& raw);
std::vector<InviteRequest> DecodeRequests(const JSONObject& data, RawText& raw);
std::optional<InviteResult> DecodeInviteResult(const std::string& raw);

}  // namespace game::Social
