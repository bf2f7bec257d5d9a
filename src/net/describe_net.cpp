/*
 * Binds the network classes to the script side. Each class has an overload of Describe that lists,
 * on a builder, the names scripts use and the C++ members behind them, and DescribeNet passes the
 * classes to DescribeAll in two calls. The strings are an interface of their own: changing one
 * breaks the scripts that use it, even where its spelling is odd. Reads and writes go straight to
 * the members, except where an accessor such as the one for m_seq_num puts a function in between.
 */
#include "net/describe_net.h"

#include "net/coder.h"
#include "net/log_util.h"
#include "net/monitor_log_manager.h"
#include "net/net_http.h"
#include "net/net_http_protocol.h"
#include "net/net_selection.h"
#include "net/net_socket_protocol.h"
#include "net/udp_sender.h"
#include "net_messages.pb.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/manual.h"
#include "platform/system/error.h"

namespace client_netio_protocol {

// This overload and the next two stand in the messages' own namespace, where argument-dependent
// lookup finds them through the template argument of Class. The lambdas return by value, so
// scripts get a copy and no reference into the message; the unary plus turns each lambda into a
// plain function pointer. No setter is given, so these names let a script read a request but not
// change it.
void Describe(engine::Class<ClientRequest>& c) {
    c.ReadOnly("service_type", &ClientRequest::service_type)
        .ReadOnly("seq", &ClientRequest::seq)
        .ReadOnly("time", &ClientRequest::time)
        .ReadOnly("uid", &ClientRequest::uid)
        .ReadOnly(
            "cmd", +[](ClientRequest& request) { return request.cmd(); })
        .ReadOnly(
            "extra_info", +[](ClientRequest& request) { return request.extra_info(); })
        .ForScripts();
}

// No constructor is described; scripts meet these tables as the elements of table_dom_data in a
// response.
void Describe(engine::Class<TableDomData>& c) {
    c.ReadOnly(
         "table_name", +[](TableDomData& table) { return table.table_name(); })
        .ReadOnly(
            "dom_data", +[](TableDomData& table) { return table.dom_data(); })
        .ReadOnly(
            "debug_str", +[](TableDomData& table) { return table.debug_str(); })
        .ReadOnly("data_type", &TableDomData::data_type)
        .ForScripts();
}

void Describe(engine::Class<ClientResponse>& c) {
    c.ReadOnly("service_type", &ClientResponse::service_type)
        .ReadOnly("ret_code", &ClientResponse::ret_code)
        .ReadOnly("seq", &ClientResponse::seq)
        .ReadOnly("svr_seq", &ClientResponse::svr_seq)
        .ReadOnly("game_time", &ClientResponse::game_time)
        .ReadOnly("cost_time", &ClientResponse::cost_time)
        .ReadOnly("uid", &ClientResponse::uid)
        .ReadOnly("sid", &ClientResponse::sid)
        .ReadOnly(
            "table_dom_data",
            +[](ClientResponse& response) {
                // The repeated field becomes a vector of copies in the same order, empty when
                // there are no tables. Each read copies everything again: a loop over three tables
                // that reads the property at each step makes nine copies, so a script does better
                // to keep the list in a local variable.
                const auto& tables = response.table_dom_data();
                return std::vector<TableDomData>(tables.begin(), tables.end());
            })
        .ReadOnly(
            "err_msg", +[](ClientResponse& response) { return response.err_msg(); })
        .ReadOnly("game_time_us", &ClientResponse::game_time_us)
        .ReadOnly("packet_seq", &ClientResponse::packet_seq)
        .ReadOnly("login_time", &ClientResponse::login_time)
        .ReadOnly("service_node_type", &ClientResponse::service_node_type)
        .ForScripts();
}

}  // namespace client_netio_protocol

