#include "panel/item_received/Rewards.h"

#include <algorithm>

#include "Routes.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/GameScene.h"
#include "scene/reward_list/RewardListViews.h"

namespace qorv::panel::item_received {
namespace {

bool isDisplayable(const pb::entity::common::Looted& loot) {
    return loot.looted_type() != pb::entity::common::SKILL_PUZZLE &&
           loot.looted_type() != pb::entity::common::FORMATION;
}

/// Adds a popup to `owner`. `onClosed` is called when the popup has closed, or immediately if `panel` is null because
/// it couldn't be created.
void addPopup(engine::Node* owner, auto* panel, std::function<void()> onClosed) {
    if (!panel) return safeCallFunction(onClosed);
    panel->closedCallback = [onClosed](int) { safeCallFunction(onClosed); };
    owner->addChild(panel);
}

template <class Panel>
void showPopup(engine::Node* owner, std::shared_ptr<const Loots> loots, std::function<void()> onClosed) {
    auto* const panel = createNode<Panel>();
    if (panel) panel->setLoots(std::move(loots));
    addPopup(owner, panel, std::move(onClosed));
}

/// Returns the identifier of the scene that contains `owner`. The player returns to this scene from the reward list.
scene::Ident identOf(engine::Node* owner) {
    const auto* const scene = dynamic_cast<scene::GameScene*>(owner->selfAndAncestors().back().get());
    // If the scene is unknown, return any value except `kTown`: the reward list then returns to the previous scene
    // instead of opening a new town scene.
    return scene ? scene->ident() : scene::Ident::kRewardList;
}

}  // namespace

std::shared_ptr<const Loots> displayableRewards(std::shared_ptr<const Loots> loots) {
    if (!loots || std::all_of(loots->begin(), loots->end(), isDisplayable)) return loots;
    auto displayableLoots = std::make_shared<Loots>();
    for (const auto& loot : *loots) {
        if (isDisplayable(loot))
            *displayableLoots->Add() = loot;
        else
            LOG_WARNING("Unknown loot type:%d", loot.looted_type());
    }
    return displayableLoots;
}

bool showRewards(engine::Node* owner, const Loots& loots) {
    const auto displayableLoots = displayableRewards(std::make_shared<const Loots>(loots));
    const std::function<void()> noCallback;
    if (displayableLoots->size() == 1) showPopup<ItemReceivedPanel>(owner, displayableLoots, noCallback);
    if (displayableLoots->size() > 1) routes::pushRewardList(identOf(owner), displayableLoots);
    return !displayableLoots->empty();
}

bool showRewardsInPopup(engine::Node* owner, const Loots& loots, std::function<void()> onClosed) {
    const auto displayableLoots = displayableRewards(std::make_shared<const Loots>(loots));
    if (displayableLoots->size() == 1)
        showPopup<ItemReceivedPanel>(owner, displayableLoots, std::move(onClosed));
    else if (displayableLoots->size() > 1)
        showPopup<scene::reward_list::RewardListPanel>(owner, displayableLoots, std::move(onClosed));
    return !displayableLoots->empty();
}

void showRewardWithButton(engine::Node* owner, const pb::entity::common::Looted& loot, std::function<void()> onClosed) {
    auto* const panel = createNode<ItemReceivedPanel>();
    if (panel) panel->view()->showLootWithMode(loot, kOneItem);
    addPopup(owner, panel, std::move(onClosed));
}

}  // namespace qorv::panel::item_received
