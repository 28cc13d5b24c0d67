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
    static void bind(Binding<TalentItemPanel>& b) {
        b.members({BOUND(indexLabel_), BOUND(nameLabel_), BOUND(descriptionLabel_)});
    }
    /// `index` is the position of the talent in the list, from 0 to 5.
    void onLayoutLoaded(int index);
    void setTalent(const std::string& name, const std::string& description);
    void setActivated(bool activated) { playTimeline(activated ? "highlight" : "normal"); }

private:
    Owned<engine::TextLabel> indexLabel_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
};

/// Scroll view content with the details of a hero. Its height depends on what it shows, so callers must update the
/// scroll view after each change.
class DetailContentPanel : public LayoutWidget<DetailContentPanel, engine::Layer>,
                           public control::HeroAttributes,
                           public control::VocationIcons {
public:
    static constexpr auto kClass = "scene::hero::DetailContentPanel";
    static void bind(Binding<DetailContentPanel>& b) {
        b.members({BOUND(talentSkillIcon_), BOUND(descriptionLabel_), BOUND(infoNode_), BOUND(talentNode_),
                   BOUND(talent1_), BOUND(talent2_), BOUND(talent3_), BOUND(talent4_), BOUND(talent5_),
                   BOUND(talent6_)});
        bindAttributes(b);
        bindVocationIcons(b, {"edge_", "stave_", "concealed_", "blunt_", "crossbow_"});
        b.embeds<control::IconLabel, TalentItemPanel>();
    }
    void onLayoutLoaded();

    void setHero(const user_data::HeroData& hero);
    void setHeroSoul(const user_data::HeroSoulData& soul);

private:
    using Row = pb::entity::game::user_data::Hero_Information;
    using TalentIds = google::protobuf::RepeatedField<std::uint32_t>;

    void setClass(const Row& row);
    void setTalentSkillIcon(std::uint32_t skillClassId);
    void setTalents(const Row& row, const TalentIds& activeOnes);
    void adjustTalentCount(int count);
    std::array<TalentItemPanel*, 6> talents() const;

    int talentCount_ = 6;
    Owned<control::IconLabel> talentSkillIcon_;
    Owned<engine::TextLabel> descriptionLabel_;
    Owned<engine::Node> infoNode_;
    Owned<engine::Node> talentNode_;
    Owned<TalentItemPanel> talent1_, talent2_, talent3_, talent4_, talent5_, talent6_;
};

}  // namespace qorv::scene::hero
