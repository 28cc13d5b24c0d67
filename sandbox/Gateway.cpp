// Request handlers of the gateway: version check, login and account binding.
#include "Contract/System/Package/VersionCheckInput.pb.h"
#include "Contract/System/Package/VersionCheckOutput.pb.h"
#include "Contract/System/Passport/BindUserInput.pb.h"
#include "Contract/System/Passport/BindUserOutput.pb.h"
#include "Contract/System/Passport/LoginInput.pb.h"
#include "Contract/System/Passport/LoginOutput.pb.h"
#include "Contract/System/Passport/RetrieveInput.pb.h"
#include "Contract/System/Passport/RetrieveOutput.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::system::package;
using namespace qorv::pb::contract::system::passport;

namespace {

/// Writes the data that the responses to login and account retrieval have in common.
template <class Data>
void writeLoginData(CallContext& context, Account& account, Data& data) {
    *data.mutable_account() = account.data();
    *data.mutable_token() = context.world.createToken(account);
    *data.mutable_all_servers() = context.world.listServers(account);
    for (const auto& server : data.all_servers().servers()) {
        if (server.unique_id() == account.last_server()) *data.mutable_last_server()->add_servers() = server;
        const bool hasPlayer = server.has_summary();
        if (hasPlayer) *data.mutable_recent_servers()->add_servers() = server;
    }
}

void checkVersion(CallContext& context, const VersionCheckInput&, VersionCheckOutput& output) {
    *output.mutable_info() = context.world.clientUpdateInfo;
}

/// Finds the account that is bound to this device, or creates one. Then binds all identifiers of the device to the
/// account, so that any of them is enough to find it the next time.
void retrieveAccount(CallContext& context, const RetrieveInput& input, RetrieveOutput& output) {
    const auto& deviceIdentifiers = input.data().device().idents();
    Account* account = nullptr;
    for (const auto& identifier : deviceIdentifiers)
        if (!account) account = context.world.findAccountByDevice(identifier.ident());
    if (!account) account = &context.world.addAccount("", "");
    for (const auto& identifier : deviceIdentifiers) {
        const bool isBound = context.world.findAccountByDevice(identifier.ident()) != nullptr;
        if (!isBound) account->add_devices(identifier.ident());
    }
    writeLoginData(context, *account, *output.mutable_data());
}

void logIn(CallContext& context, const LoginInput& input, LoginOutput& output) {
    Account* account = context.world.findAccount(input.user().user_name());
    // Fall back to the user ID: if the user name comes from the channel SDK (the app store's login and payment
    // library), the gateway has no record of it.
    if (!account) account = context.world.findAccount(input.user().user_id());
    if (!account) return context.fail(output, kAccountNotFound, "账号不存在 || Account not found");
    if (account->data().password() != input.user().password())
        return context.fail(output, kWrongPassword, "密码错误 || Wrong password");
    writeLoginData(context, *account, *output.mutable_data());
}

/// Gives the account a user name and a password, so that the player can also log in on other devices.
void bindUser(CallContext& context, const BindUserInput& input, BindUserOutput& output) {
    auto& data = *context.account->mutable_data();
    data.set_user_name(input.user().user_name());
    data.set_password(input.user().password());
    data.set_mobile(input.user().mobile());
    data.set_is_bound(true);
    *output.mutable_data()->mutable_account() = data;
    *output.mutable_data()->mutable_token() = input.token();
}

}  // namespace

void registerGatewayHandlers(World& world) {
    world.registerHandler<VersionCheckInput, VersionCheckOutput>("Package/VersionCheck", checkVersion);
    world.registerHandler<RetrieveInput, RetrieveOutput>("Passport/Retrieve", retrieveAccount);
    world.registerHandler<LoginInput, LoginOutput>("Passport/Login", logIn);
    world.registerHandler<BindUserInput, BindUserOutput>("Passport/BindUser", bindUser);
}

}  // namespace sandbox
