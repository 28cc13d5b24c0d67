// Hits, spells and the like: short animations, each a layout of its own.
#pragma once
#include <map>

#include "engine/Node.h"
#include "scene/battle/PlayedOnce.h"
#include "scene/battle/ReplayListener.h"
#include "utility/NodePool.h"

namespace qorv::scene::battle {

/// An effect for one side. Without a layout for the right side or the centre it shows the left one mirrored.
class AnimationNode : public PlayedOnce<AnimationNode, engine::Node> {
public:
    using Node::init;
    bool init(std::uint32_t id, Side side);
    void onEnter() override;

private:
    Owned<engine::Node> content_;
};

class AnimationNodePool {
public:
    ~AnimationNodePool();
    /// Null when the effect has no layout.
    engine::Ref<AnimationNode> animationWithId(std::uint32_t id, Side side) { return poolOf(id, side).alloc(); }
    /// Afterwards the first showing reads no file.
    void preload(std::uint32_t id, Side side);
    std::size_t idle(std::uint32_t id, Side side) { return poolOf(id, side).idle(); }

private:
    using Pool = utility::NodePool<AnimationNode>;
    Pool& poolOf(std::uint32_t id, Side side);
    AnimationNode* make(std::uint32_t id, Side side);
    std::map<std::pair<std::uint32_t, Side>, Pool> pools_;
};

}  // namespace qorv::scene::battle
