#include "scene/activity/sacrifice/SacrificePanel.h"

#include "Entity/Game/Activity/SoulSacrificeData.pb.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "panel/item_received/Rewards.h"
#include "scene/activity/ActivityDataManager.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::sacrifice {

using net::remote_api::contract::game::activity::SoulSacrifice;
using pb::entity::game::activity::SoulSacrificeActivity;

LAYOUT_CLASS(SacrificeUi);

void SacrificeUi::onLayoutLoaded() {
    constexpr unsigned kOnlyButton = 0;
    initWidget(button_, kOnlyButton, [this](unsigned) { safeCallFunction(buttonClickedCallback); });
}

void SacrificeUi::refresh() {
    const SoulSacrificeActivity& activity = ActivityDataManager::instance().soulSacrificeActivity();
    setLabelForFraction(timesLabel_.get(), activity.already_sacrifice_times(), activity.target_sacrifice_times());
    button_->setAvailable(activity.status() == SoulSacrificeActivity::CAN_SACRIFICE);
}

// --- SacrificePanel

bool SacrificePanel::init() {
    if (!HubPanel::init()) return false;
    view()->buttonClickedCallback = [this] {
        panel::callServer(this, "SACRIFICING_SOUL", &SacrificePanel::handleSoulSacrifice, {});
    };
    return true;
}

void SacrificePanel::handleSoulSacrifice(const SoulSacrifice& response) {
    ActivityDataManager::instance().setSoulSacrificeActivity(response.result().soul_sacrifice_activity());
    refresh();
    auto* const messageBox = showNotification(utility::localizedString("SACRIFICE_SUCCESSED"));
    if (!messageBox) return;
    messageBox->removedCallback = [this, rewards = response.result().bonus_items()] {
        panel::item_received::showRewards(this, rewards);
    };
}

}  // namespace qorv::scene::activity::sacrifice
