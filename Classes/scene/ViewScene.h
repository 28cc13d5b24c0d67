#pragma once
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// A scene over one view, which it loads and lets go of. `Base` is the scene base that it needs.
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
