// Campaign view: the player's status bar, the chapters, and the selected chapter's stages (levels) in front of a
// background picture.
#pragma once
#include "control/PlayerInformationBar.h"
#include "scene/campaign/Lists.h"

namespace qorv::scene::campaign {

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit };

    static constexpr auto kClass = "scene::campaign::MainUi";
    static constexpr auto kLayout = "interface/%s/campaign_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(levelScrollView_), LAYOUT_MEMBER(chapterScrollView_),
                         LAYOUT_MEMBER(playerInformationBar_), LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(exitButton_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit}});
        binding.handlers({{"onLeftLevelScrollClicked", &MainUi::showFirstLevel},
                          {"onRightLevelScrollClicked", &MainUi::showLastLevel},
                          {"onLeftChapterScrollClicked", &MainUi::selectFirstChapter},
                          {"onRightChapterScrollClicked", &MainUi::selectLastChapter}});
        binding.widgetClasses<LevelListScrollView, ChapterListScrollView, control::PlayerInformationBar,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void(int button)> statusBarButtonCallback;
    /// Called after the player selects another chapter and its stages are loaded.
    std::function<void(std::uint32_t chapterIndex)> chapterShownCallback;

    void onLayoutLoaded();
    void setCampaign(std::uint32_t campaignClassId);
    /// Updates the player's status bar and the stages.
    void refresh();

    ChapterListScrollView* chapters() const { return chapterScrollView_.get(); }
    LevelListScrollView* levels() const { return levelScrollView_.get(); }
    engine::Node* exitButton() const { return exitButton_.get(); }

private:
    void chapterSelectionChanged(std::uint32_t chapterIndex);
    void fadeInSceneAvatar();
    void showFirstLevel() { levelScrollView_->scrollToFirstLevel(); }
    void showLastLevel() { levelScrollView_->scrollToLastAvailableLevel(); }
    void selectFirstChapter() { chapterScrollView_->scrollToFirstChapter(); }
    void selectLastChapter() { chapterScrollView_->scrollToLastAvailableChapter(); }

    std::uint32_t campaignClassId_ = 0;
    std::uint32_t chapterIndex_ = control::IconStrip::kNone;
    Owned<LevelListScrollView> levelScrollView_;
    Owned<ChapterListScrollView> chapterScrollView_;
    Owned<control::PlayerInformationBar> playerInformationBar_;
    Owned<engine::Sprite> scene_;
    Owned<engine::Node> exitButton_;
};

}  // namespace qorv::scene::campaign
