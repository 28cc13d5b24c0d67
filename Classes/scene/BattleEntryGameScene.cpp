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
bool hasChallenges() { return PlayerData::instance().status().arena_left_challenge_times() > 0; }
}  // namespace

void BattleEntryGameScene::gotoChargeScene() { routes::pushCharge(); }

std::uint32_t BattleEntryGameScene::moneyNeededForRecovery() {
    std::uint32_t diamonds = 0;
    if (!hasMorale()) diamonds += asset_mgr::MiscConfig::instance()->diamondForMoraleRecovery();
    if (!hasChallenges())
        if (const auto* item = asset_mgr::ShopItemInfoManager::instance()->informationForClassId(kExtraChallenge))
            diamonds += asset_mgr::ShopItemInfoManager::priceOf(*item);
    return diamonds;
}

void BattleEntryGameScene::enterBattle(std::uint32_t opponentId) {
    const auto wasLost = [&](bool useDiamond) { return panel::wasResponseLost<Battle>(this, opponentId, useDiamond); };
    const bool canFight = hasMorale() && hasChallenges();
    if (canFight && wasLost(true)) return invokeBattle(opponentId, true);  // morale may have recovered since then
    if (canFight || wasLost(false)) return invokeBattle(opponentId, false);

    // End the current tutorial step, because the player may decline to pay.
    panel::tutorial::Guide::refuse();
    opponentId_ = opponentId;
    const std::uint32_t diamonds = moneyNeededForRecovery();
    const char* const question = hasMorale()       ? "USE_DIAMOND_FOR_RECOVER_CHALLENGE_TIMES"
                                 : hasChallenges() ? "USE_DIAMOND_FOR_RECOVER_MORALE"
                                                   : "USE_DIAMOND_FOR_RECOVER_CHALLENGE_TIMES_AND_MORALE";
    auto* const box = showQuestionMessageBox(utility::formatText(question, diamonds));
    if (!box) return;
    box->setAnswers("CONFIRM", "CANCEL", [this, diamonds](Buttons button) {
        if (button != kOk) return;
        const bool canPay = PlayerData::instance().amountForCurrencyType(pb::entity::common::DIAMOND) >= diamonds;
        if (canPay || panel::wasResponseLost<Battle>(this, opponentId_, true))
            return invokeBattle(std::exchange(opponentId_, 0), true);
        showNoEnoughDiamondMessageBox(localizedString("NO_ENOUGH_DIAMOND"), [this](Buttons answer) {
            if (answer == kOk) gotoChargeScene();
        });
    });
}

void BattleEntryGameScene::invokeBattle(std::uint32_t opponentId, bool useDiamond) {
    panel::callServer(this, "CHALLENGING_OPPONENT", &BattleEntryGameScene::handleBattle, {}, opponentId, useDiamond);
}

void BattleEntryGameScene::handleBattle(const Battle& answer) {
    const auto replay = std::make_shared<pb::entity::game::battle_data::Replay>(answer.replay());
    gotoBattleScene(user_data::ReplayData::replayDataForPlayback(replay, PlayerData::instance().status().player_id()));
}

}  // namespace qorv::scene
