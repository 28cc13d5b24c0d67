#include "scene/campaign/LevelEntryFlow.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/CampaignData/Level.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/UserData/ItemUseData.pb.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/ShopTables.h"
#include "campaign_data/CampaignData.h"
#include "net/contract/Battle.h"
#include "net/contract/Items.h"
#include "net/contract/Shop.h"
#include "panel/FeatureCheck.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"

namespace qorv::scene::campaign {

namespace contract = net::remote_api::contract::game;
using asset_mgr::MiscConfig;
using campaign_data::BattleButtonType;
using campaign_data::SweepButtonState;
using panel::callServer;
using user_data::PlayerData;
using utility::localizedString;

ReplayDataPtr createReplayData(const LevelRef& level, bool showsDialogues) {
    const std::shared_ptr<user_data::ReplayData::Replay> noReplay;
    const auto* const progress = level.progress();
    const std::uint32_t previousRating = progress ? progress->rating : 0;
    const bool isFirstChallenge = progress && progress->firstTimeChallenge;
    const auto row = level.information();
    google::protobuf::RepeatedField<std::uint32_t> dialogueIds;
    if (row && showsDialogues) dialogueIds = row->dialogue_class_ids_after_fight();
    return user_data::ReplayData::replayDataForCampaign(noReplay, level.campaignClassId, previousRating,
                                                        isFirstChallenge, dialogueIds);
}

panel::ServerCallOptions callOptionsOf(const LevelRef& level) {
    const std::string levelId = std::to_string(level.levelClassId);
    const auto reportStart = [levelId] { TalkingDataSdk::instance().campaignBegan(levelId.c_str()); };
    const auto reportFailure = [levelId](const net::remote_api::Error&) {
        TalkingDataSdk::instance().campaignFailed(levelId.c_str(), "network");
        const bool isHandled = false;  // so that the player still sees the usual message box
        return isHandled;
    };
    return {.onSend = reportStart, .onFailed = reportFailure};
}

void LevelEntryFlow::enter(const LevelRef& level, bool isSweep) {
    level_ = level;
    isSweep_ = isSweep;
    checkAndEnterBattle();
}

void LevelEntryFlow::checkAndEnterBattle() {
    if (!level_.exists()) return LOG_INFO("currentLevel return NULL!");
    // These functions also start the battle or the sweep (auto-complete) if its requirements are met.
    if (isSweep_)
        checkLevelClearRequirements();
    else
        checkChallengeLevelRequirements();
}

void LevelEntryFlow::checkChallengeLevelRequirements() {
    const bool hasEnergy = PlayerData::instance().energy().value_ >= level_.information()->energy_consumption();
    if (!hasEnergy) return showRecoverEnergyPanel();
    if (level_.remainingAttempts() == 0) return showMaxTimesReachedMessageBox();
    constexpr bool kUseDiamond = false;
    challengeLevel(kUseDiamond);
}

/// Returns whether `checkAndEnterBattle()` would start the battle or the sweep (auto-complete) right away.
bool LevelEntryFlow::areRequirementsMet() const {
    if (isSweep_) return level_.battleButtonStatus().type == BattleButtonType::kSweep;
    const bool hasEnergy = PlayerData::instance().energy().value_ >= level_.information()->energy_consumption();
    return hasEnergy && level_.remainingAttempts() != 0;
}

/// Starts the sweep (auto-complete), or offers the missing energy, attempts or tokens for sale. First checks whether
/// sweeps are unlocked, so that the player doesn't buy anything that can't be used yet.
void LevelEntryFlow::checkLevelClearRequirements() {
    if (!panel::checkFeatureUnlocked(*this, pb::entity::game::event_data::LEVEL_CLEAR)) return;
    const SweepButtonState sweepState = level_.battleButtonStatus();
    switch (sweepState.type) {
        case BattleButtonType::kSweep:
            return safeCallFunction(sweepCallback, level_, sweepState.count);
        case BattleButtonType::kBuyTokens:
            return showAskPurchaseTokenMessageBox(sweepState.count);
        case BattleButtonType::kRecoverEnergy:
            return showRecoverEnergyPanel();
        case BattleButtonType::kReset:
            return showMaxTimesReachedMessageBox();
        default:
            return;
    }
}

/// Starts the battle. On the player's first attempt at the stage, shows its dialogue first.
void LevelEntryFlow::challengeLevel(bool useDiamond) {
    const auto row = level_.information();
    const bool hasDialogue = !row->dialogue_class_ids_before_fight().empty() && level_.progress()->firstTimeChallenge;
    if (!hasDialogue) return startBattle(useDiamond);
    if (!conversationPanel_)
        conversationPanel_ = uniqued_from_object(createNode<panel::conversation::ConversationPanel>());
    if (!conversationPanel_) return startBattle(useDiamond);
    conversationPanel_->closedCallback = [this, useDiamond](int) { startBattle(useDiamond); };
    conversationPanel_->setDialogues(row->dialogue_class_ids_before_fight());
    addChild(conversationPanel_.get());
}

void LevelEntryFlow::startBattle(bool useDiamond) { safeCallFunction(challengeCallback, level_, useDiamond); }

// --- Missing energy, attempts, tokens or diamonds

bool LevelEntryFlow::requireDiamonds(unsigned price, std::function<void()> onCancelled) {
    const bool hasDiamonds = PlayerData::instance().itemQuantityForClassId(kDiamond) >= price;
    if (hasDiamonds) return true;
    showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND, std::move(onCancelled));
    return false;
}

