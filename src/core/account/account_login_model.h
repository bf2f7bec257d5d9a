#pragma once

#include <cstdint>
#include <string>

namespace game {

// A request to the game server, ready to be queued.
struct AccountRequest {
    std::string command;
    int32_t service_type;
    int32_t request_type;
    std::string json;
};

// What an account's login needs, and the scripts' choices for a new game. These survive the reload that leads
// to the next login.
class AccountLoginModel {
  public:
    static inline bool AccountNewGame = false;
    static inline bool IsNewAccount = false;
    static inline int32_t AccUid = 0;
    static inline int32_t NewAccountSid = -1;
    static inline int32_t NewAccountPid = -1;

    static void Init();

    // The role that the server's account table names; empty when it has none.
    static std::string ParseAccountRid();

    static AccountRequest RequestLogin(const std::string& email, const std::string& password);
    // The server has accepted the last one. Comes before the account is stored.
    static void OnLoggedIn();
    static AccountRequest RequestForgetPassword(const std::string& email);
};

}  // namespace game
