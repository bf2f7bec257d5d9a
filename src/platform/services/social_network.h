#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/engine/asset.h"

namespace engine {

// The social network that players are signed in to. Answers come later, on the main thread; none at all is
// possible, too. The platform settings ("services": {"social_network": …}) hold what the stand-in knows:
// {"user": {"id", "permissions"}, "replies": {PATH: {"error" | "cancelled" | "raw": …}}}. The reply with the
// longest matching beginning of the path is given, "{}" when none matches.
class SocialNetwork {
  public:
    static SocialNetwork& Get();

    virtual ~SocialNetwork() = default;

    struct Reply {
        std::string error;
        bool is_cancelled = false;
        std::string raw;  // JSON
        Ref<Texture> picture;
    };
    using Receiver = std::function<void(const Reply* reply)>;

    struct Token {
        std::string text;  // lets its holder act as the player: keep it out of logs
        std::string user_id;
        std::vector<std::string> permissions;
    };

    struct AppRequest {
        std::string message;
        std::vector<std::string> recipients;
        std::vector<std::string> filters;
        std::string data;
        std::string title;
    };

    virtual void Start(std::function<void()> started) = 0;
    virtual bool IsStarted() const = 0;
    virtual void LogIn(const std::vector<std::string>& permissions, Receiver receiver) = 0;
    virtual void LogOut() = 0;
    virtual std::optional<Token> CurrentToken() const = 0;  // none while nobody is signed in

    enum class Method { Get, Delete };
    virtual void Graph(Method method, const std::string& path, Receiver receiver) = 0;
    virtual void ShareLink(const std::string& url, Receiver receiver) = 0;
    // The dialog in which the player sends requests to friends.
    virtual void Ask(const AppRequest& request, Receiver receiver) = 0;
};

}  // namespace engine
