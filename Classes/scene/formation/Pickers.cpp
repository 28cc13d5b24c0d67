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

/// Shows a tutorial step that points at the first row of the list. If the player has already selected a row, shows a
/// step that points at the confirm button instead.
template <class ChoiceStep, class ConfirmStep>
void teach(engine::Node* scene, engine::Node* firstRow, engine::Node* confirmButton, bool isChosen) {
    Guide& guide = Guide::of(scene);
    if (isChosen) return guide.show<ConfirmStep>(confirmButton);
    if (firstRow) guide.show<ChoiceStep>(firstRow);
}

}  // namespace

// --- Hero selection

bool SwitchHeroScene::init(unsigned position, bool isTaught) {
    if (!SelectHeroScene::init()) return false;
    // If the player opened this scene for an empty slot, use the first empty slot, to avoid gaps in the formation.
    const auto& formation = PlayerData::instance().formation();
    const auto& queue = formation.queue();
    const auto emptySlot = std::find(queue.begin(), queue.end(), 0u);
    const bool isForEmptySlot = !formation.heroForIndex(position) && emptySlot != queue.end();
    position_ = isForEmptySlot ? unsigned(emptySlot - queue.begin()) : position;
    isTaught_ = isTaught;
    return true;
}

void SwitchHeroScene::onEnterTransitionFinished() {
    SelectHeroScene::onEnterTransitionFinished();
    if (numberOfItems() == 0) showNotification(localizedString("NO_AVAILABLE_HERO"));
    onSelectionChanged();
}

void SwitchHeroScene::onSelectionChanged() {
    using namespace panel::tutorial;
    SelectHeroScene::onSelectionChanged();
    if (isTaught_)
        teach<TutorialUi_step23, TutorialUi_step24>(this, firstRow(), confirmButton(), selectedHero() != nullptr);
}

void SwitchHeroScene::onButtonClicked(int button) {
    if (button == hero::SelectHeroUi::kBack) SceneSwitcher::pop();
    if (button == hero::SelectHeroUi::kConfirm) invokeHeroSwitch();
}

void SwitchHeroScene::invokeHeroSwitch() {
    if (const auto hero = selectedHero())
        callServer<contract::user_data::HeroSwitch>(
            this, "HERO_SWITCH", [](const auto&) { SceneSwitcher::pop(); }, {}, hero->key(), position_);
}

// --- Equipment selection

bool SwitchEquipmentScene::init(const HeroDataPtr& hero, equipment::Category category, bool isTaught) {
    if (!hero || !SelectScene::init()) return false;
    hero_ = hero;
    isTaught_ = isTaught;
    const auto current = hero->equipmentWithCategory(category);
    current_ = current;
    listEquipmentsForHeroEquip(category, current);
    return true;
}

void SwitchEquipmentScene::onEnterTransitionFinished() {
    SelectScene::onEnterTransitionFinished();
    if (numberOfItems() == 0) showNotification(localizedString("NO_AVAILABLE_EQUIPMENT"));
    onSelectionChanged();
}

void SwitchEquipmentScene::onSelectionChanged() {
    using namespace panel::tutorial;
    SelectScene::onSelectionChanged();
    if (isTaught_)
        teach<TutorialUi_step11, TutorialUi_step12>(this, firstRow(), confirmButton(), selectedEquipment() != nullptr);
}

void SwitchEquipmentScene::onButtonClicked(int button) {
    if (button == equipment::SelectUi::kBack) SceneSwitcher::pop();
    if (button == equipment::SelectUi::kConfirm) invokeHeroEquip();
}

void SwitchEquipmentScene::invokeHeroEquip() {
    const auto chosen = selectedEquipment();
    if (!chosen) return;
    if (chosen == current_.lock()) return SceneSwitcher::pop();
    if (!hero_->canEquip(*chosen)) return void(showNotification(localizedString("HERO_CANNOT_EQUIP")));
    callServer<contract::user_data::HeroEquip>(
        this, "SAVING_PLAYER_EQUIPMENT", [](const auto&) { SceneSwitcher::pop(); }, {}, hero_->key(), chosen->key(),
        false);
}

// --- Skill selection

bool SwitchSkillScene::init(const HeroDataPtr& hero, SkillSlot slot, bool isTaught) {
    if (!hero || !SelectScene::init()) return false;
    hero_ = hero;
    slot_ = slot;
    isTaught_ = isTaught;
    list().listSkillForEquip(*hero, slot);
    return true;
}

void SwitchSkillScene::onEnterTransitionFinished() {
    SelectScene::onEnterTransitionFinished();
    if (numberOfItems() == 0) showNotification(localizedString("NO_AVAILABLE_SKILL"));
    onSelectionChanged();
}

void SwitchSkillScene::onSelectionChanged() {
    using namespace panel::tutorial;
    SelectScene::onSelectionChanged();
    if (isTaught_)
        teach<TutorialUi_step38, TutorialUi_step39>(this, firstRow(), confirmButton(), selectedSkill() != nullptr);
}

void SwitchSkillScene::onButtonClicked(int button) {
    if (button == skill::SelectUi::kBack) SceneSwitcher::pop();
    if (button == skill::SelectUi::kConfirm) invokeSkillEquip();
}

void SwitchSkillScene::invokeSkillEquip() {
    if (const auto chosen = selectedSkill())
        callServer<contract::user_data::SkillEquip>(
            this, "SAVING_PLAYER_SKILL", [](const auto&) { SceneSwitcher::pop(); }, {}, hero_->key(), chosen->key(),
            slot_, false);
}

}  // namespace qorv::scene::formation
