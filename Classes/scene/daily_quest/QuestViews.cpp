#include "scene/daily_quest/QuestViews.h"

#include <algorithm>

#include "asset_mgr/Table.h"
#include "control/AtlasNumber.h"
#include "control/SpriteReplacements.h"
#include "scene/daily_quest/Tiers.h"
#include "utility/Labels.h"

namespace qorv::scene::daily_quest {

LAYOUT_CLASS(QuestListItemLayer, "normal_5", "completed_5", "normal_10", "completed_10");
LAYOUT_CLASS(QuestListView);
LAYOUT_CLASS(TreasureBox, "disable", "active", "opened", "opening");
LAYOUT_CLASS(ProgressNode, "disable", "active");
LAYOUT_CLASS(MainUi);

// --- Quests

void QuestListItemLayer::setTaskItem(const DailyTaskItem& quest) {
    // A quest earns either 5 or 10 points. The layout has separate timelines for the two.
    const bool earnsFivePoints = quest.active_point() == 5;
    if (earnsFivePoints)
        playTimeline(quest.is_archived() ? "completed_5" : "normal_5");
    else
        playTimeline(quest.is_archived() ? "completed_10" : "normal_10");
    contentLabel_->setText(quest.task_name());
    setLabelForFraction(percentLabel_.get(), quest.complete_times(), quest.target_times());
}

bool QuestListView::init() {
    return GridList::init() && asset_mgr::loadTable("%s/information/item/daily_task_list.bin", quests_);
}

/// Merges the progress from the server into the quests from the game's tables.
void QuestListView::refreshWithData(const DailyTaskOutputData& data) {
    auto& quests = *quests_.mutable_daily_task_items();
    for (const DailyTaskItem& newQuest : data.daily_task_items()) {
        const auto it = std::find_if(quests.begin(), quests.end(),
                                     [&](const DailyTaskItem& quest) { return quest.task_no() == newQuest.task_no(); });
        if (it != quests.end()) *it = newQuest;
    }
    reloadInPlace();
}

// --- Progress bar with treasure chests

void TreasureBox::setState(State state) {
    constexpr const char* kTimelines[] = {"disable", "active", "opened", "opening"};
    playTimeline(kTimelines[state]);
}

void ProgressNode::onLayoutLoaded() {
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
    const bool isChestOpened = false;
    setProgress(0, isChestOpened);
}

void ProgressNode::setProgress(float percent, bool isChestOpened) {
    const bool isFull = percent >= 100;
    const bool canOpenChest = isFull && !isChestOpened;
    playTimeline(isFull ? "active" : "disable");
    if (canOpenChest)
        treasureBox_->setState(TreasureBox::kReady);
    else
        treasureBox_->setState(isFull ? TreasureBox::kOpened : TreasureBox::kClosed);
    shiningNode_->setVisible(canOpenChest);
    bar_->setPercentage(percent);
}

void ProgressNode::setClickedCallback(std::function<void()> callback) {
    treasureBox_->clickedCallback = [callback = std::move(callback)](int) { callback(); };
}

// --- Main view

MainUi* MainUi::load() {
    MainUi* const view = LayoutWidget::load();
    const bool hasQuestList = view && view->questListView_;  // the list is null if the quest table can't be loaded
    return hasQuestList ? view : nullptr;
}

void MainUi::onLayoutLoaded() {
    constexpr unsigned kDigitOverlap = 0;
    pointLabel_ = control::addNumberLabel(*pointValueNode_, "font/num_14.plist", kDigitOverlap);
    initWidget(questListView_);
    for (std::size_t i = 0; i < std::size(kTiers); ++i) {
        ProgressNode* const progressNode = progressNodes()[i];
        progressNode->onLayoutLoaded();
        progressNode->setClickedCallback([this, i] { safeCallFunction(chestClickedCallback, kTiers[i].points); });
    }
}

void MainUi::refreshWithData(const DailyTaskOutputData& data) {
    data_ = data;
    refreshProgressNodes();
    questListView_->refreshWithData(data);
}

void MainUi::updateBonus(const DailyTaskBonus& bonus) {
    for (DailyTaskBonus& storedBonus : *data_.mutable_bonus_details())
        if (storedBonus.active_point() == bonus.active_point()) storedBonus = bonus;
}

void MainUi::refreshProgressNodes() {
    const auto points = float(data_.total_active_point());
    setLabel(pointLabel_.get(), data_.total_active_point());
    // Each section of the bar covers the points from the previous chest to its own chest.
    float firstPoints = 0;
    for (std::size_t i = 0; i < std::size(kTiers); ++i) {
        const auto lastPoints = float(kTiers[i].points);
        const float progress = std::clamp((points - firstPoints) / (lastPoints - firstPoints), 0.0f, 1.0f);
        const bool isChestOpened = bonusTakenForPoint(kTiers[i].points);
        progressNodes()[i]->setProgress(progress * 100, isChestOpened);
        firstPoints = lastPoints;
    }
}

bool MainUi::bonusTakenForPoint(std::uint32_t points) const {
    const auto& bonuses = data_.bonus_details();
    const auto it = std::find_if(bonuses.begin(), bonuses.end(),
                                 [&](const DailyTaskBonus& bonus) { return bonus.active_point() == points; });
    return it != bonuses.end() && it->has_got();
}

std::array<ProgressNode*, 6> MainUi::progressNodes() const {
    return {progressNode1_.get(), progressNode2_.get(), progressNode3_.get(),
            progressNode4_.get(), progressNode5_.get(), progressNode6_.get()};
}

}  // namespace qorv::scene::daily_quest
