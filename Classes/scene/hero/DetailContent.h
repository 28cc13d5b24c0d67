// Content of the popups for heroes and hero souls: attributes, weapons, skill and talents.
#pragma once
#include <array>

#include "control/Decorations.h"
#include "control/HeroAttributes.h"
#include "control/VocationIcons.h"

namespace google::protobuf {
template <class Element>
class RepeatedField;
}
namespace qorv::pb::entity::game::user_data {
class Hero_Information;
}
namespace qorv::user_data {
class HeroData;
class HeroSoulData;
}  // namespace qorv::user_data

namespace qorv::scene::hero {

/// Line that describes one talent of a hero. It is highlighted while the talent is active.
class TalentItemPanel : public LayoutWidget<TalentItemPanel, engine::Layer> {
public:
    static constexpr auto kClass = "scene::hero::TalentItemPanel";
    static void bind(Binding<TalentItemPanel>& binding) {
        binding.members({LAYOUT_MEMBER(indexLabel_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(descriptionLabel_)});
    }
    /// `index` is the position of the talent in the list, from 0 to 5.
    void onLayoutLoaded(int index);
    void setTalent(const std::string& name, const std::string& description);
    void setActivated(bool isActive) { playTimeline(isActive ? "highlight" : "normal"); }

private:
    Owned<engine::TextLabel> indexLabel_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
};

/// Scrollable page with the details of a hero. Its height varies, so callers must update the scroll view after each
/// change.
class DetailContentPanel : public LayoutWidget<DetailContentPanel, engine::Layer>,
                           public control::HeroAttributes,
                           public control::VocationIcons {
public:
    static constexpr auto kClass = "scene::hero::DetailContentPanel";
    static void bind(Binding<DetailContentPanel>& binding) {
        binding.members({LAYOUT_MEMBER(talentSkillIcon_), LAYOUT_MEMBER(descriptionLabel_), LAYOUT_MEMBER(infoNode_),
                         LAYOUT_MEMBER(talentNode_), LAYOUT_MEMBER(talent1_), LAYOUT_MEMBER(talent2_),
                         LAYOUT_MEMBER(talent3_), LAYOUT_MEMBER(talent4_), LAYOUT_MEMBER(talent5_),
                         LAYOUT_MEMBER(talent6_)});
        bindAttributes(binding);
        bindVocationIcons(binding, {"edge_", "stave_", "concealed_", "blunt_", "crossbow_"});
        binding.widgetClasses<control::IconLabel, TalentItemPanel>();
    }
    void onLayoutLoaded();

    void setHero(const user_data::HeroData& hero);
    void setHeroSoul(const user_data::HeroSoulData& soul);

private:
    using HeroRow = pb::entity::game::user_data::Hero_Information;     // entry of the game's hero table
    using TalentIds = google::protobuf::RepeatedField<std::uint32_t>;  // called `affection` IDs in the protocol

    void showStoryAndVocation(const HeroRow& heroRow);
    void setTalentSkillIcon(std::uint32_t skillClassId);
    void showTalents(const HeroRow& heroRow, const TalentIds& activeTalentIds);
    void adjustTalentCount(int newCount);
    std::array<TalentItemPanel*, 6> talentPanels() const;

    int talentCount_ = 6;  // number of talents that the page is currently sized for
    Owned<control::IconLabel> talentSkillIcon_;
    Owned<engine::TextLabel> descriptionLabel_;
    Owned<engine::Node> infoNode_;
    Owned<engine::Node> talentNode_;
    Owned<TalentItemPanel> talent1_, talent2_, talent3_, talent4_, talent5_, talent6_;
};

}  // namespace qorv::scene::hero
