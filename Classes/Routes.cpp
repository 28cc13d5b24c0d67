#include "Routes.h"

#include "utility/Logger.h"

namespace qorv::routes {

void toTitle() { LOG_INFO("not built yet"); }
void toTitleAtOnce() { LOG_INFO("not built yet"); }
bool switchAccountInTitle(bool) { return false; }

void toTown() { LOG_INFO("not built yet"); }
void toArena() { LOG_INFO("not built yet"); }
void toBattle(int, const std::shared_ptr<user_data::ReplayData>&) { LOG_INFO("not built yet"); }

void pushCharge() { LOG_INFO("not built yet"); }
void pushAddFriend() { LOG_INFO("not built yet"); }
void pushFormationPreview(int, const pb::entity::game::user_data::Player&) { LOG_INFO("not built yet"); }

}  // namespace qorv::routes
