// What a replay tells the view that shows it.
#pragma once
#include <cstdint>

namespace engine {
class Node;
}

namespace qorv::scene::battle {

class PopupLabel;
class SkillNameLabel;

enum class Side { kCenter = -1, kLeft, kRight };

/// `index` and `target` are places in the side's team. A record can be wrong in each of them.
class ReplayListener {
public:
    virtual void onHeroActivated(Side side, int index) = 0;
    virtual void onHeroDied(Side side, int index) = 0;
    virtual void onHeroDefendIn(Side side, int index) = 0;
    virtual void onHeroDefendOut(Side side, int index) = 0;
    virtual void onHeroAttackIn(Side side, int index) = 0;
    virtual void onHeroAttackOut(Side side, int index) = 0;
    // The items and motions are the record's own.
    virtual void onHeroStatusChanged(Side side, std::uint32_t target, int item, int delta) = 0;
    virtual void onTeamStatusChanged(Side side, int item, int delta) = 0;
    virtual void addAnimation(Side side, engine::Node* animation) = 0;
    virtual void addMotion(Side side, int motion) = 0;
    /// Labels that are not fixed take different places in turn.
    virtual void addPopupLabel(Side side, std::uint32_t target, PopupLabel* label, bool fixed) = 0;
    virtual void addSkillNameLabel(SkillNameLabel* label) = 0;

protected:
    ~ReplayListener() = default;
};

}  // namespace qorv::scene::battle
