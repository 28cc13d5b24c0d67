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

panel::ServerCallOptions toldToAnalytics(const LevelRef& level) {
    const std::string id = std::to_string(level.levelClassId);
    return {.began = [id] { TalkingDataSdk::instance().campaignBegan(id.c_str()); },
            .failed =
                [id](const auto&) {
                    TalkingDataSdk::instance().campaignFailed(id.c_str(), "network");
                    return false;
                }};
}

std::shared_ptr<user_data::ReplayData> battleAt(const LevelRef& level, bool hasStory) {
    const auto* const before = level.progress();
    const auto row = level.information();
    return user_data::ReplayData::replayDataForCampaign(
        nullptr, level.campaignClassId, before ? before->rating : 0, before && before->firstTimeChallenge,
        row && hasStory ? row->dialogue_class_ids_after_fight() : google::protobuf::RepeatedField<std::uint32_t>());
}

void LevelEntryFlow::enter(const LevelRef& level, bool isSweep) {
    level_ = level;
    isSweep_ = isSweep;
    checkAndEnterBattle();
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

/// First checks whether sweeps are unlocked, so that the player doesn't buy anything that can't be used yet.
void LevelEntryFlow::checkLevelClearRequirements() {
    if (!panel::isFeatureOpen(*this, pb::entity::game::event_data::LEVEL_CLEAR)) return;
    const SweepOffer offer = level_.battleButtonStatus();
    switch (offer.type) {
        case BattleButtonType::kSweep:
            return safeCallFunction(sweepCallback, level_, offer.count);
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
    const auto go = [this, useDiamond](int = 0) { safeCallFunction(challengeCallback, level_, useDiamond); };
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
    if (reason == panel::recover::kByDiamonds &&
        hasDiamonds(MiscConfig::instance()->diamondForEnergyRecovery(), [this] { checkAndEnterBattle(); }))
        invokePurchase(kEnergyRecovery, 1, true);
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
        if (button != kOk || !hasDiamonds(price)) return;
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
        if (button == kOk && hasDiamonds(price, [this] { checkAndEnterBattle(); }))
            invokePurchase(kSweepToken, count, false);
    });
}

// --- Purchases

void LevelEntryFlow::invokePurchase(std::uint32_t itemClassId, unsigned count, bool instantConsume) {
    const auto bought = [this, itemClassId, count](const auto&) {
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, count);
        onBought();
    };
    callServer<contract::shop_data::Purchase>(this, "PURCHASE_ITEM", bought,
                                              {.cancelled = [this] { checkAndEnterBattle(); }}, itemClassId, count,
                                              instantConsume);
}

void LevelEntryFlow::invokeItemUse() {
    const auto used = [this](const contract::user_data::ItemUse& answer) {
        if (!answer.result().result().empty()) showNotification(answer.result().result(0));
        TalkingDataSdk::instance().itemUseFinished(kEnergyRecovery, 1);
        onBought();
    };
    callServer<contract::user_data::ItemUse>(this, "USING_ITEM", used, {.cancelled = [this] { checkAndEnterBattle(); }},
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

}  // namespace qorv::scene::campaign
