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
    static void bind(Binding<ButtonWithNumber>& binding) {
        binding.members({LAYOUT_MEMBER(numberNotification_)});
        binding.buttonHandlers(&ButtonWithNumber::clickCallback, {{"onButtonClicked", 0}});
        binding.widgetClasses<control::NumberNotification, control::Buttons<TouchPriority::kSceneButtons>>();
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
    static void bind(Binding<ButtonWithTime>& binding) {
        binding.members({LAYOUT_MEMBER(timeLabel_)});
        binding.buttonHandlers(&ButtonWithTime::clickCallback, {{"onButtonClicked", 0}});
        binding.widgetClasses<control::Buttons<TouchPriority::kSceneButtons>>();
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
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(worldMapScrollView_), LAYOUT_MEMBER(playerInformationBar_),
                         LAYOUT_MEMBER(navigateScrollView_), LAYOUT_MEMBER(messageButton_),
                         LAYOUT_MEMBER(rewardButton_), LAYOUT_MEMBER(newsButton_), LAYOUT_MEMBER(onlineRewardButton_),
                         LAYOUT_MEMBER(shopButton_)});
        binding.buttonHandlers(
            &MainUi::uiButtonCallback,
            {{"onShopButtonClicked", kShop}, {"onHelpButtonClicked", kHelp}, {"onChatButtonClicked", kChat}});
        binding.handlers({{"onLeftScrollButtonClicked", &MainUi::scrollToStart},
                          {"onRightScrollButtonClicked", &MainUi::scrollToEnd}});
        binding.widgetClasses<WorldMap, NavigateScrollView, NavigateButtonBar, ButtonWithNumber, ButtonWithTime,
                              control::PlayerInformationBar, control::Buttons<TouchPriority::kSceneButtons>>();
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
