#include "scene/deploy/DeployScene.h"

#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "scene/SceneSwitcher.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::deploy {

using team::FormationSlot;
using user_data::PlayerData;
using utility::SceneSwitcher;

LAYOUT_CLASS(MainUi, "enter");

// --- Slots

void MainUi::onLayoutLoaded() {
    initSlots([this](unsigned slotIndex, FormationSlot::ClickTag tag) { onSlotClicked(slotIndex, tag); });
    showOwnFormation();
    fightingHeroCount_ = PlayerData::instance().formation().heroes().size();
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void MainUi::onSlotClicked(unsigned slotIndex, FormationSlot::ClickTag tag) {
    if (tag == FormationSlot::kItem) toggleSelection(slotIndex);
    if (tag == FormationSlot::kReplaceButton) swapSelectedHeroWith(slotIndex);
}

void MainUi::toggleSelection(unsigned slotIndex) {
    if (!hasHero(slotIndex)) return;
    const bool wasSelected = selectedSlotIndex_ == int(slotIndex);
    selectedSlotIndex_ = wasSelected ? kNone : int(slotIndex);
    const auto modeOf = [this](int index) {
        if (selectedSlotIndex_ == kNone) return FormationSlot::kNormal;
        return selectedSlotIndex_ == index ? FormationSlot::kHighlight : FormationSlot::kNormalWithButton;
    };
    for (int index = 0; FormationSlot* const slot : slots()) {
        if (slot->hero()) slot->setMode(modeOf(index));
        ++index;
    }
}

void MainUi::swapSelectedHeroWith(unsigned slotIndex) {
    if (selectedSlotIndex_ == kNone || !hasHero(slotIndex)) {
        LOG_INFO("Invalid selected index");
        return LOG_FAILED_ASSERTION();
    }
    FormationSlot* const selectedSlot = slots()[std::size_t(selectedSlotIndex_)];
    FormationSlot* const otherSlot = slots()[slotIndex];
    const auto selectedHero = selectedSlot->hero();
    selectedSlot->setHero(otherSlot->hero());
    otherSlot->setHero(selectedHero);
    toggleSelection(unsigned(selectedSlotIndex_));  // clears the selection
}

bool MainUi::isChanged() const {
    const auto savedHeroes = PlayerData::instance().formation().heroes();
    const auto displayedSlots = slots();
    for (std::size_t i = 0; i < std::min(savedHeroes.size(), displayedSlots.size()); ++i)
        if (displayedSlots[i]->hero() != savedHeroes[i]) return true;
    return false;
}

std::vector<std::uint32_t> MainUi::currentFormation() const {
    // Omit heroes after the first empty slot, because they don't fight.
    std::vector<std::uint32_t> heroIds;
    for (const FormationSlot* const slot : slots())
        if (heroIds.size() < fightingHeroCount_ && slot->hero()) heroIds.push_back(slot->hero()->key());
    return heroIds;
}

// --- Scene

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    return true;
}

void Scene::onButtonClicked(int button) {
    if (!mainUi_->isChanged()) return SceneSwitcher::pop();
    if (button == MainUi::kExit) showExitConfirmMessage();
    if (button == MainUi::kConfirm) invokePlayerFormationSet();
}

void Scene::showExitConfirmMessage() {
    auto* const messageBox = showSystemMessageBox(utility::localizedString("CONFIRM_SAVE_FORMATION"));
    if (!messageBox) return;
    messageBox->setButtons("SAVE", "ABORT", [this](Buttons button) {
        if (button == kOk) return invokePlayerFormationSet();
        SceneSwitcher::pop();
    });
}

void Scene::invokePlayerFormationSet() {
    using net::remote_api::contract::game::user_data::PlayerFormationSet;
    const auto closeScene = [](const PlayerFormationSet&) { SceneSwitcher::pop(); };
    panel::callServer<PlayerFormationSet>(this, "SAVING_PLAYER_FORMATION", closeScene, {}, mainUi_->currentFormation());
}

}  // namespace qorv::scene::deploy
