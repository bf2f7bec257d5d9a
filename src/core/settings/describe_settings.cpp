/*
 * Registers the settings classes with the engine under the names by which scripts and templates
 * reach them. Each Describe overload lists the members of one class, and DescribeSettings hands
 * all four classes to the engine in one call. The names are an interface of their own: changing
 * one here changes what a script has to write. Static members are registered by address, so
 * scripts work on the same variables as the C++ code.
 */
#include "core/describe_core.h"
#include "core/json/json.h"
#include "core/settings/const.h"
#include "core/settings/const_propety.h"
#include "core/settings/device_identity.h"
#include "core/settings/util_user_data.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"

namespace game {

using engine::Class;

void Describe(Class<Const>& c) {
// The script name is made from the member's own name, so renaming a member in Const also renames
// it for scripts. It fits writable static members only; the compile-time constants go through
// Constant below.
#define FIELD(name) c.StaticField(#name, &Const::name)
    // SetContent doesn't touch every switch: what a script writes to IS_VERSION_NEW or
    // WITH_ENCRYPT, for example, outlasts a new call of it.
    FIELD(IS_VERSION_NEW);
    FIELD(IS_RELEASE);
    FIELD(WITH_ENCRYPT);
    FIELD(LOG_CLOSE);
    FIELD(WRITE_PROTOCOL);
    FIELD(IS_ASSETS_RELEASE);
    FIELD(IS_EDITOR_ASSETS);
    FIELD(IS_EDITOR_LUA);
    FIELD(SHOW_LUA_LOG);
    FIELD(WITH_KOCHAVA);
    FIELD(WITH_ADJUST);
    FIELD(THROW_CATCHED_EXCEPTION);
    FIELD(IS_LOCAL_ICON);
    FIELD(IS_LOCAL_DOC);
    FIELD(GAME_START);
    FIELD(IS_IN_GAME);
    FIELD(INIT_REQUEST_OVER);
    FIELD(GAME_INIT_FINISH);
    FIELD(IS_IPAD);
    FIELD(EDITOR_BG_IAP);
    FIELD(ShowDocId);
    FIELD(NET_SELECTION_OPEN);
    FIELD(APP_ID);
    // A number here, whereas ConstPropety shows the same version as text with one decimal.
    FIELD(CLIENT_VERSION);
    FIELD(META_VERSION);
    FIELD(GET_PARAM_LENGTH);
    // InitFrameRate overwrites whatever a script has put here.
    FIELD(FrameRate);
    FIELD(RELOAD_INTERVAL);
    FIELD(MAIL_NUM_PER_PAGE);
    FIELD(LAYER_BASIC);
    FIELD(TagToDestroyed);
    // An address written by a script lasts until SetContent finds one in the settings. If it finds
    // none, the written one stays.
    FIELD(s_server_url);
    FIELD(m_rank_url);
    FIELD(s_static_url);
    FIELD(s_iap_url);
    FIELD(s_chat_url);
    FIELD(s_translator_url);
    FIELD(s_blog_url);
    FIELD(s_init_host);
    FIELD(s_init_port);
    // These three are the stores behind the read-only entries below. Writing a value here changes
    // what BUGLY_APP_ID, CLIENT_AD_VERSION and BUILD_VERSION_TIME answer, and writing an empty
    // text or 0 makes them work it out anew.
    FIELD(S_BUGLY_APP_ID);
    FIELD(S_CLIENT_AD_VERSION);
    FIELD(S_BUILD_VERSION_TIME);
#undef FIELD
    c.Constant("APP_STORE_ID", Const::APP_STORE_ID)
        .Constant("REQUEST_TIME_OUT", Const::REQUEST_TIME_OUT)
        .Constant("MAX_DEPTH", Const::MAX_DEPTH)
        .Constant("IAP_PURCHASE_RECORD_FILE", Const::IAP_PURCHASE_RECORD_FILE)
        .Constant("LAST_FAILED_IAP_PURCHASE_RECORD_FILE", Const::LAST_FAILED_IAP_PURCHASE_RECORD_FILE)
        .Constant("AWAITING_CONFIRM_IAP_PURCHASE_RECORD_FILE",
                  Const::AWAITING_CONFIRM_IAP_PURCHASE_RECORD_FILE)
        .StaticReadOnly("BUGLY_APP_ID", &Const::BUGLY_APP_ID)
        .StaticReadOnly("CLIENT_AD_VERSION", &Const::CLIENT_AD_VERSION)
        .StaticReadOnly("BUILD_VERSION_TIME", &Const::BUILD_VERSION_TIME)
        .Static("SetContent", &Const::SetContent)
        .Static("SetBoolValue", &Const::SetBoolValue)
        .Static("SetAppID", &Const::SetAppID)
        .Static("InitFrameRate", &Const::InitFrameRate)
        .ForScripts();
}

// These are fields of each object, not statics, and this is the one class here without ForScripts.
// A further value to show needs a member in the class, a copy in SwitchedOn and an entry here.
void Describe(Class<ConstPropety>& c) {
    c.Base<engine::Component>()
        .Field("IS_RELEASE", &ConstPropety::IS_RELEASE)
        .Field("LOG_CLOSE", &ConstPropety::LOG_CLOSE)
        .Field("WRITE_PROTOCOL", &ConstPropety::WRITE_PROTOCOL)
        .Field("IS_ASSETS_RELEASE", &ConstPropety::IS_ASSETS_RELEASE)
        .Field("IS_EDITOR_ASSETS", &ConstPropety::IS_EDITOR_ASSETS)
        .Field("IS_EDITOR_LUA", &ConstPropety::IS_EDITOR_LUA)
        .Field("IS_LOCAL_ICON", &ConstPropety::IS_LOCAL_ICON)
        .Field("IS_LOCAL_DOC", &ConstPropety::IS_LOCAL_DOC)
        .Field("IS_IPAD", &ConstPropety::IS_IPAD)
        .Field("EDITOR_BG_IAP", &ConstPropety::EDITOR_BG_IAP)
        .Field("WITH_KOCHAVA", &ConstPropety::WITH_KOCHAVA)
        .Field("CLIENT_VERSION", &ConstPropety::CLIENT_VERSION)
        .Field("META_VERSION", &ConstPropety::META_VERSION);
}

void Describe(Class<ZRCountryCode>& c) {
    c.Static("GetCountryCode", &ZRCountryCode::GetCountryCode).ForScripts();
}

// Scripts may construct this class, but everything listed is static, so all instances share one
// state. The spellings, such as SwitchKindom and SoctetIp, are what scripts must use.
void Describe(Class<UtilUserData>& c) {
    c.Constructor<>()
        .Static("Init", &UtilUserData::Init)
        .Static("SwitchServer", &UtilUserData::SwitchServer)
        .Static("GetServerId", &UtilUserData::GetServerId)
        .Static("SwitchKindom", &UtilUserData::SwitchKindom)
        .Static("GetKindomId", &UtilUserData::GetKindomId)
        .Static("SetAllianceId", &UtilUserData::SetAllianceId)
        .Static("GetAllianceId", &UtilUserData::GetAllianceId)
        .Static("SetCurScene", &UtilUserData::SetCurScene)
        .Static("GetCurScene", &UtilUserData::GetCurScene)
        .Static("SetUserId", &UtilUserData::SetUserId)
        .Static("GetUserId", &UtilUserData::GetUserId)
        .Static("SetAd", &UtilUserData::SetAd)
        .Static("HasAd", &UtilUserData::HasAd)
        .StaticField("ip", &UtilUserData::ip)
        .StaticField("placement", &UtilUserData::placement)
        .StaticField("can_init_audience_network", &UtilUserData::can_init_audience_network)
        .StaticField("can_init_google_ad", &UtilUserData::can_init_google_ad)
        .StaticField("LoginTime", &UtilUserData::LoginTime)
        .StaticField("RaidId", &UtilUserData::RaidId)
        .StaticField("ChatScene", &UtilUserData::ChatScene)
        .StaticField("ExtraInfo", &UtilUserData::ExtraInfo)
        .StaticField("SoctetIp", &UtilUserData::SoctetIp)
        .ForScripts();
}

// A new settings class needs both its own Describe overload above and a place in this list.
void DescribeSettings() {
    engine::DescribeAll<Const, ConstPropety, ZRCountryCode, UtilUserData>();
}

}  // namespace game
