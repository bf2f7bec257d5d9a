/*
 * Puts the client together before it starts, without starting anything itself. ComposeClient runs
 * three steps: the class descriptions are registered, the hooks that lower layers offer through
 * HandedIn are filled with functions of higher layers, and Manager receives its lists of start and
 * end steps. The hooks and lists only store callables, so what they name runs when a lower layer
 * or Manager calls it. This keeps the knowledge of upper layers here, and the lower ones need no
 * include of them.
 */
#include "app/sequences.h"

#include "app/game_main.h"
#include "app/game_plugin.h"
#include "app/zr_util.h"
#include "audio_fx/describe_audio_fx.h"
#include "audio_fx/music_manager.h"
#include "audio_fx/sound_manager.h"
#include "battle/describe_battle.h"
#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/plugin.h"
#include "core/bus/timer_manager.h"
#include "core/describe_core.h"
#include "core/files/file_util.h"
#include "core/logs/bugly_report_manager.h"
#include "core/logs/log_manager.h"
#include "core/scripts/lua_manager.h"
#include "core/settings/url_replace_model.h"
#include "devtools/auto_test.h"
#include "devtools/describe_devtools.h"
#include "guide/describe_guide.h"
#include "net/describe_net.h"
#include "net/log_util.h"
#include "net/net_http.h"
#include "net/net_http_protocol.h"
#include "net/net_req.h"
#include "net/net_socket_protocol.h"
#include "net/udp_sender.h"
#include "platform/engine/asset.h"
#include "platform/engine/describe.h"
#include "platform/engine/scene.h"
#include "platform/paths/paths.h"
#include "platform/script/looper.h"
#include "platform/services/crash_service.h"
#include "platform/services/describe.h"
#include "platform/system/clock.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_label.h"
#include "platform/trees/describe.h"
#include "platform/tween/tween.h"
#include "resources/asset_update_manager.h"
#include "resources/describe_resources.h"
#include "resources/lua_res_loader.h"
#include "resources/res_mgr.h"
#include "resources/resource_manager.h"
#include "resources/svr_meta_manager.h"
#include "screens/describe_screens.h"
#include "screens/error_ctl.h"
#include "screens/loading_ctl.h"
#include "services/adverts/describe_adverts.h"
#include "services/ai_help_util.h"
#include "services/analytics/adjust_util.h"
#include "services/analytics/firebase_util.h"
#include "services/analytics/kochava_util.h"
#include "services/proxy_deep_link_manager.h"
#include "services/purchases/iap_manager.h"
#include "ui/api/zrui.h"
#include "ui/describe_ui.h"
#include "ui/icons/icon_ctrl.h"
#include "ui/text/default_emoji_provider.h"
#include "ui/text/plugin_msg_handler.h"
#include "ui/windows/ui_camera_maneger.h"
#include "ui/windows/window_manager.h"
#include "world/describe_world.h"

