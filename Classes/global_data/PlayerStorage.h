// What the device keeps of a player between the runs: the last campaign level, and the orders that he has paid.
#pragma once
#include <utility>
#include <vector>

#include "Entity/Game/UserData/Player.pb.h"
#include "global_data/LoginFile.h"

namespace qorv::global_data {

/// An order is on the disk before anybody is told that it is paid, and stays until the server has finished it. The
/// server and the channel may tell of an order again and again, also in later runs: it counts once.
class PlayerStorage : private LoginFile {
public:
    using LocalStorage = pb::entity::game::user_data::Player_LocalStorage;
    using Transaction = std::pair<std::string, std::string>;  // order id, receipt

    /// That of the current player.
    static PlayerStorage& instance();

    void setCampaignProgress(std::uint32_t chapter, std::uint32_t level);

    /// False for an order that was told before.
    bool addOrderForProduct(const std::string& orderId, std::uint32_t payId, const std::string& receipt);
    /// The same for a payment of another login, whose answer comes late. With the empty login, when nothing tells who
    /// has paid, it waits for the next player.
    static bool addOrderForLogin(const Login& login, const std::string& orderId, std::uint32_t payId,
                                 const std::string& receipt);
    /// Whether the player now has what he has paid for, and was not told before.
    bool orderFinished(const std::string& orderId, bool success);
    void receiptReceived(const std::string& orderId);
    /// What the server still has to confirm.
    std::vector<Transaction> queuedTransactions();
    /// Whether a monthly product was paid within the last two hours and is still on its way.
    bool singleOrderExists(std::uint32_t payId) const;
    /// Deletes the file; the record in memory stays.
    void removeStorage() { removeFile(); }

    LocalStorage localStorage_;

private:
    PlayerStorage() : LoginFile(localStorage_) {}
    void open(const Login& login);
    void contentChanged() override;
    void takeUnclaimedOrders();
    bool isKnown(const std::string& orderId);
    void endOrder(const std::string& orderId, bool success);
    void addNormalOrder(const std::string& orderId, std::uint32_t payId, const std::string& receipt);
    void addSingleOrder(const std::string& orderId, std::uint32_t payId, const std::string& receipt);

    Login login_;
};

}  // namespace qorv::global_data
