#pragma once
#include <utility>
#include <vector>

#include "Entity/Game/UserData/Player.pb.h"
#include "global_data/PerLoginFile.h"

namespace qorv::global_data {

/// Data that is stored on the device for each player: the last campaign stage and the paid orders. An order is saved as
/// soon as the payment succeeds, and is kept until the server has processed it. The server and the distribution channel
/// may report the same order several times, even after a restart of the game, but it is only counted once.
class PlayerStorage : private PerLoginFile {
public:
    using LocalStorage = pb::entity::game::user_data::Player_LocalStorage;
    using PaidOrder = std::pair<std::string, std::string>;  // order ID, receipt

    /// Returns the data of the current player.
    static PlayerStorage& instance();

    void setCampaignProgress(std::uint32_t chapter, std::uint32_t level);

    /// Returns false if the order is already known.
    bool addOrderForProduct(const std::string& orderId, std::uint32_t payId, const std::string& receipt);
    /// Adds an order for a player who may no longer be logged in, because payment results can arrive late. If `login`
    /// is empty (payer unknown), the order is assigned to the next player who enters a game server.
    static bool addOrderForLogin(const Login& login, const std::string& orderId, std::uint32_t payId,
                                 const std::string& receipt);
    /// Removes an order that the server has processed. Returns true if the order was successful and hadn't been
    /// reported before.
    bool orderFinished(const std::string& orderId, bool success);
    void receiptReceived(const std::string& orderId);
    /// Returns the orders that the server hasn't processed yet.
    std::vector<PaidOrder> queuedTransactions();
    /// Whether the player has paid for this monthly product within the last two hours, and the server hasn't processed
    /// the order yet.
    bool singleOrderExists(std::uint32_t payId) const;
    /// Deletes the file, but keeps the data in memory.
    void removeStorage() { removeFile(); }

    LocalStorage localStorage_;

private:
    PlayerStorage() : PerLoginFile(localStorage_) {}
    void open(const Login& login);
    void onContentChanged() override;
    void claimUnassignedOrders();
    bool isKnownOrder(const std::string& orderId);
    void removePendingOrder(const std::string& orderId, bool success);
    void addNormalOrder(const std::string& orderId, std::uint32_t payId, const std::string& receipt);
    void addMonthlyOrder(const std::string& orderId, std::uint32_t payId, const std::string& receipt);

    Login login_;
};

}  // namespace qorv::global_data
