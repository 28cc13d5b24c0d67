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

constexpr unsigned kInRow = 2;

std::string titleOf(std::uint32_t campaignClassId, std::uint32_t levelClassId) {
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
    titleLabel_->setText(utility::formatText("CLEAR_LEVEL_RESULT_TITLE", titleOf(campaignClassId, levelClassId),
                                             output.challenge_times()));
    setLabelForNumber(coinLabel_.get(), output.gain_coin(), "+");
    setLabelForNumber(experienceLabel_.get(), output.player_exps(), "+");

    clear();
    const auto& loots = output.lottery_items();
    LOG_INFO("Number of rewards:%d", loots.size());
    adjustHeightOfRewardBlock(float((loots.size() + 1) / int(kInRow)) * rowHeight_);
    unsigned index = 0;
    for (const auto& looted : loots) addReward(looted, index++);
}

template void ClearResultContent::setResult(std::uint32_t, std::uint32_t,
                                            const pb::entity::game::battle_data::LevelClearOutputData&);
template void ClearResultContent::setResult(
    std::uint32_t, std::uint32_t,
    const pb::entity::game::conditional_campaign_data::ConditionalCampaignClearOutputData&);

void ClearResultContent::clear() {
    for (const auto& item : items_) {
        item->removeFromParent();
        spare_.free(item.get());
    }
    items_.clear();
}

/// Changes the height of the reward list and moves the nodes above it accordingly.
void ClearResultContent::adjustHeightOfRewardBlock(float height) {
    const engine::Size before = rewardItemNode_->contentSize();
    const engine::Point up{0, height - before.height};
    rewardItemNode_->setContentSize({before.width, height});
    rewardTitleNode_->setPosition(rewardTitleNode_->position() + up);
    titleBlockNode_->setPosition(titleBlockNode_->position() + up);
    setContentSize({contentSize().width, contentSize().height + up.y});
}

void ClearResultContent::addReward(const pb::entity::common::Looted& looted, unsigned index) {
    const auto item = spare_.alloc();
    if (!item) return;
    item->setLooted(looted);
    item->showAtOnce();
    const engine::Size list = rewardItemNode_->contentSize();
    const engine::Size size = item->contentSize();
    const engine::Point middle{list.width * (index % kInRow == 0 ? 0.25f : 0.75f),
                               list.height - (float(index / kInRow) + 0.5f) * rowHeight_};
    item->setPosition(middle - engine::Point{size.width / 2, size.height / 2});
    rewardItemNode_->addChild(item.get());
    items_.push_back(item);
}

}  // namespace qorv::scene::battle_result
