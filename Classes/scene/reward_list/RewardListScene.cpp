#include "scene/reward_list/RewardListScene.h"

#include "Routes.h"
#include "scene/SceneSwitcher.h"
#include "scene/loading/LoadingScene.h"

namespace qorv::scene::reward_list {

bool Scene::init(Ident returnTo, std::shared_ptr<const Loots> rewards) {
    if (!ViewScene::init()) return false;
    returnTo_ = returnTo;
    mainUi_->buttonCallback = [this](int) { goBack(); };
    mainUi_->setLootList(std::move(rewards));
    return true;
}

void Scene::goBack() {
    if (returnTo_ != Ident::kTown) return utility::SceneSwitcher::pop();
    // If this scene is on top of the old town scene, remove it first, so that `toTown` replaces the old town.
    engine::Director::instance().popToRoot();
    routes::toTown();
}

}  // namespace qorv::scene::reward_list

// --- Routes to this scene

namespace qorv::routes {

using scene::reward_list::Looted;
using scene::reward_list::Loots;
using scene::reward_list::Scene;

void toRewardList(scene::Ident returnTo, const std::vector<std::shared_ptr<const Looted>>& rewards) {
    auto rewardList = std::make_shared<Loots>();
    for (const auto& reward : rewards) *rewardList->Add() = *reward;
    utility::SceneSwitcher::replace(
        scene::loading::Scene::create<Scene>(returnTo, std::shared_ptr<const Loots>(std::move(rewardList))));
}

void pushRewardList(scene::Ident returnTo, std::shared_ptr<const Loots> rewards) {
    utility::SceneSwitcher::push(createNode<Scene>(returnTo, std::move(rewards)), /*animated=*/false);
}

}  // namespace qorv::routes
