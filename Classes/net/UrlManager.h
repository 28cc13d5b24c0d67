#pragma once
#include <string>

namespace qorv::net::remote_api {

enum ContractId : int;

/// Stores the addresses of the gateway and the game server, and builds the URLs of the server calls.
class UrlManager {
public:
    static UrlManager* instance();
    /// Reads the gateway's address from the Java application, or from the configuration file as a fallback. Returns
    /// false if neither contains one.
    bool init();

    /// Returns the gateway's address. If it is still unknown, calls `init()` again; returns an empty string if that
    /// fails.
    const std::string& gatewayAddress();
    const std::string& gameServerAddress() const { return gameServerAddress_; }
    void setGameServerAddress(const std::string& address);

    /// Returns the URL of a call. If `serverAddress` is empty, the URL is empty too, and the request fails as if there
    /// were no network.
    static std::string urlForContractWithServer(ContractId id, const std::string& serverAddress);
    /// Returns the path of a call, which is also its name in logs and analytics. Empty for an unknown ID.
    static std::string contractNameForContract(ContractId id);

private:
    // Both addresses end in "/".
    std::string gatewayServerAddress_;
    std::string gameServerAddress_;
};

}  // namespace qorv::net::remote_api
