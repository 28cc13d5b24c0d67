// The two strips of a campaign: its chapters, and the levels of one of them. They know nothing of the scene around
// them.
#pragma once
#include "scene/campaign/LevelIcon.h"
#include "utility/NodePool.h"

namespace qorv::scene::campaign {

class ChapterIcon : public LayoutWidget<ChapterIcon, control::StripIcon> {
public:
    static constexpr auto kClass = "scene::campaign::ChapterIcon";
    static constexpr auto kLayout = "interface/%s/campaign_scene/fragment/chapter_icon";
    static void bind(Binding<ChapterIcon>& b) { b.members({BOUND(titleLabel_)}); }
    void setTitle(const std::string& title) { titleLabel_->setText(title); }

private:
    Owned<engine::TextLabel> titleLabel_;
};

class ChapterListScrollView
    : public LayoutWidget<ChapterListScrollView, control::WithTouchPriority<control::IconStrip, kSceneScrollViews>> {
public:
    static constexpr auto kClass = "scene::campaign::ChapterListScrollView";

    /// All chapters are closed, until `refresh` finds the player's progress.
    void setCampaign(std::uint32_t campaignClassId);
    void refresh();
    // The chapter that comes into sight is chosen.
    void scrollToFirstChapter();
    void scrollToLastAvailableChapter();

private:
    std::uint32_t campaignClassId_ = 0;
};

/// Each tap unfolds a level or folds it again, whatever the others do.
class LevelListScrollView
    : public LayoutWidget<LevelListScrollView, control::WithTouchPriority<control::IconStrip, kActivityLists>> {
public:
    static constexpr auto kClass = "scene::campaign::LevelListScrollView";

    /// A button of a level was pressed.
    BattleButtonCallback battleCallback;
    RewardItemCallback rewardItemClickedCallback;

    void onEnter() override;

    void showChapter(std::uint32_t campaignClassId, std::uint32_t chapterIndex);
    /// From the player's progress and purse.
    void refresh();
    LevelIcon* levelIcon(unsigned index) const { return static_cast<LevelIcon*>(icon(index)); }

    void scrollToFirstLevel();
    void scrollToLastAvailableLevel(float seconds = kSeconds);
    /// False for one that is not in this chapter.
    bool scrollToLevelClassId(std::uint32_t levelClassId, float seconds = kSeconds);

private:
    void onIconTapped(unsigned index) override { levelIcon(index)->toggle(); }
    LevelIcon* makeIcon();
    /// It grows by itself, and with it what the sweep buttons offer.
    void followEnergy(float);

    std::uint32_t energyShown_ = 0;
    utility::NodePool<LevelIcon> spares_{[this] { return makeIcon(); }};
};

}  // namespace qorv::scene::campaign
