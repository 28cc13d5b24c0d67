#include "Routes.h"

#include "engine/Director.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "panel/tutorial/Guide.h"
#include "utility/Localization.h"

namespace qorv::routes {
namespace {

/// Tells the player, who stays where he is; no step of the tutorial holds him there.
void notBuilt(const char* route) {
    LOG_INFO("%s is not built yet", route);
    panel::tutorial::Guide::refuse();
    auto* const boxes =
        dynamic_cast<panel::message_box::MessageBoxContainer*>(engine::Director::instance().runningScene());
    if (boxes) boxes->showNotification(utility::localizedString("SCENE_NOT_OPEN_YET"));
}

}  // namespace




}  // namespace qorv::routes
