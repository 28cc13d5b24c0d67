// Visual effects of a battle, such as hits and spells. Each effect is a short animation, defined in a separate layout
// file.
#pragma once
#include <map>

#include "engine/Node.h"
#include "scene/battle/OneShot.h"
#include "scene/battle/ReplayListener.h"
#include "utility/NodePool.h"

namespace qorv::scene::battle {

/// Animated effect on one side of the battle, or in the centre. An effect can have a second layout for the right side
/// and the centre. If it doesn't, the layout for the left side is mirrored.
class AnimationNode : public OneShot<AnimationNode, engine::Node> {
public:
    using Node::init;
    bool init(std::uint32_t effectId, Side side);
    void onEnter() override;

private:
    Owned<engine::Node> effect_;  // root of the effect's layout
};

class AnimationNodePool {
public:
    ~AnimationNodePool();
    /// Returns an effect that is ready to be shown, or null if the effect has no layout.
    engine::Ref<AnimationNode> animationWithId(std::uint32_t effectId, Side side) {
        return poolOf(effectId, side).alloc();
    }
    /// Loads an effect in advance, so that no files are read when it is shown for the first time.
    void preload(std::uint32_t effectId, Side side);
    std::size_t unusedCount(std::uint32_t effectId, Side side) { return poolOf(effectId, side).unusedCount(); }

private:
    using Pool = utility::NodePool<AnimationNode>;
    Pool& poolOf(std::uint32_t effectId, Side side);
    /// Returns null if the effect has no layout. The animation returns to its pool when it ends.
    AnimationNode* createAnimation(std::uint32_t effectId, Side side);
    std::map<std::pair<std::uint32_t, Side>, Pool> pools_;
};

}  // namespace qorv::scene::battle
