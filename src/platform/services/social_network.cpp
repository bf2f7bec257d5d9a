/*
 * Plays the social network from canned replies in the settings. Requests are reduced to a path,
 * journaled, matched against the configured beginnings and answered through the dispatcher. Login
 * takes the same way, but its wrapper updates the login state first. The token is built on demand
 * from that state, the settings and the permissions last asked for.
 */
#include "platform/services/social_network.h"

#include "platform/services/service_journal.h"
#include "platform/system/dispatcher.h"

namespace engine {
namespace {

class LocalSocialNetwork : public SocialNetwork {
  public:
    void Start(std::function<void()> started) override {
        m_is_started = true;
        m_journal.Write("start");
        Dispatcher::Post(std::move(started));
    }
    bool IsStarted() const override { return m_is_started; }

    void LogIn(const std::vector<std::string>& permissions, Receiver receiver) override {
        m_permissions = permissions;
        // The state changes before the receiver runs, so CurrentToken already gives a token inside
        // it. An error also leaves the state alone.
        Answer("login", "login", [this, receiver](const Reply* reply) {
            // A cancelled dialog leaves the login state as it was.
            if (reply->error.empty() && !reply->is_cancelled) m_is_logged_in = true;
            receiver(reply);
        });
    }
    void LogOut() override { m_is_logged_in = false; }
    // Settings win over defaults: without a configured user the id is "1" and the permissions are
    // those of the last LogIn, whether or not it succeeded.
    std::optional<Token> CurrentToken() const override {
        if (!m_is_logged_in) return {};
        const Table user = m_journal.Setting("user").Or(Table());
        return Token{"token-of-" + m_journal.DeviceId(), user["id"].Or(std::string("1")),
                     user["permissions"].Or(m_permissions)};
    }

    void Graph(Method method, const std::string& path, Receiver receiver) override {
        Answer(method == Method::Get ? "get" : "delete", path, std::move(receiver));
    }
    void ShareLink(const std::string& url, Receiver receiver) override {
        // Without the query, which may hold a token.
        Answer("share", url.substr(0, url.find_first_of("?#")), std::move(receiver));
    }
    void Ask(const AppRequest& request, Receiver receiver) override {
        // Recipients come first, then filters, each after a space: recipients "a" and "b" with
        // filter "c" make the path "request a b c", which a configured "request a" matches.
        std::string names;
        for (const auto* list : {&request.recipients, &request.filters})
            for (const std::string& name : *list)
                names += " " + name;
        Answer("request", "request" + names, std::move(receiver));
    }

  private:
    void Answer(const char* event, const std::string& path, Receiver receiver) const {
        m_journal.Write(event, {{"path", path}});
        Reply reply;
        reply.raw = "{}";
        size_t longest = 0;
        // Keeps the longest beginning that fits. With "me" and "me/friends" configured, the path
        // "me/friends?limit=5" gets the second, in whatever order they come. A match replaces the
        // whole reply, so one without "raw" gives empty text, not "{}".
        for (const auto& [beginning, answer] : m_journal.Setting("replies").Or(Table())) {
            if (!path.starts_with(beginning) || beginning.size() < longest) continue;
            longest = beginning.size();
            const Table told = answer.Or(Table());
            reply = {told["error"].Or(std::string()), told["cancelled"].Or(false),
                     told["raw"].Or(std::string())};
        }
        // The reply lives inside the posted function; a receiver that needs it after the call must
        // copy it.
        Dispatcher::Post([receiver = std::move(receiver), reply] { receiver(&reply); });
    }

    ServiceJournal m_journal{"social_network"};
    std::vector<std::string> m_permissions;
    bool m_is_started = false;
    bool m_is_logged_in = false;
};

}  // namespace

SocialNetwork& SocialNetwork::Get() {
    static LocalSocialNetwork network;
    return network;
}

}  // namespace engine
