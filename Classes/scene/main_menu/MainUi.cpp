#include "scene/main_menu/MainUi.h"

#include "Entity/System/Passport/GameServerSequence.pb.h"
#include "JavaBridge.h"
#include "control/SpriteReplacements.h"
#include "global_data/AccountManager.h"
#include "utility/Labels.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::scene::main_menu {

LAYOUT_CLASS(MainUi, "initial", "initial_from_updating", "menu", "updating");

namespace {

// User names that are longer than `kLongestName` bytes are cut to at most `kShortened` bytes.
constexpr std::size_t kLongestName = 8;
constexpr std::size_t kShortened = 5;

/// Shortens a long name without splitting a multi-byte character.
std::string shortened(std::string name) {
    if (name.size() <= kLongestName) return name;
    std::size_t end = kShortened;
    while (end > 0 && (static_cast<unsigned char>(name[end]) & 0xC0) == 0x80) --end;
    return name.substr(0, end) + "...";
}

/// Sets the title of a button, shortened to leave a margin of `rim` on both sides.
void setTitleWithin(float rim, engine::Button& button, const std::string& title) {
    button.setTitle(elidedText(button.contentSize().width - 2 * rim, title, button.titleLabel()->font()));
}

}  // namespace

void MainUi::onLayoutLoaded() {
    if (!enterButtonIcon_) logMissingWidget(__PRETTY_FUNCTION__);
    tovasLogoImage_->setVisible(true);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    setTimelineDelegate(this);
}

void MainUi::onEnterButtonClicked() {
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kEnter);
    safeCallFunction(buttonCallback, int(kEnter));
}

// --- Layouts

void MainUi::setLayout(int layout) {
    if (layout == layout_) return;
    const int before = std::exchange(layout_, layout);
    showWarnningLabel(false);
    if (layout == kInitial) playTimeline(before == kUpdating ? "initial_from_updating" : "initial");
    if (layout == kMenu) playTimeline("menu");
    if (layout != kUpdating) return;
    if (!allFiles_) allFiles_ = control::replaceByProgressBar(progressBar_.get());
    if (!oneFile_) oneFile_ = control::replaceByProgressBar(progressBarForFile_.get());
    setUpdatingPercent(0);
    setDownloadingPercent(0);
    playTimeline("updating");
}

void MainUi::onAnimationSequenceCompleted(const std::string& name) {
    if (name == "initial" || name == "initial_from_updating") safeCallFunction(layoutCallback, int(kInitial));
    if (name == "updating") safeCallFunction(layoutCallback, int(kUpdating));
    if (name != "menu") return;
    safeCallFunction(layoutCallback, int(kMenu));
    setBackKeyEnabled(true);
    if (enterButtonIcon_) playTimelineOf(enterButtonIcon_.get(), "effect");
}

// --- Progress

void MainUi::setUpdatingPercent(float percent) {
    if (percent == targetPercent_) return;
    targetPercent_ = percent;
    schedule(&MainUi::update);
}

void MainUi::update(float) {
    unschedule(&MainUi::update);
    if (allFiles_) allFiles_->setPercentage(targetPercent_);
    setLabel(progressLabel_.get(), int(targetPercent_));
}

void MainUi::setDownloadingPercent(float percent) {
    if (oneFile_) oneFile_->setPercentage(percent);
}

// --- Texts

void MainUi::setGameServer(const pb::entity::system::passport::GameServer& server) {
    constexpr float kRim = 52;  // leaves space for the button's caption, which is part of the layout
    setTitleWithin(kRim, *serverButton_, server.name());
}

void MainUi::refreshUserName() {
    const std::string name = global_data::AccountManager::instance().userName();
    LOG_INFO("User name:%s", name.c_str());
    constexpr float kRim = 8;
    std::string shown;
    const bool isOfHost = native::accountDisplayString(shown) && !shown.empty();
    setTitleWithin(kRim, *accountButton_, isOfHost ? shown : shortened(name));
}

}  // namespace qorv::scene::main_menu
