// Popup shown during a lottery draw for heroes. It plays a card animation, and closes once the animation has ended and
// the server has responded.
#pragma once
#include <memory>

#include "control/popup_panel/DefaultPanel.h"
#include "panel/item_received/Rewards.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::pb::entity::game::server {
class BarPolicyOutputData;
}
namespace qorv::pb::entity::game::user_data {
class HeroDrawNewOutputData;
}

namespace qorv::scene::shop {

class DrawingCardUi : public control::popup_panel::PopupView<DrawingCardUi> {
public:
    static constexpr auto kClass = "scene::shop::DrawingCardUi";
    static constexpr auto kLayout = "interface/%s/shop_scene/fragment/drawing_card_panel";
    void onEnter() override;
};

/// Popup for hero draws. To start a draw, call `drawCardWithType` or `useItem`, then add the popup to the scene.
class DrawingCardPanel : public control::popup_panel::DefaultPanel<DrawingCardUi, TouchPriority::kPopups>,
                         public panel::message_box::MessageBoxContainer {
public:
    enum CloseReason { kCancelled = 10, kFinished };

    DrawingCardPanel() : MessageBoxContainer(this) {}
    /// Starts a draw. `drawType` is a value of `HeroDrawType`.
    void drawCardWithType(int drawType);
    /// Starts a draw that is paid for with an item instead of diamonds.
    void useItem(std::uint32_t itemClassId);

    // Results of the draw. Only valid after the popup closes.
    int drawType() const { return drawType_; }
    /// Returns the draw's rewards, or null if the popup closed with `kCancelled`.
    std::shared_ptr<const panel::item_received::Loots> loots() const;
    /// Returns the prices of the next draws. Returns null if the draw was cancelled or used an item, or after
    /// `clearBarPolicyData()`.
    const std::shared_ptr<const pb::entity::game::server::BarPolicyOutputData>& barPolicyData() const {
        return barPolicyData_;
    }
    /// Call this when newer prices are shown, so that they aren't replaced when the popup closes.
    void clearBarPolicyData() { barPolicyData_ = nullptr; }

private:
    /// Sends a request of class `Contract`, which is constructed from `args`.
    template <class Contract, class... Args>
    void sendDrawRequest(std::function<void(const Contract&)> handleResponse, Args... args);
    void closeWithResult(const pb::entity::game::user_data::HeroDrawNewOutputData& result);

    int drawType_ = 0;
    std::shared_ptr<const pb::entity::game::user_data::HeroDrawNewOutputData> drawResult_;
    std::shared_ptr<const pb::entity::game::server::BarPolicyOutputData> barPolicyData_;
};

}  // namespace qorv::scene::shop
