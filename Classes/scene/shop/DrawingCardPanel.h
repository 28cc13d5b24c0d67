// Draws heroes: the cards turn while the server is asked, and the popup closes when both are done.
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

/// The owner begins one draw, and adds the panel.
class DrawingCardPanel : public control::popup_panel::DefaultPanel<DrawingCardUi, kPopups>,
                         public panel::message_box::MessageBoxContainer {
public:
    enum CloseReason { kCancelled = 10, kFinished };

    DrawingCardPanel() : MessageBoxContainer(this) {}
    /// A type of HeroDrawType.
    void drawCardWithType(int drawType);
    /// An item that draws cards when it is used.
    void useItem(std::uint32_t itemClassId);

    // For the owner, once it has closed.
    int drawType() const { return drawType_; }
    /// What was drawn. Null unless it has finished.
    std::shared_ptr<const panel::item_received::Loots> loots() const;
    /// What the next draws cost. Null also after the use of an item.
    const std::shared_ptr<const pb::entity::game::server::BarPolicyOutputData>& barPolicyData() const {
        return barPolicyData_;
    }

private:
    template <class Contract, class... Args>
    void ask(std::function<void(const Contract&)> drawn, Args... args);
    void finish(const pb::entity::game::user_data::HeroDrawNewOutputData& result);

    int drawType_ = 0;
    std::shared_ptr<const pb::entity::game::user_data::HeroDrawNewOutputData> drawResult_;
    std::shared_ptr<const pb::entity::game::server::BarPolicyOutputData> barPolicyData_;
};

}  // namespace qorv::scene::shop
