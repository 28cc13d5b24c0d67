// Functions that show received rewards: a single reward on a card, several rewards in a list. All screens use these
// functions.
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

/// Shows the rewards that the player has received. A single reward is shown in a popup on top of `owner`, which can be
/// a scene or another popup. Several rewards are shown in a separate scene, from which the player returns to the
/// current one. Returns false if there is nothing to show.
bool showRewards(engine::Node* owner, const Loots& loots);
/// Like `showRewards`, but always uses a popup. `onClosed` is called when the player closes the popup. If there is
/// nothing to show, returns false and doesn't call `onClosed`.
bool showRewardsInPopup(engine::Node* owner, const Loots& loots, std::function<void()> onClosed);
/// Shows a single reward on a card with a button. `onClosed` is called after the player taps the button.
void showRewardWithButton(engine::Node* owner, const pb::entity::common::Looted& loot,
                          std::function<void()> onClosed = {});

/// Returns the rewards without skill puzzles and formations, which can't be shown. Returns `loots` itself if there is
/// nothing to remove.
std::shared_ptr<const Loots> displayableRewards(std::shared_ptr<const Loots> loots);

}  // namespace qorv::panel::item_received
