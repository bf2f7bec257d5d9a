// What a request says on the wire, besides its command and parameters: who plays, on which device, and with
// which client.
#include <algorithm>
#include <cstdio>
#include <variant>

#include "core/account/account_util.h"
#include "core/bus/bin_database.h"
#include "core/bus/timer_manager.h"
#include "core/logs/debuger.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "core/settings/device_identity.h"
#include "core/settings/util_user_data.h"
#include "net/net_req.h"
#include "net/net_selection.h"
#include "net/package_protocol.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/error.h"
#include "platform/system/read_number.h"
#include "platform/system/utf16.h"
#include "resources/svr_meta_manager.h"

namespace game {
namespace {

// How a value stands in the header. The server expects a Plain text that looks like a number, a boolean or
// null as just that.
enum class How { Number, Text, Plain };

using Fact = std::variant<int64_t, std::string>;

// What get returns must fit how: ToJson takes an int64_t for Number and a std::string for Text and
// Plain, and std::get throws std::bad_variant_access on a mismatch. The getter is a bare function
// pointer, so a lambda in the table can't capture anything and reaches its data through the
// request or static state.
struct Entry {
    std::string_view key;
    How how;
    Fact (*get)(const NetReq& request);
};

// The parts carry no names, so their order is their meaning, with the height before the width:
// 2400 by 1080 with 1024, 8, 4096 and 2800 gives "2400x1080_1024_8_4096_2800".
std::string DevicePerformance() {
    auto facts = engine::Device::Facts();
    std::string text = std::to_string(facts->screen_height) + "x" + std::to_string(facts->screen_width);
    for (int fact :
         {facts->graphics_memory, facts->processor_count, facts->system_memory, facts->processor_frequency})
        text += "_" + std::to_string(fact);
    return text;
}

// A source that was not handed in gives an empty text; calling an empty std::function would throw
// std::bad_function_call and stop the building of the request.
std::string Ask(const std::function<std::string()>& source) {
    return source ? source() : std::string();
}

// In the order in which they travel.
constexpr Entry kHeader[] = {
    {"vs", How::Text, [](const NetReq&) -> Fact { return Const::VersionText(); }},
    {"sy", How::Plain, [](const NetReq&) -> Fact { return Util::GetOS(); }},
    {"dt", How::Plain, [](const NetReq&) -> Fact { return Util::GetDevice(); }},
    {"did", How::Plain, [](const NetReq&) -> Fact { return Util::GetDeviceId(); }},
    {"sys_did", How::Plain, [](const NetReq&) -> Fact { return engine::Device::Facts()->unique_id; }},
    {"pid", How::Plain, [](const NetReq&) -> Fact { return Const::APP_ID; }},
    {"rpid", How::Plain, [](const NetReq&) -> Fact { return Const::APP_STORE_ID; }},
    {"idfa", How::Plain, [](const NetReq&) -> Fact { return Util::GetDeviceId(); }},
    {"platform", How::Plain, [](const NetReq&) -> Fact { return Util::GetPlatform(); }},
    {"store", How::Plain, [](const NetReq&) -> Fact { return Util::GetStore(); }},

    {"android_id", How::Plain, [](const NetReq&) -> Fact { return ZuroUDID::GetAndroidID(); }},
    {"android_uuid", How::Plain, [](const NetReq&) -> Fact { return ZuroUDID::GetAndroidIDToUUID(); }},
    {"android_udid", How::Plain, [](const NetReq&) -> Fact { return ZuroUDID::GetUDID(); }},
    {"android_params", How::Plain, [](const NetReq&) -> Fact { return DevicePerformance(); }},

    {"reqno", How::Number, [](const NetReq& request) -> Fact { return request.m_seq_num; }},
    {"lg", How::Number, [](const NetReq& request) -> Fact { return request.m_is_login; }},
    {"sn", How::Number, [](const NetReq& request) -> Fact { return request.m_seq_num; }},
    {"time", How::Number, [](const NetReq&) -> Fact { return TimerManager::GameTime(); }},
    {"lang", How::Number,
     [](const NetReq&) -> Fact { return ConfigUtil::GetIntField(ConfigType::LanguageId); }},
    {"reqcost", How::Number, [](const NetReq&) -> Fact { return NetReq::GetLastNetCost(); }},
    {"meta_ver", How::Plain, [](const NetReq&) -> Fact { return SvrMetaManager::MetaVersion; }},
    {"reppqno", How::Number, [](const NetReq&) -> Fact { return Const::MAIL_NUM_PER_PAGE; }},
    {"sbox", How::Number, [](const NetReq&) -> Fact { return 0; }},
    {"syslang", How::Plain, [](const NetReq&) -> Fact { return engine::Device::Facts()->language; }},
    {"ad_version", How::Text, [](const NetReq&) -> Fact { return Const::CLIENT_AD_VERSION(); }},
    {"command", How::Plain, [](const NetReq& request) -> Fact { return request.m_command; }},
    {"in_check", How::Plain, [](const NetReq&) -> Fact { return UtilUserData::HasAd() ? "1" : "0"; }},
    {"ad_from_id", How::Plain, [](const NetReq&) -> Fact { return UtilUserData::placement; }},
    {"ip", How::Plain, [](const NetReq&) -> Fact { return UtilUserData::ip; }},
    {"adjust_did", How::Plain, [](const NetReq&) -> Fact { return Ask(NetReq::HandedIn().adjust_did); }},
    {"firebase_id", How::Plain, [](const NetReq&) -> Fact { return Ask(NetReq::HandedIn().firebase_id); }},
    {"country_code", How::Plain,
     [](const NetReq&) -> Fact { return ZRCountryCode::GetCountryCode().value_or("null"); }},
    {"net_name", How::Plain, [](const NetReq&) -> Fact { return NetSelectionMgr::CurNetName(); }},

    {"uid", How::Number, [](const NetReq&) -> Fact { return BinDatabase::UserId(); }},
    {"sid", How::Number, [](const NetReq&) -> Fact { return BinDatabase::ServerId(); }},
    {"rtype", How::Number, [](const NetReq& request) -> Fact { return request.m_refresh_type; }},
    {"rid", How::Plain, [](const NetReq&) -> Fact { return AccountUtil::AccountRid(); }},
    {"login_time", How::Number, [](const NetReq&) -> Fact { return *UtilUserData::LoginTime; }},
    {"npc", How::Number, [](const NetReq&) -> Fact { return 0; }},
};

// A fact from outside may look like an object, or like a number too long to survive as one: it stays a text.
// Files and settings can be damaged, and one bad byte would make the whole request no JSON.
JSONObject FromPlain(const std::string& fact) {
    const std::string text = engine::ToUtf8(engine::ToUtf16(fact));
    // The first characters of a number, true, false, null or a quoted text. Braces and brackets
    // are left out, so a fact such as "{1}" or "[1]" goes straight to the text form without a
    // parse.
    constexpr std::string_view kStarts = "-0123456789tfn\"";
    if (!text.empty() && kStarts.find(text.front()) != std::string_view::npos) {
        JSONObject value(text);
        // The parsed value counts only if it prints as the same characters. Were "007" read as 7,
        // it would print as "7", differ from the input and so stay the text "007".
        if (value.ToString() == text) return value;
    }
    return JSONObject::StringJson(text);
}

void Merge(JSONObject& header, const std::string& additions) {
    if (!additions.empty()) header.MergeTotalField(JSONObject(additions));
}

// The first whole number of JSON text that 64 bits can't hold.
std::string_view FindTooLong(std::string_view json) {
    constexpr std::string_view kNumber = "-+.0123456789eE";
    // A whole number of up to 18 characters fits in an int64_t, whose largest value,
    // 9223372036854775807, has 19 digits, so short runs need no parse.
    constexpr size_t kShort = 18;
    for (size_t at = 0; at < json.size(); ++at) {
        // Digits inside a quoted text are no number, so the scan jumps to the closing quote. A
        // backslash skips the character after it, or the escaped quote in "a\"1" would end the
        // text too early. An unclosed text runs to the end of the input.
        if (json[at] == '"') {
            while (++at < json.size() && json[at] != '"')
                if (json[at] == '\\') ++at;
        } else if (json[at] == '-' || (json[at] >= '0' && json[at] <= '9')) {
            const std::string_view number =
                json.substr(at, std::min(json.find_first_not_of(kNumber, at), json.size()) - at);
            // A fraction or an exponent exempts the number, since it isn't whole. Both the signed
            // and the unsigned reading must fail: 9223372036854775808 still fits a uint64_t and
            // passes, while 18446744073709551616 is returned.
            if (number.size() > kShort && number.find_first_of(".eE") == number.npos &&
                !engine::ReadNumber<int64_t>(number) && !engine::ReadNumber<uint64_t>(number))
                return number;
            // The loop's own increment adds the last step, so the scan goes on right after the
            // number.
            at += number.size() - 1;
        }
    }
    return {};
}

// The text is parsed only when the scan has found something. too_long is a view into json, which
// therefore must not be moved away or changed before the message is built.
std::string Checked(std::string json) {
    const std::string_view too_long = FindTooLong(json);
    // A text that is no JSON travels as it is.
    if (!too_long.empty() && !JSONObject(json).IsString())
        throw engine::ArgumentError("a request can't hold the number " + std::string(too_long) +
                                    ": send it as a text");
    return json;
}

}  // namespace

// Replaces the former parameters without merging. Checked throws before the assignment, so a
// refused text leaves the former one in place. The same holds for the two header setters below.
void NetReq::AddJsonParam(std::string json) {
    json_param = Checked(std::move(json));
}

void NetReq::SetHeaderParam(std::string json) {
    m_json_header_param = Checked(std::move(json));
}

void NetReq::SetHeaderExtraParam(std::string json) {
    m_json_header_extra_param = Checked(std::move(json));
}

// One object for the whole process, made at the first call, so code that runs during static
// initialization can use it too. Start-up code fills the members through the reference, and the
// header getters ask them anew for each request body.
NetReq::FromAbove& NetReq::HandedIn() {
    static FromAbove handed_in;
    return handed_in;
}

// The getters run at the call, so a request that is built again carries the current time and user.
// Package's constructor puts the result into its message.
std::string NetReq::ToJson() const {
    JSONObject header(JSONObject::Type::OBJECT);
    for (const Entry& entry : kHeader) {
        Fact fact = entry.get(*this);
        if (entry.how == How::Number)
            header.AddField(entry.key, JSONObject(std::get<int64_t>(fact)));
        else if (entry.how == How::Text)
            header.AddField(entry.key, JSONObject::StringJson(std::get<std::string>(fact)));
        else
            header.AddField(entry.key, FromPlain(std::get<std::string>(fact)));
    }
    // Both additions are merged after the table has filled the header, the extra ones last; a
    // change of this order changes what the later ones are merged into.
    Merge(header, m_json_header_param);
    Merge(header, m_json_header_extra_param);

    JSONObject request(JSONObject::Type::OBJECT);
    request.AddField("cmd", FromPlain(m_command));
    // Without parameters "param" is still there, as an empty object.
    request.AddField("param",
                     json_param.empty() ? JSONObject(JSONObject::Type::OBJECT) : JSONObject(json_param));

    JSONObject body(JSONObject::Type::OBJECT);
    body.AddField("header", header);
    body.AddField("request", request);
    Debuger::LogWarning("[MdNetParam ToUrl]:" + m_command + ":" + std::to_string(m_seq_num) + ":" +
                        std::to_string(engine::Time::RealSinceStart()));
    return body.ToString();
}

// The user, the time, the sequence number and the command stand in the message and again in the
// JSON header, so a change to how one of them is made has to keep both places alike.
Package::Package(const NetReq& request) {
    client_netio_protocol::ClientRequest& message = m_request;
    message.set_service_type(request.m_service_type);
    // The casts keep the low 32 bits, so 4294967296 would become 0, while the JSON header carries
    // the user id and the time as 64-bit numbers.
    message.set_seq(static_cast<uint32_t>(request.m_seq_num));
    message.set_time(static_cast<uint32_t>(TimerManager::GameTime()));
    message.set_uid(static_cast<uint32_t>(BinDatabase::UserId()));
    // Optional fields travel only when they say something.
    using Message = client_netio_protocol::ClientRequest;
    // Zero counts as nothing to say, so the receiver can't tell an id of 0 from one that was left
    // out.
    auto number = [&](auto setter, int64_t value) {
        if (value != 0) (message.*setter)(value);
    };
    // A mutable_ accessor marks its field as present even if nothing is written, so the value is
    // tested before the call.
    auto text = [&](std::string* (Message::*field)(), const std::string& value) {
        if (!value.empty()) *(message.*field)() = value;
    };
    text(&Message::mutable_ip, UtilUserData::ip);
    text(&Message::mutable_did, Util::GetDeviceId());
    number(&Message::set_sid, BinDatabase::ServerId());
    number(&Message::set_aid, UtilUserData::GetAllianceId());
    number(&Message::set_scene, UtilUserData::GetCurScene());
    text(&Message::mutable_bid_list, request.str_bids_list);
    message.set_win_event("off");
    number(&Message::set_login_time, UtilUserData::LoginTime);
    text(&Message::mutable_cmd, request.m_command);
    message.set_request(request.ToJson());
    number(&Message::set_raid_id, UtilUserData::RaidId);
    text(&Message::mutable_extra_info, (*UtilUserData::ExtraInfo).value_or(""));
    text(&Message::mutable_chat_scene, UtilUserData::ChatScene.value_or(""));
}

}  // namespace game
