#include "utility/NodePool.h"

#include <gmock/gmock.h>

#include "engine/FramePool.h"
#include "engine/Node.h"
#include "utility/Nodes.h"

namespace {

struct Effect : engine::Node {
    using Node::init;
    bool init(int id) { return setTag(id), id > 0; }
};

TEST(NodePool, KeepsAtMostEightIdleNodes) {
    using Pool = qorv::utility::NodePool<Effect>;
    const auto poolFor = [](int id) { return Pool([id] { return qorv::createNode<Effect>(id); }); };
    Pool flames = poolFor(7), none = poolFor(0);
    EXPECT_FALSE(none.alloc());

    std::vector<engine::Ref<Effect>> shown;
    for (int i = 0; i < 10; ++i) shown.push_back(flames.alloc());
    EXPECT_EQ(shown.back()->tag(), 7);
    for (const auto& effect : shown) flames.free(effect.get());
    engine::drainFramePool();
    EXPECT_EQ(flames.idle(), 8u);
    EXPECT_EQ(shown[7]->referenceCount(), 2);
    EXPECT_EQ(shown[8]->referenceCount(), 1) << "the pool must not keep a ninth node";
    EXPECT_EQ(flames.alloc(), shown[7]) << "the pool must reuse the last node that it stored";
}

}  // namespace
