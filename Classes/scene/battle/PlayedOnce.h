#pragma once
#include <functional>

#include "utility/Nodes.h"

namespace qorv::scene::battle {

/// For nodes that play once, leave, and are used again: tells whoever lent it that it has left.
template <class Self, class Base>
class PlayedOnce : public Base {
public:
    std::function<void(Self*)> finishedCallback;

    void onExit() override {
        Base::onExit();
        if (!this->leavesWithScene()) safeCallFunction(finishedCallback, static_cast<Self*>(this));
    }
};

}  // namespace qorv::scene::battle
