/*
 * Controls the friends scene by turning view callbacks into navigation, popup menus and server
 * calls. Entering the scene requests both lists, and the response fills the view. A row tap opens
 * a menu that keeps its own copy of the record, and the reason the menu closes with selects the
 * next step. Removing a friend ends in a new request, so the lists come from the server and aren't
 * edited here.
 */
#include "scene/friendship/FriendshipScene.h"

#include "net/contract/Friendship.h"
#include "panel/send_message/Writing.h"
#include "scene/FormationLookup.h"
#include "scene/loading/LoadingScene.h"
#include "utility/Localization.h"

namespace qorv::scene::friendship {

namespace contract = net::remote_api::contract::game;
using panel::callServer;
using utility::localizedString;

Scene::Scene() : ViewScene(Ident::kFriendship) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setItemClickedCallback([this](unsigned index, int action) { onItemClicked(index, action); });
    mainUi_->tabChangedCallback = [this](int) { checkEmptyList(); };
    // Stops at the first popup that can't be created and makes init fail, so the handlers below
    // can use all three without null checks.
    return createPopup(friendMenu_, &Scene::onFriendPopupMenuClosed, "friend menu") &&
           createPopup(enemyMenu_, &Scene::onEnemyPopupMenuClosed, "enemy menu") &&
           createPopup(messagePanel_, "message panel");
}

bool Scene::init(FriendshipCategory tab) {
    if (!init()) return false;
    // Needs the view, which exists only after init has succeeded, and has to come before onEnter,
    // where the view picks the list for the selected tab.
    mainUi_->setInitialTab(tab);
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    // Runs on every entry, so the lists are also reloaded when the player comes back from a scene
    // pushed on top.
    requestFriends();
}

// --- Player input

void Scene::goBack() { routes::toTown(); }

void Scene::gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) { routes::toBattle(ident_, battle); }

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kAddFriend) routes::pushAddFriend();
}

void Scene::onItemClicked(unsigned index, int action) {
    // Takes a copy, so the actions below don't depend on the list keeping its rows.
    const Fellow fellow = mainUi_->fellowForIndex(index);
    switch (action) {
        case kRowTapped:
            return showPopupMenuForFellow(fellow);
        case kSendMessage:
            return showSendMessagePanel(fellow);
        case kArena:
            // Opens the arena in general and passes nothing about the tapped player, unlike
            // revenge, which needs the player's ID.
            return routes::toArena();
        case kRevenge:
            return enterBattle(fellow.player_id());
        default:
            return;
    }
}

void Scene::showPopupMenuForFellow(const Fellow& fellow) {
    const auto openMenu = [&](auto& menu) {
        menu.setFellow(fellow);
        addChild(&menu);
    };
    // Records with any other status, such as strangers, open no menu.
    if (fellow.status() == Fellow::REQUESTED || fellow.status() == Fellow::ESTABLISHED) openMenu(*friendMenu_);
    if (fellow.status() == Fellow::ENEMY) openMenu(*enemyMenu_);
}

void Scene::onFriendPopupMenuClosed(int reason) {
    constexpr std::uint32_t kUnknownServerId = 0;
    const Fellow& fellow = friendMenu_->fellow();
    // kMenuExit matches none of these checks, so the menu just closes.
    if (reason == kMenuSendMessage) showSendMessagePanel(fellow);
    if (reason == kMenuViewFormation) showPlayerFormation(this, fellow.player_id(), kUnknownServerId);
    if (reason == kMenuRemoveFriend) confirmRemoveFriend(fellow);
}

void Scene::onEnemyPopupMenuClosed(int reason) {
    if (reason == kMenuSendMessage) showSendMessagePanel(enemyMenu_->fellow());
}

void Scene::showSendMessagePanel(const Fellow& fellow) {
    panel::send_message::writeMessageTo(this, *messagePanel_, fellow.player_id(), fellow.player_name());
}

void Scene::confirmRemoveFriend(const Fellow& fellow) {
    auto* const messageBox = showQuestionMessageBox(utility::formatText("PATTERN_REMOVE_FRIEND", fellow.player_name()));
    if (!messageBox) return;
    // Captures the ID by value because `fellow` refers to the record in the friend menu, which may
    // be replaced before the player answers.
    messageBox->setButtons("CONFIRM", "ABORT", [this, friendshipId = fellow.friendship_id()](Buttons button) {
        if (button == kOk) removeFriend(friendshipId);
    });
}

void Scene::checkEmptyList() {
    if (!mainUi_->isEmptyList()) return;
    const char* const textKey = mainUi_->catalogFilter() == kFriends ? "EMPTY_FELLOW_LIST" : "EMPTY_ENEMY_LIST";
    showNotification(localizedString(textKey));
}

// --- Server calls

void Scene::requestFriends() {
    const auto showFellows = [this](const contract::friendship::FellowList& response) {
        // Both lists are replaced together, so switching tabs later needs no request.
        mainUi_->refreshWithFellowsGroup(std::make_shared<Fellows>(response.fellows()),
                                         std::make_shared<Fellows>(response.enemies()));
        // Has to follow the refresh, as it looks at the rows now shown. Only the selected tab is
        // checked here; the other one is checked when the player switches to it.
        checkEmptyList();
    };
    // Cancelling leaves for the town even if lists from an earlier request are still on screen,
    // for example after a removal.
    callServer<contract::friendship::FellowList>(this, "GETTING_FELLOW", showFellows,
                                                 {.onCancelled = [this] { goBack(); }});
}

void Scene::removeFriend(std::uint32_t friendshipId) {
    callServer<contract::friendship::Remove>(
        this, "REMOVING_FRIEND", [this](const auto&) { requestFriends(); }, {}, friendshipId);
}

}  // namespace qorv::scene::friendship

// Passes no tab, so the tab control keeps its default, kFriends.
void qorv::routes::toFriends() { scene::loading::goTo<scene::friendship::Scene>(); }
void qorv::routes::toEnemies() { scene::loading::goTo<scene::friendship::Scene>(scene::friendship::kEnemies); }
