#include "scene/MissionScene.h"

namespace qorv::scene {

using mission::MissionFlow;

void MissionScene::onEnter() {
    MessageBoxScene::onEnter();
    MissionFlow::instance().delegate = this;
    wasCovered_ = true;
    schedule(&MissionScene::lookForMissions);
}

void MissionScene::onExit() {
    MessageBoxScene::onExit();
    if (MissionFlow::instance().delegate == this) MissionFlow::instance().delegate = nullptr;
}

void MissionScene::preloadMissions() {
    MissionFlow::instance().delegate = this;
    MissionFlow::instance().preload();
}

void MissionScene::startMissions() {
    shows_ = true;
    wasCovered_ = true;
}

void MissionScene::lookForMissions(float) {
    const bool covered =
        engine::TouchDispatcher::instance().modalOver(*this) || engine::Director::instance().isChangingScene();
    wasCovered_ |= covered;
    MissionFlow& flow = MissionFlow::instance();
    if (covered || !shows_ || flow.delegate != this) return;
    if (!wasCovered_ && arrivals_ == flow.arrivals()) return;
    wasCovered_ = false;
    arrivals_ = flow.arrivals();
    asks_ = true;
    flow.checkFirst();
    asks_ = false;
}

}  // namespace qorv::scene
