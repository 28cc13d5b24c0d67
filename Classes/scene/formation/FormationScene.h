// Formation scene, in which the player assigns heroes to slots and chooses their equipment and skills.
#pragma once
#include "scene/ViewScene.h"
#include "scene/equipment/DetailPopup.h"
#include "scene/formation/Views.h"
#include "scene/hero/DetailPopups.h"
#include "scene/skill/DetailPopup.h"

namespace qorv::scene::formation {

/// Tutorials that the formation scene can show.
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
    static constexpr int kNoPlace = -1;  // value of `selectedIndex_` while all slots are shown

    /// Returns null if the selected slot is empty, or if all slots are shown.
    HeroDataPtr currentSelectedHero() const;
    /// Returns the hero whose details the player tapped. Returns null and logs an error if an empty slot is selected.
    /// This can happen because the previous hero's details still respond to taps while they disappear.
    HeroDataPtr tappedHero() const;
    void onIconChosen(unsigned index);
    void showCurrentPlace();

    // Player input
    void onButtonClicked(int button);
    void onEquipmentIconClicked(int category);
    void onSkillIconClicked(int slot);
    void showSelectHeroScene(int place);
    void showSelectEquipmentScene(const HeroDataPtr& hero, int category);
    void showSelectSkillScene(const HeroDataPtr& hero, SkillSlot slot);
    void tellThatNoneIsThere(const char* text);

    // Detail popups
    void onHeroDetailPanelClosed(int reason);
    void onEquipmentDetailPanelClosed(int reason);
    void onSkillDetailPanelClosed(int reason);
    void invokeHeroUnequip(std::uint32_t heroId, std::uint32_t equipmentId);
    void invokeSkillUnequip(std::uint32_t heroId, std::uint32_t skillId, SkillSlot slot);

    // Tutorial
    void showTutorial();
    /// Returns whether the player has already done what the tutorial teaches, for example whether the selected hero has
    /// a weapon.
    bool isLearnt() const;
    bool isTaught(TutorialTask task) const { return task_ == TutorialTask::kNone || task_ == task; }

    TutorialTask task_ = TutorialTask::kNone;
    bool isPickerVisited_ = false;
    int selectedIndex_ = 0;
    Owned<hero::HeroDetailPanel> heroDetailPanel_;
    Owned<equipment::DetailPanel> equipmentDetailPanel_;
    Owned<skill::DetailPanel> skillDetailPanel_;
};

}  // namespace qorv::scene::formation
