#include "scene/GameScene.h"

#include <climits>

#include "Routes.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/Table.h"
#include "control/AnnouncementBar.h"

namespace qorv::scene {

using control::AnnouncementBar;

void GameScene::onEnter() {
    Scene::onEnter();
    if (announcementBarShown_) addAnnouncementBar();
}

void GameScene::onExit() {
    Scene::onExit();
    if (announcementBarShown_) removeAnnouncementBar();
}

void GameScene::showAnnouncementBar(bool shown) {
    if (shown == announcementBarShown_) return;
    announcementBarShown_ = shown;
    // If this scene isn't running or is fading out, another scene currently has the announcement bar. `onEnter` will
    // add the bar here when needed.
    if (engine::Director::instance().runningScene() != this) return;
    if (shown)
        addAnnouncementBar();
    else
        removeAnnouncementBar();
}

void GameScene::addAnnouncementBar() {
    constexpr int kZAboveAll = INT_MAX;
    if (AnnouncementBar* const bar = AnnouncementBar::take()) addChild(bar, kZAboveAll);
}

/// Removes the announcement bar, unless the next scene has already taken it during a fade.
void GameScene::removeAnnouncementBar() {
    AnnouncementBar* const bar = AnnouncementBar::instance();
    if (bar && bar->parent() == this) bar->detachFromParent();
}

void GameScene::setTouchesBlocked(bool blocked) {
    constexpr int kZAboveMessageBoxes = 1000;
    if (!blocker_) blocker_ = uniqued_from_object(createNode<control::TouchSwallower>());
    if (!blocked) return blocker_->removeFromParent();
    if (!blocker_->parent()) addChild(blocker_.get(), kZAboveMessageBoxes);
}

void GameScene::releaseUnusedResources() {
    asset_mgr::releaseUselessInfo();
    asset_mgr::releaseAllUselessAvatars();
    engine::TextureCache::instance().dropUnused();
}

void GameScene::gotoMainMenuScene() { routes::toTitle(); }

}  // namespace qorv::scene