void LevelEntryFlow::showRecoverEnergyPanel() {
    if (!recoverPanel_) {
        recoverPanel_ = uniqued_from_object(createNode<panel::recover::RecoverPanel>(panel::recover::kEnergy));
        if (!recoverPanel_) return LOG_ERROR("can't create the recover panel");
        recoverPanel_->closedCallback = [this](int reason) { onRecoverPanelClosed(reason); };
    }
    addChild(recoverPanel_.get());
}

void LevelEntryFlow::onRecoverPanelClosed(int reason) {
    if (reason == panel::recover::kGoElsewhere) return routes::toArena();  // arena battles cost morale, not energy
    if (reason == panel::recover::kUseItem) return invokeItemUse();
    constexpr bool kInstantConsume = true;
    if (reason == panel::recover::kPayDiamonds)
        purchase(kEnergyRecovery, 1, kInstantConsume, MiscConfig::instance()->diamondForEnergyRecovery());
}

void LevelEntryFlow::showMaxTimesReachedMessageBox() {
    const auto row = level_.information();
    const bool isTrialLevel = row->conditional_type() != 0;
    if (isTrialLevel) {  // attempts in the activity hub's campaigns can't be bought
        showNotification(localizedString("NO_ENOUGH_CHALLENGE_TIMES"));
        return;
    }
    const std::uint32_t resetCount = level_.progress()->resetTimes;
    const std::uint32_t price =
        MiscConfig::instance()->diamondForResetChallengeTimes(resetCount, row->extra_challenge_diamonds());
    auto* const box = showQuestionMessageBox(utility::formatText("PATTERN_RESET_MAX_TIMES", price, resetCount));
    if (!box) return;
    box->setButtons("BUY", "ABORT", [this, price](Buttons button) {
        if (button == kOk) purchaseAttempts(price);
    });
}

void LevelEntryFlow::showAskPurchaseTokenMessageBox(unsigned tokenCount) {
    const auto& shop = *asset_mgr::ShopItemInfoManager::instance();
    if (!shop.informationForClassId(kSweepToken)) {
        showNotification(localizedString("NO_ENOUGH_LEVEL_CLEAR_TOKEN"));
        return;
    }
    const std::string name = shop.nameForClassId(kSweepToken);
    const std::uint32_t price = shop.diamondForClassId(kSweepToken) * tokenCount;
    auto* const box = showQuestionMessageBox(
        utility::formatText("PATTERN_PURCHASE_LEVEL_CLEAR_TOKEN", name, price, tokenCount, name));
    if (!box) return;
    box->setButtons("BUY", "CANCEL", [this, price, tokenCount](Buttons button) {
        constexpr bool kInstantConsume = false;
        if (button == kOk) purchase(kSweepToken, tokenCount, kInstantConsume, price);
    });
}

// --- Purchases

void LevelEntryFlow::purchaseAttempts(unsigned price) {
    const bool canPay = requireDiamonds(price);
    if (!canPay) return;
    if (isSweep_) return invokeLevelReset();
    constexpr bool kUseDiamond = true;
    challengeLevel(kUseDiamond);
}

void LevelEntryFlow::purchase(std::uint32_t itemClassId, unsigned count, bool instantConsume, unsigned price) {
    const auto onCancelled = [this] { onPurchaseCancelled(); };
    const bool canPay = requireDiamonds(price, onCancelled);
    if (!canPay) return;
    const auto handleResponse = [this, itemClassId, count](const auto& response) {
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, count);
        onPurchased(response);
    };
    callServer<contract::shop_data::Purchase>(this, "PURCHASE_ITEM", handleResponse, {.onCancelled = onCancelled},
                                              itemClassId, count, instantConsume);
}

void LevelEntryFlow::invokeItemUse() {
    const auto handleResponse = [this](const contract::user_data::ItemUse& response) {
        const auto& messages = response.result().result();
        if (!messages.empty()) showNotification(messages.Get(0));
        TalkingDataSdk::instance().itemUseFinished(kEnergyRecovery, 1);
        onPurchased(response);
    };
    callServer<contract::user_data::ItemUse>(this, "USING_ITEM", handleResponse,
                                             {.onCancelled = [this] { onPurchaseCancelled(); }}, kEnergyRecovery, 1u);
}

void LevelEntryFlow::invokeLevelReset() {
    const auto handleResponse = [this](const auto& response) { onPurchased(response); };
    const panel::ServerCallOptions defaultOptions;
    callServer<contract::battle_data::LevelReset>(this, "RESET_LEVEL", handleResponse, defaultOptions,
                                                  level_.levelClassId);
}

void LevelEntryFlow::onPurchased(const net::remote_api::Contract& response) {
    safeCallFunction(purchasedCallback);
    if (!response.isCancellationRequested()) checkAndEnterBattle();
}

/// Offers the purchase again. Does nothing if the requirements have been met since: `checkAndEnterBattle` would then
/// start the battle, although the player has cancelled.
void LevelEntryFlow::onPurchaseCancelled() {
    if (level_.exists() && !areRequirementsMet()) checkAndEnterBattle();
}

}  // namespace qorv::scene::campaign
