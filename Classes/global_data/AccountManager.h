// The player's account and login data. The account is stored on the device.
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
    /// Clears the account, and deletes it from the device. Keeps the token, the server ID and the push notification ID.
    void clearLocalAccount();
    /// Returns the user ID that was last loaded or saved. Thread-safe.
    static std::string storedUserId();
    bool isBound() const { return bound_; }
    /// Whether the stored account belongs to a different app store (channel) user than the one who is now logged in to
    /// the store. False if either user is unknown.
    bool isAccountOfOtherChannelUser() const;
    /// Returns the name to display for the account.
    std::string userName() const;

    // Account functions of the app store's channel SDK.
    void loginThirdPlatform(std::function<void(bool)> callback);
    void logoutThirdPlatform(std::function<void(bool)> callback);
    void registerThirdPlatform(std::function<void(bool)> callback);
    /// Starts an account switch. Returns false if the channel SDK doesn't support it. `callback` is never called; the
    /// title scene receives the result instead.
    bool switchThirdPlatformAccount(std::function<void(bool)> callback);
    unsigned channelId() const;
    third_party_platform::ChannelUserInfo channelUserInfo() const;
    int lastErrorCode() const;
    std::string lastErrorMessage() const;

    // The ID that the push notification service assigned to this device. It is kept until the game server has confirmed
    // it.
    void getui_setClientId(const std::string& id);
    const std::string& getui_getClientId() const { return getuiClientId_; }
    bool getui_hasNewClientId() const;
    void getui_setUploaded();

    // Return 0 if the text is valid, 1 if its length is invalid, and 2 if it contains an invalid character.
    static int checkUserName(const char* text);
    static int checkPassword(const char* text);

    std::uint32_t serverId_ = 0;  // ID of the current game server
    pb::entity::common::Token token_;
    std::string userId_;
    std::string userName_;
    std::string password_;
    std::string email_;
    std::string phone_;
    std::string channelUserId_;  // app store (channel) user who owns the account; empty if unknown
    bool bound_ = false;
    bool reloginRequired_ = false;

private:
    std::string getuiClientId_;
};

/// Removes leading and trailing white space.
std::string trimWhiteSpace(std::string text);

}  // namespace qorv::global_data
