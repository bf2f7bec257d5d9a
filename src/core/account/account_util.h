#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

namespace game {

// One login of the list that the player can pick from.
struct AccountInfo {
    std::string m_icon_name;
    std::string m_player_name;
    std::string m_email;
    std::string m_server_name;
    std::string m_password;
};

// The e-mail account that the game is bound to, kept in the user settings. Only a hash of the password is
// ever stored, and that enciphered.
class AccountUtil {
  public:
    // need_enc: the password is as the player typed it; otherwise as AccountUtil stored it before.
    static void ModifyAccountField(const std::string& email, const std::string& password, bool need_enc);
    static void ClearAccount();
    // Forgets the account and lets the player enter another one at the next start.
    static void ReplaceAccount();

    static void ModifyAccountReplaceField(bool replace);
    static bool IsAccountReplace();
    static bool GetAccountReplace() { return IsAccountReplace(); }
    static void ModifyIsSaveAccount(bool save);
    static bool IsSaveAccount();
    static bool GetIsSaveAccount() { return IsSaveAccount(); }

    static std::string AccountEmail();
    static std::string AccountRid();
    static std::string AccountPassword();  // the hash that the server compares
    static int64_t AccointRegistTime();
    static bool HaveAccount();
    // For this run only; the file stays as it is.
    static void UpdateAccount(const std::string& email, const std::string& password, const std::string& rid,
                              int64_t register_time);

    // The saved logins, the latest first.
    static std::deque<AccountInfo>& Account_Info();
    static void UpdateAccountInfo(int32_t index, const std::string& email, const std::string& password,
                                  const std::string& player_name, const std::string& server_name,
                                  const std::string& icon_name);
    static void SetAccountInfoConfig();
    static void ModifyAccountInfo(const std::vector<int32_t>& indexes);

    // 32 hexadecimal digits in upper case, as the account server keeps them.
    static std::string PasswordHash(const std::string& password);
};

}  // namespace game
