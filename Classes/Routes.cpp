#include "Routes.h"

#include "engine/Director.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "utility/Localization.h"

namespace qorv::routes {
namespace {

/// Tells the player, who stays where he is.
void notBuilt(const char* route) {
    LOG_INFO("%s is not built yet", route);
    auto* const boxes =
        dynamic_cast<panel::message_box::MessageBoxContainer*>(engine::Director::instance().runningScene());
    if (boxes) boxes->showNotification(utility::localizedString("SCENE_NOT_OPEN_YET"));
}

}  // namespace

void toTown() { notBuilt("town"); }
void toArena() { notBuilt("arena"); }
void toBattle(scene::Ident, const std::shared_ptr<user_data::ReplayData>&) { notBuilt("battle"); }

void pushCharge() { notBuilt("charge"); }
void pushAddFriend() { notBuilt("add friend"); }
void pushFormationPreview(scene::Ident, const pb::entity::game::user_data::Player&) { notBuilt("formation preview"); }

}  // namespace qorv::routes
