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

inline std::string libraryPath(const std::string& name) { return utility::IoKit::makeFullPath(name, kLibraryPath); }

inline void logIn(std::uint32_t server, std::uint32_t player) {
    global_data::AccountManager::instance().serverId_ = server;
    pb::entity::game::user_data::Player_Status status;
    status.set_player_id(player);
    status.set_name("赫克托耳");
    status.set_level(12);
    user_data::PlayerData::instance().updateWithStatus(status);
}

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
class NoStorage {
public:
    NoStorage() {
        std::filesystem::rename(folder_, away_);
        std::ofstream{folder_};  // prevents the game from creating the folder again
    }
    ~NoStorage() {
        std::filesystem::remove(folder_);
        std::filesystem::rename(away_, folder_);
    }

private:
    const std::filesystem::path folder_ = std::filesystem::path(libraryPath("")).parent_path();
    const std::filesystem::path away_ = folder_.string() + ".away";
};

class Stores : public Phone {
protected:
    Stores() {
        logIn(1, 1001);
        engine::setWallClock([this] { return std::chrono::system_clock::from_time_t(now); });
    }
    ~Stores() override { engine::setWallClock({}); }

    /// Switches to another player and back, so that the game reads the first player's files again.
    static void leaveAndComeBack() {
        logIn(9, 9);
        PlayerStorage::instance();
        logIn(1, 1001);
        PlayerStorage::instance();
    }

    std::time_t now = 1'700'000'000;
};
