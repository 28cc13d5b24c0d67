// Scrolling lists of a campaign's chapters and of a chapter's stages (levels).
#pragma once
#include "scene/campaign/LevelIcon.h"
#include "utility/NodePool.h"

namespace qorv::scene::campaign {

class ChapterIcon : public LayoutWidget<ChapterIcon, control::StripIcon> {
public:
    static constexpr auto kClass = "scene::campaign::ChapterIcon";
    static constexpr auto kLayout = "interface/%s/campaign_scene/fragment/chapter_icon";
    static void bind(Binding<ChapterIcon>& binding) { binding.members({LAYOUT_MEMBER(titleLabel_)}); }
    void setTitle(const std::string& title) { titleLabel_->setText(title); }

private:
    Owned<engine::TextLabel> titleLabel_;
};

class ChapterListScrollView
    : public LayoutWidget<ChapterListScrollView,
                          control::WithTouchPriority<control::IconStrip, TouchPriority::kSceneScrollViews>> {
public:
    static constexpr auto kClass = "scene::campaign::ChapterListScrollView";

    /// Creates an icon for each chapter. All chapters are disabled until `refresh` finds the player's progress.
    void setCampaign(std::uint32_t campaignClassId);
    void refresh();
    // These functions also select the chapter that they scroll to.
    void scrollToFirstChapter();
    void scrollToLastAvailableChapter();

private:
    std::uint32_t campaignClassId_ = 0;
};

/// List of a chapter's stages. A tap on a stage expands or collapses it. Several stages can be expanded at once.
class LevelListScrollView
    : public LayoutWidget<LevelListScrollView,
                          control::WithTouchPriority<control::IconStrip, TouchPriority::kActivityLists>> {
public:
    static constexpr auto kClass = "scene::campaign::LevelListScrollView";

    /// Called when the player taps a stage's battle button or sweep (auto-complete) button.
    BattleButtonCallback battleCallback;
    RewardItemCallback rewardItemClickedCallback;

    void onEnter() override;

    void showChapter(std::uint32_t campaignClassId, std::uint32_t chapterIndex);
    /// Updates all stages to reflect the player's progress, energy and items.
    void refresh(float = 0);
    LevelIcon* levelIcon(unsigned index) const { return static_cast<LevelIcon*>(icon(index)); }

    void scrollToFirstLevel();
    void scrollToLastAvailableLevel(float seconds = kScrollSeconds);
    /// Returns false if the stage isn't in this chapter.
    bool scrollToLevelClassId(std::uint32_t levelClassId, float seconds = kScrollSeconds);

private:
    void onIconTapped(unsigned index) override { levelIcon(index)->toggle(); }
    LevelIcon* createIcon();

    utility::NodePool<LevelIcon> iconPool_{[this] { return createIcon(); }};
};

}  // namespace qorv::scene::campaign
