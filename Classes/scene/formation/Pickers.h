// Scenes on top of the formation scene in which the player chooses a hero for a slot, or equipment or a skill for a
// hero. They send the choice to the server and close once the server accepts it.
#pragma once
#include "scene/equipment/SelectScene.h"
#include "scene/hero/SelectHeroScene.h"
#include "scene/skill/SelectScene.h"

namespace qorv::scene::formation {

class SwitchHeroScene : public hero::SelectHeroScene {
public:
    using SelectHeroScene::init;
    /// `slotIndex` is the slot for the selected hero. `isTutorialStep` is true if the tutorial shows how to select a
    /// hero.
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
