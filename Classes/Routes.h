// The one list of ways into scenes. Plain functions, each defined beside its scene, so that any code can lead there
// without knowing it. What is not built yet stands in Routes.cpp: it logs, and the screen stays.
#pragma once
#include <memory>

#include "scene/Ident.h"

namespace qorv::pb::entity::game::user_data {
class Player;
}
namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::routes {

/// The title, by way of the loading scene: the player logs in again.
void toTitle();
/// The same without the fade, for when the channel has logged the player out.
void toTitleAtOnce();
bool isTitleShown();
/// Hands the new channel account to the title, if it is shown.
bool switchAccountInTitle(bool ok);

void toTown();
void toArena();
/// `returnTo` is the scene that comes after it.
void toBattle(scene::Ident returnTo, const std::shared_ptr<user_data::ReplayData>& battle);

// On top of the current scene, which comes back afterwards.
void pushCharge();
void pushAddFriend();
void pushFormationPreview(scene::Ident returnTo, const pb::entity::game::user_data::Player& player);

}  // namespace qorv::routes
