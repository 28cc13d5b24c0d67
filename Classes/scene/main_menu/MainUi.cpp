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

// User names longer than `kMaxNameBytes` are truncated to at most `kShortenedNameBytes`.
constexpr std::size_t kMaxNameBytes = 8;
constexpr std::size_t kShortenedNameBytes = 5;

/// Truncates a long name without splitting a multi-byte character, and appends an ellipsis.
std::string shortenName(std::string name) {
    if (name.size() <= kMaxNameBytes) return name;
    const auto isInsideCharacter = [&name](std::size_t index) {
        return (static_cast<unsigned char>(name[index]) & 0xC0) == 0x80;  // a continuation byte in UTF-8
    };
    std::size_t length = kShortenedNameBytes;
    while (length > 0 && isInsideCharacter(length)) --length;
    return name.substr(0, length) + "...";
}

/// Sets the title of a button, truncated to leave a margin on both sides.
void setElidedTitle(engine::Button& button, const std::string& title, float margin) {
    const float maxTitleWidth = button.contentSize().width - 2 * margin;
    button.setTitle(elidedText(maxTitleWidth, title, button.titleLabel()->font()));
}

}  // namespace

void MainUi::onLayoutLoaded() {
    if (!enterButtonIcon_) logMissingWidget(__PRETTY_FUNCTION__);
    tovasLogoImage_->setVisible(true);  // the layout hides the logo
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
    const int oldLayout = layout_;
    layout_ = layout;
    showWarnningLabel(false);
    if (layout == kInitial) playTimeline(oldLayout == kUpdating ? "initial_from_updating" : "initial");
    if (layout == kMenu) playTimeline("menu");
    if (layout != kUpdating) return;
    if (!totalProgressBar_) totalProgressBar_ = control::replaceByProgressBar(progressBar_.get());
    if (!fileProgressBar_) fileProgressBar_ = control::replaceByProgressBar(progressBarForFile_.get());
    setUpdatingPercent(0);
    setDownloadingPercent(0);
    playTimeline("updating");
}

void MainUi::onAnimationSequenceCompleted(const std::string& timelineName) {
    if (timelineName == "initial" || timelineName == "initial_from_updating")
        safeCallFunction(layoutCallback, int(kInitial));
    if (timelineName == "updating") safeCallFunction(layoutCallback, int(kUpdating));
    if (timelineName != "menu") return;
    safeCallFunction(layoutCallback, int(kMenu));
    setBackKeyEnabled(true);
    if (enterButtonIcon_) playTimelineOf(enterButtonIcon_.get(), "effect");
}

// --- Progress

void MainUi::setUpdatingPercent(float percent) {
    if (percent == updatingPercent_) return;
    updatingPercent_ = percent;
    schedule(&MainUi::update);  // in the next frame, because the progress can change several times per frame
}

void MainUi::update(float) {
    unschedule(&MainUi::update);
    if (totalProgressBar_) totalProgressBar_->setPercentage(updatingPercent_);
    setLabel(progressLabel_.get(), int(updatingPercent_));
}

void MainUi::setDownloadingPercent(float percent) {
    if (fileProgressBar_) fileProgressBar_->setPercentage(percent);
}

// --- Texts

void MainUi::setGameServer(const pb::entity::system::passport::GameServer& server) {
    constexpr float kMargin = 52;  // leaves space for the button's caption, which is part of the layout
    setElidedTitle(*serverButton_, server.name(), kMargin);
}

void MainUi::refreshUserName() {
    const std::string userName = global_data::AccountManager::instance().userName();
    LOG_INFO("User name:%s", userName.c_str());
    constexpr float kMargin = 8;
    std::string channelDisplayName;
    const bool hasDisplayName = native::accountDisplayString(channelDisplayName) && !channelDisplayName.empty();
    setElidedTitle(*accountButton_, hasDisplayName ? channelDisplayName : shortenName(userName), kMargin);
}

}  // namespace qorv::scene::main_menu
