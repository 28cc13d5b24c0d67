// What the gateway is told of this client, its device and its player.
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

/// The device's identifiers, by which the gateway finds an account bound to it. They can retrieve that account: never
/// log them.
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
    /// The stored account's own value stands for a null text.
    static void output(pb::entity::system::passport::UserAccount* account, const std::string* userName,
                       const std::string* password, const std::string* mobile);
};

}  // namespace passport
}  // namespace qorv::net::remote_api::builder::entity::system
