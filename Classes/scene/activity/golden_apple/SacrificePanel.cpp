#include "scene/activity/golden_apple/SacrificePanel.h"

#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "scene/activity/ActivityDataManager.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::golden_apple {

namespace contract = net::remote_api::contract::game::activity;
using panel::callServer;
using user_data::PlayerData;
using utility::localizedString;

LAYOUT_CLASS(SacrificeUi, "soul", "all", "apple", "exit");

namespace {

constexpr std::uint32_t kGoldenApple = 17074;

}  // namespace

// --- SacrificeUi

void SacrificeUi::onLayoutLoaded() {
    initWidget(friendshipGauge_);
    giftLabel_ = control::addNumberLabel(*giftLabelNode_, "font/num_08.plist", 0);
    giftLabel_->setAnchor({0, 0.5f});  // left-aligned, after the multiplication sign
}

void SacrificeUi::onEnter() {
    PopupView::onEnter();
    restartSparks();
}

const char* SacrificeUi::enterTimeline() const {
    constexpr const char* kTimelines[] = {"soul", "all", "apple"};
    return kTimelines[int(godness_)];
}

void SacrificeUi::setGodness(Godness godness) {
    constexpr std::uint32_t kPosters[] = {4001, 1, 1002};
    godness_ = godness;
    poster_->setFrame(utility::Singleton<asset_mgr::HeroAvatarManager>::instance()
                          .avatarForId(kPosters[int(godness)], asset_mgr::HeroAvatar::kInformation)
                          .first.get());
    refresh();
}

void SacrificeUi::refresh() {
    const auto& data = ActivityDataManager::instance();
    if (!data.valid()) return;
    const Progress& progress = ActivityDataManager::instance().goldenAppleProgressForGodness(godness_);
    const bool hasGift = progress.left_draw_count() != 0;
    giftLabel_->setText(std::to_string(progress.left_draw_count()));
    openButton_->setEnabled(hasGift);
    giftIcon_->setOpacity(hasGift ? 255 : 128);
    setLabel(heartLabel_.get(), data.goldenAppleActivity().red_heart_count());
    friendshipGauge_->setValue(progress.progress(), progress.total_intimacy());
    showSparks(progress);
    displayedApples_ = PlayerData::instance().itemQuantityForClassId(kGoldenApple);
    setLabel(appleQuantityLabel_.get(), displayedApples_, "x");
}

// --- SacrificePanel

bool SacrificePanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->buttonCallback = [this](int button) { onButtonClicked(button); };
    soulPanel_ = uniqued_from_object(createNode<SoulSacrificePanel>());
    receivedPanel_ = uniqued_from_object(createNode<panel::item_received::ItemReceivedPanel>());
    purchase_ = uniqued_from_object(createNode<panel::ItemPurchase>());
    if (!soulPanel_ || !receivedPanel_) return false;
    soulPanel_->closedCallback = [this](int) { view()->refresh(); };
    purchase_->boughtCallback = [this] { view()->refresh(); };
    addChild(purchase_.get());
    return true;
}

void SacrificePanel::setGodness(Godness godness) {
    godness_ = godness;
    view()->setGodness(godness);
    soulPanel_->setGodness(godness);
}

void SacrificePanel::onButtonClicked(int button) {
    if (button == kOpenGift) invokeGoldenAppleLottery();
    if (button == kOfferApple) sacrificeApple(1);
    if (button == kOfferAllApples) sacrificeApple(view()->displayedApples());
    if (button == kOfferSouls) addChild(soulPanel_.get());
}

void SacrificePanel::sacrificeApple(std::uint32_t count) {
    // Use the displayed number, not the actual one: after a lost response, a background sync may already have removed
    // the apples, but the player must be able to repeat the same request.
    view()->displayedApples() != 0 ? invokeGoldenApple(count) : purchase_->offer(kGoldenApple);
}

void SacrificePanel::take(const pb::entity::game::activity::GoldenAppleActivity& activity) {
    ActivityDataManager::instance().setGoldenAppleActivity(activity);
    view()->refresh();
}

void SacrificePanel::invokeGoldenApple(std::uint32_t count) {
    const auto thank = [this](const contract::GoldenApple& answer) {
        take(answer.goldenAppleActivity());
        showNotification(localizedString("GOLDENAPPLE_SACRIFICE_APPLES_SUCCESSED"));
    };
    callServer<contract::GoldenApple>(this, "GOLDENAPPLE_SACRIFICING_APPLES", thank, {}, count, optionOf(godness_));
}

void SacrificePanel::invokeGoldenAppleLottery() {
    const auto show = [this](const contract::GoldenAppleLottery& answer) {
        take(answer.goldenAppleActivity());
        receivedPanel_->setLoots(std::make_shared<panel::item_received::Loots>(answer.loots()));
        addChild(receivedPanel_.get());
    };
    callServer<contract::GoldenAppleLottery>(this, "GOLDENAPPLE_OPENING_BOX", show, {}, optionOf(godness_));
}

}  // namespace qorv::scene::activity::golden_apple
