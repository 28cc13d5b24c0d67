#include "scene/formation/Pickers.h"

#include "net/contract/Heroes.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "scene/SceneSwitcher.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::formation {

namespace contract = net::remote_api::contract::game;
using panel::callServer;
using panel::tutorial::Guide;
using user_data::PlayerData;
using utility::localizedString;
using utility::SceneSwitcher;

namespace {

constexpr bool kShouldUnequip = false;  // these scenes never unequip anything

/// Shows a tutorial step that points at the first row of the list. If the player has already selected a row, shows a
/// step that points at the confirm button instead.
template <class SelectStep, class ConfirmStep>
void showTutorialStep(engine::Node* scene, engine::Node* firstRow, engine::Node* confirmButton, bool hasSelection) {
    Guide& guide = Guide::of(scene);
    if (hasSelection) return guide.show<ConfirmStep>(confirmButton);
    if (firstRow) guide.show<SelectStep>(firstRow);
}

}  // namespace

// --- Hero selection

bool SwitchHeroScene::init(unsigned slotIndex, bool isTutorialStep) {
    if (!SelectHeroScene::init()) return false;
    // If the player has tapped an empty slot, fill the first empty one, because heroes after an empty slot don't fight.
    const auto& formation = PlayerData::instance().formation();
    const auto& queue = formation.queue();
    constexpr std::uint32_t kNoHeroId = 0;
    const auto firstEmptySlot = std::find(queue.begin(), queue.end(), kNoHeroId);
    const bool fillsEmptySlot = !formation.heroForIndex(slotIndex) && firstEmptySlot != queue.end();
    slotIndex_ = fillsEmptySlot ? unsigned(firstEmptySlot - queue.begin()) : slotIndex;
    isTutorialStep_ = isTutorialStep;
    return true;
}

void SwitchHeroScene::onEnterTransitionFinished() {
    SelectHeroScene::onEnterTransitionFinished();
    if (numberOfItems() == 0) showNotification(localizedString("NO_AVAILABLE_HERO"));
    onSelectionChanged();  // shows the first tutorial step if a tutorial is running
}

void SwitchHeroScene::onSelectionChanged() {
    using namespace panel::tutorial;
    SelectHeroScene::onSelectionChanged();
    if (isTutorialStep_)
        showTutorialStep<TutorialUi_step23, TutorialUi_step24>(this, firstRow(), confirmButton(),
                                                               selectedHero() != nullptr);
}

void SwitchHeroScene::onButtonClicked(int button) {
    if (button == hero::SelectHeroUi::kBack) SceneSwitcher::pop();
    if (button == hero::SelectHeroUi::kConfirm) invokeHeroSwitch();
}

void SwitchHeroScene::invokeHeroSwitch() {
    const auto hero = selectedHero();
    if (!hero) return;
    callServer<contract::user_data::HeroSwitch>(
        this, "HERO_SWITCH", [](const auto&) { SceneSwitcher::pop(); }, {}, hero->key(), slotIndex_);
}

// --- Equipment selection

bool SwitchEquipmentScene::init(const HeroDataPtr& hero, equipment::Category category, bool isTutorialStep) {
    if (!hero || !SelectScene::init()) return false;
    hero_ = hero;
    isTutorialStep_ = isTutorialStep;
    const auto wornEquipment = hero->equipmentWithCategory(category);
    wornEquipment_ = wornEquipment;
    listEquipmentsForHeroEquip(category, wornEquipment);
    return true;
}

void SwitchEquipmentScene::onEnterTransitionFinished() {
    SelectScene::onEnterTransitionFinished();
    if (numberOfItems() == 0) showNotification(localizedString("NO_AVAILABLE_EQUIPMENT"));
    onSelectionChanged();  // shows the first tutorial step if a tutorial is running
}

void SwitchEquipmentScene::onSelectionChanged() {
    using namespace panel::tutorial;
    SelectScene::onSelectionChanged();
    if (isTutorialStep_)
        showTutorialStep<TutorialUi_step11, TutorialUi_step12>(this, firstRow(), confirmButton(),
                                                               selectedEquipment() != nullptr);
}

void SwitchEquipmentScene::onButtonClicked(int button) {
    if (button == equipment::SelectUi::kBack) SceneSwitcher::pop();
    if (button == equipment::SelectUi::kConfirm) invokeHeroEquip();
}

void SwitchEquipmentScene::invokeHeroEquip() {
    const auto equipment = selectedEquipment();
    if (!equipment) return;
    if (equipment == wornEquipment_.lock()) return SceneSwitcher::pop();
    if (!hero_->canEquip(*equipment)) {
        showNotification(localizedString("HERO_CANNOT_EQUIP"));
        return;
    }
    callServer<contract::user_data::HeroEquip>(
        this, "SAVING_PLAYER_EQUIPMENT", [](const auto&) { SceneSwitcher::pop(); }, {}, hero_->key(), equipment->key(),
        kShouldUnequip);
}

// --- Skill selection

bool SwitchSkillScene::init(const HeroDataPtr& hero, SkillSlot slot, bool isTutorialStep) {
    if (!hero || !SelectScene::init()) return false;
    hero_ = hero;
    slot_ = slot;
    isTutorialStep_ = isTutorialStep;
    list().listSkillForEquip(*hero, slot);
    return true;
}

void SwitchSkillScene::onEnterTransitionFinished() {
    SelectScene::onEnterTransitionFinished();
    if (numberOfItems() == 0) showNotification(localizedString("NO_AVAILABLE_SKILL"));
    onSelectionChanged();  // shows the first tutorial step if a tutorial is running
}

void SwitchSkillScene::onSelectionChanged() {
    using namespace panel::tutorial;
    SelectScene::onSelectionChanged();
    if (isTutorialStep_)
        showTutorialStep<TutorialUi_step38, TutorialUi_step39>(this, firstRow(), confirmButton(),
                                                               selectedSkill() != nullptr);
}

void SwitchSkillScene::onButtonClicked(int button) {
    if (button == skill::SelectUi::kBack) SceneSwitcher::pop();
    if (button == skill::SelectUi::kConfirm) invokeSkillEquip();
}

void SwitchSkillScene::invokeSkillEquip() {
    const auto skill = selectedSkill();
    if (!skill) return;
    callServer<contract::user_data::SkillEquip>(
        this, "SAVING_PLAYER_SKILL", [](const auto&) { SceneSwitcher::pop(); }, {}, hero_->key(), skill->key(), slot_,
        kShouldUnequip);
}

}  // namespace qorv::scene::formation
