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
    ask<contract::HeroDraw>(
        [this](const contract::HeroDraw& answer) {
            barPolicyData_ = std::make_shared<BarPolicyOutputData>(answer.barPolicyData());
            finish(answer.result());
            TalkingDataSdk::instance().drawHeroFinished(drawType_);
        },
        drawType);
}

void DrawingCardPanel::useItem(std::uint32_t itemClassId) {
    ask<contract::DrawCardUse>([this](const contract::DrawCardUse& answer) { finish(answer.data()); }, itemClassId);
}

std::shared_ptr<const panel::item_received::Loots> DrawingCardPanel::loots() const {
    return drawResult_ ? std::shared_ptr<const panel::item_received::Loots>(drawResult_, &drawResult_->items())
                       : nullptr;
}

template <class Contract, class... Args>
void DrawingCardPanel::ask(std::function<void(const Contract&)> drawn, Args... args) {
    drawResult_ = nullptr;
    barPolicyData_ = nullptr;
    panel::callServer<Contract>(this, "DRAW_HERO", std::move(drawn),
                                {.cancelled = [this] { view()->closeWithReason(kCancelled); },
                                 .isPlaying = [this] { return !view()->isPopupOpen(); }},
                                args...);
}

void DrawingCardPanel::finish(const HeroDrawNewOutputData& result) {
    drawResult_ = std::make_shared<HeroDrawNewOutputData>(result);
    view()->closeWithReason(kFinished);
}

}  // namespace qorv::scene::shop
