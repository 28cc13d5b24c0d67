#include "net/contract/System.h"

#include "Contract/System/Package/VersionCheckInput.pb.h"
#include "Contract/System/Package/VersionCheckOutput.pb.h"
#include "Contract/System/Passport/BindUserInput.pb.h"
#include "Contract/System/Passport/BindUserOutput.pb.h"
#include "Contract/System/Passport/LoginInput.pb.h"
#include "Contract/System/Passport/LoginOutput.pb.h"
#include "Contract/System/Passport/RetrieveInput.pb.h"
#include "Contract/System/Passport/RetrieveOutput.pb.h"
#include "global_data/AccountManager.h"
#include "net/builder/SystemBuilders.h"
#include "net/contract/Messages.h"
#include "third_party_platform/PlatformSdk.h"

namespace qorv::net::remote_api::contract::system {

using namespace builder::entity::system;

namespace package {

using pb::contract::system::package::VersionCheckInput;
using pb::contract::system::package::VersionCheckOutput;
using pb::entity::system::package::ClientUpdateInfo;

VersionCheck::VersionCheck(Callback callback)
    : GatewayContract(kVersionCheck, kMessageTypes<VersionCheckInput, VersionCheckOutput>, std::move(callback)) {}
const ClientUpdateInfo& VersionCheck::clientUpdateInfo() const { return output<VersionCheckOutput>().info(); }
bool VersionCheck::hasUpdate() const { return clientUpdateInfo().result() != ClientUpdateInfo::NoUpdate; }
void VersionCheck::updateInput() {
    auto& client = *input<VersionCheckInput>().mutable_client();
    client.Clear();
    builder::entity::system::package::ClientInfoBuilder::output(&client);
}

}  // namespace package
namespace passport {

using namespace pb::contract::system::passport;
using builder::entity::system::passport::UserAccountBuilder;
using global_data::AccountManager;

namespace {

// `UserAccountBuilder` uses the stored value for each null argument.
const std::string* nullIfEmpty(const std::string& text) { return text.empty() ? nullptr : &text; }
constexpr const std::string* kStoredMobile = nullptr;

}  // namespace

Retrieve::Retrieve(Callback callback)
    : GatewayContract(kRetrieve, kMessageTypes<RetrieveInput, RetrieveOutput>, std::move(callback)) {}
const entity::UserAccount& Retrieve::userAccount() const { return output<RetrieveOutput>().data().account(); }
const pb::entity::common::Token& Retrieve::token() const { return output<RetrieveOutput>().data().token(); }
const entity::GameServerSequence& Retrieve::allServers() const { return output<RetrieveOutput>().data().all_servers(); }
const entity::GameServerSequence& Retrieve::currentServer() const {
    return output<RetrieveOutput>().data().last_server();
}
const entity::GameServerSequence& Retrieve::recentServers() const {
    return output<RetrieveOutput>().data().recent_servers();
}
void Retrieve::updateInput() {
    auto& data = *input<RetrieveInput>().mutable_data();
    data.Clear();
    builder::entity::system::package::ClientInfoBuilder::output(data.mutable_client());
    builder::entity::system::passport::DeviceIdentSequenceBuilder().output(data.mutable_device());
    const AccountManager& account = AccountManager::instance();
    data.set_channel_id(account.channelId());
    const auto channelUser = account.channelUserInfo();
    data.set_channel_user_id(channelUser.channelUserId);
    data.set_channel_token(channelUser.channelToken);
}

Login::Login(Callback callback, const char* typedName, const char* typedPassword)
    : GatewayContract(kLogin, kMessageTypes<LoginInput, LoginOutput>, std::move(callback)),
      userName(global_data::trimWhiteSpace(typedName ? typedName : "")),
      password(global_data::trimWhiteSpace(typedPassword ? typedPassword : "")) {}
const entity::UserAccount& Login::userAccount() const { return output<LoginOutput>().data().account(); }
const pb::entity::common::Token& Login::token() const { return output<LoginOutput>().data().token(); }
const entity::GameServerSequence& Login::allServers() const { return output<LoginOutput>().data().all_servers(); }
const entity::GameServerSequence& Login::currentServer() const { return output<LoginOutput>().data().last_server(); }
const entity::GameServerSequence& Login::recentServers() const { return output<LoginOutput>().data().recent_servers(); }
void Login::updateInput() {
    auto& user = *input<LoginInput>().mutable_user();
    user.Clear();
    UserAccountBuilder::output(&user, nullIfEmpty(userName), nullIfEmpty(password), kStoredMobile);
}

BindUser::BindUser(Callback callback, const std::string& typedName, const std::string& typedPassword,
                   const std::string& typedMobile)
    : GatewayContract(kBindUser, kMessageTypes<BindUserInput, BindUserOutput>, std::move(callback)),
      userName(typedName),
      password(typedPassword),
      mobile(typedMobile) {}
const entity::UserAccount& BindUser::userAccount() const { return output<BindUserOutput>().data().account(); }
const pb::entity::common::Token& BindUser::token() const { return output<BindUserOutput>().data().token(); }
void BindUser::updateInput() {
    auto& user = *input<BindUserInput>().mutable_user();
    user.Clear();
    UserAccountBuilder::output(&user, &userName, &password, &mobile);
}

}  // namespace passport
}  // namespace qorv::net::remote_api::contract::system