namespace game {

using client_netio_protocol::ClientRequest;
using client_netio_protocol::ClientResponse;
using client_netio_protocol::TableDomData;
using engine::Class;

// The constructor takes no arguments, so a script makes an empty node and then fills in the two
// members.
void Describe(Class<NetReq::TableDataNode>& c) {
    c.Constructor<>()
        .State("m_table_name", &NetReq::TableDataNode::m_table_name)
        .State("m_data", &NetReq::TableDataNode::m_data)
        .ForScripts();
}

// The protocols know a request by its number from when it is added until it ends.
void Renumber(NetReq& request, int number) {
    // Either protocol may hold the request, so both must report its present number as finished. If
    // request 7 is still under way in one of them, setting 8 throws and the number stays 7; once
    // both report 7 finished, 8 is stored. Without this check a protocol would go on looking for 7
    // while the request says 8.
    if (!NetSocketProtocol::HasRequestFinish(request.m_seq_num) ||
        !NetHttpProtocol::HasRequestFinish(request.m_seq_num))
        throw engine::ArgumentError("the number of a request that is under way can't be changed");
    request.m_seq_num = number;
}

void Describe(Class<NetReq>& c) {
    // These texts hang on strings, not on the members: the keys repeat the class name and a script
    // name, so renaming m_err_code in the chain below means changing its key here as well.
    engine::SetMeaning("NetReq.m_err_code",
                       "0 done, 10000 no answer in time, else the server's own code; m_err_msg says more");
    engine::SetMeaning(
        "NetReq.new",
        "service type 2003 is a command for the game server; requests of one request type wait "
        "for each other");
    // The two constructors differ in their second argument, a number or a string, and just the
    // string form lets the last argument be left out, which is then 0. m_seq_num has an accessor
    // and not plain State, so that a script's write goes through Renumber; binding it like its
    // neighbours would bypass that check. isDone likewise goes through IsDone and SetIsDone.
    // m_local_param gets no script name and is passed to KeepsScripts instead.
    c.Constructor<std::string, int, int>()
        .Constructor<std::string, std::string, int>(engine::Defaults(0))
        .Method("AddJsonParam", &NetReq::AddJsonParam)
        .Method("GetJsonParam", &NetReq::GetJsonParam)
        .Method("SetHeaderParam", &NetReq::SetHeaderParam)
        .Method("SetHeaderExtraParam", &NetReq::SetHeaderExtraParam)
        .Method("SetLocalParam", &NetReq::SetLocalParam)
        .Method("GetLocalParam", &NetReq::GetLocalParam)
        .KeepsScripts(&NetReq::m_local_param)
        .Method("ToJson", &NetReq::ToJson)
        .Method("Finish", &NetReq::Finish)
        .Static("GetLastNetCost", &NetReq::GetLastNetCost)
        .Static("SetLastNetCost", &NetReq::SetLastNetCost)
        .StaticEvent("onFinished", &NetReq::onFinished)
        .Accessor("isDone", &NetReq::IsDone, &NetReq::SetIsDone)
        .State("m_host", &NetReq::m_host)
        .State("m_command", &NetReq::m_command)
        .State("m_request_type", &NetReq::m_request_type)
        .State("m_can_abandon", &NetReq::m_can_abandon)
        .State("m_abandon_other", &NetReq::m_abandon_other)
        .State("m_abandon_by_commond", &NetReq::m_abandon_by_commond)
        .State("m_sync", &NetReq::m_sync)
        .State("m_is_time_out", &NetReq::m_is_time_out)
        .State("m_err_code", &NetReq::m_err_code)
        .State("m_err_msg", &NetReq::m_err_msg)
        .State("m_time_cost", &NetReq::m_time_cost)
        .Accessor(
            "m_seq_num", +[](NetReq& request) { return request.m_seq_num; }, Renumber)
        .State("m_begin_time", &NetReq::m_begin_time)
        .State("m_time_out", &NetReq::m_time_out)
        .State("m_refresh_type", &NetReq::m_refresh_type)
        .State("m_need_response", &NetReq::m_need_response)
        .State("m_is_login", &NetReq::m_is_login)
        .State("extra_info", &NetReq::extra_info)
        .State("m_wait_time", &NetReq::m_wait_time)
        .State("m_status", &NetReq::m_status)
        .State("m_can_process_pkg", &NetReq::m_can_process_pkg)
        .State("str_bids_list", &NetReq::str_bids_list)
        .State("m_suc_callback", &NetReq::m_suc_callback)
        .State("m_fail_callback", &NetReq::m_fail_callback)
        .State("m_add_time", &NetReq::m_add_time)
        .State("m_send_time", &NetReq::m_send_time)
        .State("m_table_data_list", &NetReq::m_table_data_list)
        .State("m_socket_response_list", &NetReq::m_socket_response_list)
        .State("m_service_type", &NetReq::m_service_type)
        .State("m_is_socket", &NetReq::m_is_socket)
        .ForScripts();
}

void Describe(Class<NetSocketProtocolHelper>& c) {
    // Tells the builder just that the helper is a component. There are no members and no
    // ForScripts in this chain.
    c.Base<engine::Component>();
}

void Describe(Class<NetSocketProtocol>& c) {
    using Protocol = NetSocketProtocol;
    // Connect is overloaded, so its bare address would be ambiguous; each cast picks one of the
    // two. Both go under one script name and differ in their arguments: one takes a string and a
    // number, the other a flag before them. The functions are static and no constructor is listed,
    // so scripts call them on the class and not on an object.
    c.Static("Init", &Protocol::Init)
        .Static("UnInit", &Protocol::UnInit)
        .Static("InitPush", &Protocol::InitPush)
        .Static("Connect", static_cast<void (*)(const std::string&, int)>(&Protocol::Connect))
        .Static("Connect", static_cast<void (*)(bool, const std::string&, int)>(&Protocol::Connect))
        .Static("Reconnect", &Protocol::Reconnect)
        .Static("IsConnected", &Protocol::IsConnected)
        .Static("Disconnect", &Protocol::Disconnect)
        .Static("HeartBeatStart", &Protocol::HeartBeatStart)
        .Static("AddRequest", &Protocol::AddRequest)
        .Static("GetWaitRequestByCommand", &Protocol::GetWaitRequestByCommand)
        .Static("PopWaitRequestByCommand", &Protocol::PopWaitRequestByCommand)
        .Static("RemoveRequest", &Protocol::RemoveRequest)
        .Static("ClearRequest", &Protocol::ClearRequest)
        .Static("OnUpdate", &Protocol::OnUpdate)
        .Static("HasRequestFinish", &Protocol::HasRequestFinish)
        .Static("ProcessReqTimeOut", &Protocol::ProcessReqTimeOut)
        .Static("SendPkg", &Protocol::SendPkg)
        .Static("SetCanRequest", &Protocol::SetCanRequest)
        .Static("HandleCanProcessReq", &Protocol::HandleCanProcessReq)
        .StaticEvent("onReceivePushData", &Protocol::onReceivePushData)
        .StaticEvent("onDataTableUpdates", &Protocol::onDataTableUpdates)
        .ForScripts();
}

void Describe(Class<Coder>& c) {
    // Two script names cover two C++ functions each. GzipWrite with bytes alone reaches
    // GzipWriteBytes; with a path after them it writes a file. GzipRead stands for the form that
    // takes a path or bytes and reports failure as false, and for GzipReadBytes, which takes just
    // bytes and raises. Compress raises too, so a script that must go on after a failure has to
    // catch it, or use GzipWrite with bytes alone.
    c.Static("SetBytes", &Coder::SetBytes)
        .Static("ZipRead", &Coder::ZipRead)
        // Without a path behind the bytes the data comes back as a value.
        .Static("GzipWrite", &Coder::GzipWriteBytes)
        .Static("GzipWrite", &Coder::GzipWrite)
        .Static("Compress", &Coder::Compress)
        .Static("GzipRead", &Coder::GzipRead)
        .Static("GzipRead", &Coder::GzipReadBytes)
        .StaticField("OnLogTrack", &Coder::OnLogTrack)
        .ForScripts();
}

void Describe(Class<NetSelectionResult>& c) {
    // total_time and is_available are read-only, unlike the five members before them, which a
    // script can fill in itself.
    c.Constructor<>()
        .Field("m_net_name", &NetSelectionResult::m_net_name)
        .Field("m_domain", &NetSelectionResult::m_domain)
        .Field("m_port", &NetSelectionResult::m_port)
        .Field("m_socket_connect_time", &NetSelectionResult::m_socket_connect_time)
        .Field("m_socket_send_time", &NetSelectionResult::m_socket_send_time)
        .ReadOnly("total_time", &NetSelectionResult::total_time)
        .ReadOnly("is_available", &NetSelectionResult::is_available)
        .ForScripts();
}

void Describe(Class<NetSelectionResultObj>& c) {
    c.Constructor<>().Field("result_list", &NetSelectionResultObj::result_list).ForScripts();
}

void Describe(Class<NetSelectionConfig::NetDomainInfo>& c) {
    c.Constructor<>()
        .Field("domain", &NetSelectionConfig::NetDomainInfo::domain)
        .Field("port", &NetSelectionConfig::NetDomainInfo::port)
        .ForScripts();
}

void Describe(Class<NetSelectionConfig>& c) {
    c.Constructor<>()
        .Field("net_group_dic", &NetSelectionConfig::net_group_dic)
        .Field("country_code_dic", &NetSelectionConfig::country_code_dic)
        .Field("m_interval", &NetSelectionConfig::m_interval)
        .Field("m_req_count", &NetSelectionConfig::m_req_count)
        .ForScripts();
}

void Describe(Class<ThreadParameter>& c) {
    c.Constructor<>()
        .Field("config", &ThreadParameter::config)
        .Field("result_list", &ThreadParameter::result_list)
        .ForScripts();
}

void Describe(Class<NetSelectionHelper>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<NetSelectionMgr>& c) {
    using Mgr = NetSelectionMgr;
    // Registered under a dotted name instead of the C++ class name. GetServerEndPoint and
    // GetNextEndPoint carry two default values, so scripts can leave those arguments out; whoever
    // changes either signature has to keep its defaults in step. Flags such as has_init and
    // has_finish are bound as StaticField, so they are the manager's own state and not copies,
    // while CurNetName can just be read.
    c.Named("ZR.NetSelection.NetSelectionMgr")
        .Constructor<>()
        .Static("Init", &Mgr::Init)
        .Static("CheckAndUpdateNetWorkSelection", &Mgr::CheckAndUpdateNetWorkSelection)
        .Static("InitConfig", &Mgr::InitConfig)
        .Static("InitPingPackage", &Mgr::InitPingPackage)
        .Static("CheckNetWorkThread", &Mgr::CheckNetWorkThread)
        .Static("CalculateNetTime", &Mgr::CalculateNetTime)
        .Static("GetTopSelectResult", &Mgr::GetTopSelectResult)
        .Static("GetNetSelectionResultList", &Mgr::GetNetSelectionResultList)
        .Static("GeneralNetworkTestList", &Mgr::GeneralNetworkTestList)
        .Static("GetSvrNetSelectionResultObj", &Mgr::GetSvrNetSelectionResultObj)
        .Static("GetPackageRequest", &Mgr::GetPackageRequest)
        .Static("GetServerEndPoint", &Mgr::GetServerEndPoint, engine::Defaults("", 0))
        .Static("GetNextEndPoint", &Mgr::GetNextEndPoint, engine::Defaults("", 0))
        .Static("SaveResultToFile", &Mgr::SaveResultToFile)
        .Static("GetResultFromFile", &Mgr::GetResultFromFile)
        .Static("GetConfigFullPath", &Mgr::GetConfigFullPath)
        .StaticField("m_result_obj", &Mgr::m_result_obj)
        .StaticField("m_config", &Mgr::m_config)
        .StaticField("full_path", &Mgr::full_path)
        .StaticField("has_finish", &Mgr::has_finish)
        .StaticField("has_init", &Mgr::has_init)
        .StaticField("has_init_config", &Mgr::has_init_config)
        .StaticReadOnly("CurNetName", &Mgr::CurNetName)
        .ForScripts();
}

void Describe(Class<NetHttpHelper>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<NetHttpProtocolHelper>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<NetHttpProtocol>& c) {
    using Protocol = NetHttpProtocol;
    // Offers request calls under the same names as NetSocketProtocol, such as AddRequest,
    // HasRequestFinish and SendPkg, but none for a lasting connection: Connect, Disconnect and
    // HeartBeatStart belong to the socket side.
    c.Static("Init", &Protocol::Init)
        .Static("AddRequest", &Protocol::AddRequest)
        .Static("RemoveRequest", &Protocol::RemoveRequest)
        .Static("ClearRequest", &Protocol::ClearRequest)
        .Static("HasRequestFinish", &Protocol::HasRequestFinish)
        .Static("HandleRequestStatus", &Protocol::HandleRequestStatus)
        .Static("ProcessReqTimeOut", &Protocol::ProcessReqTimeOut)
        .Static("SendPkg", &Protocol::SendPkg)
        .Static("SetCanRequest", &Protocol::SetCanRequest)
        .Static("HandleCanProcessReq", &Protocol::HandleCanProcessReq)
        .StaticField("m_netHelper", &Protocol::m_netHelper)
        .ForScripts();
}

void Describe(Class<UDPSenderHelper>& c) {
    c.Base<engine::Component>();
}

void Describe(Class<MonitorLogManager>& c) {
    c.Base<engine::Component>();
}

// The registry makes the controller and runs its Init.
void Describe(Class<LogUtilCtl>& c) {
    // The constructor has to stay described for that. This chain ends without ForScripts although
    // it names two static functions.
    c.Constructor<>()
        .Static("Init", &LogUtilCtl::Init)
        .Static("action_send_operate_log", &LogUtilCtl::action_send_operate_log);
}

void DescribeNet() {
    // A new class needs both a Describe overload and an entry in one of these lists; the overload
    // alone registers nothing. The first call takes the messages, NetReq and the socket protocol,
    // the second takes compression, net selection, HTTP and logging.
    engine::DescribeAll<ClientRequest, TableDomData, ClientResponse, NetReq::TableDataNode, NetReq,
                        NetSocketProtocolHelper, NetSocketProtocol>();
    engine::DescribeAll<Coder, NetSelectionResult, NetSelectionResultObj, NetSelectionConfig::NetDomainInfo,
                        NetSelectionConfig, ThreadParameter, NetSelectionHelper, NetSelectionMgr,
                        NetHttpHelper, NetHttpProtocolHelper, NetHttpProtocol, UDPSenderHelper,
                        MonitorLogManager, LogUtilCtl>();
}

}  // namespace game
