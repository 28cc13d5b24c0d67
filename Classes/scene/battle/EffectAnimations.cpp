#include "scene/battle/EffectAnimations.h"

#include "utility/Binding.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::scene::battle {
namespace {

std::string pathOf(std::uint32_t id, const char* name) {
    return "%s/effect/interface/" + std::to_string(id) + "/" + name;
}
/// Returns null if the effect has no layout with this name.
engine::Node* loadEffect(std::uint32_t id, const char* name) {
    return utility::IoKit::loadLocalizedNode(pathOf(id, name), {}, {});
}

}  // namespace

bool AnimationNode::init(std::uint32_t id, Side side) {
    if (!Node::init()) return false;
    if (side != Side::kLeft) content_ = uniqued_from_object(loadEffect(id, "m_1"));
    if (!content_) {
        content_ = uniqued_from_object(loadEffect(id, "m"));
        setScaleX(side == Side::kLeft ? 1 : -1);
    }
    if (!content_) {
        LOG_INFO("Can't load animation named:%s", pathOf(id, "m").c_str());
        return false;
    }
    if (!timelinesOf(content_.get())) {
        LOG_INFO("Can't get animation manager");
        return false;
    }
    addChild(content_.get());
    return true;
}

void AnimationNode::onEnter() {
    Node::onEnter();
    playTimelineOf(content_.get(), "Default Timeline", engine::bindWeak(this, [this] { removeFromParent(); }));
}

AnimationNodePool::~AnimationNodePool() {
    for (const auto& [key, pool] : pools_) LOG_INFO("Number of nodes in pool:%d", int(pool.idle()));
}

void AnimationNodePool::preload(std::uint32_t id, Side side) {
    Pool& pool = poolOf(id, side);
    if (pool.idle() > 0) return;
    if (const auto animation = pool.alloc()) pool.free(animation.get());
}

AnimationNodePool::Pool& AnimationNodePool::poolOf(std::uint32_t id, Side side) {
    return pools_.try_emplace({id, side}, [this, id, side] { return make(id, side); }).first->second;
}

AnimationNode* AnimationNodePool::make(std::uint32_t id, Side side) {
    AnimationNode* const animation = createNode<AnimationNode>(id, side);
    if (animation) animation->finishedCallback = [this, id, side](AnimationNode* left) { poolOf(id, side).free(left); };
    return animation;
}

}  // namespace qorv::scene::battle
