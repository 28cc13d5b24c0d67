// Where each server call goes.
#pragma once
#include <string>

namespace qorv::net::remote_api {

enum ContractId : int;

/// Knows the path of every call and the addresses of the two servers.
class UrlManager {
public:
    static UrlManager* instance();
    /// Looks for the gateway's address: the Java application's word, else the configuration file's.
    bool init();

    /// Empty while there is none; it is looked for again each time.
    const std::string& gatewayAddress();
    const std::string& gameServerAddress() const { return gameServerAddress_; }
    void setGameServerAddress(const std::string& address);

    /// Empty without an address: the call goes nowhere, and fails as without a network.
    static std::string urlForContractWithServer(ContractId id, const std::string& serverAddress);
    /// The path, which is also the call's name in logs and analytics. Empty for an unknown number.
    static std::string contractNameForContract(ContractId id);

private:
    std::string gatewayServerAddress_;  // both end in "/"
    std::string gameServerAddress_;
};

}  // namespace qorv::net::remote_api
