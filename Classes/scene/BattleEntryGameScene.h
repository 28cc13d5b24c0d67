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

/// Base class of scenes from which the player can challenge another player. If the player has no morale or no challenge
/// attempts left, offers to buy them with diamonds. Then requests the battle from the server, and passes its replay to
/// `gotoBattleScene`.
class BattleEntryGameScene : public MessageBoxScene {
public:
    explicit BattleEntryGameScene(Ident ident) : MessageBoxScene(ident) {}

    void enterBattle(std::uint32_t opponentId);

protected:
    virtual void gotoChargeScene();
    virtual void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) = 0;
    // Hooks for subclasses that display the player's morale and challenge attempts. Called after a purchase, or after
    // an item was used.
    virtual void onPurchaseSuccessed() {}
    virtual void onItemUseSuccessed() {}

private:
    /// Returns the price in diamonds of the morale and the challenge attempts that the player is missing.
    static std::uint32_t moneyNeededForRecovery();
    void invokeBattle(std::uint32_t opponentId, bool useDiamond);
    void handleBattle(const net::remote_api::contract::game::battle_data::Battle& answer);

    std::uint32_t opponentId_ = 0;  // the chosen opponent, while the player is asked whether to pay
};

}  // namespace qorv::scene
