/*
 * Runs the formation preview as a scene. The route pushes it through a loading scene, init gives
 * the player's data to the view, and the first slot is selected only after the enter transition.
 */
#include "scene/formation_preview/PreviewScene.h"

#include "Routes.h"
#include "scene/SceneSwitcher.h"
#include "scene/loading/LoadingScene.h"

namespace qorv::scene::formation_preview {

Scene::Scene() : ViewScene(Ident::kFormationPreview) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(const pb::entity::game::user_data::Player& player) {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { utility::SceneSwitcher::pop(); };
    mainUi_->setPlayerProtobuf(player);
    return true;
}

void Scene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    // Once something has been displayed, a further call keeps the user's selection.
    const bool isFirstVisit = mainUi_->displayMode() == MainUi::kNothing;
    if (isFirstVisit) mainUi_->selectSlot(0);
}

}  // namespace qorv::scene::formation_preview

void qorv::routes::pushFormationPreview(const pb::entity::game::user_data::Player& player) {
    using scene::formation_preview::Scene;
    utility::SceneSwitcher::push(scene::loading::Scene::create<Scene>(player), /*animated=*/false);
}
