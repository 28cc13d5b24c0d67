#include "scene/town/MainUi.h"

#include "global_data/MessageStorage.h"
#include "user_data/OnlineRewardData.h"
#include "utility/Duration.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::scene::town {

LAYOUT_CLASS(MainUi, "enter");
LAYOUT_CLASS(ButtonWithNumber, "normal", "highlight");
LAYOUT_CLASS(ButtonWithTime, "normal", "highlight", "disabled");

void ButtonWithNumber::onLayoutLoaded() {
    initWidget(numberNotification_);
    playTimeline("normal");
}

void ButtonWithNumber::setNumber(int number) {
    numberNotification_->setNumber(number);
    playTimeline(number != 0 ? "highlight" : "normal");
}

void ButtonWithTime::setTime(float seconds) {
    playTimeline(seconds == 0 ? "highlight" : "normal");
    if (seconds == 0) return;
    timeLabel_->setText(seconds < 0 ? utility::localizedString("UPDATING")
                                    : utility::durationText(std::int64_t(seconds)));
}

namespace {
/// Returns the content of a scroll view. Downloaded layouts may lack it. In that case, adds an empty `Container` first.
template <class Container>
Container* containerOf(engine::ScrollView& view) {
    if (!dynamic_cast<Container*>(view.container())) {
        ASSERTION_LINE();
        Container* const blank = Container::create();
        replaceMissingMembers(blank);
        view.setContainer(blank);
    }
    return static_cast<Container*>(view.container());
}
}  // namespace

void MainUi::onLayoutLoaded() {
    setBackKeyEnabled(true);
    worldMap_ = containerOf<WorldMap>(*worldMapScrollView_);
    navigateButtonBar_ = containerOf<NavigateButtonBar>(*navigateScrollView_);
    worldMapScrollView_->setOffset(worldMapScrollView_->minOffset() * 0.5f);
    worldMap_->onLayoutLoaded();
    worldMap_->buttonCallback = [this](int button) { safeCallFunction(worldMapButtonCallback, button); };
    initWidget(playerInformationBar_);
    playerInformationBar_->buttonCallback = [this](int button) { safeCallFunction(statusBarButtonCallback, button); };
    navigateButtonBar_->onLayoutLoaded();
    navigateButtonBar_->buttonCallback = [this](int button) { safeCallFunction(navigateButtonCallback, button); };

    const auto finish = [this](auto& button, UiButton id) {
        initWidget(button);
        button->clickCallback = [this, id](int) { safeCallFunction(uiButtonCallback, int(id)); };
    };
    finish(messageButton_, kMail);
    finish(rewardButton_, kDailyQuest);
    finish(newsButton_, kNews);
    finish(onlineRewardButton_, kOnlineReward);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
    refresh();
    schedule(&MainUi::refreshOnlineRewardButton, 1);
}

void MainUi::refresh() {
    playerInformationBar_->refresh();
    messageButton_->setNumber(int(global_data::MessageStorage::instance().newMessageCount_));
    refreshOnlineRewardButton();
}

void MainUi::refreshOnlineRewardButton(float) {
    const auto& reward = user_data::OnlineRewardData::instance();
    if (reward.isOver())
        onlineRewardButton_->disable();
    else
        onlineRewardButton_->setTime(reward.remainingSecond());
}

constexpr float kScrollSeconds = 0.25f;
void MainUi::scrollToStart() { navigateScrollView_->setOffset(navigateScrollView_->maxOffset(), kScrollSeconds); }
void MainUi::scrollToEnd() { navigateScrollView_->setOffset(navigateScrollView_->minOffset(), kScrollSeconds); }

}  // namespace qorv::scene::town
