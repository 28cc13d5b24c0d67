// What the player has received: one thing comes as a card, several come as a list. Every screen that hands something
// out leaves the choice to this place.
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

/// Over the scene or popup that has the answer. Several come in a scene of their own, from which the player returns to
/// the owner's. False, and nothing happens, when there is nothing to show.
bool showRewards(engine::Node* owner, const Loots& loots);
/// The same in popups alone. `closed` is told when the player has seen them.
bool showRewardsInPopup(engine::Node* owner, const Loots& loots, std::function<void()> closed);
/// For what is always one thing: its card has a button by which the player takes it.
void showRewardToTake(engine::Node* owner, const pb::entity::common::Looted& loot, std::function<void()> closed = {});

/// The list without what has neither card nor row: puzzles of skills, and formations. Shared where it holds none.
std::shared_ptr<const Loots> rewardsToShow(std::shared_ptr<const Loots> loots);

}  // namespace qorv::panel::item_received
