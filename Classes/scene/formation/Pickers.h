// What the formation pushes to have one of its places filled. A picker sends the choice, and goes when that is done.
#pragma once
#include "scene/equipment/SelectScene.h"
#include "scene/hero/SelectHeroScene.h"
#include "scene/skill/SelectScene.h"

namespace qorv::scene::formation {

class SwitchHeroScene : public hero::SelectHeroScene {
public:
    using SelectHeroScene::init;
    /// `isTaught`: the tutorial shows how to choose.
    bool init(unsigned position, bool isTaught);
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
    void onSelectionChanged() override;
    /// A hero for an empty place fills the first one.
    unsigned position() const;
    void invokeHeroSwitch();

    unsigned position_ = 0;
    bool isTaught_ = false;
};

class SwitchEquipmentScene : public equipment::SelectScene {
public:
    using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
    using SelectScene::init;
    bool init(const HeroDataPtr& hero, equipment::Category category, bool isTaught);
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
    void onSelectionChanged() override;
    void invokeHeroEquip();

    HeroDataPtr hero_;
    std::weak_ptr<user_data::EquipmentData> current_;  // what he wears there
    bool isTaught_ = false;
};

class SwitchSkillScene : public skill::SelectScene {
public:
    using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
    using SelectScene::init;
    bool init(const HeroDataPtr& hero, SkillSlot slot, bool isTaught);
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
    void onSelectionChanged() override;
    void invokeSkillEquip();

    HeroDataPtr hero_;
    SkillSlot slot_ = {};
    bool isTaught_ = false;
};

}  // namespace qorv::scene::formation
