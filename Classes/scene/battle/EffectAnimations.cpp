/*
 * Loads visual effects and reuses them through pools. There is one pool for each pair of effect ID
 * and side, because `AnimationNode::init` chooses the layout and the mirroring for one side. A
 * node plays its timeline on entering the scene, removes itself at the end, and its
 * `finishedCallback` gives it back to the pool it came from.
 */
#include "scene/battle/EffectAnimations.h"

#include "utility/Binding.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::scene::battle {
namespace {

constexpr const char* kLayout = "m";
constexpr const char* kRightLayout = "m_1";  // for the right side and the centre; if missing, `kLayout` is mirrored

// Effect 12 with layout "m" gives "%s/effect/interface/12/m". The placeholder stays in the path
// that is passed to `loadLocalizedNode`.
std::string layoutPathOf(std::uint32_t effectId, const char* layoutName) {
    return "%s/effect/interface/" + std::to_string(effectId) + "/" + layoutName;
}
/// Returns null if the effect has no layout with this name.
engine::Node* loadEffectLayout(std::uint32_t effectId, const char* layoutName) {
    const utility::IoKit::PreLoadCallback noPreLoadCallback;
    const utility::IoKit::PostLoadCallback noPostLoadCallback;
    return utility::IoKit::loadLocalizedNode(layoutPathOf(effectId, layoutName), noPreLoadCallback, noPostLoadCallback);
}

}  // namespace

bool AnimationNode::init(std::uint32_t effectId, Side side) {
    if (!Node::init()) return false;
    // For the left side, `effect_` stays null here, so the block below loads the standard layout.
    if (side != Side::kLeft) effect_ = uniqued_from_object(loadEffectLayout(effectId, kRightLayout));
    if (!effect_) {
        effect_ = uniqued_from_object(loadEffectLayout(effectId, kLayout));
        const bool isMirrored = side != Side::kLeft;
        // Applies only to the standard layout. A dedicated right layout is already drawn for its
        // side and must not be flipped.
        setScaleX(isMirrored ? -1 : 1);
    }
    if (!effect_) {
        LOG_INFO("Can't load animation named:%s", layoutPathOf(effectId, kLayout).c_str());
        return false;
    }
    // `onEnter` needs a timeline player. Without one, the animation could never end and remove
    // itself, so such a layout is rejected now.
    if (!timelinePlayerOf(effect_.get())) {
        LOG_INFO("Can't get animation manager");
        return false;
    }
    addChild(effect_.get());
    return true;
}

void AnimationNode::onEnter() {
    Node::onEnter();
    // The weak binding keeps the callback from touching a node that was destroyed before its
    // timeline ended.
    playTimelineOf(effect_.get(), "Default Timeline", engine::bindWeak(this, [this] { removeFromParent(); }));
}

AnimationNodePool::~AnimationNodePool() {
    for (const auto& [key, pool] : pools_) LOG_INFO("Number of nodes in pool:%d", int(pool.unusedCount()));
}

void AnimationNodePool::preload(std::uint32_t effectId, Side side) {
    Pool& pool = poolOf(effectId, side);
    if (pool.unusedCount() > 0) return;
    // The pool is empty, so `alloc` loads a new animation. `free` then stores it in the pool.
    if (const auto animation = pool.alloc()) pool.free(animation.get());
}

AnimationNodePool::Pool& AnimationNodePool::poolOf(std::uint32_t effectId, Side side) {
    const auto createPooledAnimation = [this, effectId, side] { return createAnimation(effectId, side); };
    // `try_emplace` leaves an existing pool untouched. Returning a reference is fine, because
    // adding entries to a `std::map` doesn't move the others.
    const auto [it, isNewPool] = pools_.try_emplace({effectId, side}, createPooledAnimation);
    return it->second;
}

AnimationNode* AnimationNodePool::createAnimation(std::uint32_t effectId, Side side) {
    AnimationNode* const animation = createNode<AnimationNode>(effectId, side);
    if (!animation) return nullptr;
    // The callback looks up the pool by the same key the animation was created with. It captures
    // `this`, so the pool object has to outlive the animations' use of it.
    animation->finishedCallback = [this, effectId, side](AnimationNode* finishedAnimation) {
        poolOf(effectId, side).free(finishedAnimation);
    };
    return animation;
}

}  // namespace qorv::scene::battle
