// Fixture for the files that the game keeps on the device, and functions to switch between players.
#pragma once
#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "engine/Clock.h"
#include "global_data/AccountManager.h"
#include "global_data/ChargeOptionStorage.h"
#include "global_data/PlayerStorage.h"
#include "sandbox/Operations.h"
#include "support/Phone.h"
#include "user_data/PlayerData.h"
#include "utility/IoKit.h"

using namespace qorv;
using global_data::PlayerStorage;

constexpr std::uint32_t kDiamonds = 3, kMonthlyCard = 30;  // payment IDs of two products
constexpr global_data::Login kPlayer{1, 1001}, kOtherPlayer{2, 2002}, kNoPlayer{};
constexpr int kPaid = 0, kPaymentFailed = 2, kPaymentPending = 5;  // result codes from the app store's SDK

inline std::string libraryPath(const std::string& name) { return utility::IoKit::makeFullPath(name, kLibraryPath); }

inline void logIn(std::uint32_t serverId, std::uint32_t playerId) {
    global_data::AccountManager::instance().serverId_ = serverId;
    pb::entity::game::user_data::Player_Status status;
    status.set_player_id(playerId);
    status.set_name("赫克托耳");
    status.set_level(12);
    user_data::PlayerData::instance().updateWithStatus(status);
}

inline void logIn(const global_data::Login& login) { logIn(login.serverId, login.playerId); }

/// Stores the list of products that the player can buy with real money.
inline void storeChargeOptions() {
    pb::entity::game::shop_data::ChargeOptionsOutputData options;
    for (const auto& [payId, type] : {std::pair(kDiamonds, pb::entity::game::shop_data::NORMAL),
                                      std::pair(kMonthlyCard, pb::entity::game::shop_data::MONTHLY)}) {
        auto& item = *options.add_items();
        item.set_pay_id(payId);
        item.set_charge_type(type);
        item.set_diamond(60);
        item.set_extra_diamond(6);
    }
    sandbox::fillRequiredFields(options);
    global_data::ChargeOptionStorage::instance().set(options);
}

inline std::vector<std::string> queuedOrders() {
    std::vector<std::string> orders;
    for (const auto& [order, receipt] : PlayerStorage::instance().queuedTransactions()) orders.push_back(order);
    return orders;
}

/// Makes the device's storage unavailable while this object exists. Files can then neither be read nor written.
class StorageOutage {
public:
    StorageOutage() {
        std::filesystem::rename(folder_, hiddenFolder_);
        std::ofstream{folder_};  // prevents the game from creating the folder again
    }
    ~StorageOutage() {
        std::filesystem::remove(folder_);
        std::filesystem::rename(hiddenFolder_, folder_);
    }

private:
    const std::filesystem::path folder_ = std::filesystem::path(libraryPath("")).parent_path();
    const std::filesystem::path hiddenFolder_ = folder_.string() + ".away";
};

class Stores : public Phone {
protected:
    Stores() {
        logIn(kPlayer);
        engine::setWallClock([this] { return std::chrono::system_clock::from_time_t(currentTime); });
    }
    ~Stores() override { engine::setWallClock({}); }

    /// Switches to another player and back, so that the game reads the first player's files again.
    static void reloadPlayerFiles() {
        logIn(9, 9);
        PlayerStorage::instance();
        logIn(kPlayer);
        PlayerStorage::instance();
    }

    std::time_t currentTime = 1'700'000'000;
};
