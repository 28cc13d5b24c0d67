#include "scene/activity/market/MarketPanel.h"

#include "Entity/Game/MarketData/MarketInfoData.pb.h"
#include "global_data/ActivityId.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "scene/activity/ActivityDataManager.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::market {

using pb::entity::game::activity::MarketActivity;
using utility::localizedString;

namespace {

constexpr const char* kTitles[] = {"normal", "black", "wander"};  // indexed by `MarketType`

void remember(int marketType, const MarketActivity& activity) {
    using namespace pb::entity::game::market_data;
    auto& activities = ActivityDataManager::instance();
    if (marketType == NormalMarket) activities.setNormalMarketActivity(activity);
    if (marketType == BlackMarket) activities.setBlackMarketActivity(activity);
    if (marketType == WanderMarket) activities.setWanderMarketActivity(activity);
}

/// Formats a remaining time as minutes and seconds. Full hours are omitted.
std::string timeLeft(float remaining) {
    const auto seconds = std::uint32_t(std::max(remaining, 0.0f));
    const std::uint32_t minutes = seconds / 60 % 60;
    return minutes != 0 ? utility::formatText("MINUTE_SECOND", minutes, seconds % 60)
                        : utility::formatText("SECOND", seconds % 60);
}

}  // namespace

LAYOUT_CLASS(MarketUi);

// --- MarketUi

void MarketUi::onLayoutLoaded() {
    initWidget(listView_);
    initWidget(level_);
}

void MarketUi::setMarketType(MarketType type) { title_->playTimeline(kTitles[type]); }

void MarketUi::refresh() {
    const auto& status = user_data::PlayerData::instance().status();
    level_->setLevel(status.level());
    vipLabel_->setLevel(status.vip_level());
    refreshCurrencies();
}

// --- MarketPanel

bool MarketPanel::init(MarketType type) {
    if (!HubPanel::init()) return false;
    type_ = type;
    controller_ = uniqued_from_object(createNode<MarketController>());
    controller_->currencyCallback = [this] { refresh(); };
    controller_->changedCallback = [this](const MarketActivity& activity) { refreshMarket(activity); };
    addChild(controller_.get());
    view()->setMarketType(type);
    view()->resetCallback = [this] { controller_->askForReset(); };
    view()->list().itemClickedCallback = [this](unsigned index, int code) { controller_->onItemClicked(index, code); };
    return true;
}

void MarketPanel::onEnter() {
    HubPanel::onEnter();
    invokeMarketInfo();
}

void MarketPanel::letGoOfMarket() {
    countdown_ = {};
    controller_->close(view()->list());
    view()->setHintMessage("");
}

void MarketPanel::onClosed(int reason) {
    letGoOfMarket();
    HubPanel::onClosed(reason);
}

void MarketPanel::invokeMarketInfo() {
    using net::remote_api::contract::game::market::MarketInfo;
    const auto told = [this](const MarketInfo& answer) {
        controller_->setMarket(answer.result().market());
        refresh();
        refreshMarket(answer.result().activity());
    };
    panel::callServer<MarketInfo>(this, "REFRESHING", told, {}, kNormalMarket + unsigned(type_));
}

void MarketPanel::refreshMarket(const MarketActivity& activity) {
    const Market& market = *controller_->market();
    remember(market.type(), activity);
    view()->list().refresh(controller_->market());
    remaining_ = float(market.remaining_time());
    countdown_ = {};
    if (market.station_type() == pb::entity::game::market_data::Impermanent)
        countdown_ = utility::GlobalScheduler::instance()->tickSignal.connect(
            [this](float seconds) { updateMarketStatus(seconds); });
    refreshHintMessage();
}

// --- Wandering merchant

void MarketPanel::refreshHintMessage() {
    const std::string& hint = controller_->market()->reset_hint_text();
    view()->setHintMessage(countdown_.connected() ? utility::replacePlaceholder(hint, "{0}", timeLeft(remaining_))
                                                  : hint);
}

void MarketPanel::updateMarketStatus(float seconds) {
    remaining_ -= seconds;
    refreshHintMessage();
    // If another scene covers the panel, don't show the message until the panel is visible again.
    if (remaining_ > 0 || !isRunning()) return;
    countdown_ = {};
    showMerchantHasLeftMessage();
}

void MarketPanel::showMerchantHasLeftMessage() {
    auto* const box = showConfirmMessageBox(localizedString("MERCHANT_HAS_LEFT"));
    if (!box) return;
    box->setAnswers("CONFIRM", nullptr, [this](Buttons) {
        letGoOfMarket();
        view()->closeWithReason(kMerchantLeft);
    });
}

}  // namespace qorv::scene::activity::market
