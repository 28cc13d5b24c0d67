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

constexpr std::uint32_t kAppleClassId = 17074;

std::uint32_t ownedApples() { return PlayerData::instance().itemQuantityForClassId(kAppleClassId); }

}  // namespace

// --- SacrificeUi

void SacrificeUi::onLayoutLoaded() {
    initWidget(friendshipGauge_);
    constexpr unsigned kDigitOverlap = 0;
    giftLabel_ = control::addNumberLabel(*giftLabelNode_, "font/num_08.plist", kDigitOverlap);
    giftLabel_->setAnchor({0, 0.5f});  // left-aligned, after the multiplication sign
}

void SacrificeUi::onEnter() {
    PopupView::onEnter();
    restartParticles();
}

const char* SacrificeUi::enterTimeline() const {
    constexpr const char* kTimelines[] = {"soul", "all", "apple"};  // indexed by `Godness`
    return kTimelines[int(godness_)];
}

void SacrificeUi::setGodness(Godness godness) {
    constexpr std::uint32_t kPosterIds[] = {4001, 1, 1002};  // indexed by `Godness`
    godness_ = godness;
    poster_->setFrame(utility::Singleton<asset_mgr::HeroAvatarManager>::instance()
                          .avatarForId(kPosterIds[int(godness)], asset_mgr::HeroAvatar::kInformation)
                          .first.get());
    refresh();
}

void SacrificeUi::refresh() {
    const auto& data = ActivityDataManager::instance();
    if (!data.valid()) return;
    const Progress& progress = data.goldenAppleProgressForGodness(godness_);
    const bool hasGift = progress.left_draw_count() != 0;
    giftLabel_->setText(std::to_string(progress.left_draw_count()));
    openButton_->setEnabled(hasGift);
    constexpr std::uint8_t kOpaque = 255, kHalfTransparent = 128;
    giftIcon_->setOpacity(hasGift ? kOpaque : kHalfTransparent);
    setLabel(heartLabel_.get(), data.goldenAppleActivity().red_heart_count());
    friendshipGauge_->setValue(progress.progress(), progress.total_intimacy());
    updateParticleRate(progress);
    setLabel(appleQuantityLabel_.get(), ownedApples(), "x");
}

// --- SacrificePanel

bool SacrificePanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->buttonCallback = [this](int button) { onButtonClicked(button); };
    soulPanel_ = uniqued_from_object(createNode<SoulSacrificePanel>());
    rewardPanel_ = uniqued_from_object(createNode<panel::item_received::ItemReceivedPanel>());
    itemPurchase_ = uniqued_from_object(createNode<panel::ItemPurchase>());
    if (!soulPanel_ || !rewardPanel_) return false;
    soulPanel_->closedCallback = [this](int) { view()->refresh(); };
    itemPurchase_->purchasedCallback = [this] { view()->refresh(); };
    addChild(itemPurchase_.get());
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
    if (button == kOfferAllApples) sacrificeApple(ownedApples());
    if (button == kOfferSouls) addChild(soulPanel_.get());
}

void SacrificePanel::sacrificeApple(std::uint32_t count) {
    if (ownedApples() != 0)
        invokeGoldenApple(count);
    else
        itemPurchase_->offer(kAppleClassId);
}

void SacrificePanel::updateActivity(const pb::entity::game::activity::GoldenAppleActivity& activity) {
    ActivityDataManager::instance().setGoldenAppleActivity(activity);
    view()->refresh();
}

void SacrificePanel::invokeGoldenApple(std::uint32_t count) {
    const auto handleResponse = [this](const contract::GoldenApple& response) {
        updateActivity(response.goldenAppleActivity());
        showNotification(localizedString("GOLDENAPPLE_SACRIFICE_APPLES_SUCCESSED"));
    };
    callServer<contract::GoldenApple>(this, "GOLDENAPPLE_SACRIFICING_APPLES", handleResponse, {}, count,
                                      goldenAppleOptionOf(godness_));
}

void SacrificePanel::invokeGoldenAppleLottery() {
    const auto handleResponse = [this](const contract::GoldenAppleLottery& response) {
        updateActivity(response.goldenAppleActivity());
        rewardPanel_->setLoots(std::make_shared<panel::item_received::Loots>(response.loots()));
        addChild(rewardPanel_.get());
    };
    callServer<contract::GoldenAppleLottery>(this, "GOLDENAPPLE_OPENING_BOX", handleResponse, {},
                                             goldenAppleOptionOf(godness_));
}

}  // namespace qorv::scene::activity::golden_apple
