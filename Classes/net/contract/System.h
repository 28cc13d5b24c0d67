// Server calls to the gateway: update checks and account management.
#pragma once
#include "net/Contract.h"

namespace qorv::pb::entity::common {
class Token;
}
namespace qorv::pb::entity::system::package {
class ClientUpdateInfo;
}
namespace qorv::pb::entity::system::passport {
class GameServerSequence;
class UserAccount;
}  // namespace qorv::pb::entity::system::passport

namespace qorv::net::remote_api::contract::system {

namespace package {

struct VersionCheck : GatewayContract {
    explicit VersionCheck(Callback callback);
    const pb::entity::system::package::ClientUpdateInfo& clientUpdateInfo() const;
    bool hasUpdate() const;
    bool belongsToSession() const override { return false; }

private:
    void updateInput() override;
};

}  // namespace package
namespace passport {

namespace entity = pb::entity::system::passport;

/// Requests the account that is bound to this device. If there is none, the gateway creates a new one.
struct Retrieve : GatewayContract {
    explicit Retrieve(Callback callback);
    const entity::UserAccount& userAccount() const;
    const pb::entity::common::Token& token() const;
    const entity::GameServerSequence& allServers() const;
    const entity::GameServerSequence& currentServer() const;
    const entity::GameServerSequence& recentServers() const;

private:
    void updateInput() override;
};

struct Login : GatewayContract {
    /// If an argument is null or blank, the value from `AccountManager` is sent instead.
    Login(Callback callback, const char* userName, const char* password);
    const entity::UserAccount& userAccount() const;
    const pb::entity::common::Token& token() const;
    const entity::GameServerSequence& allServers() const;
    const entity::GameServerSequence& currentServer() const;
    const entity::GameServerSequence& recentServers() const;

    const std::string userName;
    const std::string password;

private:
    void updateInput() override;
};

/// Binds a user name, a password and a mobile number to the current account.
struct BindUser : GatewayContract {
    BindUser(Callback callback, const std::string& userName, const std::string& password, const std::string& mobile);
    const entity::UserAccount& userAccount() const;
    const pb::entity::common::Token& token() const;

    const std::string userName;
    const std::string password;
    const std::string mobile;

private:
    void updateInput() override;
};

}  // namespace passport
}  // namespace qorv::net::remote_api::contract::system
