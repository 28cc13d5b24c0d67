#include "scene/charge/ChargeScene.h"

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Routes.h"
#include "global_data/ChargeOptionStorage.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "scene/SceneSwitcher.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::charge {

using pb::entity::game::shop_data::ChargeOptionsOutputData;
using utility::SceneSwitcher;

LAYOUT_CLASS(LabelListItemLayer, "normal_n", "normal_h", "monthly_n", "monthly_h");
LAYOUT_CLASS(LabelListView);
LAYOUT_CLASS(MainUi, "enter");

// --- Rows

namespace {

/// Returns the timeline for the gold icon, which shows more gold for a higher price.
const char* goldTimelineFor(float price) {
    static constexpr struct {
        float maxPrice;
        const char* timeline;
    } kPriceRanges[] = {{10, "1"}, {50, "2"}, {200, "3"}, {400, "4"}, {800, "5"}};
    for (const auto& range : kPriceRanges)
        if (price <= range.maxPrice) return range.timeline;
    return "6";
}

}  // namespace

void LabelListItemLayer::refresh(const panel::ChargeOption& option) {
    constexpr std::uint32_t kMaxDaysForRenewal = 7;  // a monthly card with more days left can't be renewed yet
    isMonthly_ = option.charge_type() != pb::entity::game::shop_data::NORMAL;
    playStateTimeline();
    monthlyCardIcon_->setVisible(isMonthly_);
    const bool canBuyMonthlyCard = isMonthly_ && option.left_days() <= kMaxDaysForRenewal;
    monthlyCardIcon_->playTimeline(canBuyMonthlyCard ? "highlight" : "normal");
    goldIcon_->playTimeline(goldTimelineFor(option.price()));
    setLabelForNumber(diamondLabel_.get(), option.diamond(), "x");
    gift_->setVisible(option.extra_diamond() != 0);
    setLabelForNumber(giftLabel_.get(), option.extra_diamond(), "x");
    setLabelForNumber(priceLabel_.get(), option.price());
    const bool isFirstPurchaseDoubled = option.is_buy_once() && option.diamond() == option.extra_diamond();
    firstRechargeLabel_->setVisible(isFirstPurchaseDoubled);
    const bool isMonthlyCardActive = option.left_days() != 0;
    descriptionLabel_->setText(isMonthlyCardActive ? utility::formatText("REMINING_DAYS_%u", option.left_days())
                                                   : option.produect_description());
}

void LabelListItemLayer::setItemState(control::tableview::Item::State state) {
    isHighlighted_ = state != control::tableview::Item::kNormal;
    playStateTimeline();
}

void LabelListItemLayer::playStateTimeline() {
    if (isMonthly_) return playTimeline(isHighlighted_ ? "monthly_h" : "monthly_n");
    playTimeline(isHighlighted_ ? "normal_h" : "normal_n");
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

// --- Scene

Scene::Scene() : ViewScene(Ident::kCharge) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->options().itemClickedCallback = [this](unsigned index, int) { onItemLabelClicked(index); };
    // Reload the options after a payment is credited. The old options don't include the days left on a new monthly
    // card, so the player could pay for the card twice.
    creditedPaymentMessages_.allShownCallback = [this] { requestChargeOptions(); };
    requestChargeOptions();
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    // Include orders in the background sync. `onDataSynchronized` reports credited payments to the player.
    net::BackgroundSyncClient::instance()->addDelegateForBitmask(
        this, pb::entity::game::user_data::DataSyncInputData::ORDER_INFO);
}

void Scene::onExit() {
    ViewScene::onExit();
    net::BackgroundSyncClient::instance()->removeDelegate(this);
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kBack) SceneSwitcher::pop();
    if (button == MainUi::kVip) routes::showVipPopup();
}

void Scene::requestChargeOptions() {
    using net::remote_api::contract::game::shop_data::ChargeOptions;
    const auto showOptions = [this](const ChargeOptions& response) {
        const auto options = std::make_shared<const ChargeOptionsOutputData>(response.result());
        mainUi_->options().replaceRows({options, &options->items()});  // the list shares the ownership of `options`
        global_data::ChargeOptionStorage::instance().set(*options);
    };
    panel::callServer<ChargeOptions>(this, "GETTING_CHARGE_OPTIONS", showOptions,
                                     {.onCancelled = [] { SceneSwitcher::pop(); }});
}

void Scene::onItemLabelClicked(unsigned index) {
    const auto options = mainUi_->options().rows();
    if (!options || int(index) >= options->size()) return;
    panel::payForOption(this, options->at(int(index)), {.onAccepted = [this] { requestChargeOptions(); }});
}

}  // namespace qorv::scene::charge

void qorv::routes::pushChargeScene() {
    utility::SceneSwitcher::push(createNode<scene::charge::Scene>(), /*animated=*/false);
}
