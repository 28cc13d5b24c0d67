// Compact view of a team: up to five hero icons, and the name of the active hero. Currently not used by any screen.
#pragma once
#include <array>

#include "Entity/Game/BattleData/Team.pb.h"
#include "control/Decorations.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"

namespace qorv::scene::battle_v2 {

class HeroIcon : public LayoutWidget<HeroIcon> {
public:
    static constexpr auto kClass = "scene::battle_v2::HeroIcon";
    static void bind(Binding<HeroIcon>& binding) {
        binding.members({LAYOUT_MEMBER(frame_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(hpProgressSprite_)})
            .widgetClasses<control::AnimationNode>();
    }
    void onLayoutLoaded();
    void setHeroClassId(std::uint32_t classId);

    void onDead() { playTimeline("dead"); }
    void onAttack() { playTimeline("attack"); }
    void onHit() { playTimeline("hit"); }
    /// Updates the health bar. Plays the hit animation if the health has decreased.
    void onHealthChanged(std::uint32_t health, std::uint32_t maxHealth);

private:
    Owned<control::AnimationNode> frame_;
    Owned<engine::Sprite> icon_;
    Owned<engine::Sprite> hpProgressSprite_;  // sprite of a full bar; replaced with `bar_` at run time
    Owned<engine::ProgressBar> bar_;
};

class BattleField : public LayoutWidget<BattleField> {
public:
    static constexpr auto kClass = "scene::battle_v2::BattleField";
    static void bind(Binding<BattleField>& binding) {
        binding
            .members({LAYOUT_MEMBER(heroIcon1_), LAYOUT_MEMBER(heroIcon2_), LAYOUT_MEMBER(heroIcon3_),
                      LAYOUT_MEMBER(heroIcon4_), LAYOUT_MEMBER(heroIcon5_), LAYOUT_MEMBER(heroName_),
                      LAYOUT_MEMBER(qualityIcon_)})
            .widgetClasses<HeroIcon>();
    }
    void onLayoutLoaded();
    /// Copies the team and shows its first five members.
    void setTeam(const pb::entity::game::battle_data::Team& team);

    // These functions ignore an index if the team has no such member, or if the member has no icon.
    void onHeroActivated(std::uint32_t index) { refreshForActivatedIndex(index); }
    void onHeroDead(std::uint32_t index);
    void onMotion(int type);
    void onStatusChanged(std::uint32_t index, int attribute, int delta);
    void addPopupLabel(engine::Node* label, int index);

private:
    static constexpr std::uint32_t kNoActiveHero = ~0u;

    std::array<HeroIcon*, 5> icons() const;
    /// Returns null if the team has no member at this index, or if the member has no icon.
    HeroIcon* icon(std::uint32_t index) const;
    /// Shows the name of the hero at this index, who becomes the active hero. `kNoActiveHero` hides the name.
    void refreshForActivatedIndex(std::uint32_t index);
    void onHealthChanged(std::uint32_t index, int delta);

    Owned<HeroIcon> heroIcon1_;
    Owned<HeroIcon> heroIcon2_;
    Owned<HeroIcon> heroIcon3_;
    Owned<HeroIcon> heroIcon4_;
    Owned<HeroIcon> heroIcon5_;
    Owned<control::NameLabel> heroName_;
    Owned<control::QualityIcon> qualityIcon_;
    pb::entity::game::battle_data::Team team_;
    std::uint32_t activeIndex_ = kNoActiveHero;
};

}  // namespace qorv::scene::battle_v2
