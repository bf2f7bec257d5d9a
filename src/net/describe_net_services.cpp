/*
 * Describes the network services to the script side: ciphering and compression, the choice of a
 * server, HTTP requests and logging. An overload of Describe for each class fills a builder with
 * script names and the C++ members behind them. DescribeNetServices is the way in, and its type
 * list decides which classes are registered. No service is started here; the code just records
 * what can be called later.
 */
#include "net/describe_net_services.h"

#include "net/coder.h"
#include "net/log_util.h"
#include "net/monitor_log_manager.h"
#include "net/net_http.h"
#include "net/net_http_protocol.h"
#include "net/net_selection.h"
#include "net/udp_sender.h"
#include "net_messages.pb.h"
#include "platform/engine/class_builder.h"

namespace game {

using engine::Class;

void Describe(Class<Coder>& c) {
    // GzipWrite and GzipWriteBytes are separate names in C++, so their addresses need no cast
    // although scripts see one name. A handler in OnLogTrack hears of failures in ZipRead,
    // GzipWrite and GzipRead; SetBytes and Compress do not report to it.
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
    // The two times are open fields, while total_time is read-only, so a script changes the parts
    // and not the total.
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
    // Nested in NetSelectionConfig in C++ but described as a class of its own, with a constructor,
    // so scripts can make entries themselves.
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
    // Named sets the full name that scripts use, so moving or renaming the C++ class does not
    // change it. The two end point calls accept fewer arguments because of their defaults. The
    // fields from m_result_obj to has_init_config are the manager's shared state: a script that
    // sets has_init or has_finish changes what the C++ side sees as well.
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
    // Static functions and no constructor: requests are passed to the class itself.
    // HasRequestFinish is also what guards a change of a request's number, so its answer matters
    // beyond scripts.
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
    // Both entries are static although the class can be constructed; the object serves the
    // registry, and the functions are called without one.
    c.Constructor<>()
        .Static("Init", &LogUtilCtl::Init)
        .Static("action_send_operate_log", &LogUtilCtl::action_send_operate_log);
}

void DescribeNetServices() {
    // Each type named here needs a matching Describe overload. The component helpers are listed as
    // well, though their overloads give nothing but a base class.
    engine::DescribeAll<Coder, NetSelectionResult, NetSelectionResultObj, NetSelectionConfig::NetDomainInfo,
                        NetSelectionConfig, ThreadParameter, NetSelectionHelper, NetSelectionMgr,
                        NetHttpHelper, NetHttpProtocolHelper, NetHttpProtocol, UDPSenderHelper,
                        MonitorLogManager, LogUtilCtl>();
}

}  // namespace game
