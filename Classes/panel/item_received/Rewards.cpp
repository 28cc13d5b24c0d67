#include "panel/item_received/Rewards.h"

#include <algorithm>

#include "Routes.h"
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/GameScene.h"
#include "scene/reward_list/RewardListViews.h"

namespace qorv::panel::item_received {
namespace {

bool canBeShown(const pb::entity::common::Looted& loot) {
    return loot.looted_type() != pb::entity::common::SKILL_PUZZLE &&
           loot.looted_type() != pb::entity::common::FORMATION;
}

/// Adds a popup to `owner`. `closed` is called when the popup has closed, or immediately if `panel` is null because it
/// couldn't be created.
void addPopup(engine::Node* owner, auto* panel, std::function<void()> closed) {
    if (!panel) return safeCallFunction(closed);
    panel->closedCallback = [closed](int) { safeCallFunction(closed); };
    owner->addChild(panel);
}

template <class Panel>
void showPopup(engine::Node* owner, std::shared_ptr<const Loots> loots, std::function<void()> closed) {
    auto* const panel = createNode<Panel>();
    if (panel) panel->setLoots(std::move(loots));
    addPopup(owner, panel, std::move(closed));
}

/// Returns the identifier of the scene that contains `owner`. The player returns to this scene from the reward list.
scene::Ident identOf(engine::Node* owner) {
    const auto* const scene = dynamic_cast<scene::GameScene*>(owner->branch().back().get());
    // For `kTown`, the reward list opens a new town scene. For any other value, it returns to the previous scene. So if
    // the identifier is unknown, any value except `kTown` is correct.
    return scene ? scene->ident() : scene::Ident::kRewardList;
}

}  // namespace

std::shared_ptr<const Loots> rewardsToShow(std::shared_ptr<const Loots> loots) {
    if (!loots || std::all_of(loots->begin(), loots->end(), canBeShown)) return loots;
    auto shown = std::make_shared<Loots>();
    for (const auto& loot : *loots) {
        if (canBeShown(loot))
            *shown->Add() = loot;
        else
            LOG_WARNING("Unknown loot type:%d", loot.looted_type());
    }
    return shown;
}

bool showRewards(engine::Node* owner, const Loots& loots) {
    const auto shown = rewardsToShow(std::make_shared<const Loots>(loots));
    if (shown->size() == 1) showPopup<ItemReceivedPanel>(owner, shown, {});
    if (shown->size() > 1) routes::pushRewardList(identOf(owner), shown);
    return !shown->empty();
}

bool showRewardsInPopup(engine::Node* owner, const Loots& loots, std::function<void()> closed) {
    const auto shown = rewardsToShow(std::make_shared<const Loots>(loots));
    if (shown->size() == 1)
        showPopup<ItemReceivedPanel>(owner, shown, std::move(closed));
    else if (shown->size() > 1)
        showPopup<scene::reward_list::RewardListPanel>(owner, shown, std::move(closed));
    return !shown->empty();
}

void showRewardToTake(engine::Node* owner, const pb::entity::common::Looted& loot, std::function<void()> closed) {
    auto* const panel = createNode<ItemReceivedPanel>();
    if (panel) panel->view()->showLootWithMode(loot, kOneItem);
    addPopup(owner, panel, std::move(closed));
}

}  // namespace qorv::panel::item_received
