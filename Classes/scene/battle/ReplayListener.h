#pragma once
#include <cstdint>

namespace engine {
class Node;
}

namespace qorv::scene::battle {

class PopupLabel;
class SkillNameLabel;

enum class Side { kCenter = -1, kLeft, kRight };

/// Interface through which the replay of a battle controls the view. `heroIndex` is a position in the team on the given
/// side. The recorded positions can be invalid, so the view must check them.
class ReplayListener {
public:
    virtual void onHeroActivated(Side side, int heroIndex) = 0;
    virtual void onHeroDied(Side side, int heroIndex) = 0;
    virtual void onHeroDefendIn(Side side, int heroIndex) = 0;
    virtual void onHeroDefendOut(Side side, int heroIndex) = 0;
    virtual void onHeroAttackIn(Side side, int heroIndex) = 0;
    virtual void onHeroAttackOut(Side side, int heroIndex) = 0;
    // `attribute` is the value that changes, such as a hero's health or a team's fury. `motion` is a hero's movement,
    // such as a shake. Both are enum values from the recorded action.
    virtual void onHeroStatusChanged(Side side, std::uint32_t heroIndex, int attribute, int delta) = 0;
    virtual void onTeamStatusChanged(Side side, int attribute, int delta) = 0;
    virtual void addAnimation(Side side, engine::Node* animation) = 0;
    virtual void addMotion(Side side, int motion) = 0;
    /// If `atFixedPosition` is false, successive labels of a hero appear at alternating positions.
    virtual void addPopupLabel(Side side, std::uint32_t heroIndex, PopupLabel* label, bool atFixedPosition) = 0;
    virtual void addSkillNameLabel(SkillNameLabel* label) = 0;

protected:
    ~ReplayListener() = default;
};

}  // namespace qorv::scene::battle
