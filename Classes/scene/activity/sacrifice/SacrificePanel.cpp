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
    initWidget(button_, 0, [this](unsigned) { safeCallFunction(buttonClickedCallback); });
}

void SacrificeUi::refresh() {
    const SoulSacrificeActivity& now = ActivityDataManager::instance().soulSacrificeActivity();
    setLabelForFraction(timesLabel_.get(), now.already_sacrifice_times(), now.target_sacrifice_times());
    button_->setAvailable(now.status() == SoulSacrificeActivity::CAN_SACRIFICE);
}

// --- SacrificePanel

bool SacrificePanel::init() {
    if (!HubPanel::init()) return false;
    view()->buttonClickedCallback = [this] {
        panel::callServer(this, "SACRIFICING_SOUL", &SacrificePanel::handleSoulSacrifice, {});
    };
    return true;
}

void SacrificePanel::handleSoulSacrifice(const SoulSacrifice& answer) {
    ActivityDataManager::instance().setSoulSacrificeActivity(answer.result().soul_sacrifice_activity());
    refresh();
    auto* const box = showNotification(utility::localizedString("SACRIFICE_SUCCESSED"));
    if (!box) return;
    box->removedCallback = [this, loots = answer.result().bonus_items()] {
        panel::item_received::showRewards(this, loots);
    };
}

}  // namespace qorv::scene::activity::sacrifice
