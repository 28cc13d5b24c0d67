// Scenes that open on top of the formation scene. The player chooses a hero for a slot, or a piece of equipment or a
// skill for a hero. The scene sends the choice to the server and closes when the server has accepted it.
#pragma once
#include "scene/equipment/SelectScene.h"
#include "scene/hero/SelectHeroScene.h"
#include "scene/skill/SelectScene.h"

namespace qorv::scene::formation {

class SwitchHeroScene : public hero::SelectHeroScene {
public:
    using SelectHeroScene::init;
    /// `slotIndex` is the slot that the player tapped. If it is empty, the selected hero gets the first empty slot. If
    /// `isTutorialStep` is true, a tutorial points at the controls.
    bool init(unsigned slotIndex, bool isTutorialStep);
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
    void onSelectionChanged() override;
    void invokeHeroSwitch();

    unsigned slotIndex_ = 0;
    bool isTutorialStep_ = false;
};

class SwitchEquipmentScene : public equipment::SelectScene {
public:
    using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
    using SelectScene::init;
    bool init(const HeroDataPtr& hero, equipment::Category category, bool isTutorialStep);
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
    void onSelectionChanged() override;
    void invokeHeroEquip();

    HeroDataPtr hero_;
    std::weak_ptr<user_data::EquipmentData> wornEquipment_;  // equipment that the hero currently wears in this slot
    bool isTutorialStep_ = false;
};

class SwitchSkillScene : public skill::SelectScene {
public:
    using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
    using SelectScene::init;
    bool init(const HeroDataPtr& hero, SkillSlot slot, bool isTutorialStep);
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
    void onSelectionChanged() override;
    void invokeSkillEquip();

    HeroDataPtr hero_;
    SkillSlot slot_ = {};
    bool isTutorialStep_ = false;
};

}  // namespace qorv::scene::formation
