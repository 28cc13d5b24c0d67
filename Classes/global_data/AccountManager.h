// Who is playing: the account, kept on the device, and what the current run knows of it.
#pragma once
#include <functional>
#include <string>

#include "Entity/Common/Token.pb.h"
#include "utility/Singleton.h"

namespace qorv::pb::entity::system::passport {
class UserAccount;
}
namespace third_party_platform {
struct ChannelUserInfo;
}

namespace qorv::global_data {

class AccountManager : public utility::Singleton<AccountManager> {
public:
    AccountManager() { load(); }
    virtual ~AccountManager() = default;

    void load();
    void save();
    void setUserAccount(const pb::entity::system::passport::UserAccount& account);
    /// Token, server and push id stay.
    void clearLocalAccount();
    /// The id as it was last loaded or saved. Any thread may ask.
    static std::string storedUserId();
    bool isBound() const { return bound_; }
    /// Whether somebody else has logged in at the channel since the account was taken.
    bool isOfAnotherChannelUser() const;
    /// What to show for the account.
    std::string userName() const;

    // The distribution channel's account.
    void loginThirdPlatform(std::function<void(bool)> callback);
    void logoutThirdPlatform(std::function<void(bool)> callback);
    void registerThirdPlatform(std::function<void(bool)> callback);
    /// Whether the channel can; the title is told of the result.
    bool switchThirdPlatformAccount(std::function<void(bool)> callback);
    unsigned channelId() const;
    third_party_platform::ChannelUserInfo channelUserInfo() const;
    int lastErrorCode() const;
    std::string lastErrorMessage() const;

    // The push service's id of this device, until the server has it.
    void getui_setClientId(const std::string& id);
    const std::string& getui_getClientId() const { return getuiClientId_; }
    bool getui_hasNewClientId() const;
    void getui_setUploaded();

    // 0 valid, 1 too short or too long, 2 a character that may not be there.
    static int checkUserName(const char* text);
    static int checkPassword(const char* text);

    std::uint32_t serverId_ = 0;  // of the game server that the player has entered
    pb::entity::common::Token token_;
    std::string userId_;
    std::string userName_;
    std::string password_;
    std::string email_;
    std::string phone_;
    std::string channelUserId_;  // of who has taken the account; empty when the channel did not tell
    bool bound_ = false;
    bool reloginRequired_ = false;

private:
    std::string getuiClientId_;
};

/// Without the white space around it.
std::string trimWhiteSpace(std::string text);

}  // namespace qorv::global_data
