// Builders for the messages that describe the client, its device and its account to the gateway.
#pragma once
#include <string>

namespace qorv::pb::entity::system::package {
class ClientInfo;
}
namespace qorv::pb::entity::system::passport {
class DeviceIdentSequence;
class UserAccount;
}  // namespace qorv::pb::entity::system::passport

namespace qorv::net::remote_api::builder::entity::system {

namespace package {
struct ClientInfoBuilder {
    static void output(pb::entity::system::package::ClientInfo* info);
};
}  // namespace package

namespace passport {

/// Adds the device's identifiers, which the gateway uses to find the account bound to the device. Never log them:
/// anyone who knows them can retrieve that account.
class DeviceIdentSequenceBuilder {
public:
    DeviceIdentSequenceBuilder();
    void output(pb::entity::system::passport::DeviceIdentSequence* sequence) const;

private:
    void addIdent(pb::entity::system::passport::DeviceIdentSequence* sequence, int type,
                  const std::string& value) const;
    bool isHashed_ = true;
};

struct UserAccountBuilder {
    /// If an argument is null, the value from `AccountManager` is used instead.
    static void output(pb::entity::system::passport::UserAccount* account, const std::string* userName,
                       const std::string* password, const std::string* mobile);
};

}  // namespace passport
}  // namespace qorv::net::remote_api::builder::entity::system
