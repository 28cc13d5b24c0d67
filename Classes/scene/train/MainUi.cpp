#include "scene/train/MainUi.h"

#include "Entity/Game/UserData/HeroDevelopData.pb.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"

namespace qorv::scene::train {

using namespace pb::entity::common;

LAYOUT_CLASS(MainUi, "enter");

void MainUi::onLayoutLoaded() {
    initWidget(sideBar_);
    initWidget(itemCard_);
    sideBar_->trainModeCallback = [this](TrainMode) { refreshRequirement(); };
    refreshRequirement();
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    // Only refresh the potion and diamond counts. The hero's attributes are shown once the server has sent them.
    refreshCurrencies();
    playTimeline("enter");
}

engine::TextLabel* MainUi::labelOfAttribute(StatusType type) const {
    const Owned<engine::TextLabel>* const labels[] = {&healthLabel_,  &manaLabel_,  &attackLabel_,
                                                      &defenseLabel_, &speedLabel_, &intelligenceLabel_};
    return labels[attributeIndexOf(type)]->get();
}

void MainUi::setHeroStatus(const HeroStatus& status) {
    status_ = status;
    refresh();
}

void MainUi::refresh() {
    for (const Attribute& attribute : kAttributes)  // mana only appears once a training session has changed it
        if (attribute.type != MANA) setLabel(labelOfAttribute(attribute.type), (status_.*attribute.getValue)());
    refreshPlayerData();
}

void MainUi::refreshPlayerData() {
    setLabel(currentPotentialLabel_.get(), status_.potential());
    refreshCurrencies();
}

void MainUi::refreshCurrencies() {
    const auto& player = user_data::PlayerData::instance();
    setLabel(currentMedicineLabel_.get(), player.itemQuantityForClassId(kTrainPotion));
    setLabelForNumber(diamondLabel_.get(), player.itemQuantityForClassId(kDiamond));
}

void MainUi::refreshRequirement() { setLabel(medicineRequirementLabel_.get(), requiredPotionsFor(mode())); }

void MainUi::refreshWithData(const pb::entity::game::user_data::HeroDevelopOutputData& result) {
    status_.set_potential(result.potential_to());
    for (const auto& change : result.modifier_changes()) {
        const bool isHeroAttribute = change.type() >= HEALTH && change.type() <= INTELLIGENCE;
        const bool hasChanged = change.has_delta_value();
        if (!isHeroAttribute || !hasChanged) continue;
        const Attribute& attribute = kAttributes[attributeIndexOf(change.type())];
        (status_.*attribute.setValue)(change.to_value());
        setLabel(labelOfAttribute(attribute.type), change.to_value());
    }
    refreshPlayerData();
}

}  // namespace qorv::scene::train
