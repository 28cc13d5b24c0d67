#include "control/AnnouncementBar.h"

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "engine/Director.h"
#include "global_data/AnnouncementStorage.h"

namespace qorv::control {

LAYOUT_CLASS(AnnouncementBar);
namespace {
constexpr auto kScreenSize = engine::Director::kStageSize;
constexpr float kSecondsPerScreen = 15;
}  // namespace

AnnouncementBar* AnnouncementBar::instance() {
    static Owned<AnnouncementBar> bar;
    if (!bar) bar = uniqued_from_object(load());
    return bar.get();
}

AnnouncementBar* AnnouncementBar::take() {
    AnnouncementBar* const bar = instance();
    if (bar && bar->parent()) bar->detachFromParent();
    return bar;
}

void AnnouncementBar::onLayoutLoaded() { setPosition({0, kScreenSize.height - contentSize().height}); }

void AnnouncementBar::onEnter() {
    LayoutWidget::onEnter();
    net::BackgroundSyncClient::instance()->addDelegateForBitmask(this,
                                                                 pb::entity::game::user_data::DataSyncInputData::NEWS);
}

void AnnouncementBar::onEnterTransitionFinished() {
    LayoutWidget::onEnterTransitionFinished();
    schedule(&AnnouncementBar::update);
}

void AnnouncementBar::onExit() {
    LayoutWidget::onExit();
    net::BackgroundSyncClient::instance()->removeDelegate(this);
    unschedule(&AnnouncementBar::update);
}

void AnnouncementBar::onDataSynchronized(const net::BackgroundSyncClient::SyncData&) {
    // The new announcements are already in `AnnouncementStorage`. If an announcement is still scrolling, `update` shows
    // the next one when the current one has left the screen.
    if (!isScrolling_) takeMessageForScroll();
}

/// Starts scrolling the next announcement, or stops if there is none.
void AnnouncementBar::takeMessageForScroll() {
    std::string text;
    isScrolling_ = messageLabel_ && global_data::AnnouncementStorage::instance().takeNextAnnouncement(text);
    if (isScrolling_) initMessageLabel(text);
}

void AnnouncementBar::initMessageLabel(const std::string& text) {
    messageLabel_->setText(text);
    messageLabel_->setPosition({kScreenSize.width, messageLabel_->position().y});
}

void AnnouncementBar::update(float seconds) {
    if (!isScrolling_) return;
    engine::Point position = messageLabel_->position();
    position.x -= kScreenSize.width / kSecondsPerScreen * seconds;
    messageLabel_->setPosition(position);
    const float rightEdge = position.x + messageLabel_->contentSize().width;
    if (rightEdge <= 0) takeMessageForScroll();
}

}  // namespace qorv::control
