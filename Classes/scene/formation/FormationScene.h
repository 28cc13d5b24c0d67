// Where the player decides who fights for him, in which places, with which equipment and skills.
#pragma once
#include "scene/ViewScene.h"
#include "scene/equipment/DetailPopup.h"
#include "scene/formation/Views.h"
#include "scene/hero/DetailPopups.h"
#include "scene/skill/DetailPopup.h"

namespace qorv::scene::formation {

/// What the tutorial teaches here.
enum class Lesson { kNone, kPlaceHeroes, kEquip, kLearn };

/// It changes nothing by itself: after each visit to a picker, the same place shows what the server has made of it.
class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(Lesson lesson);
    void onEnter() override;
    void onEnterTransitionFinished() override;

private:
    using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
    static constexpr int kNoPlace = -1;  // while all places are shown

    /// Null for an empty place.
    HeroDataPtr currentSelectedHero() const;
    /// Of whom the tapped detail tells. It may still fade while an empty place is chosen: that is logged.
    HeroDataPtr tappedHero() const;
    void onIconChosen(unsigned index);
    void showCurrentPlace();

    // What the player taps
    void onButtonClicked(int button);
    void onEquipmentIconClicked(int category);
    void onSkillIconClicked(int slot);
    void showSelectHeroScene(int place);
    void showSelectEquipmentScene(const HeroDataPtr& hero, int category);
    void showSelectSkillScene(const HeroDataPtr& hero, SkillSlot slot);
    void tellThatNoneIsThere(const char* text);

    // The popups of a hero and of what he wears and knows
    void onHeroDetailPanelClosed(int reason);
    void onEquipmentDetailPanelClosed(int reason);
    void onSkillDetailPanelClosed(int reason);
    void invokeHeroUnequip(std::uint32_t heroId, std::uint32_t equipmentId);
    void invokeSkillUnequip(std::uint32_t heroId, std::uint32_t skillId, SkillSlot slot);

    // The tutorial
    void showLesson();
    /// Whether the hero has what the lesson is about: by way of a picker, or before.
    bool isLearnt() const;
    bool isTaught(Lesson lesson) const { return lesson_ == Lesson::kNone || lesson_ == lesson; }

    Lesson lesson_ = Lesson::kNone;
    bool isPickerVisited_ = false;
    int selectedIndex_ = 0;
    Owned<hero::HeroDetailPanel> heroDetailPanel_;
    Owned<equipment::DetailPanel> equipmentDetailPanel_;
    Owned<skill::DetailPanel> skillDetailPanel_;
};

}  // namespace qorv::scene::formation
