/*
 * Holds the settings as one JSON table in memory and rewrites the whole file at each change. Every
 * access locks the store and then goes through Values, which loads the file at first and again
 * when the persistent folder is another one. The typed getters work on the value found and return
 * the caller's default if its kind doesn't fit.
 */
#include "platform/system/player_settings.h"

#include <filesystem>
#include <mutex>

#include "platform/json/json_text.h"
#include "platform/system/device.h"
#include "platform/system/log.h"
#include "platform/system/whole_file.h"

namespace engine {
namespace {

// The settings of the persistent folder in use, read at the first question.
class Store {
  public:
    // The caller holds the lock for as long as it uses the reference.
    Json& Values() {
        std::string path = Device::Facts()->persistent_folder + "/player_settings.json";
        if (path == m_path) return m_values;
        m_values = ReadJsonOrNone(std::filesystem::exists(path) ? ReadWholeFile(path) : "{}");
        if (!m_values.IsTable()) {
            Log::Error(path + " is damaged and starts anew");
            m_values = Json::NewTable();
        }
        // Set last: if reading throws, the path still differs and the next call tries again.
        m_path = path;
        return m_values;
    }

    // Needs an earlier call of Values, which sets the path.
    void Save() const {
        std::filesystem::create_directories(std::filesystem::path(m_path).parent_path());
        ReplaceWholeFile(m_path, WriteJson(m_values, true), Survives::PowerCut);
    }

    // Taken by the callers, so that looking up, changing and saving are one step.
    std::mutex lock;

  private:
    std::string m_path;
    Json m_values;
};

Store& TheStore() {
    static Store store;
    return store;
}

Json Get(std::string_view name) {
    std::lock_guard hold(TheStore().lock);
    return TheStore().Values().Get(name);
}

void Set(std::string_view name, const Json& value) {
    std::lock_guard hold(TheStore().lock);
    Json& values = TheStore().Values();
    const Json& known = values.Get(name);
    // Compared as JSON text; setting an equal value again doesn't touch the file.
    if (known.IsAny() && WriteJson(known) == WriteJson(value)) return;
    values.Set(name, value);
    TheStore().Save();
}

}  // namespace

bool PlayerSettings::Has(std::string_view name) {
    return Get(name).IsAny();
}

int64_t PlayerSettings::GetInt(std::string_view name, int64_t missing) {
    const Json value = Get(name);
    return value.IsNumber() && !value.IsDouble() ? value.AsLong() : missing;
}

double PlayerSettings::GetFloat(std::string_view name, double missing) {
    const Json value = Get(name);
    // A number held as an integer isn't converted: it counts as missing here, as a double does in
    // GetInt.
    return value.IsDouble() ? value.AsNumber() : missing;
}

std::string PlayerSettings::GetText(std::string_view name, std::string_view missing) {
    const Json value = Get(name);
    return std::string(value.IsString() ? value.Text() : missing);
}

void PlayerSettings::SetInt(std::string_view name, int64_t value) {
    Set(name, Json::NewLong(value));
}

void PlayerSettings::SetFloat(std::string_view name, double value) {
    Set(name, Json::NewNumber(value));
}

void PlayerSettings::SetText(std::string_view name, std::string_view value) {
    Set(name, Json::NewString(value));
}

void PlayerSettings::Remove(std::string_view name) {
    std::lock_guard hold(TheStore().lock);
    Json& values = TheStore().Values();
    // Removing an unknown name writes no file.
    if (!values.Get(name).IsAny()) return;
    values.Remove(name);
    TheStore().Save();
}

}  // namespace engine
