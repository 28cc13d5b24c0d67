/*
 * Checks a node pool with a small node type: a factory that fails gives a null reference, at most
 * eight freed nodes are kept, and the node stored last is handed out first.
 */
#include "utility/NodePool.h"

#include <gmock/gmock.h>

#include "engine/FramePool.h"
#include "engine/Node.h"
#include "utility/Nodes.h"

namespace {

struct Effect : engine::Node {
    using Node::init;
    // An ID of 0 makes init() fail, which gives the test a pool that can't create nodes.
    bool init(int id) {
        setTag(id);
        return id > 0;
    }
};

TEST(NodePool, KeepsAtMostEightIdleNodes) {
    using Pool = qorv::utility::NodePool<Effect>;
    const auto createPool = [](int id) { return Pool([id] { return qorv::createNode<Effect>(id); }); };
    Pool flamePool = createPool(7), failingPool = createPool(0);
    EXPECT_FALSE(failingPool.alloc());

    std::vector<engine::Ref<Effect>> effects;
    for (int i = 0; i < 10; ++i) effects.push_back(flamePool.alloc());
    EXPECT_EQ(effects.back()->tag(), 7);
    for (const auto& effect : effects) flamePool.free(effect.get());
    engine::drainFramePool();
    EXPECT_EQ(flamePool.unusedCount(), 8u);
    // The nodes are freed in order, so indices 0 to 7 fill the pool. Node 7 has two references,
    // the test's and the pool's, while node 8 has just the test's.
    EXPECT_EQ(effects[7]->referenceCount(), 2);
    EXPECT_EQ(effects[8]->referenceCount(), 1) << "the pool must not keep a ninth node";
    EXPECT_EQ(flamePool.alloc(), effects[7]) << "the pool must reuse the last node that it stored";
}

}  // namespace
