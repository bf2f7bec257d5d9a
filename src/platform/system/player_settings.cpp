#include "platform/system/player_settings.h"

#include <filesystem>
#include <mutex>
#include <nlohmann/json.hpp>

#include "platform/system/device.h"
#include "platform/system/log.h"
#include "platform/system/whole_file.h"

namespace engine {
namespace {

using nlohmann::json;

// The settings of the persistent folder in use, read at the first question.
class Store {
  public:
    json& Values() {
        std::string path = Device::Facts()->persistent_folder + "/player_settings.json";
        if (path == m_path) return m_values;
        m_values = json::parse(std::filesystem::exists(path) ? ReadWholeFile(path) : "{}", nullptr, false);
        if (!m_values.is_object()) {
            Log::Error(path + " is damaged and starts anew");
            m_values = json::object();
        }
        m_path = path;
        return m_values;
    }

    void Save() const {
        std::filesystem::create_directories(std::filesystem::path(m_path).parent_path());
        ReplaceWholeFile(m_path, m_values.dump(2, ' ', false, json::error_handler_t::replace));
    }

    std::mutex lock;

  private:
    std::string m_path;
    json m_values;
};

Store& TheStore() {
    static Store store;
    return store;
}

template <class Value>
Value Get(std::string_view name, bool (json::*is_kind)() const noexcept, Value missing) {
    std::lock_guard hold(TheStore().lock);
    const json& values = TheStore().Values();
    auto found = values.find(name);
    return found != values.end() && ((*found).*is_kind)() ? found->template get<Value>() : missing;
}

void Set(std::string_view name, json value) {
    std::lock_guard hold(TheStore().lock);
    json& known = TheStore().Values()[std::string(name)];
    if (known == value && known.type() == value.type()) return;
    known = std::move(value);
    TheStore().Save();
}

}  // namespace

bool PlayerSettings::Has(std::string_view name) {
    std::lock_guard hold(TheStore().lock);
    return TheStore().Values().contains(name);
}

int64_t PlayerSettings::GetInt(std::string_view name, int64_t missing) {
    return Get(name, &json::is_number_integer, missing);
}

double PlayerSettings::GetFloat(std::string_view name, double missing) {
    return Get(name, &json::is_number_float, missing);
}

std::string PlayerSettings::GetText(std::string_view name, std::string_view missing) {
    return Get(name, &json::is_string, std::string(missing));
}

void PlayerSettings::SetInt(std::string_view name, int64_t value) {
    Set(name, value);
}

void PlayerSettings::SetFloat(std::string_view name, double value) {
    Set(name, value);
}

void PlayerSettings::SetText(std::string_view name, std::string_view value) {
    Set(name, std::string(value));
}

void PlayerSettings::Remove(std::string_view name) {
    std::lock_guard hold(TheStore().lock);
    if (TheStore().Values().erase(std::string(name)) > 0) TheStore().Save();
}

}  // namespace engine
