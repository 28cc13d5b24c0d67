#include "scene/activity/styx_ferry/LootTargetListPanel.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Routes.h"
#include "asset_mgr/MiscConfig.h"
#include "control/DisplayData.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "scene/activity/styx_ferry/StyxData.h"
#include "user_data/ReplayData.h"
#include "utility/Duration.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::styx_ferry {

namespace contract = net::remote_api::contract::game::activity;
using panel::callServer;
using utility::localizedString;
using utility::Singleton;

LAYOUT_CLASS(LootTargetListItemLayer);
LAYOUT_CLASS(LootTargetListView);
LAYOUT_CLASS(LootTargetListUi, "enter", "exit");

namespace {

const StyxLootTargetList::Boxes& boxes() { return StyxLootTargetList::instance().boxes(); }

}  // namespace

// --- LootTargetListItemLayer

void LootTargetListItemLayer::onLayoutLoaded() {
    initWidget(levelLabel_, control::LevelLabel::kNormal, asset_mgr::MiscConfig::instance()->maxPlayerLevel());
}

void LootTargetListItemLayer::setTreasureBox(const pb::entity::game::activity::StyxTreasureBox& box) {
    // Indexed by `StyxTreasureBoxType`.
    constexpr std::uint32_t kBoxPictureIds[] = {0, 17010, 17011, 17012, 17013};
    control::showPicture(icon_.get(), Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForHeroClassId(
                                          box.avatar_class_id(), asset_mgr::HeroAvatar::kList));
    constexpr unsigned kSmallPicture = 0;
    const std::uint32_t boxPictureId = kBoxPictureIds[box.box_type()];
    boxIcon_->setFrame(Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForId(boxPictureId, kSmallPicture));
    nameLabel_->setText(box.player_name());
    levelLabel_->setLevel(box.player_level());
    setRemainSeconds(box.remaining_seconds());
}

void LootTargetListItemLayer::setRemainSeconds(std::uint32_t seconds) {
    remainTimeLabel_->setText(utility::formatDuration(seconds));
}

// --- LootTargetListView and LootTargetListUi

void LootTargetListView::onEnter() {
    RowList::onEnter();
    schedule(&LootTargetListView::scheduledUpdate, 1);
}

unsigned LootTargetListView::rowCount() const { return unsigned(boxes().size()); }

void LootTargetListView::showRow(LootTargetListItemLayer& row, unsigned index) {
    row.setTreasureBox(boxes()[int(index)]);
}

void LootTargetListView::scheduledUpdate(float) {
    for (unsigned index = 0; index < rowCount(); ++index)
        if (auto* const row = visibleRow(index)) row->setRemainSeconds(boxes()[int(index)].remaining_seconds());
}

void LootTargetListUi::onLayoutLoaded() {
    constexpr std::uint32_t kBackgroundId = 18007;
    constexpr unsigned kLargePicture = 0;
    scene_->setFrame(Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(kBackgroundId, kLargePicture));
    initWidget(lootTargetListView_);
}

// --- LootTargetListPanel

bool LootTargetListPanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->refreshCallback = [this] {
        if (checkActivityOpen()) invokeStyxTreasureBoxList();
    };
    view()->list().itemClickedCallback = [this](unsigned index, int tappedPart) {
        onLootTargetListItemClicked(index, tappedPart);
    };
    return true;
}

void LootTargetListPanel::onEnter() {
    DefaultPanel::onEnter();
    invokeStyxTreasureBoxList();
}

bool LootTargetListPanel::checkActivityOpen() {
    const bool isOpen = StyxDataManager::instance().dataOrDefault().activity_left_seconds() != 0;
    if (!isOpen) showNotification(localizedString("STYX_ACTIVITY_OUT_OF_TIME"));
    return isOpen;
}

void LootTargetListPanel::onLootTargetListItemClicked(unsigned index, int tappedPart) {
    if (tappedPart != LootTargetListItemLayer::kLootTapped || int(index) >= boxes().size()) return;
    if (!checkActivityOpen()) return;
    const auto& box = boxes()[int(index)];
    if (box.remaining_seconds() == 0)
        showNotification(localizedString("STYX_LOOT_TARGET_OUT_OF_TIME"));
    else
        invokeStyxRob(box.player_id());
}

void LootTargetListPanel::invokeStyxTreasureBoxList() {
    const auto handleResponse = [this](const contract::StyxTreasureBoxList& response) {
        StyxLootTargetList::instance().set(response.treasureBoxes());
        view()->refresh();
    };
    const auto closeIfEmpty = [this] {
        constexpr int kExitReason = 0;
        if (boxes().empty()) view()->closeWithReason(kExitReason);
    };
    callServer<contract::StyxTreasureBoxList>(this, "REFRESH_LOOT_TARGETS", handleResponse,
                                              {.onCancelled = closeIfEmpty});
}

void LootTargetListPanel::invokeStyxRob(std::uint32_t playerId) {
    using user_data::ReplayData;
    const auto showBattle = [](const contract::StyxRob& response) {
        const auto replay = std::make_shared<ReplayData::Replay>(response.replay());
        routes::toBattle(Ident::kActivityBattleFirst, std::make_shared<ReplayData>(ReplayData::kStyxRobbery, replay));
    };
    callServer<contract::StyxRob>(this, "REFRESH_LOOT_TARGETS", showBattle, {}, playerId);
}

}  // namespace qorv::scene::activity::styx_ferry
