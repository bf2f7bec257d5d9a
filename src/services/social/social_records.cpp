/*
 * Turns the social network's replies into records for the rest of the client. Judge first sorts a
 * reply into a ResultState; the Decode functions then read friends, requests and invite results
 * out of its JSON. They are lenient: an entry that lacks something essential is logged and left
 * out, while a lesser gap leaves an empty optional. The decoders of lists share the caller's
 * RawText, so that one reply is written to the log in full only once however many entries are odd.
 */
#include "services/social/social_records.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/system/log.h"

namespace game::Social {
namespace {

using engine::Log;

void Complain(const std::string& text) {
    Log::Error("FacebookSDKManager : " + text);
}

std::string Joined(const std::vector<std::string>& texts, const char* between) {
    std::string all;
    for (const std::string& text : texts)
        all += (all.empty() ? "" : between) + text;
    return all;
}

// The entries of an array; none for anything else.
std::vector<JSONObject> Entries(const JSONObject& json) {
    std::vector<JSONObject> entries;
    for (int i = 0; json.IsArray() && i < json.list_count(); ++i)
        entries.push_back(json.GetListAt(i));
    return entries;
}

std::string Or(const OptionalText& text) {
    return text.value_or("");
}

}  // namespace

std::string ResultState::ToString() const {
    // The state is the index, so the order must follow ResultState::State: STATE_CANCELLED is 3
    // and gives "canceled". Since state is a plain integer, anything outside 0 to 4 gives an empty
    // text.
    constexpr const char* kWords[] = {"normal", "result is null", "error", "canceled", "empty response"};
    return state >= 0 && state < static_cast<int32_t>(std::size(kWords)) ? kWords[state] : "";
}

// The order of the checks decides when several apply. Null comes first because the others read the
// reply, and an error outranks a cancellation, so a reply with both is STATE_ERROR. Only that
// state carries a message. A reply that passes every check yields the default, STATE_NORMAL.
ResultState Judge(const engine::SocialNetwork::Reply* reply) {
    if (!reply) {
        Log::Error("FacebookSDKManager: result is null");
        return {ResultState::STATE_RESULT_IS_NULL};
    }
    if (!reply->error.empty()) {
        Complain("error response : " + reply->error);
        return {ResultState::STATE_ERROR, reply->error};
    }
    if (reply->is_cancelled) {
        Log::Warning("FacebookSDKManager : canceled , response : " +
                     (reply->raw.empty() ? "null" : reply->raw));
        return {ResultState::STATE_CANCELLED};
    }
    if (reply->raw.empty()) {
        Complain("empty response");
        return {ResultState::STATE_EMPTY_RESPONSE};
    }
    return {};
}

Fields::Fields(std::vector<std::string> fields) : m_fields(std::move(fields)) {
    if (m_fields.empty())
        m_fields = {ID,         FIRST_NAME, LAST_NAME, MIDDLE_NAME, NAME,        NAME_FORMAT,
                    SHORT_NAME, EMAIL,      PICTURE,   FRIENDS,     APP_REQUESTS};
}

// The fields "id" and "name" give "fields=id,name".
std::string Fields::ToString() const {
    return "fields=" + Joined(m_fields, ",");
}

// Compares whole entries, so the nested ones must be asked for by their constant: with the default
// fields, Contains(FRIENDS) is true but Contains("friends") is false.
bool Fields::Contains(const std::string& field) const {
    return std::find(m_fields.begin(), m_fields.end(), field) != m_fields.end();
}

std::string Friend::ToString() const {
    return "id : " + id + " , name : " + name + "\nurl : " + Or(picture_url);
}

std::optional<std::tm> InviteRequest::CreatedDateTime() const {
    std::string time = Or(created_time);
    // "2017-03-04T05:06:07+0000" is cut at the plus sign to its first 19 characters. Zones written
    // in another way stay in place and fail the length check below.
    if (const size_t zone = time.find('+'); zone != std::string::npos && zone > 0) time.resize(zone);
    constexpr size_t kLength = sizeof "2017-03-04T05:06:07" - 1;
    std::tm parsed = {};
    // Both checks are needed. strptime accepts single digits, so "2017-3-4T05:06:07xx" has the
    // right length and parses, but leaves "xx" behind and is refused by the test of *end. A
    // missing created_time is an empty text here and also gives none.
    const char* end = time.size() == kLength ? strptime(time.c_str(), "%Y-%m-%dT%H:%M:%S", &parsed) : nullptr;
    return end && *end == '\0' ? std::optional(parsed) : std::nullopt;
}

std::string InviteRequest::ToString() const {
    return "id : " + Or(id) + "\nmessage : " + Or(message) + "\ncreated_time : " + Or(created_time) +
           "\nfrom id : " + Or(from_id) + "\nfrom name : " + Or(from_name) + "\nto id : " + Or(to_id) +
           "\nto name : " + Or(to_name) + "\ndata : " + Or(data);
}

std::string InviteResult::ToString() const {
    return "request : " + request_id +
           (to_ids.empty() ? " , to : []" : "\n , to : [" + Joined(to_ids, " , ") + "]");
}

std::string RawText::Take() {
    constexpr size_t kShortened = 100;
    // The first call finds the flag false and returns everything; later ones return the first 100
    // characters, or all of a shorter text. Call it only for a line that is really logged, as the
    // call itself uses up the full text.
    return std::exchange(m_is_taken, true) ? m_text.substr(0, kShortened) : m_text;
}

// A value that is not a string counts as none, so an id sent as a number is treated like a missing
// one. Nothing is logged here; that is left to the callers.
OptionalText ReadText(const JSONObject& json, const char* key) {
    const JSONObject value = json[key];
    return value.IsString() ? OptionalText(value.AsString()) : std::nullopt;
}

// Expects the shape {"data":{"url":"..."}} and logs which level is missing.
OptionalText DecodePictureUrl(const JSONObject& picture) {
    if (!picture.HasField("data")) {
        Complain("the data of picture is not exist");
        return {};
    }
    const JSONObject data = picture["data"];
    if (!JSONObject::IsObject(data)) {
        Complain("the data is a null value");
        return {};
    }
    if (!data.HasField("url")) Complain("the url of picture is not exist");
    return ReadText(data, "url");
}

// Only id and name are essential here. A friend without a first name or picture is logged but
// stays in the list, unlike in DecodeFriendsOnly.
std::vector<FriendPtr> DecodeFriends(const JSONObject& data, RawText& raw) {
    std::vector<FriendPtr> friends;
    const std::vector<JSONObject> entries = Entries(data);
    if (entries.empty()) Log::Info("FacebookSDKManager : friends count is zero");
    for (const JSONObject& entry : entries) {
        if (!entry.HasField("name") || !entry.HasField("id")) {
            Complain("name or id is not exist in friends , result : " + raw.Take());
            continue;
        }
        const std::string id = Or(ReadText(entry, "id")), name = Or(ReadText(entry, "name"));
        if (id.empty() || name.empty()) {
            Complain("name or id is empty in friends , result : " + raw.Take());
            continue;
        }
        const auto found = std::make_shared<Friend>(Friend{id, name, ReadText(entry, "first_name")});
        if (!entry.HasField("first_name"))
            Complain("first_name is not exist in name(" + name + ") , result : " + raw.Take());
        // The second condition also does the work: it stores the decoded address in the friend and
        // then tests whether there is one.
        if (!entry.HasField("picture"))
            Complain("picture is not exist in name(" + name + ") , result : " + raw.Take());
        else if (!(found->picture_url = DecodePictureUrl(entry["picture"])))
            Complain("decode picture url failed , result : " + raw.Take());
        friends.push_back(found);
    }
    return friends;
}

// Stricter than DecodeFriends: all four keys must be there and the picture must be an object, or
// the entry is dropped. An empty list is logged as an error, yet still returned as an empty
// result.
std::vector<FriendPtr> DecodeFriendsOnly(const JSONObject& data, RawText& raw) {
    std::vector<FriendPtr> friends;
    const std::vector<JSONObject> entries = Entries(data);
    if (entries.empty()) Complain("data is null or empty in friends querying, result : " + raw.Take());
    for (const JSONObject& entry : entries) {
        const char* missing = nullptr;
        // Keeps the first missing key in this order, for the log line: an entry with only id and
        // name is reported for "first_name".
        for (const char* key : {"id", "name", "first_name", "picture"})
            if (!missing && !entry.HasField(key)) missing = key;
        if (missing || !JSONObject::IsObject(entry["picture"])) {
            // A key missing from an object is logged as KeyNotFoundException; an entry or a
            // picture that is no object, as NullReferenceException.
            Log::Error(
                std::string("FacebookSDKManagerdecode friends profile failed by a ") +
                (missing && JSONObject::IsObject(entry) ? "KeyNotFoundException" : "NullReferenceException") +
                ", result : " + raw.Take() + "\n" + (missing ? missing : "picture"));
            continue;
        }
        const std::string id = Or(ReadText(entry, "id")), name = Or(ReadText(entry, "name"));
        if (id.empty() || name.empty()) continue;
        const JSONObject picture = entry["picture"];
        // The network has used both shapes.
        const OptionalText url =
            picture.HasField("url") ? ReadText(picture, "url") : ReadText(picture["data"], "url");
        // The address may be none at this point; the friend is kept all the same.
        friends.push_back(std::make_shared<Friend>(Friend{id, name, ReadText(entry, "first_name"), url}));
    }
    return friends;
}

namespace {

// Gives none only for an entry that is no object, is empty or has no id key. Every other gap
// leaves that member empty and the request stands.
std::optional<InviteRequest> DecodeRequest(const JSONObject& entry, RawText& raw) {
    if (!JSONObject::IsObject(entry) || entry.keys_count() == 0) {
        Complain("data of app request is null or empty , result : " + raw.Take());
        return {};
    }
    if (!entry.HasField("id")) {
        Complain("id of request is not exist , result : " + raw.Take());
        return {};
    }
    const auto read = [&](const JSONObject& json, const char* key, const char* what) {
        const OptionalText text = ReadText(json, key);
        if (!text) Complain(std::string("get ") + what + " of request failed in result : " + raw.Take());
        return text;
    };
    InviteRequest request;
    request.created_time = read(entry, "created_time", "created time");
    request.id = read(entry, "id", "id");
    request.message = read(entry, "message", "message");
    // Read without the helper, so a request that carries no data raises no complaint.
    request.data = ReadText(entry, "data");
    if (entry.HasField("from")) {
        request.from_id = read(entry["from"], "id", "from id");
        request.from_name = read(entry["from"], "name", "from name");
    } else {
        Complain("the key(from) of request data is not exist . result : " + raw.Take());
    }
    if (entry.HasField("to")) {
        request.to_id = read(entry["to"], "id", "to id");
        request.to_name = read(entry["to"], "name", "to name");
    } else {
        Log::Warning("FacebookSDKManager : the key(to) of request data is not exist . result : " +
                     raw.Take());
    }
    return request;
}

}  // namespace

// Refused entries are skipped, so the result can be shorter than the data and positions need not
// match.
std::vector<InviteRequest> DecodeRequests(const JSONObject& data, RawText& raw) {
    std::vector<InviteRequest> requests;
    const std::vector<JSONObject> entries = Entries(data);
    if (entries.empty()) Log::Info("FacebookSDKManager : request count is zero");
    for (const JSONObject& entry : entries)
        if (auto request = DecodeRequest(entry, raw)) requests.push_back(std::move(*request));
    return requests;
}

// The request id is essential and its absence gives none. The recipients are not: if they are
// missing or no string, a warning is logged and to_ids stays empty.
std::optional<InviteResult> DecodeInviteResult(const std::string& raw) {
    const JSONObject json(raw, false);
    const OptionalText id = ReadText(json, "request");
    if (!id) return {};
    InviteResult result{*id};
    const OptionalText to = ReadText(json, "to");
    if (!json.HasField("to")) {
        Log::Warning("FacebookSDKManager : to list is not exist");
    } else if (!to) {
        Log::Warning("FacebookSDKManager : the value of key(to) is null , result : " + raw);
    } else if (to->starts_with(',')) {
        // A text that begins with a comma is not split: ",12" becomes the single id ",12".
        result.to_ids = {*to};
    } else {
        // Starts with one open id that takes the characters, and each comma opens the next, so
        // "12,34" gives "12" and "34".
        result.to_ids = {""};
        for (const char c : *to) {
            if (c == ',')
                result.to_ids.emplace_back();
            else
                result.to_ids.back() += c;
        }
    }
    return result;
}

}  // namespace game::Social
