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

const char* goldTimeline(float price) {
    static constexpr struct {
        float upTo;
        const char* timeline;
    } kSteps[] = {{10, "1"}, {50, "2"}, {200, "3"}, {400, "4"}, {800, "5"}};
    for (const auto& step : kSteps)
        if (price <= step.upTo) return step.timeline;
    return "6";
}

}  // namespace

void LabelListItemLayer::refresh(const panel::ChargeOption& option) {
    constexpr std::uint32_t kFewDays = 7;
    isMonthly_ = option.charge_type() != pb::entity::game::shop_data::NORMAL;
    showState();
    monthlyCardIcon_->setVisible(isMonthly_);
    monthlyCardIcon_->playTimeline(isMonthly_ && option.left_days() <= kFewDays ? "highlight" : "normal");
    goldIcon_->playTimeline(goldTimeline(option.price()));
    setLabelForNumber(diamondLabel_.get(), option.diamond(), "x");
    gift_->setVisible(option.extra_diamond() != 0);
    setLabelForNumber(giftLabel_.get(), option.extra_diamond(), "x");
    setLabelForNumber(priceLabel_.get(), option.price());
    firstRechargeLabel_->setVisible(option.is_buy_once() && option.diamond() == option.extra_diamond());
    descriptionLabel_->setText(option.left_days() != 0 ? utility::formatText("REMINING_DAYS_%u", option.left_days())
                                                       : option.produect_description());
}

void LabelListItemLayer::setItemState(control::tableview::Item::State state) {
    isHighlighted_ = state != control::tableview::Item::kNormal;
    showState();
}

void LabelListItemLayer::showState() {
    if (isMonthly_) return playTimeline(isHighlighted_ ? "monthly_h" : "monthly_n");
    playTimeline(isHighlighted_ ? "normal_h" : "normal_n");
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

// --- Scene

Scene::Scene() : ViewScene(Ident::kCharge) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->options().itemClickedCallback = [this](unsigned index, int) { onItemLabelClicked(index); };
    // Reload the options after a payment is credited. The old options don't contain the remaining days of a new monthly
    // card, so the player could pay for the card twice.
    creditedOrders_.toldCallback = [this] { askForOptions(); };
    askForOptions();
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    net::BackgroundSyncClient::instance()->addDelegateForBitmask(
        this, pb::entity::game::user_data::DataSyncInputData::ORDER_INFO);
}

void Scene::onExit() {
    ViewScene::onExit();
    net::BackgroundSyncClient::instance()->removeDelegate(this);
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kBack) SceneSwitcher::pop();
    if (button == MainUi::kVip) routes::showVip();
}

void Scene::askForOptions() {
    using net::remote_api::contract::game::shop_data::ChargeOptions;
    const auto show = [this](const ChargeOptions& answer) {
        const auto options = std::make_shared<const ChargeOptionsOutputData>(answer.result());
        mainUi_->options().replaceRows({options, &options->items()});
        global_data::ChargeOptionStorage::instance().set(*options);
    };
    panel::callServer<ChargeOptions>(this, "GETTING_CHARGE_OPTIONS", show, {.cancelled = [] { SceneSwitcher::pop(); }});
}

void Scene::onItemLabelClicked(unsigned index) {
    const auto options = mainUi_->options().rows();
    if (options && int(index) < options->size())
        panel::payForOption(this, options->at(int(index)), {.requested = [this] { askForOptions(); }});
}

}  // namespace qorv::scene::charge

void qorv::routes::pushCharge() { utility::SceneSwitcher::push(createNode<scene::charge::Scene>(), false); }
