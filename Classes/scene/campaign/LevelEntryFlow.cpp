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
#include "panel/OpenFeature.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"

namespace qorv::scene::campaign {

namespace contract = net::remote_api::contract::game;
using asset_mgr::MiscConfig;
using campaign_data::BattleButtonType;
using campaign_data::CampaignData;
using campaign_data::SweepOffer;
using panel::callServer;
using user_data::PlayerData;
using utility::localizedString;

ReplayDataPtr battleAt(const LevelRef& level, bool hasStory) {
    const auto* const before = level.progress();
    const auto row = level.information();
    return user_data::ReplayData::replayDataForCampaign(
        nullptr, level.campaignClassId, before ? before->rating : 0, before && before->firstTimeChallenge,
        row && hasStory ? row->dialogue_class_ids_after_fight() : google::protobuf::RepeatedField<std::uint32_t>());
}

panel::ServerCallOptions LevelEntryFlow::callOptions(const LevelRef& level) {
    const std::string id = std::to_string(level.levelClassId);
    const auto began = [this, id] {
        lastEntry_.isResponseLost = false;
        TalkingDataSdk::instance().campaignBegan(id.c_str());
    };
    const auto failed = [this, id](const net::remote_api::Error& error) {
        lastEntry_.isResponseLost = error.kind() != net::remote_api::Error::kContactError;
        TalkingDataSdk::instance().campaignFailed(id.c_str(), "network");
        return false;
    };
    return {.began = began, .failed = failed};
}

void LevelEntryFlow::enter(const LevelRef& level, bool isSweep) {
    level_ = level;
    isSweep_ = isSweep;
    // If the response was lost, repeat the same request without checking the requirements: a background sync may
    // already have deducted the energy. However, if the player still has to pay diamonds, ask for confirmation again.
    const bool needsConfirmation =
        lastEntry_.useDiamond && level.exists() && level.progress()->resetTimes == lastEntry_.resetTimes;
    if (isLastEntryRepeated() && !needsConfirmation) return startEntry(lastEntry_);
    checkAndEnterBattle();
}

bool LevelEntryFlow::isLastEntryRepeated() const {
    return lastEntry_.isResponseLost && lastEntry_.level == level_ && lastEntry_.isSweep == isSweep_;
}

void LevelEntryFlow::startEntry(Entry entry) {
    const auto start = entry.start;
    lastEntry_ = std::move(entry);
    start();
}

void LevelEntryFlow::checkAndEnterBattle() {
    if (!level_.exists()) return LOG_INFO("currentLevel return NULL!");
    if (isSweep_)
        checkLevelClearRequirements();
    else
        checkChallengeLevelRequirements();
}

void LevelEntryFlow::checkChallengeLevelRequirements() {
    if (PlayerData::instance().energy().value_ < level_.information()->energy_consumption())
        return showRecoverEnergyPanel();
    if (level_.triesLeft() == 0) return showMaxTimesReachedMessageBox();
    challengeLevel(false);
}

/// Returns whether `checkAndEnterBattle()` would start the battle or the sweep.
bool LevelEntryFlow::areRequirementsMet() const {
    if (isSweep_) return level_.battleButtonStatus().type == BattleButtonType::kSweep;
    return PlayerData::instance().energy().value_ >= level_.information()->energy_consumption() &&
           level_.triesLeft() != 0;
}

/// First checks whether sweeps are unlocked, so that the player doesn't buy anything that can't be used yet.
void LevelEntryFlow::checkLevelClearRequirements() {
    if (!panel::isFeatureOpen(*this, pb::entity::game::event_data::LEVEL_CLEAR)) return;
    const SweepOffer offer = level_.battleButtonStatus();
    switch (offer.type) {
        case BattleButtonType::kSweep:
            return startEntry({.level = level_, .isSweep = true, .start = [this, level = level_, count = offer.count] {
                                   safeCallFunction(sweepCallback, level, count);
                               }});
        case BattleButtonType::kBuyTokens:
            return showAskPurchaseTokenMessageBox(offer.count);
        case BattleButtonType::kRecoverEnergy:
            return showRecoverEnergyPanel();
        case BattleButtonType::kReset:
            return showMaxTimesReachedMessageBox();
        default:
            return;
    }
}

/// Starts the battle. If the player has never fought in this stage, first shows its dialogue.
void LevelEntryFlow::challengeLevel(bool useDiamond) {
    const auto row = level_.information();
    const auto go = [this, useDiamond](int = 0) {
        startEntry({.level = level_,
                    .useDiamond = useDiamond,
                    .resetTimes = level_.progress()->resetTimes,
                    .start = [this, level = level_, battle = battleAt(level_), useDiamond] {
                        safeCallFunction(challengeCallback, level, battle, useDiamond);
                    }});
    };
    if (row->dialogue_class_ids_before_fight().empty() || !level_.progress()->firstTimeChallenge) return go();
    if (!conversationPanel_)
        conversationPanel_ = uniqued_from_object(createNode<panel::conversation::ConversationPanel>());
    if (!conversationPanel_) return go();
    conversationPanel_->closedCallback = go;
    conversationPanel_->setDialogues(row->dialogue_class_ids_before_fight());
    addChild(conversationPanel_.get());
}

// --- Missing energy, attempts, tokens or diamonds

bool LevelEntryFlow::hasDiamonds(unsigned price, std::function<void()> cancelled) {
    if (PlayerData::instance().itemQuantityForClassId(kDiamond) >= price) return true;
    showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND, std::move(cancelled));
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
    if (reason == panel::recover::kGo) return routes::toArena();
    if (reason == panel::recover::kByItem) return invokeItemUse();
    if (reason == panel::recover::kByDiamonds)
        purchase(kEnergyRecovery, 1, true, MiscConfig::instance()->diamondForEnergyRecovery());
}

