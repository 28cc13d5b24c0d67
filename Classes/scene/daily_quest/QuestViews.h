// Views of the daily quest scene: the list of quests, and the progress bar with its chests.
#pragma once
#include <array>

#include "Entity/Game/UserData/DailyTaskData.pb.h"
#include "control/Decorations.h"
#include "control/NumberLabels.h"
#include "control/tableview/GridList.h"

namespace qorv::scene::daily_quest {

using pb::entity::game::user_data::DailyTaskBonus;
using pb::entity::game::user_data::DailyTaskItem;
using pb::entity::game::user_data::DailyTaskOutputData;

// --- Quests

class QuestListItemLayer : public LayoutWidget<QuestListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::daily_quest::QuestListItemLayer";
    static constexpr auto kLayout = "interface/%s/daily_quest_scene/fragment/quest_list_item";
    static void bind(Binding<QuestListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(contentLabel_), LAYOUT_MEMBER(percentLabel_)});
    }
    void setTaskItem(const DailyTaskItem& quest);

private:
    Owned<engine::TextLabel> contentLabel_;
    Owned<engine::TextLabel> percentLabel_;
};

/// Lists the quests in two columns. The quests themselves are in the game's tables; the server only sends their
/// progress.
class QuestListView
    : public control::tableview::GridList<QuestListView, QuestListItemLayer, 2, TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::daily_quest::QuestListView";
    static void bind(Binding<QuestListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    /// Returns false if the quest table can't be loaded.
    bool init() override;
    void refreshWithData(const DailyTaskOutputData& data);

    unsigned recordCount() const { return unsigned(quests_.daily_task_items_size()); }
    void showRecord(QuestListItemLayer& row, unsigned record) {
        row.setTaskItem(quests_.daily_task_items(int(record)));
    }

private:
    DailyTaskItem::All quests_;
};

// --- Progress bar with treasure chests

class TreasureBox : public LayoutWidget<TreasureBox> {
public:
    enum State { kClosed, kReady, kOpened, kOpening };
    static constexpr auto kClass = "scene::daily_quest::TreasureBox";
    static void bind(Binding<TreasureBox>& binding) {
        binding.buttonHandlers(&TreasureBox::clickedCallback, {{"onItemClicked", 0}});
    }
    /// Called when the player taps the chest, whatever its state: the server decides whether the chest can be opened.
    std::function<void(int)> clickedCallback;
    void setState(State state);
};

/// Section of the progress bar, with a chest at its end.
class ProgressNode : public LayoutWidget<ProgressNode> {
public:
    static constexpr auto kClass = "scene::daily_quest::ProgressNode";
    static void bind(Binding<ProgressNode>& binding) {
        binding.members({LAYOUT_MEMBER(progressBar_), LAYOUT_MEMBER(treasureBox_), LAYOUT_MEMBER(shiningNode_)});
        binding.widgetClasses<TreasureBox, control::AutoAnimateNode>();
    }
    void onLayoutLoaded();
    void setProgress(float percent, bool isChestOpened);
    void setClickedCallback(std::function<void()> callback);

private:
    Owned<engine::Sprite> progressBar_;  // picture of the full bar; replaced with `bar_` at run time
    Owned<engine::ProgressBar> bar_;
    Owned<TreasureBox> treasureBox_;
    Owned<control::AutoAnimateNode> shiningNode_;
};

// --- Main view

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kInstruction, kExit };

    static constexpr auto kClass = "scene::daily_quest::MainUi";
    static constexpr auto kLayout = "interface/%s/daily_quest_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(progressNode1_), LAYOUT_MEMBER(progressNode2_), LAYOUT_MEMBER(progressNode3_),
                         LAYOUT_MEMBER(progressNode4_), LAYOUT_MEMBER(progressNode5_), LAYOUT_MEMBER(progressNode6_),
                         LAYOUT_MEMBER(pointValueNode_), LAYOUT_MEMBER(questListView_)});
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onInstructionButtonClicked", kInstruction}, {"onExitButtonClicked", kExit}});
        binding.widgetClasses<QuestListView, ProgressNode, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    /// Called when the player taps a chest. `points` is the number of points that the chest requires.
    std::function<void(std::uint32_t points)> chestClickedCallback;

    /// Returns null if the layout or the quest table can't be loaded.
    static MainUi* load();
    void onLayoutLoaded();
    void refreshWithData(const DailyTaskOutputData& data);
    /// Updates the state of a chest after a server response. Ignores chests that weren't in the data passed to the last
    /// `refreshWithData` call.
    void updateBonus(const DailyTaskBonus& bonus);
    void refreshProgressNodes();

private:
    bool bonusTakenForPoint(std::uint32_t points) const;
    std::array<ProgressNode*, 6> progressNodes() const;

    DailyTaskOutputData data_;
    Owned<ProgressNode> progressNode1_;
    Owned<ProgressNode> progressNode2_;
    Owned<ProgressNode> progressNode3_;
    Owned<ProgressNode> progressNode4_;
    Owned<ProgressNode> progressNode5_;
    Owned<ProgressNode> progressNode6_;
    Owned<engine::Node> pointValueNode_;
    Owned<control::LabelAtlasWithKerning> pointLabel_;
    Owned<QuestListView> questListView_;
};

}  // namespace qorv::scene::daily_quest