namespace game {
namespace {

// Goes upward through the layers: first the platform groups in the engine namespace, then the
// game's own modules from the core to the app. A new group of classes gets its call at the place
// of its layer.
void DescribeAllClasses() {
    engine::DescribeEngine();
    engine::DescribeScriptRuntime();
    engine::DescribeToolkit();
    engine::DescribeTween();
    engine::DescribePaths();
    engine::DescribeTrees();
    engine::DescribeServices();
    DescribeCore();
    DescribeResources();
    DescribeNet();
    DescribeAudioFx();
    DescribeUi();
    DescribeWorld();
    DescribeBattle();
    DescribeGuide();
    DescribeDevtools();
    DescribeSupport();
    DescribePurchases();
    DescribeAdverts();
    DescribeScreens();
    DescribeScriptFacade();
    DescribeApp();
}

// What lower layers take from higher ones.
void TieLayers() {
    // Each hook is a plain assignment, so tying the layers a second time replaces the functions
    // and adds no second call. Here the function itself is stored, not its result.
    engine::Time::HandedIn().replay_started = BinDatabase::FollowReplay;
    // The lambda narrows Broadcast to the one form that file code needs, a key with no further
    // arguments.
    CFileUtil::HandedIn().broadcast = [](const std::string& key) { MsgManager::Broadcast(key); };
    CFileUtil::HandedIn().asset_full_name = [](const std::string& package, const std::string& asset) {
        return AssetUpdateManager::GetAssetFullName(package, asset);
    };
    // The version is read whenever the log asks for it. Storing its value here would freeze what
    // it was before any start step had run.
    LogManager::HandedIn().meta_version = [] { return SvrMetaManager::MetaVersion; };
    LogManager::HandedIn().send_telemetry = UDPSender::sendMessageOnlyDeviceid;
    // Takes the caught exception apart into type and message, and passes the accompanying text as
    // a third argument. The crash service is fetched at each report, so composing the client
    // doesn't touch it yet.
    BuglyReportManager::HandedIn().report = [](const CaughtException& exception, const std::string& message) {
        engine::CrashService::Get().Report(exception.type, exception.message, message);
    };
    LuaManager::SetLoaderSource(LuaResLoader::Source);
    NetReq::HandedIn().adjust_did = AdjustUtil::GetAdjustDid;
    NetReq::HandedIn().firebase_id = FirebaseUtil::GetFirebaseId;
    engine::UILabel::HandedIn().filter_text = ZRUtil::FilterEmoji;
    engine::UILabel::HandedIn().emoji_provider = DefaultEmojiProvider::instance;
    ResourceManager::HandedIn().load_icon = IconCtrl::LoadIcon;
    UICameraManeger::HandedIn().operate_log = LogUtil::OperateLog;
    // This one goes the other way round: AutoTest supplies the sink, and the lambda puts it where
    // ZRUtil keeps its view recorder. A later sink takes the place of the earlier one.
    AutoTest::HandedIn().set_view_sink = [](AutoTest::ViewSink sink) {
        ZRUtil::onRecordView = std::move(sink);
    };
    ErrorCtl::HandedIn().quit_game = ZRUtil::Quit;
    ZRUI::HandedIn().finish_main_scene = LoadingCtl::LoadMainScenFinish;
}

// Builds the two pairs of lists, a full one and a reduced one. Each entry joins a name to a
// callable without arguments; a step that needs an argument is wrapped in a lambda.
Manager::FromAbove Order() {
    Manager::FromAbove order;
    // The manager object comes first because later steps use Manager::Helper(). Those steps are
    // lambdas so that Helper() is evaluated when the step runs; evaluated while the list is built,
    // it would be asked for before the first step had run.
    order.init = {
        {"ManagerHelper", Manager::CreateManagerObj},
        {"GamePlugin", GamePlugin::PluginRegister},
        {"PluginManager", PluginManager::Init},
        {"BinDatabase", BinDatabase::Init},
        {"NetHttpProtocol", NetHttpProtocol::Init},
        {"NetHttp", NetHttp::Init},
        {"NetSocketProtocol", NetSocketProtocol::Init},
        {"MsgManager", MsgManager::Init},
        {"TimerManager", [] { TimerManager::Init(Manager::Helper()); }},
        {"ResourceManager", ResourceManager::Init},
        {"IconCtrl", IconCtrl::Init},
        {"ResMgr", ResMgr::Init},
        {"WindowManager", WindowManager::Init},
        {"SvrMetaManager", SvrMetaManager::Init},
        {"controllers", Manager::PluginRegister},
        {"UrlReplaceModel", UrlReplaceModel::Init},
        {"UDPSender", UDPSender::Init},
        {"BuglyReportManager", [] { BuglyReportManager::Init(Manager::Helper()); }},
        {"SoundManager", SoundManager::Init},
        {"PluginMsgHandler", [] { Manager::Helper().GetOrAdd<PluginMsgHandler>(); }},
    };
    // Not the start order reversed: BinDatabase, messages and timers end before windows and
    // resources. The manager object goes almost last, after the steps of all the managers, and
    // only the clearing of the plugin names follows it. Some entries, such as AdjustUtil and
    // AssetUpdateManager, have no start step of that name in the full list.
    order.uninit = {
        {"ProxyDeepLinkManager", ProxyDeepLinkManager::UnInit},
        {"BinDatabase", BinDatabase::UnInit},
        {"MsgManager", MsgManager::UnInit},
        {"TimerManager", TimerManager::UnInit},
        {"UrlReplaceModel", UrlReplaceModel::UnInit},
        {"NetSocketProtocol", NetSocketProtocol::UnInit},
        {"WindowManager", WindowManager::UnInit},
        {"ResourceManager", ResourceManager::UnInit},
        {"IconCtrl", IconCtrl::UnInit},
        {"ResMgr", ResMgr::UnInit},
        {"AssetUpdateManager", AssetUpdateManager::UnInit},
        {"PluginManager", PluginManager::UnInit},
        {"SoundManager", SoundManager::UnInit},
        {"KochavaUtil", KochavaUtil::UnInit},
        {"AdjustUtil", AdjustUtil::UnInit},
        {"ManagerHelper", Manager::DestroyManagerObj},
        {"names", Manager::ClearPluginHash},
    };
    // Compared with the full start, this leaves out BinDatabase, the three network steps, ResMgr,
    // SvrMetaManager, SoundManager and PluginMsgHandler. It adds MusicManager and
    // AssetUpdateManager, both ahead of the controllers. A step added to the full list doesn't
    // appear here by itself.
    order.reduced_init = {
        {"ManagerHelper", Manager::CreateManagerObj},
        {"GamePlugin", GamePlugin::PluginRegister},
        {"PluginManager", PluginManager::Init},
        {"MsgManager", MsgManager::Init},
        {"TimerManager", [] { TimerManager::Init(Manager::Helper()); }},
        {"ResourceManager", ResourceManager::Init},
        {"IconCtrl", IconCtrl::Init},
        {"WindowManager", WindowManager::Init},
        {"MusicManager", MusicManager::Init},
        {"AssetUpdateManager", AssetUpdateManager::Init},
        {"controllers", Manager::PluginRegister},
        {"UrlReplaceModel", UrlReplaceModel::Init},
        {"UDPSender", UDPSender::Init},
        {"BuglyReportManager", [] { BuglyReportManager::Init(Manager::Helper()); }},
    };
    // The steps kept from the full end list stand in the same relative order, so a change of order
    // there usually concerns this list too.
    order.reduced_uninit = {
        {"MsgManager", MsgManager::UnInit},
        {"TimerManager", TimerManager::UnInit},
        {"UrlReplaceModel", UrlReplaceModel::UnInit},
        {"WindowManager", WindowManager::UnInit},
        {"ResourceManager", ResourceManager::UnInit},
        {"IconCtrl", IconCtrl::UnInit},
        {"AssetUpdateManager", AssetUpdateManager::UnInit},
        {"PluginManager", PluginManager::UnInit},
        {"AdjustUtil", AdjustUtil::UnInit},
        {"ManagerHelper", Manager::DestroyManagerObj},
        {"names", Manager::ClearPluginHash},
    };
    return order;
}

}  // namespace

void ComposeClient() {
    DescribeAllClasses();
    TieLayers();
    // HandedIn gives a reference, and the whole structure is replaced: a member that Order leaves
    // alone gets its initial value, not what was set before.
    Manager::HandedIn() = Order();
}

}  // namespace game
