#pragma once
#include <memory>

#include "scene/MessageBoxScene.h"

namespace qorv::net::remote_api::contract::game::battle_data {
struct Battle;
}
namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::scene {

/// Base class for scenes from which the player can challenge another player. If the player has no morale or no
/// challenge attempts left, the scene offers to restore them for diamonds. It then requests the battle from the server
/// and passes the replay to `gotoBattleScene`.
class BattleEntryGameScene : public MessageBoxScene {
public:
    explicit BattleEntryGameScene(Ident ident) : MessageBoxScene(ident) {}

    void enterBattle(std::uint32_t opponentId);

protected:
    virtual void gotoChargeScene();
    virtual void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) = 0;
    // Override these functions to refresh the displayed morale and challenge attempts after a purchase or after the use
    // of an item.
    virtual void onPurchaseSuccessed() {}
    virtual void onItemUseSuccessed() {}

private:
    /// Returns the cost in diamonds of restoring whatever has run out: morale, challenge attempts or both.
    static std::uint32_t moneyNeededForRecovery();
    /// Asks the player whether to restore morale and attempts for diamonds. If the player agrees, starts the battle.
    void offerRecovery(std::uint32_t opponentId);
    void payForRecovery(std::uint32_t opponentId, std::uint32_t diamonds);
    void invokeBattle(std::uint32_t opponentId, bool useDiamond);
    void handleBattle(const net::remote_api::contract::game::battle_data::Battle& response);
};

}  // namespace qorv::scene
