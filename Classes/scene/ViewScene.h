#pragma once
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Base class for scenes with one main view. Loads the view's layout in `init` and removes the view in the destructor.
/// `Base` is the scene's base class.
template <class Ui, class Base = MessageBoxScene>
class ViewScene : public Base {
public:
    using Base::Base;
    ~ViewScene() override {
        if (mainUi_) mainUi_->removeFromParent();
    }
    bool init() override {
        if (!Base::init()) return false;
        mainUi_ = uniqued_from_object(Ui::load());
        if (!mainUi_) {
            LOG_INFO("MainUi::load() failed");
            return false;
        }
        this->addChild(mainUi_.get());
        return true;
    }

protected:
    Owned<Ui> mainUi_;
};

}  // namespace qorv::scene