void LevelEntryFlow::showMaxTimesReachedMessageBox() {
    const auto row = level_.information();
    if (row->conditional_type() != 0) {  // attempts in the activity hub's campaigns can't be bought
        showNotification(localizedString("NO_ENOUGH_CHALLENGE_TIMES"));
        return;
    }
    const std::uint32_t resets = level_.progress()->resetTimes;
    const std::uint32_t price =
        MiscConfig::instance()->diamondForResetChallengeTimes(resets, row->extra_challenge_diamonds());
    auto* const box = showQuestionMessageBox(utility::formatText("PATTERN_RESET_MAX_TIMES", price, resets));
    if (!box) return;
    box->setAnswers("BUY", "ABORT", [this, price](Buttons button) {
        if (button != kOk) return;
        if (isLastEntryRepeated()) return startEntry(lastEntry_);
        const bool isResetRepeated =
            isSweep_ && panel::wasResponseLost<contract::battle_data::LevelReset>(this, level_.levelClassId);
        if (!isResetRepeated && !hasDiamonds(price)) return;
        if (isSweep_) return invokeLevelReset();
        challengeLevel(true);
    });
}

void LevelEntryFlow::showAskPurchaseTokenMessageBox(unsigned count) {
    const auto& shop = *asset_mgr::ShopItemInfoManager::instance();
    if (!shop.informationForClassId(kSweepToken)) {
        showNotification(localizedString("NO_ENOUGH_LEVEL_CLEAR_TOKEN"));
        return;
    }
    const std::string name = shop.nameForClassId(kSweepToken);
    const std::uint32_t price = shop.diamondForClassId(kSweepToken) * count;
    auto* const box =
        showQuestionMessageBox(utility::formatText("PATTERN_PURCHASE_LEVEL_CLEAR_TOKEN", name, price, count, name));
    if (!box) return;
    box->setAnswers("BUY", "CANCEL", [this, price, count](Buttons button) {
        if (button == kOk) purchase(kSweepToken, count, false, price);
    });
}

// --- Purchases

void LevelEntryFlow::purchase(std::uint32_t itemClassId, unsigned count, bool instantConsume, unsigned price) {
    const bool isRepeated =
        panel::wasResponseLost<contract::shop_data::Purchase>(this, itemClassId, count, instantConsume);
    if (!isRepeated && !hasDiamonds(price, [this] { onPurchaseCancelled(); })) return;
    const auto bought = [this, itemClassId, count](const auto&) {
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, count);
        onBought();
    };
    callServer<contract::shop_data::Purchase>(this, "PURCHASE_ITEM", bought,
                                              {.cancelled = [this] { onPurchaseCancelled(); }}, itemClassId, count,
                                              instantConsume);
}

void LevelEntryFlow::invokeItemUse() {
    const auto used = [this](const contract::user_data::ItemUse& answer) {
        if (!answer.result().result().empty()) showNotification(answer.result().result(0));
        TalkingDataSdk::instance().itemUseFinished(kEnergyRecovery, 1);
        onBought();
    };
    callServer<contract::user_data::ItemUse>(this, "USING_ITEM", used, {.cancelled = [this] { onPurchaseCancelled(); }},
                                             kEnergyRecovery, 1u);
}

void LevelEntryFlow::invokeLevelReset() {
    callServer<contract::battle_data::LevelReset>(
        this, "RESET_LEVEL", [this](const auto&) { onBought(); }, {}, level_.levelClassId);
}

void LevelEntryFlow::onBought() {
    safeCallFunction(boughtCallback);
    checkAndEnterBattle();
}

/// Offers the purchase again. However, if a background sync has already delivered what was missing, does nothing: the
/// battle must not start when the player cancels.
void LevelEntryFlow::onPurchaseCancelled() {
    if (level_.exists() && !areRequirementsMet()) checkAndEnterBattle();
}

}  // namespace qorv::scene::campaign
