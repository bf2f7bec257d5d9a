/*
 * Turns service events into lines of JSON in one shared file and reads each service's settings.
 * The service name given at construction ties the two together: it marks the lines and selects the
 * settings. Services ask MayStart first and keep the answer themselves, since Write doesn't check
 * it.
 */
#include "platform/services/service_journal.h"

#include <filesystem>

#include "platform/engine/json_value.h"
#include "platform/system/device.h"
#include "platform/system/error.h"
#include "platform/system/log.h"
#include "platform/system/whole_file.h"

namespace engine {
namespace {

// Converts tables recursively, member by member. An empty value becomes null, and a kind with no
// JSON form is written as its description in text.
Json ToJson(const Value& value) {
    if (value.IsText()) return Json::NewString(value.RawText());
    if (value.GetKind() == Value::Kind::Bool) return Json::NewBool(value.RawBool());
    if (value.GetKind() == Value::Kind::Integer) return Json::NewLong(value.RawInteger());
    if (value.GetKind() == Value::Kind::Number) return Json::NewNumber(value.RawNumber());
    if (value.GetKind() == Value::Kind::Table) {
        Json object = Json::NewTable();
        for (const auto& [name, member] : value.RawTable())
            object.Set(name, ToJson(member));
        return object;
    }
    return value.IsNone() ? Json::NewNull() : Json::NewString(value.Describe());
}

}  // namespace

bool ServiceJournal::MayStart(std::string_view key) const {
    const bool off = Setting("off").Or(false);
    if (off) Log::Info(m_service + " is switched off");
    return !off && !key.empty();
}

void ServiceJournal::Write(std::string_view event, const Table& fields) const {
    Json line = Json::NewTable({{"service", m_service}, {"event", event}});
    for (const auto& [name, value] : fields)
        line.Set(name, ToJson(value));
    // A failed write ends as a warning in the log, so a full disk or a locked file doesn't stop
    // the caller.
    try {
        std::filesystem::create_directories(Device::Facts()->persistent_folder);
        AppendToFile(Path(), WriteJson(line) + "\n");
    } catch (const std::exception& error) {
        Log::Warning(m_service + ": " + error.what());
    }
}

Value ServiceJournal::Setting(std::string_view name) const {
    // The settings are parsed anew at each call. If they aren't a table the result is an empty
    // value, and callers supply their default with Or.
    const Value setup = ToValue(ReadJsonOrNone(Device::Service(m_service)));
    return setup.GetKind() == Value::Kind::Table ? setup.RawTable()[name] : Value();
}

std::string ServiceJournal::DeviceId() const {
    // The service's name is part of the id, so two services on one device get different ones.
    return m_service + "-" + Device::Facts()->unique_id;
}

std::string ServiceJournal::Path() {
    return Device::Facts()->persistent_folder + "/service_events.jsonl";
}

}  // namespace engine
