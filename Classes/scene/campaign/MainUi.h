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
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(levelScrollView_), BOUND(chapterScrollView_), BOUND(playerInformationBar_), BOUND(scene_),
                   BOUND(exitButton_)});
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit}});
        b.handlers({{"onLeftLevelScrollClicked", &MainUi::showFirstLevel},
                    {"onRightLevelScrollClicked", &MainUi::showLastLevel},
                    {"onLeftChapterScrollClicked", &MainUi::chooseFirstChapter},
                    {"onRightChapterScrollClicked", &MainUi::chooseLastChapter}});
        b.embeds<LevelListScrollView, ChapterListScrollView, control::PlayerInformationBar,
                 control::Buttons<kSceneButtons>>();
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
    void chooseFirstChapter() { chapterScrollView_->scrollToFirstChapter(); }
    void chooseLastChapter() { chapterScrollView_->scrollToLastAvailableChapter(); }

    std::uint32_t campaignClassId_ = 0;
    std::uint32_t chapterIndex_ = control::IconStrip::kNone;
    Owned<LevelListScrollView> levelScrollView_;
    Owned<ChapterListScrollView> chapterScrollView_;
    Owned<control::PlayerInformationBar> playerInformationBar_;
    Owned<engine::Sprite> scene_;
    Owned<engine::Node> exitButton_;
};

}  // namespace qorv::scene::campaign
