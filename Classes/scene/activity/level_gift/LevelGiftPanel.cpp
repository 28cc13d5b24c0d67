#include "scene/activity/level_gift/LevelGiftPanel.h"

#include "Entity/Game/UserData/PackageOpenData.pb.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "panel/item_received/Rewards.h"
#include "panel/tutorial/Guide.h"
#include "utility/IoKit.h"

namespace qorv::scene::activity::level_gift {

using panel::tutorial::Guide;
using utility::IoKit;

LAYOUT_CLASS(LevelGiftUi);

bool LevelGiftPanel::init() {
    if (!HubPanel::init()) return false;
    constexpr const char* kPath = "%s/information/item/player_level_packages.bin";
    const auto table = std::make_shared<pb::entity::game::config::PlayerLevelPackages>();
    if (!IoKit::loadProtobuf(IoKit::makeLocalizedFileName(kPath), *table)) {
        LOG_INFO("无法加载配置文件:%s", kPath);
        return false;
    }
    LOG_INFO("=============player_level_packages.bin============");
    for (const PlayerLevelPackage& package : table->player_level_packages())
        LOG_INFO("Level:%u class Id:%u", package.player_level(), package.package_class_id());
    LOG_INFO("=============total:%u============", unsigned(table->player_level_packages_size()));
    view()->list().setPackages(std::shared_ptr<const Packages>(table, &table->player_level_packages()));
    view()->list().itemClickedCallback = [this](unsigned index, int code) { onItemClicked(index, code); };
    return true;
}

/// Opens a package when the player taps its button. Taps elsewhere on the row have no effect.
void LevelGiftPanel::onItemClicked(unsigned index, int code) {
    const GiftListView& list = view()->list();
    if (code != GiftListItemLayer::kTakeTapped || index >= list.rowCount()) return;
    const PlayerLevelPackage& package = list.rows()->Get(int(index));
    invokePackageOpen(package.package_class_id());
}

void LevelGiftPanel::invokePackageOpen(std::uint32_t packageClassId) {
    using net::remote_api::contract::game::user_data::PackageOpen;
    const auto handleResponse = [this](const PackageOpen& response) {
        refresh();
        showLoots(response.result().items());
    };
    panel::callServer<PackageOpen>(this, "OPENING_PACKAGE", handleResponse, {}, packageClassId);
}

void LevelGiftPanel::showLoots(const panel::item_received::Loots& rewards) {
    panel::item_received::showRewards(this, rewards);
}

// --- Tutorial

void LevelGiftPanelWithTutorial::onEnter() {
    LevelGiftPanel::onEnter();
    if (hasOpenedPackage_) return pointAtExitButton();
    Guide::of(this).show<panel::tutorial::TutorialUi_step31>([this]() -> std::vector<engine::Node*> {
        engine::Node* const button = view()->list().scrollToFirstTakeButton();
        return button ? std::vector{button} : std::vector<engine::Node*>();
    });
}

void LevelGiftPanelWithTutorial::showLoots(const panel::item_received::Loots& rewards) {
    hasOpenedPackage_ = true;
    Guide::of(this).endStep();
    const auto onPopupClosed = [this] { pointAtExitButton(); };
    const bool hasPopup = panel::item_received::showRewardsInPopup(this, rewards, onPopupClosed);
    if (!hasPopup) pointAtExitButton();
}

void LevelGiftPanelWithTutorial::pointAtExitButton() {
    Guide::of(this).show<panel::tutorial::TutorialUi_step32>(view()->exitButton());
}

}  // namespace qorv::scene::activity::level_gift
