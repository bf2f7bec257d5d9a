/*
 * Chooses the server line that the client connects to, from a list ranked by measured speed. The
 * list comes from the saved file or from the region's part of the configuration, and a repeating
 * step of NetSelectionHelper has LineProbe measure it. The outcome goes into the shared
 * m_result_obj, which is sorted and saved, and which the end point methods read through index.
 * Init has to run first, since it sets the file path; CheckAndUpdateNetWorkSelection does nothing
 * before it.
 */
#include "net/net_selection.h"

#include <algorithm>
#include <optional>

#include "core/bus/manager.h"
#include "core/files/data_paths.h"
#include "core/files/file_util.h"
#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "core/settings/url_replace_model.h"
#include "net/net_req.h"
#include "net/package_protocol.h"
#include "platform/engine/scene_object.h"
#include "platform/system/read_number.h"

namespace game {
namespace {

// Used when the section exists but doesn't name the value; the interval is in seconds.
constexpr int32_t kDefaultInterval = 600;
constexpr int32_t kDefaultCount = 10;

std::string_view ConfigSection() {
    if (Const::IS_RELEASE) return "online";
    switch (UrlReplaceModel::BACKSTAGE_SELECT) {
        case BACKSTAGE_SELECT_TYPE::num:
            return "op";
        case BACKSTAGE_SELECT_TYPE::online:
        case BACKSTAGE_SELECT_TYPE::prod:
            return "";
        default:
            return UrlReplaceModel::SelectedName();
    }
}

// "0", "70000" and a text that is no number give none, so a caller needs one test for malformed
// and out of range.
std::optional<int32_t> ReadPort(std::string_view text) {
    const auto port = engine::ReadNumber<int32_t>(text);
    return port && *port >= 1 && *port <= 65535 ? port : std::nullopt;
}

// The scripts' text may hold anything at any place.
JSONObject::JsonBetterList KeysOf(const JSONObject& json) {
    // Anything but an object gives the keys of an empty one, so a loop over a damaged part runs
    // zero times.
    return JSONObject::IsObject(json) ? json.keys() : JSONObject(JSONObject::Type::OBJECT).keys();
}

std::vector<JSONObject> ItemsOf(const JSONObject& json) {
    std::vector<JSONObject> items;
    if (json.IsArray())
        for (int i = 0; i < json.list_count(); ++i)
            items.push_back(json[i]);
    return items;
}

// The times are left out, since the copy that a measurement works from still has the old ones.
bool SameLine(const NetSelectionResult& a, const NetSelectionResult& b) {
    return a.m_net_name == b.m_net_name && a.m_domain == b.m_domain && a.m_port == b.m_port;
}

bool HasLines(const NetSelectionMgr::ResultObj& obj) {
    return obj && !obj->result_list.empty();
}

}  // namespace

// The old loop is stopped first, or two would run side by side. The loop keeps the interval it was
// started with, so a new one takes effect through a restart.
void NetSelectionHelper::Restart() {
    StopAllSteps();
    Run(CheckNetWork(NetSelectionMgr::m_config.m_interval));
}

void NetSelectionHelper::Quitting() {
    NetSelectionMgr::StopMeasuring();
}

// Measures at once and then again after each interval; an interval of zero or less ends the loop
// before the first round. While a measurement is still running, the round is skipped and the
// measurement goes on undisturbed.
engine::Step NetSelectionHelper::CheckNetWork(int32_t interval) {
    while (interval > 0) {
        if (NetSelectionMgr::has_finish)
            NetSelectionMgr::CheckNetWorkThread(
                {NetSelectionMgr::m_config, NetSelectionMgr::GetNetSelectionResultList()});
        co_await engine::RealSeconds{static_cast<double>(interval)};
    }
}

void NetSelectionMgr::Init(const std::string& region) {
    // While this is false the configuration gives no candidates, so the list below comes from
    // memory or from the saved file. full_path must be set before that file is read.
    has_init_config = false;
    has_init = true;
    full_path = Util::GetPersistentDataPath() + "NetSelectionResult/" +
                std::string(UrlReplaceModel::SelectedName()) + "/net_selection_result.json";
    GeneralNetworkTestList(region);
}

void NetSelectionMgr::CheckAndUpdateNetWorkSelection(const std::string& region, const std::string& config) {
    if (!has_init) return;
    InitConfig(config);
    // Must be set before GeneralNetworkTestList, which would otherwise get no candidates. The
    // restart comes last, so that its first round measures the updated list.
    has_init_config = true;
    InitPingPackage();
    GeneralNetworkTestList(region);
    if (engine::SceneObject* helper = Manager::GetManagerObj())
        helper->GetOrAdd<NetSelectionHelper>()->Restart();
}

void NetSelectionMgr::InitConfig(const std::string& config) {
    // Starting afresh drops lines that were taken out of the configuration. A missing or malformed
    // section leaves this default state.
    m_config = {};
    const JSONObject section = JSONObject(config, false)[ConfigSection()];
    if (!JSONObject::IsObject(section)) return;
    const JSONObject group = section["net_group"];
    for (std::string_view name : KeysOf(group))
        m_config.net_group_dic[std::string(name)] = {group[name].GetString("domain"),
                                                     group[name].GetString("port")};
    const JSONObject countries = section["country_conf"];
    for (std::string_view region : KeysOf(countries)) {
        // The entry is created even if its list turns out empty; the region then counts as known
        // and doesn't fall back to "default".
        std::vector<std::string>& names = m_config.country_code_dic[std::string(region)];
        for (const JSONObject& name : ItemsOf(countries[region]))
            if (name.IsString()) names.push_back(name.str());
    }
    const JSONObject refresh = section["net_refresh"];
    m_config.m_interval = static_cast<int32_t>(refresh.GetLong("interval", kDefaultInterval));
    m_config.m_req_count = static_cast<int32_t>(refresh.GetLong("req_count", kDefaultCount));
}

client_netio_protocol::ClientRequest NetSelectionMgr::GetPackageRequest() {
    client_netio_protocol::ClientRequest request;
    request.set_service_type(static_cast<int32_t>(PackageType::CLIENT__PUSH_HEARTBEAT_REQ));
    request.set_cmd("ping_network");
    request.set_extra_info(Util::GetDeviceId());
    // Their place is on the wire even when they say nothing.
    request.set_seq(0);
    request.set_time(0);
    request.set_uid(0);
    return request;
}

void NetSelectionMgr::InitPingPackage() {
    // The bytes are encoded once and reused. A failed encoding leaves them empty, so the next call
    // tries again.
    if (!m_send_byte.empty()) return;
    Package package;
    package.m_request = GetPackageRequest();
    m_send_byte = PackageProtocol::encode(package).value_or(std::vector<uint8_t>());
}

// Null means that the configuration has nothing to say: it is not read yet, or it has neither the
// region nor "default". An object without lines means that it was read and named no usable line.
// GeneralNetworkTestList keeps the present list in the first case and may replace it in the
// second.
NetSelectionMgr::ResultObj NetSelectionMgr::GetSvrNetSelectionResultObj(const std::string& region) {
    if (!has_init_config) return nullptr;
    auto names = m_config.country_code_dic.find(region);
    if (names == m_config.country_code_dic.end()) names = m_config.country_code_dic.find("default");
    if (names == m_config.country_code_dic.end()) {
        Debuger::LogError("[Error Config]");
        return nullptr;
    }
    auto lines = std::make_shared<NetSelectionResultObj>();
    for (const std::string& name : names->second) {
        const auto line = m_config.net_group_dic.find(name);
        if (line == m_config.net_group_dic.end()) continue;
        const std::optional<int32_t> port = ReadPort(line->second.port);
        if (!port || line->second.domain.empty())
            Debuger::LogError("[Error Config]no server line: " + name);
        else
            lines->result_list.push_back({name, line->second.domain, *port});
    }
    return lines;
}

// Order, names and times don't count, because current is sorted by speed and candidates follow the
// configuration. With a:443, b:443 against b:443, a:443 nothing has changed and the measurements
// stay; b:80 in place of b:443 is a change. The map's keys are views into current, which outlives
// the map.
bool NetSelectionMgr::HasConfigChanged(const NetSelectionResultObj& current,
                                       const NetSelectionResultObj& candidates) {
    if (current.result_list.size() != candidates.result_list.size()) return true;
    std::map<std::string_view, int32_t> ports;
    for (const NetSelectionResult& line : current.result_list)
        ports[line.m_domain] = line.m_port;
    return std::ranges::any_of(candidates.result_list, [&](const NetSelectionResult& line) {
        const auto known = ports.find(line.m_domain);
        return known == ports.end() || known->second != line.m_port;
    });
}

void NetSelectionMgr::GeneralNetworkTestList(const std::string& region) {
    ResultObj candidates = GetSvrNetSelectionResultObj(region);
    // The file is read only when memory holds no lines, so newer measurements aren't replaced by
    // saved ones.
    if (!HasLines(m_result_obj))
        if (ResultObj saved = GetResultFromFile()) m_result_obj = std::move(saved);
    if (!candidates) {
        if (!m_result_obj) m_result_obj = std::make_shared<NetSelectionResultObj>();
    } else if (!m_result_obj || HasConfigChanged(*m_result_obj, *candidates)) {
        m_result_obj = std::move(candidates);
        StopMeasuring();  // it measures the old lines
    }
}

NetSelectionMgr::ResultObj NetSelectionMgr::GetResultFromFile() {
    std::string text;
    if (CFileUtil::ReadText(full_path, text) != FileRead::Done) return nullptr;
    auto saved = std::make_shared<NetSelectionResultObj>();
    for (const JSONObject& line : ItemsOf(JSONObject(text, false)["result_list"])) {
        const std::string domain = line.GetString("m_domain");
        const std::optional<int32_t> port = ReadPort(line.GetString("m_port"));
        if (!port || domain.empty()) continue;
        saved->result_list.push_back({line.GetString("m_net_name"), domain, *port,
                                      static_cast<float>(line.GetNumber("m_socket_connect_time")),
                                      static_cast<float>(line.GetNumber("m_socket_send_time"))});
    }
    return HasLines(saved) ? saved : nullptr;
}

std::string NetSelectionMgr::SaveResultToFile(const NetSelectionResultObj& obj) {
    JSONObject list(JSONObject::Type::ARRAY);
    for (const NetSelectionResult& line : obj.result_list) {
        JSONObject entry(JSONObject::Type::OBJECT);
        entry.AddField("m_net_name", JSONObject::StringJson(line.m_net_name));
        entry.AddField("m_domain", JSONObject::StringJson(line.m_domain));
        entry.AddField("m_port", line.m_port);
        entry.AddField("m_socket_connect_time", static_cast<double>(line.m_socket_connect_time));
        entry.AddField("m_socket_send_time", static_cast<double>(line.m_socket_send_time));
        list.Add(entry);
    }
    JSONObject file(JSONObject::Type::OBJECT);
    file.AddField("result_list", list);
    std::string text = file.ToString();
    // The directory has to exist before the file is written. If it can't be made, the text is
    // still returned, since FinishMeasuring logs it.
    if (!full_path.empty() && CFileUtil::CreateDirectory(full_path.substr(0, full_path.rfind('/'))) == 0)
        CFileUtil::SaveFile(full_path, text);
    return text;
}

std::vector<NetSelectionResult> NetSelectionMgr::GetNetSelectionResultList() {
    return m_result_obj ? m_result_obj->result_list : std::vector<NetSelectionResult>();
}

NetSelectionResult NetSelectionMgr::GetTopSelectResult() {
    return HasLines(m_result_obj) ? m_result_obj->result_list.front() : NetSelectionResult();
}

NetSelectionResult NetSelectionMgr::GetCurrentSelectionResult() {
    if (!HasLines(m_result_obj)) return {};
    // index keeps growing between measurements, so the remainder wraps it: with 3 lines, index 4
    // gives the line at 1. The test above keeps the divisor from being zero.
    return m_result_obj->result_list[index % m_result_obj->result_list.size()];
}

void NetSelectionMgr::GetServerEndPoint(std::string& host, int& port) {
    const NetSelectionResult line = GetCurrentSelectionResult();
    host = line.m_domain;
    port = line.m_port;
    m_cur_net_name = line.m_net_name;
}

// Gives the current line and then moves on, so repeated calls walk through the lines; afterwards
// GetServerEndPoint gives the one that comes next.
void NetSelectionMgr::GetNextEndPoint(std::string& host, int& port) {
    GetServerEndPoint(host, port);
    ++index;
}

// Takes seconds and gives milliseconds: from 2.0 to 2.25 is 250.
float NetSelectionMgr::CalculateNetTime(double before, double after) {
    return static_cast<float>((after - before) * 1000);
}

void NetSelectionMgr::CheckNetWorkThread(const ThreadParameter& parameter) {
    // Without probes there would be nothing to tell, and the times that are known would be lost.
    if (parameter.config.m_req_count < 1 || parameter.result_list.empty()) return;
    InitPingPackage();
    LineProbe::Task task{{}, m_send_byte, parameter.config.m_req_count};
    for (const NetSelectionResult& line : parameter.result_list)
        task.lines.push_back({line.m_domain, line.m_port});
    // The callback holds its own copy of the lines in the order of the task, so outcomes[i]
    // belongs to lines[i]. In m_result_obj the line is found with SameLine and not by its
    // position.
    m_probe = std::make_unique<LineProbe>(
        std::move(task), [lines = parameter.result_list](const std::vector<LineProbe::Outcome>& outcomes) {
            for (size_t i = 0; i < lines.size(); ++i) {
                if (!outcomes[i].has_address) Debuger::LogError("[Error IPAddress]");
                // A line that got no times keeps those it had.
                if (!outcomes[i].times || !m_result_obj) continue;
                for (NetSelectionResult& line : m_result_obj->result_list) {
                    if (!SameLine(line, lines[i])) continue;
                    line.m_socket_connect_time = outcomes[i].times->connect;
                    line.m_socket_send_time = outcomes[i].times->send;
                }
            }
            // Has to come last: it resets m_probe, which was given this callback, so the captured
            // lines may be gone afterwards.
            FinishMeasuring();
        });
    has_finish = false;  // its end is told on this thread, and so not yet
}

void NetSelectionMgr::FinishMeasuring() {
    StopMeasuring();
    if (!HasLines(m_result_obj)) return;
    // Available lines come first, the fastest at the front, and the others keep their order: 80,
    // unavailable, 50 becomes 50, 80, unavailable. Two unavailable lines compare as equal, which
    // the sort needs for a consistent order.
    std::ranges::stable_sort(m_result_obj->result_list,
                             [](const NetSelectionResult& a, const NetSelectionResult& b) {
                                 if (a.is_available() != b.is_available()) return a.is_available();
                                 return a.is_available() && a.total_time() < b.total_time();
                             });
    // The positions now stand for other lines, so the next connection starts again from the front.
    index = 0;
    LogManager::CBLog(CB_LOG_TYPE::OTHER, SaveResultToFile(*m_result_obj), {}, true, true);
}

// Without a probe the reset does nothing. has_finish must become true here, or CheckNetWork would
// skip its later rounds after a measurement was cut short.
void NetSelectionMgr::StopMeasuring() {
    m_probe.reset();
    has_finish = true;
}

}  // namespace game
