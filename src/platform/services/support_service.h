#pragma once

#include <string>

#include "platform/engine/value.h"

namespace engine {

// Customer support, with pages of its own. Ignores everything until it has started.
class SupportService {
  public:
    static SupportService& Get();

    virtual ~SupportService() = default;

    virtual void Start(const std::string& key, const std::string& domain, const std::string& app_id) = 0;
    virtual void SetLanguage(const std::string& language) = 0;
    virtual void UpdateUser(const Table& facts) = 0;
    virtual void ShowConversation(int intent, bool human_button) = 0;
    virtual void ShowQuestions() = 0;
};

}  // namespace engine
