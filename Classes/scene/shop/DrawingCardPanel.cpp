#include "scene/shop/DrawingCardPanel.h"

#include "Entity/Game/Server/BarPolicyData.pb.h"
#include "Entity/Game/UserData/HeroDrawNewData.pb.h"
#include "TalkingDataSdk.h"
#include "net/contract/Heroes.h"
#include "panel/ServerCall.h"
#include "utility/SoundManager.h"

namespace qorv::scene::shop {

namespace contract = net::remote_api::contract::game::user_data;
using pb::entity::game::server::BarPolicyOutputData;
using pb::entity::game::user_data::HeroDrawNewOutputData;

LAYOUT_CLASS(DrawingCardUi);

void DrawingCardUi::onEnter() {
    PopupView::onEnter();
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kDrawCard);
}

void DrawingCardPanel::drawCardWithType(int drawType) {
    drawType_ = drawType;
    const auto handleResponse = [this](const contract::HeroDraw& response) {
        barPolicyData_ = std::make_shared<BarPolicyOutputData>(response.barPolicyData());
        closeWithResult(response.result());
        TalkingDataSdk::instance().drawHeroFinished(drawType_);
    };
    sendDrawRequest<contract::HeroDraw>(handleResponse, drawType);
}

void DrawingCardPanel::useItem(std::uint32_t itemClassId) {
    const auto handleResponse = [this](const contract::DrawCardUse& response) { closeWithResult(response.data()); };
    sendDrawRequest<contract::DrawCardUse>(handleResponse, itemClassId);
}

std::shared_ptr<const panel::item_received::Loots> DrawingCardPanel::loots() const {
    if (!drawResult_) return nullptr;
    // Aliasing pointer: points to the rewards, but keeps the whole result alive.
    return std::shared_ptr<const panel::item_received::Loots>(drawResult_, &drawResult_->items());
}

template <class Contract, class... Args>
void DrawingCardPanel::sendDrawRequest(std::function<void(const Contract&)> handleResponse, Args... args) {
    drawResult_ = nullptr;
    barPolicyData_ = nullptr;
    const auto closeWithoutResult = [this] { view()->closeWithReason(kCancelled); };
    // Delays the handling of the response until the popup's "enter" timeline has ended.
    const auto isPlayingTimeline = [this] { return !view()->isPopupOpen(); };
    panel::callServer<Contract>(this, "DRAW_HERO", std::move(handleResponse),
                                {.onCancelled = closeWithoutResult, .isAnimating = isPlayingTimeline}, args...);
}

void DrawingCardPanel::closeWithResult(const HeroDrawNewOutputData& result) {
    drawResult_ = std::make_shared<HeroDrawNewOutputData>(result);
    view()->closeWithReason(kFinished);
}

}  // namespace qorv::scene::shop
