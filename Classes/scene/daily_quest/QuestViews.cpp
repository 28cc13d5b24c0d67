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
    constexpr std::uint32_t kSmall = 5;
    if (quest.active_point() == kSmall)
        playTimeline(quest.is_archived() ? "completed_5" : "normal_5");
    else
        playTimeline(quest.is_archived() ? "completed_10" : "normal_10");
    contentLabel_->setText(quest.task_name());
    setLabelForFraction(percentLabel_.get(), quest.complete_times(), quest.target_times());
}

bool QuestListView::init() {
    return GridList::init() && asset_mgr::loadTable("%s/information/item/daily_task_list.bin", quests_);
}

void QuestListView::refreshWithData(const DailyTaskOutputData& data) {
    auto& quests = *quests_.mutable_daily_task_items();
    for (const DailyTaskItem& told : data.daily_task_items()) {
        const auto quest = std::find_if(quests.begin(), quests.end(),
                                        [&](const DailyTaskItem& one) { return one.task_no() == told.task_no(); });
        if (quest != quests.end()) *quest = told;
    }
    reloadData();
}

// --- Progress bar

void TreasureBox::setState(State state) {
    constexpr const char* kTimelines[] = {"disable", "active", "opened", "opening"};
    playTimeline(kTimelines[state]);
}

void ProgressNode::onLayoutLoaded() {
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
    setProgress(0, false);
}

void ProgressNode::setProgress(float percent, bool taken) {
    const bool full = percent >= 100;
    playTimeline(full ? "active" : "disable");
    treasureBox_->setState(!full ? TreasureBox::kClosed : taken ? TreasureBox::kOpened : TreasureBox::kReady);
    shiningNode_->setVisible(full && !taken);
    bar_->setPercentage(percent);
}

void ProgressNode::setClickedCallback(std::function<void()> callback) {
    treasureBox_->clickedCallback = [callback = std::move(callback)](int) { callback(); };
}

// --- Main view

MainUi* MainUi::load() {
    MainUi* const loaded = LayoutWidget::load();
    return loaded && loaded->questListView_ ? loaded : nullptr;
}

void MainUi::onLayoutLoaded() {
    pointLabel_ = control::addNumberLabel(*pointValueNode_, "font/num_14.plist", 0);
    initWidget(questListView_);
    for (std::size_t i = 0; i < std::size(kTiers); ++i) {
        track()[i]->onLayoutLoaded();
        track()[i]->setClickedCallback([this, i] { safeCallFunction(boxCallback, kTiers[i].points); });
    }
}

void MainUi::refreshWithData(const DailyTaskOutputData& data) {
    data_ = data;
    refreshProgressNodes();
    questListView_->refreshWithData(data);
}

void MainUi::updateBonus(const DailyTaskBonus& bonus) {
    for (DailyTaskBonus& known : *data_.mutable_bonus_details())
        if (known.active_point() == bonus.active_point()) known = bonus;
}

void MainUi::refreshProgressNodes() {
    const auto points = float(data_.total_active_point());
    setLabel(pointLabel_.get(), data_.total_active_point());
    float begin = 0;
    for (std::size_t i = 0; i < std::size(kTiers); ++i) {
        const auto end = float(kTiers[i].points);
        const float share = std::clamp((points - begin) / (end - begin), 0.0f, 1.0f);
        track()[i]->setProgress(share * 100, bonusTakenForPoint(kTiers[i].points));
        begin = end;
    }
}

bool MainUi::bonusTakenForPoint(std::uint32_t points) const {
    const auto& bonuses = data_.bonus_details();
    const auto bonus = std::find_if(bonuses.begin(), bonuses.end(),
                                    [&](const DailyTaskBonus& one) { return one.active_point() == points; });
    return bonus != bonuses.end() && bonus->has_got();
}

std::array<ProgressNode*, 6> MainUi::track() const {
    return {progressNode1_.get(), progressNode2_.get(), progressNode3_.get(),
            progressNode4_.get(), progressNode5_.get(), progressNode6_.get()};
}

}  // namespace qorv::scene::daily_quest
