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
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(sideBar_), BOUND(itemCard_), BOUND(healthLabel_), BOUND(manaLabel_), BOUND(attackLabel_),
                   BOUND(defenseLabel_), BOUND(speedLabel_), BOUND(intelligenceLabel_), BOUND(diamondLabel_),
                   BOUND(currentPotentialLabel_), BOUND(currentMedicineLabel_), BOUND(medicineRequirementLabel_),
                   BOUND(trainButton_)});
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", kExit}, {"onConfirmButtonClicked", kTrain}});
        b.embeds<SideBar, control::ItemCard, control::Buttons<kSceneButtons>>();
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
    /// Updates the hero's displayed potential, and the player's potions and diamonds.
    void refreshPlayerData();

private:
    void refresh();
    void refreshCurrencies();
    void refreshRequirement();
    engine::TextLabel* labelFor(pb::entity::common::StatusType type) const;

    HeroStatus status_;
    Owned<SideBar> sideBar_;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::TextLabel> healthLabel_, manaLabel_, attackLabel_, defenseLabel_, speedLabel_, intelligenceLabel_;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::TextLabel> currentPotentialLabel_;
    Owned<engine::TextLabel> currentMedicineLabel_;
    Owned<engine::TextLabel> medicineRequirementLabel_;
    Owned<engine::Node> trainButton_;
};

}  // namespace qorv::scene::train
