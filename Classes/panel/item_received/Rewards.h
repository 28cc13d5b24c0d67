// Shows rewards that the player has received: a single one on a card, several in a list. All screens that give rewards
// use these functions.
#pragma once
#include <functional>
#include <memory>

namespace engine {
class Node;
}
namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}
namespace qorv::pb::entity::common {
class Looted;
}

namespace qorv::panel::item_received {

using Loots = google::protobuf::RepeatedPtrField<pb::entity::common::Looted>;

/// Shows rewards on top of `owner`, which can be a scene or a popup. Several rewards open a scene of their own, from
/// which the player returns to the scene of `owner`. Returns false if there is nothing to show.
bool showRewards(engine::Node* owner, const Loots& loots);
/// Like `showRewards`, but always uses a popup. Calls `closed` when the player has closed it. If there is nothing to
/// show, returns false and doesn't call `closed`.
bool showRewardsInPopup(engine::Node* owner, const Loots& loots, std::function<void()> closed);
/// Shows a single reward on a card with a button to take it.
void showRewardToTake(engine::Node* owner, const pb::entity::common::Looted& loot, std::function<void()> closed = {});

/// Returns the rewards without those that can't be shown, which are skill puzzles and formations. If there are none of
/// these, returns the same list.
std::shared_ptr<const Loots> rewardsToShow(std::shared_ptr<const Loots> loots);

}  // namespace qorv::panel::item_received
