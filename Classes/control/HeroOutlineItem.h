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

/// Widget for one formation slot. Shows the slot number and the hero in the slot.
class HeroOutlineItem : public LayoutWidget<HeroOutlineItem>, public HeroHeading {
public:
    enum Mode { kNormal, kHighlight, kNormalWithButton, kEnableSoon, kDisable, kEmpty };
    enum Symbol { kNoSymbol, kPioneer, kLeader };
    enum ClickTag { kItem, kReplaceButton };
    static constexpr auto kClass = "control::HeroOutlineItem";
    static void bind(Binding<HeroOutlineItem>& binding);

    HeroOutlineItem();
    ~HeroOutlineItem() override;
    void onLayoutLoaded(unsigned index);

    std::function<void(unsigned index, ClickTag tag)> clickCallback;

    void setMode(Mode mode);
    void setSymbol(int symbol);
    /// Sets the slot number. `index` is zero-based.
    void setIndex(unsigned index);
    /// Shows one of the player's own heroes. If `hero` is null, the slot is shown as empty.
    void setHero(const std::shared_ptr<user_data::HeroData>& hero);
    /// Returns the hero that was passed to `setHero`. Returns null after `setHeroProtobuf` or `setMember`.
    const std::shared_ptr<user_data::HeroData>& hero() const { return hero_; }
    /// Shows another player's hero. If `hero` is null, the slot is shown as empty.
    void setHeroProtobuf(const pb::entity::game::user_data::Hero* hero);
    /// Shows a member of a battle team, which can be a hero or a monster.
    void setMember(const pb::entity::game::battle_data::Team_Member& member);

private:
    void clicked(int tag);
    void setMonster(std::uint32_t classId);
    void showEmptySlot();
    /// Shows or hides the quality, the level and the stars. Monsters have none of these.
    void setLevelAndStarsVisible(bool visible);

    DisplayedValue<Mode> mode_{Mode(7)};  // invalid, so that the first `setMode` call always takes effect
    unsigned index_ = 0;
    std::shared_ptr<user_data::HeroData> hero_;
    Owned<ItemListNumber> number_;
    Owned<engine::TextLabel> enabledLevelLabel_;
    Owned<engine::Node> pioneerNode_;
    Owned<engine::Node> leaderNode_;
};

}  // namespace qorv::control
