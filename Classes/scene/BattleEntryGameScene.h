// The base of the scenes from which the player fights another one.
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

/// Sees to it that the player has morale and challenges left, or pays for them; then fights, and hands over the battle.
class BattleEntryGameScene : public MessageBoxScene {
public:
    explicit BattleEntryGameScene(Ident ident) : MessageBoxScene(ident) {}

    void enterBattle(std::uint32_t opponentId);

protected:
    virtual void gotoChargeScene();
    virtual void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) = 0;
    // Missing things were bought, or used.
    virtual void onPurchaseSuccessed() {}
    virtual void onItemUseSuccessed() {}

private:
    /// In diamonds.
    static std::uint32_t moneyNeededForRecovery();
    void invokeBattle(std::uint32_t opponentId, bool useDiamond);
    void handleBattle(const net::remote_api::contract::game::battle_data::Battle& answer);

    std::uint32_t opponentId_ = 0;  // while the player is asked whether to pay
};

}  // namespace qorv::scene
