#include "scene/battle_result/ClearResultPanel.h"

#include "Entity/Game/BattleData/LevelClearData.pb.h"
#include "Entity/Game/CampaignData/Level.pb.h"
#include "Entity/Game/ConditionalCampaignData/ConditionalCampaignClearData.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::battle_result {
namespace {

using utility::SoundManager;

constexpr unsigned kRewardsPerRow = 2;

std::string levelTitleOf(std::uint32_t campaignClassId, std::uint32_t levelClassId) {
    const auto campaign = asset_mgr::CampaignInfoManager::instance()->informationForClassId(campaignClassId);
    const auto level = campaign ? campaign->levelInformaitonForClassId(levelClassId) : nullptr;
    return level ? level->title() : "";
}

}  // namespace

LAYOUT_CLASS(ClearResultContent, "enter");
LAYOUT_CLASS(ClearResultUi);

void ClearResultUi::onLayoutLoaded() {
    initWidget(content_);
    scrollView_->setScrollBar(scrollBar_.get());
}

void ClearResultContent::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
    SoundManager::instance().playUiEffect(SoundManager::kWin);
}

template <class Output>
void ClearResultContent::setResult(std::uint32_t campaignClassId, std::uint32_t levelClassId, const Output& output) {
    titleLabel_->setText(utility::formatText("CLEAR_LEVEL_RESULT_TITLE", levelTitleOf(campaignClassId, levelClassId),
                                             output.challenge_times()));
    setLabelForNumber(coinLabel_.get(), output.gain_coin(), "+");
    setLabelForNumber(experienceLabel_.get(), output.player_exps(), "+");

    clear();
    const auto& rewards = output.lottery_items();
    LOG_INFO("Number of rewards:%d", rewards.size());
    // Round up, because the last row can have a single reward.
    const int rowCount = (rewards.size() + 1) / int(kRewardsPerRow);
    adjustHeightOfRewardBlock(float(rowCount) * rowHeight_);
    unsigned index = 0;
    for (const auto& reward : rewards) addReward(reward, index++);
}

template void ClearResultContent::setResult(std::uint32_t, std::uint32_t,
                                            const pb::entity::game::battle_data::LevelClearOutputData&);
template void ClearResultContent::setResult(
    std::uint32_t, std::uint32_t,
    const pb::entity::game::conditional_campaign_data::ConditionalCampaignClearOutputData&);

void ClearResultContent::clear() {
    for (const auto& item : items_) {
        item->removeFromParent();
        itemPool_.free(item.get());
    }
    items_.clear();
}

/// Changes the height of the reward list and moves the nodes above it accordingly.
void ClearResultContent::adjustHeightOfRewardBlock(float height) {
    const engine::Size oldSize = rewardItemNode_->contentSize();
    const float heightChange = height - oldSize.height;
    const engine::Point offset{0, heightChange};
    rewardItemNode_->setContentSize({oldSize.width, height});
    rewardTitleNode_->setPosition(rewardTitleNode_->position() + offset);
    titleBlockNode_->setPosition(titleBlockNode_->position() + offset);
    setContentSize({contentSize().width, contentSize().height + heightChange});
}

void ClearResultContent::addReward(const pb::entity::common::Looted& reward, unsigned index) {
    const auto item = itemPool_.alloc();
    if (!item) return;
    item->setLooted(reward);
    item->showWithoutAnimation();
    const engine::Size listSize = rewardItemNode_->contentSize();
    const engine::Size itemSize = item->contentSize();
    const bool isInLeftColumn = index % kRewardsPerRow == 0;
    const unsigned rowIndex = index / kRewardsPerRow;  // counted from the top
    const engine::Point center{listSize.width * (isInLeftColumn ? 0.25f : 0.75f),
                               listSize.height - (float(rowIndex) + 0.5f) * rowHeight_};
    item->setPosition(center - engine::Point{itemSize.width / 2, itemSize.height / 2});
    rewardItemNode_->addChild(item.get());
    items_.push_back(item);
}

}  // namespace qorv::scene::battle_result
