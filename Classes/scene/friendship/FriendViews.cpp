/*
 * Shows friends and enemies in one list view that switches between two shared record sets. The tab
 * control holds the selected category, and showSelectedList reads it to hand the matching set to
 * the list. Each row then turns a record's status into a timeline. Records are looked up by row
 * index for taps and by player ID for updates, as a player's row can change when the list is
 * replaced.
 */
#include "scene/friendship/FriendViews.h"

#include <algorithm>

#include "asset_mgr/Avatars.h"
#include "asset_mgr/MiscConfig.h"
#include "control/DisplayData.h"
#include "utility/Localization.h"

namespace qorv::scene::friendship {

LAYOUT_CLASS(MainUi, "enter", "begin_slide", "end_slide");
LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(ListView);
LAYOUT_CLASS(ListItemLayer, "requested", "friend", "arena", "revenge", "stranger");
LAYOUT_CLASS_OF("friend_popup_ui", FriendPopupUi);
LAYOUT_CLASS_OF("enemy_popup_ui", EnemyPopupUi);

using utility::localizedString;

// --- Row

void ListItemLayer::onLayoutLoaded() {
    initWidget(levelLabel_, control::LevelLabel::kNormal, asset_mgr::MiscConfig::instance()->maxHeroLevel());
}

void ListItemLayer::setItemState(control::tableview::Item::State state) {
    // Every state other than kNormal looks selected.
    playTimelineOf(background_.get(), state == control::tableview::Item::kNormal ? "normal" : "selected");
}

void ListItemLayer::setFellow(const Fellow& fellow) {
    auto& avatars = utility::Singleton<asset_mgr::HeroAvatarManager>::instance();
    control::showPicture(icon_.get(), avatars.avatarForId(fellow.avatar_class_id(), asset_mgr::HeroAvatar::kList));
    nameLabel_->setText(fellow.player_name());
    levelLabel_->setLevel(fellow.player_level());
    vipLabel_->setLevel(fellow.player_vip_level());
    switch (fellow.status()) {
        case Fellow::REQUESTED:
            return playTimeline("requested");
        case Fellow::ESTABLISHED:
            return playTimeline("friend");
        case Fellow::STRANGER:
            return playTimeline("stranger");
        case Fellow::ENEMY:
            // An unset protobuf field reads as its default value, so the presence check keeps a
            // missing cause from being taken for an arena defeat. Such a record gets the fragment
            // text and the "revenge" timeline.
            const bool isArenaEnemy =
                fellow.has_enemy_cause_type() && fellow.enemy_cause_type() == Fellow::DefeatedInArena;
            descriptionLabel_->setText(localizedString(isArenaEnemy ? "DEFEATED_IN_ARENA" : "ROB_SKILL_FRAGMENT"));
            return playTimeline(isArenaEnemy ? "arena" : "revenge");
    }
}

// --- List

const Fellow& ListView::fellowForIndex(unsigned index) const {
    // A list that has no rows yet counts as size 0, so every index takes the error path.
    const unsigned size = rows() ? unsigned(rows()->size()) : 0;
    if (index < size) return rows()->Get(int(index));
    LOG_INFO("%u out of bounding!,size:%u", index, size);
    LOG_FAILED_ASSERTION();
    // The default instance is a static object, so the returned reference stays valid.
    return Fellow::default_instance();
}

int ListView::findIndexForPlayerId(std::uint32_t playerId) const {
    if (!rows()) return -1;
    const auto it = std::find_if(rows()->begin(), rows()->end(),
                                 [&](const Fellow& fellow) { return fellow.player_id() == playerId; });
    // The distance from the start is the row index: a match on the third record gives 2.
    return it == rows()->end() ? -1 : int(it - rows()->begin());
}

Fellow* ListView::fellowForPlayerId(std::uint32_t playerId) const {
    const int index = findIndexForPlayerId(playerId);
    // Points into the shared rows themselves, so a change is kept there, but the row on screen
    // needs refreshWithPlayerId. Don't hold the pointer after the rows are replaced.
    return index < 0 ? nullptr : rows()->Mutable(index);
}

void ListView::refreshWithPlayerId(std::uint32_t playerId) {
    const int index = findIndexForPlayerId(playerId);
    if (index >= 0) refreshRow(unsigned(index));
}

// --- Main view

void MainUi::onLayoutLoaded() {
    initWidget(listView_);
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](FriendshipCategory category) { setFilter(category); };
    showSelectedList();
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    showSelectedList();  // the player may have left the scene after tapping a tab, but before the list changed
    playTimeline("enter");
}

void MainUi::setItemClickedCallback(std::function<void(unsigned, int)> callback) {
    listView_->itemClickedCallback = std::move(callback);
}

void MainUi::refreshWithFellowsGroup(std::shared_ptr<Fellows> fellows, std::shared_ptr<Fellows> enemies) {
    friends_ = std::move(fellows);
    enemies_ = std::move(enemies);
    showSelectedList();
}

// Shares the records without copying them. Before the first server response the pointer is null,
// which isEmptyList and fellowForIndex treat as an empty list.
void MainUi::showSelectedList() { listView_->setRows(catalogFilter() == kFriends ? friends_ : enemies_); }

void MainUi::setFilter(FriendshipCategory category) {
    // The tab changes before the animation starts, while the old rows are still visible. The
    // callback reads the current tab instead of `category`, so if another tab has been chosen
    // meanwhile, its list is the one shown.
    catalogFilterControl_->setFilter(category);
    playTimeline("begin_slide", [this] {
        showSelectedList();
        playTimeline("end_slide");
        // Comes after the rows are set, because the scene's handler checks whether the visible
        // list is empty.
        safeCallFunction(tabChangedCallback, catalogFilter());
    });
}

}  // namespace qorv::scene::friendship
