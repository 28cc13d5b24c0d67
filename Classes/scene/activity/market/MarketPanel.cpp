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

constexpr const char* kTitleTimelines[] = {"normal", "black", "wander"};  // indexed by `MarketType`

void updateActivityData(int marketType, const MarketActivity& activity) {
    using namespace pb::entity::game::market_data;
    auto& dataManager = ActivityDataManager::instance();
    if (marketType == NormalMarket) dataManager.setNormalMarketActivity(activity);
    if (marketType == BlackMarket) dataManager.setBlackMarketActivity(activity);
    if (marketType == WanderMarket) dataManager.setWanderMarketActivity(activity);
}

/// Formats a remaining time as minutes and seconds. Leaves out the hours, because the merchant only stays for a few
/// minutes.
std::string formatRemainingTime(float remainingSeconds) {
    const auto totalSeconds = std::uint32_t(std::max(remainingSeconds, 0.0f));
    const std::uint32_t minutes = totalSeconds / 60 % 60;
    const std::uint32_t seconds = totalSeconds % 60;
    return minutes != 0 ? utility::formatText("MINUTE_SECOND", minutes, seconds)
                        : utility::formatText("SECOND", seconds);
}

}  // namespace

LAYOUT_CLASS(MarketUi);

// --- MarketUi

void MarketUi::onLayoutLoaded() {
    initWidget(listView_);
    initWidget(level_);
}

void MarketUi::setMarketType(MarketType type) { title_->playTimeline(kTitleTimelines[type]); }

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
    marketController_ = uniqued_from_object(createNode<MarketController>());
    marketController_->currenciesChangedCallback = [this] { refresh(); };
    marketController_->marketChangedCallback = [this](const MarketActivity& activity) { refreshMarket(activity); };
    addChild(marketController_.get());
    view()->setMarketType(type);
    view()->resetCallback = [this] { marketController_->offerMarketReset(); };
    view()->list().itemClickedCallback = [this](unsigned index, int rowAction) {
        marketController_->onItemClicked(index, rowAction);
    };
    return true;
}

void MarketPanel::onEnter() {
    HubPanel::onEnter();
    invokeMarketInfo();
}

void MarketPanel::clearMarket() {
    countdownConnection_ = {};
    marketController_->close(view()->list());
    view()->setHintMessage("");
}

void MarketPanel::onClosed(int reason) {
    clearMarket();
    HubPanel::onClosed(reason);
}

void MarketPanel::invokeMarketInfo() {
    using net::remote_api::contract::game::market::MarketInfo;
    const auto handleResponse = [this](const MarketInfo& response) {
        marketController_->setMarket(response.result().market());
        startCountdown();
        refresh();
        refreshMarket(response.result().activity());
    };
    // Indexed by `MarketType`.
    constexpr std::uint32_t kActivityIds[] = {kNormalMarket, kBlackMarket, kWanderingMarket};
    panel::callServer<MarketInfo>(this, "REFRESHING", handleResponse, {}, kActivityIds[type_]);
}

void MarketPanel::refreshMarket(const MarketActivity& activity) {
    const Market& market = *marketController_->market();
    updateActivityData(market.type(), activity);
    view()->list().refresh(marketController_->market());
    refreshHintMessage();
}

// --- Wandering merchant

/// Starts the countdown until the merchant leaves. Purchases don't change it, because their response may be a repeated
/// one, whose remaining time is outdated.
void MarketPanel::startCountdown() {
    const Market& market = *marketController_->market();
    remainingSeconds_ = float(market.remaining_time());
    countdownConnection_ = {};
    const bool isTemporary = market.station_type() == pb::entity::game::market_data::Impermanent;
    if (isTemporary)
        countdownConnection_ = utility::GlobalScheduler::instance()->tickSignal.connect(
            [this](float elapsedSeconds) { updateMarketStatus(elapsedSeconds); });
}

void MarketPanel::refreshHintMessage() {
    const std::string& hint = marketController_->market()->reset_hint_text();
    const bool hasCountdown = countdownConnection_.isConnected();
    view()->setHintMessage(
        hasCountdown ? utility::replacePlaceholder(hint, "{0}", formatRemainingTime(remainingSeconds_)) : hint);
}

void MarketPanel::updateMarketStatus(float elapsedSeconds) {
    remainingSeconds_ -= elapsedSeconds;
    refreshHintMessage();
    // The player closes the panel with this message. So wait until the panel is visible and no purchase is in progress.
    if (remainingSeconds_ > 0 || !isOnScreen() || marketController_->isPurchasing()) return;
    countdownConnection_ = {};
    showMerchantHasLeftMessage();
}

void MarketPanel::showMerchantHasLeftMessage() {
    auto* const messageBox = showConfirmMessageBox(localizedString("MERCHANT_HAS_LEFT"));
    if (!messageBox) return;
    constexpr const char* kNoCancelButton = nullptr;
    messageBox->setButtons("CONFIRM", kNoCancelButton, [this](Buttons) {
        clearMarket();
        view()->closeWithReason(kMerchantLeft);
    });
}

}  // namespace qorv::scene::activity::market
