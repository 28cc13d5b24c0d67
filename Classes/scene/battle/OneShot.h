#pragma once
#include <functional>

#include "utility/Nodes.h"

namespace qorv::scene::battle {

/// Base class for pooled nodes that play one animation and then remove themselves from the screen. `finishedCallback`
/// lets the pool reuse the node. It is called in `onExit`, when the node still has a parent.
template <class Self, class Base>
class OneShot : public Base {
public:
    std::function<void(Self*)> finishedCallback;

    void onExit() override {
        Base::onExit();
        if (!this->isSceneLeaving()) safeCallFunction(finishedCallback, static_cast<Self*>(this));
    }
};

}  // namespace qorv::scene::battle
