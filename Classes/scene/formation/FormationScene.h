// Formation scene, in which the player assigns heroes to slots and chooses their equipment and skills.
#pragma once
#include "scene/ViewScene.h"
#include "scene/equipment/DetailPopup.h"
#include "scene/formation/Views.h"
#include "scene/hero/DetailPopups.h"
#include "scene/skill/DetailPopup.h"

namespace qorv::scene::formation {

/// What the tutorial in the formation scene teaches: filling an empty slot, equipping a weapon or equipping a skill.
/// `kNone` if no tutorial is shown.
enum class TutorialTask { kNone, kPlaceHeroes, kEquip, kLearn };

/// Formation scene. The player chooses heroes, equipment and skills in other scenes, which send the choice to the
/// server. When the player returns, this scene shows the same slot with its new content.
class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(TutorialTask task);
    void onEnter() override;
    void onEnterTransitionFinished() override;

private:
    using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
    static constexpr int kAllSlots = -1;  // value of `selectedIndex_` while all slots are shown

    /// Returns null if the selected slot is empty, or if all slots are shown.
    HeroDataPtr currentSelectedHero() const;
    /// Returns the hero whose details the player tapped. If the selected slot is empty, logs an error and returns null.
    /// This can happen because the previous hero's details still respond to taps while they are being hidden.
    HeroDataPtr selectedHeroOrLogError() const;
    void onIconSelected(unsigned iconIndex);
    void showSelectedSlot();

    // Player input
    void onButtonClicked(int button);
    void onEquipmentIconClicked(int category);
    void onSkillIconClicked(int slot);
    void showSelectHeroScene(int slotIndex);
    void showSelectEquipmentScene(const HeroDataPtr& hero, int category);
    void showSelectSkillScene(const HeroDataPtr& hero, SkillSlot slot);
    void showNothingAvailableMessage(const char* textKey);

    // Detail popups
    void onHeroDetailPanelClosed(int reason);
    void onEquipmentDetailPanelClosed(int reason);
    void onSkillDetailPanelClosed(int reason);
    void invokeHeroUnequip(std::uint32_t heroId, std::uint32_t equipmentId);
    void invokeSkillUnequip(std::uint32_t heroId, std::uint32_t skillId, SkillSlot slot);

    // Tutorial
    void showTutorial();
    /// Returns whether the tutorial's task is complete, for example whether the selected hero has a weapon.
    bool isTutorialTaskDone() const;
    /// Returns whether the player can perform an action now. During a tutorial, only the action that it teaches is
    /// allowed.
    bool isAllowedByTutorial(TutorialTask action) const { return task_ == TutorialTask::kNone || task_ == action; }

    TutorialTask task_ = TutorialTask::kNone;
    bool hasOpenedPicker_ = false;  // whether the player has opened one of the scenes in `Pickers.h`
    int selectedIndex_ = 0;         // index of a slot, or `kAllSlots`
    Owned<hero::HeroDetailPanel> heroDetailPanel_;
    Owned<equipment::DetailPanel> equipmentDetailPanel_;
    Owned<skill::DetailPanel> skillDetailPanel_;
};

}  // namespace qorv::scene::formation
