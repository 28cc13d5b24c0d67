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
    const bool hasCountdownEnded = seconds == 0;
    playTimeline(hasCountdownEnded ? "highlight" : "normal");
    if (hasCountdownEnded) return;
    const bool isTimeKnown = seconds > 0;
    timeLabel_->setText(isTimeKnown ? utility::formatDuration(std::int64_t(seconds))
                                    : utility::localizedString("UPDATING"));
}

namespace {
/// Returns the content of a scroll view. If the layout doesn't contain it, adds an empty `Container`.
template <class Container>
Container* findOrCreateContent(engine::ScrollView& view) {
    if (!dynamic_cast<Container*>(view.container())) {
        LOG_FAILED_ASSERTION();
        Container* const emptyContent = Container::create();
        createMissingMembers(emptyContent);
        view.setContainer(emptyContent);
    }
    return static_cast<Container*>(view.container());
}
}  // namespace

void MainUi::onLayoutLoaded() {
    setBackKeyEnabled(true);
    worldMap_ = findOrCreateContent<WorldMap>(*worldMapScrollView_);
    navigateButtonBar_ = findOrCreateContent<NavigateButtonBar>(*navigateScrollView_);
    const engine::Point centeredOffset = worldMapScrollView_->minOffset() * 0.5f;
    worldMapScrollView_->setOffset(centeredOffset);
    worldMap_->onLayoutLoaded();
    worldMap_->buttonCallback = [this](int button) { safeCallFunction(worldMapButtonCallback, button); };
    initWidget(playerInformationBar_);
    playerInformationBar_->buttonCallback = [this](int button) { safeCallFunction(statusBarButtonCallback, button); };
    navigateButtonBar_->onLayoutLoaded();
    navigateButtonBar_->buttonCallback = [this](int button) { safeCallFunction(navigateButtonCallback, button); };

    const auto initButton = [this](auto& button, UiButton id) {
        initWidget(button);
        button->clickCallback = [this, id](int) { safeCallFunction(uiButtonCallback, int(id)); };
    };
    initButton(messageButton_, kMail);
    initButton(rewardButton_, kDailyQuest);
    initButton(newsButton_, kNews);
    initButton(onlineRewardButton_, kOnlineReward);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
    refresh();
    constexpr float kCountdownStepSeconds = 1;
    schedule(&MainUi::refreshOnlineRewardButton, kCountdownStepSeconds);
}

void MainUi::refresh() {
    playerInformationBar_->refresh();
    messageButton_->setNumber(int(global_data::MessageStorage::instance().newMessageCount_));
    refreshOnlineRewardButton();
}

void MainUi::refreshOnlineRewardButton(float) {
    const auto& reward = user_data::OnlineRewardData::instance();
    if (reward.areAllRewardsClaimed())
        onlineRewardButton_->disable();
    else
        onlineRewardButton_->setTime(reward.remainingSecond());
}

constexpr float kScrollSeconds = 0.25f;
void MainUi::scrollToStart() { navigateScrollView_->setOffset(navigateScrollView_->maxOffset(), kScrollSeconds); }
void MainUi::scrollToEnd() { navigateScrollView_->setOffset(navigateScrollView_->minOffset(), kScrollSeconds); }

}  // namespace qorv::scene::town
