#include "scene/arena/TimeRewardPanel.h"

#include "Entity/Game/UserData/Item.pb.h"
#include "asset_mgr/ItemInfoManager.h"
#include "user_data/ItemData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::arena {

using utility::formatText;
using utility::localizedString;

LAYOUT_CLASS(TimeRewardCatalogFilterControl);
LAYOUT_CLASS(TimeRewardRuleItem);
LAYOUT_CLASS(TimeRewardRule);
LAYOUT_CLASS(TimeRewardUi, "enter", "slide_to_rule", "slide_to_list", "exit_on_rule", "exit_on_list");

namespace {

/// Returns the rewards for a rank. The item table stores them as the contents of a pack. Returns null if there is no
/// pack for this rank.
std::shared_ptr<const reward_list::Loots> findRewardsOfRank(std::uint32_t rank) {
    constexpr std::uint32_t kPackagesOffset = 18000;  // the package for rank 1 has the ID 18001
    const std::uint32_t packageClassId = kPackagesOffset + rank;
    const auto row = asset_mgr::ItemInfoManager::instance()->informationForClassId(packageClassId);
    const bool isPackage = row && row->item_type() == pb::entity::game::user_data::Item::Pack;
    if (!isPackage) return nullptr;
    return std::make_shared<reward_list::Loots>(row->rewards());
}

}  // namespace

void TimeRewardRuleItem::onLayoutLoaded(unsigned rank) {
    rankLabel_->setText(formatText("RANK_TITLE", rank));
    moneyNode_->setVisible(false);
    diamondNode_->setVisible(false);
    const auto rewards = findRewardsOfRank(rank);
    if (!rewards) return;
    const auto showQuantity = [](engine::Node& node, engine::TextLabel* label, std::uint32_t quantity) {
        node.setVisible(true);
        setLabelForNumber(label, quantity, "x ");
    };
    for (const auto& reward : *rewards) {
        if (reward.item_class_id() == kCoin) showQuantity(*moneyNode_, moneyLabel_.get(), reward.quantity());
        if (reward.item_class_id() == kDiamond) showQuantity(*diamondNode_, diamondLabel_.get(), reward.quantity());
    }
}

void TimeRewardRule::onLayoutLoaded() {
    unsigned rank = 0;
    for (TimeRewardRuleItem* const item :
         {ruleItem1_.get(), ruleItem2_.get(), ruleItem3_.get(), ruleItem4_.get(), ruleItem5_.get(), ruleItem6_.get(),
          ruleItem7_.get(), ruleItem8_.get(), ruleItem9_.get(), ruleItem10_.get()})
        item->onLayoutLoaded(++rank);
}

void TimeRewardUi::onLayoutLoaded() {
    initWidget(rewardListView_);
    initWidget(rule_);
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](TimeRewardCatalog tab) { onFilterChanged(tab); };
}

void TimeRewardUi::onEnter() {
    PopupWithMessageBoxes::onEnter();
    catalogFilterControl_->setFilter(kRule);
    ruleScrollView_->scrollToTop();
}

const char* TimeRewardUi::exitTimeline() const {
    return catalogFilterControl_->filter() == kRule ? "exit_on_rule" : "exit_on_list";
}

void TimeRewardUi::refreshWithRank(std::uint32_t rank, std::uint32_t bestRank) {
    constexpr std::uint32_t kMaxRankWithRewards = 1000;
    setLabel(bestLabel_.get(), bestRank, localizedString("BEST_RECORD"));
    hasRewards_ = false;
    if (rank > kMaxRankWithRewards) {
        const std::uint32_t missingRanks = rank - kMaxRankWithRewards;
        rewardListView_->setLootList(nullptr);
        return descriptionLabel_->setText(formatText("TIME_REWARD_UNAVAILABLE_%u", missingRanks));
    }
    if (const auto rewards = findRewardsOfRank(rank)) {
        rewardListView_->setLootList(rewards);
        hasRewards_ = true;
    }
    descriptionLabel_->setText(formatText("TIME_REWARD_AVAILABLE_%u", rank));
}

void TimeRewardUi::onFilterChanged(TimeRewardCatalog tab) {
    if (tab == kRule) return playTimeline("slide_to_rule");
    if (hasRewards_) return playTimeline("slide_to_list");
    showNotification(localizedString("NO_REWARD"));
    catalogFilterControl_->setFilter(kRule);
}

}  // namespace qorv::scene::arena
