#pragma once
#include <cstdint>

namespace engine {
class Node;
}

namespace qorv::scene::battle {

class PopupLabel;
class SkillNameLabel;

enum class Side { kCenter = -1, kLeft, kRight };

/// Interface through which the replay of a battle controls the view. `heroIndex` is an index into the team on the given
/// side. Recorded indexes can be out of range, so the view must check them.
class ReplayListener {
public:
    virtual void onHeroActivated(Side side, int heroIndex) = 0;
    virtual void onHeroDied(Side side, int heroIndex) = 0;
    virtual void onHeroDefendIn(Side side, int heroIndex) = 0;
    virtual void onHeroDefendOut(Side side, int heroIndex) = 0;
    virtual void onHeroAttackIn(Side side, int heroIndex) = 0;
    virtual void onHeroAttackOut(Side side, int heroIndex) = 0;
    // `attribute` and `motion` are enum values from the recorded action. `attribute` is the value that changes, such as
    // a hero's health or a team's fury. `motion` is a hero's movement, such as a shake.
    virtual void onHeroStatusChanged(Side side, std::uint32_t heroIndex, int attribute, int delta) = 0;
    virtual void onTeamStatusChanged(Side side, int attribute, int delta) = 0;
    virtual void addAnimation(Side side, engine::Node* animation) = 0;
    virtual void addMotion(Side side, int motion) = 0;
    /// If `atFixedPosition` is false, a hero's successive labels appear at alternating positions, so that they don't
    /// overlap.
    virtual void addPopupLabel(Side side, std::uint32_t heroIndex, PopupLabel* label, bool atFixedPosition) = 0;
    virtual void addSkillNameLabel(SkillNameLabel* label) = 0;

protected:
    ~ReplayListener() = default;
};

}  // namespace qorv::scene::battle
