// One side of the battle view: the active hero, the gauges, the queue, and the current state of each team member.
#pragma once
#include <vector>

#include "scene/battle/Gauges.h"
#include "scene/battle/Queue.h"

namespace qorv::pb::entity::game::battle_data {
class Team;
}

namespace qorv::scene::battle {

/// Large animated picture of a hero.
class HeroAvatarControl : public LayoutWidget<HeroAvatarControl> {
public:
    static constexpr auto kClass = "scene::battle::HeroAvatarControl";
    static void bind(Binding<HeroAvatarControl>& binding) {
        binding.members({LAYOUT_MEMBER(avatar_), LAYOUT_MEMBER(effect_), LAYOUT_MEMBER(mask_)});
    }
    void onLayoutLoaded() { playTimeline("idle"); }
    void setAvatarClassId(std::uint32_t id);
    using LayoutWidget::playTimeline;

private:
    // All three sprites show the hero's picture. In animations, `effect_` brightens it and `mask_` tints it red.
    Owned<engine::Sprite> avatar_;
    Owned<engine::Sprite> effect_;
    Owned<engine::Sprite> mask_;
};

/// Widgets and state of one side of the battle. Every `index` must be a valid position in the team. Callers can check
/// this with `hasMember`.
struct SideView {
    void onLayoutLoaded();
    void setTeam(const pb::entity::game::battle_data::Team& team);
    bool hasMember(std::int64_t index) const { return index >= 0 && index < std::int64_t(members_.size()); }
    int vocationOf(int index) const;
    bool isActive(int index) const { return index == activeIndex_; }
    /// Returns 0 if no hero is active.
    int activeVocation() const { return activeIndex_ == kNoActiveHero ? 0 : vocationOf(activeIndex_); }

    void activateHero(int index);
    void showHeroDeath(int index);
    void startDefence(int index);
    /// Shows that a hero joins the attack of the active hero.
    void joinAttack(int index);
    /// Removes a hero who has joined an attack. The active hero is then in front again.
    void leaveAttack(int index);
    void changeHealth(int index, int delta);
    void changeMana(int index, int delta);
    void changeMaxHealth(int index, int delta);
    void changeMaxMana(int index, int delta);
    void changeFury(int delta);
    void addPopupLabel(int index, PopupLabel* label, bool atFixedPosition);
    /// Returns the avatar in front. It shows the hero who has joined an attack or, if there is none, the active hero.
    HeroAvatarControl& currentAvatar() const { return usedAvatarCount_ == kMaxAvatars ? *heroAvatar2 : *heroAvatar1; }

    // Layout nodes of this side.
    Owned<MainGaugeControl> mainGauge;
    Owned<FuryGaugeControl> furyGauge;
    Owned<control::QualityIcon> qualityIcon;
    Owned<QueueControl> queue;
    Owned<HeroAvatarControl> heroAvatar1;
    Owned<HeroAvatarControl> heroAvatar2;
    Owned<control::NameLabel> heroName;
    Owned<engine::Node> visualEffect1;
    Owned<engine::Node> visualEffect2;
    Owned<engine::Node> visualEffect3;
    Owned<engine::Node> fixedVisualEffect;

private:
    /// Current state of a team member, updated as the replay progresses. Health and mana can exceed their maximum, for
    /// example after the maximum has been reduced.
    struct TeamMember {
        std::uint32_t classId;
        std::int64_t health, maxHealth, mana, maxMana;
    };
    static constexpr int kNoActiveHero = -1;
    static constexpr int kMaxAvatars = 2;

    TeamMember& memberAt(int index) { return members_[std::size_t(index)]; }
    void showNameAndQuality(int index);
    void showHeroOnCurrentAvatar(int index);
    engine::Node& nextEffectNode();

    std::vector<TeamMember> members_;
    std::int64_t fury_ = 0;
    std::int64_t maxFury_ = 0;
    int activeIndex_ = kNoActiveHero;
    int usedAvatarCount_ = 0;  // number of avatars that show a hero; the last of them is `currentAvatar()`
    unsigned nextEffectIndex_ = 0;
};

}  // namespace qorv::scene::battle
