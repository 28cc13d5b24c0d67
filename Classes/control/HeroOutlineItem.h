// A formation slot with its hero.
#pragma once
#include <memory>

#include "control/HeroHeading.h"

namespace qorv::pb::entity::game::battle_data {
class Team_Member;
}
namespace qorv::pb::entity::game::user_data {
class Hero;
}
namespace qorv::control {

class HeroOutlineItem : public LayoutWidget<HeroOutlineItem>, public HeroHeading {
public:
    enum Mode { kNormal, kHighlight, kNormalWithButton, kEnableSoon, kDisable, kEmpty };
    enum Symbol { kNoSymbol, kPioneer, kLeader };
    enum ClickTag { kItem, kReplaceButton };
    static constexpr auto kClass = "control::HeroOutlineItem";
    static void bind(Binding<HeroOutlineItem>& b);

    HeroOutlineItem();
    ~HeroOutlineItem() override;
    void onLayoutLoaded(unsigned index);

    std::function<void(unsigned index, ClickTag tag)> clickCallback;

    void setMode(Mode mode);
    void setSymbol(int symbol);
    /// `index` is the position in the formation, starting at 0.
    void setIndex(unsigned index);
    /// Null clears the slot.
    void setHero(const std::shared_ptr<user_data::HeroData>& hero);
    /// The hero passed to `setHero`. Null after `setHeroProtobuf` or `setMember`.
    const std::shared_ptr<user_data::HeroData>& hero() const { return hero_; }
    /// Shows another player's hero. Null clears the slot.
    void setHeroProtobuf(const pb::entity::game::user_data::Hero* hero);
    /// Shows a participant of a battle, which can be a hero or a monster.
    void setMember(const pb::entity::game::battle_data::Team_Member& member);

private:
    void clicked(int tag);
    void setMonster(std::uint32_t classId);
    void showNobody();
    /// Shows or hides the quality, level and stars, which monsters don't have.
    void setGrowthVisible(bool visible);

    ShownValue<Mode> mode_{Mode(7)};
    unsigned index_ = 0;
    std::shared_ptr<user_data::HeroData> hero_;
    Owned<ItemListNumber> number_;
    Owned<engine::TextLabel> enabledLevelLabel_;
    Owned<engine::Node> pioneerNode_;
    Owned<engine::Node> leaderNode_;
};

}  // namespace qorv::control
