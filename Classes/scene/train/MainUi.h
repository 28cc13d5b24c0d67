// View of the training scene. It shows the hero's attributes, and the potions that the next training session consumes.
#pragma once
#include "control/ItemCard.h"
#include "control/TouchPriority.h"
#include "scene/train/Attributes.h"
#include "scene/train/SideBar.h"

namespace qorv::pb::entity::game::user_data {
class HeroDevelopOutputData;
}

namespace qorv::scene::train {

using HeroDataPtr = std::shared_ptr<user_data::HeroData>;

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kTrain };

    static constexpr auto kClass = "scene::train::MainUi";
    static constexpr auto kLayout = "interface/%s/train_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(sideBar_), LAYOUT_MEMBER(itemCard_), LAYOUT_MEMBER(healthLabel_),
                         LAYOUT_MEMBER(manaLabel_), LAYOUT_MEMBER(attackLabel_), LAYOUT_MEMBER(defenseLabel_),
                         LAYOUT_MEMBER(speedLabel_), LAYOUT_MEMBER(intelligenceLabel_), LAYOUT_MEMBER(diamondLabel_),
                         LAYOUT_MEMBER(currentPotentialLabel_), LAYOUT_MEMBER(currentMedicineLabel_),
                         LAYOUT_MEMBER(medicineRequirementLabel_), LAYOUT_MEMBER(trainButton_)});
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onExitButtonClicked", kExit}, {"onConfirmButtonClicked", kTrain}});
        binding.widgetClasses<SideBar, control::ItemCard, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;

    TrainMode mode() const { return sideBar_->mode(); }
    engine::Node* trainButton() const { return trainButton_.get(); }

    void setHero(const HeroDataPtr& hero) { itemCard_->setHero(hero); }
    /// Sets the hero's attributes as received from the server.
    void setHeroStatus(const HeroStatus& status);
    const HeroStatus& heroStatus() const { return status_; }
    /// Updates the attributes after the player accepts the result of a training session.
    void refreshWithData(const pb::entity::game::user_data::HeroDevelopOutputData& result);
    /// Refreshes the displayed potential, potion count and diamond count.
    void refreshPlayerData();

private:
    /// Shows all values except mana, which only appears after a training session has changed it.
    void refresh();
    void refreshCurrencies();
    void refreshRequirement();
    engine::TextLabel* labelOfAttribute(pb::entity::common::StatusType type) const;

    HeroStatus status_;
    Owned<SideBar> sideBar_;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::TextLabel> healthLabel_, manaLabel_, attackLabel_, defenseLabel_, speedLabel_, intelligenceLabel_;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::TextLabel> currentPotentialLabel_;
    Owned<engine::TextLabel> currentMedicineLabel_;      // number of potions that the player has
    Owned<engine::TextLabel> medicineRequirementLabel_;  // number of potions that the next training session consumes
    Owned<engine::Node> trainButton_;
};

}  // namespace qorv::scene::train
