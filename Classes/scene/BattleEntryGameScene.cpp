#include "scene/BattleEntryGameScene.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "Routes.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/ShopTables.h"
#include "net/contract/Battle.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "user_data/ItemData.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"

namespace qorv::scene {

using net::remote_api::contract::game::battle_data::Battle;
using user_data::PlayerData;
using utility::localizedString;

namespace {
bool hasMorale() { return PlayerData::instance().morale().value_ > 0; }
bool hasAttempts() { return PlayerData::instance().status().arena_left_challenge_times() > 0; }
}  // namespace

void BattleEntryGameScene::gotoChargeScene() { routes::pushChargeScene(); }

std::uint32_t BattleEntryGameScene::moneyNeededForRecovery() {
    std::uint32_t diamonds = 0;
    if (!hasMorale()) diamonds += asset_mgr::MiscConfig::instance()->diamondForMoraleRecovery();
    if (!hasAttempts())
        if (const auto* item = asset_mgr::ShopItemInfoManager::instance()->informationForClassId(kExtraChallenge))
            diamonds += asset_mgr::ShopItemInfoManager::priceOf(*item);
    return diamonds;
}

void BattleEntryGameScene::enterBattle(std::uint32_t opponentId) {
    constexpr bool kWithoutDiamonds = false;
    if (hasMorale() && hasAttempts()) return invokeBattle(opponentId, kWithoutDiamonds);
    // End the current tutorial step, if any: if the player declines to pay, nothing else would end it.
    panel::tutorial::Guide::onActionFailed();
    offerRecovery(opponentId);
}

void BattleEntryGameScene::offerRecovery(std::uint32_t opponentId) {
    const std::uint32_t diamonds = moneyNeededForRecovery();
    const char* questionKey = "USE_DIAMOND_FOR_RECOVER_CHALLENGE_TIMES_AND_MORALE";
    if (hasMorale()) questionKey = "USE_DIAMOND_FOR_RECOVER_CHALLENGE_TIMES";
    if (hasAttempts()) questionKey = "USE_DIAMOND_FOR_RECOVER_MORALE";
    auto* const box = showQuestionMessageBox(utility::formatText(questionKey, diamonds));
    if (!box) return;
    box->setButtons("CONFIRM", "CANCEL", [this, opponentId, diamonds](Buttons button) {
        if (button == kOk) payForRecovery(opponentId, diamonds);
    });
}

void BattleEntryGameScene::payForRecovery(std::uint32_t opponentId, std::uint32_t diamonds) {
    constexpr bool kWithDiamonds = true;
    const bool canPay = PlayerData::instance().amountForCurrencyType(pb::entity::common::DIAMOND) >= diamonds;
    if (canPay) return invokeBattle(opponentId, kWithDiamonds);
    showNoEnoughDiamondMessageBox(localizedString("NO_ENOUGH_DIAMOND"), [this](Buttons button) {
        if (button == kOk) gotoChargeScene();
    });
}

void BattleEntryGameScene::invokeBattle(std::uint32_t opponentId, bool useDiamond) {
    panel::callServer(this, "CHALLENGING_OPPONENT", &BattleEntryGameScene::handleBattle, {}, opponentId, useDiamond);
}

void BattleEntryGameScene::handleBattle(const Battle& response) {
    const auto replay = std::make_shared<pb::entity::game::battle_data::Replay>(response.replay());
    const std::uint32_t ownPlayerId = PlayerData::instance().status().player_id();
    gotoBattleScene(user_data::ReplayData::replayDataForPlayback(replay, ownPlayerId));
}

}  // namespace qorv::scene
