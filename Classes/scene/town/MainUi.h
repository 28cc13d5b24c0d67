// View of the town: the player's status bar, the world map, and the buttons that open other scenes.
#pragma once
#include "control/PlayerInformationBar.h"
#include "scene/town/NavigateButtonBar.h"
#include "scene/town/WorldMap.h"

namespace qorv::scene::town {

enum UiButton { kHelp = 1, kShop, kMail, kDailyQuest, kNews, kOnlineReward, kChat, kBack };

/// Button with a number. It is highlighted if the number isn't 0.
class ButtonWithNumber : public LayoutWidget<ButtonWithNumber> {
public:
    static constexpr auto kClass = "scene::town::ButtonWithNumber";
    static void bind(Binding<ButtonWithNumber>& b) {
        b.members({BOUND(numberNotification_)});
        b.codes(&ButtonWithNumber::clickCallback, {{"onButtonClicked", 0}});
        b.embeds<control::NumberNotification, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int)> clickCallback;

    void onLayoutLoaded();
    void setNumber(int number);

private:
    Owned<control::NumberNotification> numberNotification_;
};

/// Button with a countdown. It is highlighted when the countdown has ended.
class ButtonWithTime : public LayoutWidget<ButtonWithTime> {
public:
    static constexpr auto kClass = "scene::town::ButtonWithTime";
    static void bind(Binding<ButtonWithTime>& b) {
        b.members({BOUND(timeLabel_)});
        b.codes(&ButtonWithTime::clickCallback, {{"onButtonClicked", 0}});
        b.embeds<control::Buttons<kSceneButtons>>();
    }
    std::function<void(int)> clickCallback;

    void onLayoutLoaded() { setTime(-1); }
    /// A negative value means that the time isn't known yet.
    void setTime(float seconds);
    void disable() { playTimeline("disabled"); }

private:
    Owned<engine::TextLabel> timeLabel_;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::town::MainUi";
    static constexpr auto kLayout = "interface/%s/town_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(worldMapScrollView_), BOUND(playerInformationBar_), BOUND(navigateScrollView_),
                   BOUND(messageButton_), BOUND(rewardButton_), BOUND(newsButton_), BOUND(onlineRewardButton_),
                   BOUND(shopButton_)});
        b.codes(&MainUi::uiButtonCallback,
                {{"onShopButtonClicked", kShop}, {"onHelpButtonClicked", kHelp}, {"onChatButtonClicked", kChat}});
        b.handlers({{"onLeftScrollButtonClicked", &MainUi::scrollToStart},
                    {"onRightScrollButtonClicked", &MainUi::scrollToEnd}});
        b.embeds<WorldMap, NavigateScrollView, NavigateButtonBar, ButtonWithNumber, ButtonWithTime,
                 control::PlayerInformationBar, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> uiButtonCallback;
    std::function<void(int button)> navigateButtonCallback;
    std::function<void(int button)> worldMapButtonCallback;
    std::function<void(int button)> statusBarButtonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void onBackKey() override { safeCallFunction(uiButtonCallback, int(kBack)); }

    void refresh();
    void refreshRewardButtonForNumber(int number) { rewardButton_->setNumber(number); }
    void refreshActivityButtonForNumber(int number) { worldMap()->refreshActivityButtonForNumber(number); }

    WorldMap* worldMap() const { return worldMap_; }
    NavigateButtonBar* navigateButtonBar() const { return navigateButtonBar_; }
    engine::Node* shopButton() const { return shopButton_.get(); }

private:
    void refreshOnlineRewardButton(float = 0);
    void scrollToStart();
    void scrollToEnd();

    Owned<engine::ScrollView> worldMapScrollView_;
    Owned<control::PlayerInformationBar> playerInformationBar_;
    Owned<NavigateScrollView> navigateScrollView_;
    Owned<ButtonWithNumber> messageButton_;
    Owned<ButtonWithNumber> rewardButton_;
    Owned<ButtonWithNumber> newsButton_;
    Owned<ButtonWithTime> onlineRewardButton_;
    Owned<engine::Node> shopButton_;
    WorldMap* worldMap_ = nullptr;                    // content of `worldMapScrollView_`
    NavigateButtonBar* navigateButtonBar_ = nullptr;  // content of `navigateScrollView_`
};

}  // namespace qorv::scene::town
