#include "scene/friendship/FriendshipScene.h"

#include "Routes.h"
#include "net/contract/Battle.h"
#include "net/contract/Friendship.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "utility/Localization.h"

namespace qorv::scene::friendship {

using panel::callServer;
using utility::localizedString;

Scene::Scene() : BattleEntryGameScene(kFriendship) {
    releaseUnusedPictures();
    TRACE_CONSTRUCTION();
}

Scene::~Scene() {
    if (mainUi_) mainUi_->removeFromParent();
    TRACE_DESTRUCTION();
}

bool Scene::init() {
    if (!BattleEntryGameScene::init()) return false;
    mainUi_ = uniqued_from_object(MainUi::load());
    if (!mainUi_) {
        LOG_INFO("MainUi::load() failed");
        return false;
    }
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setItemClickedCallback([this](unsigned index, int code) { onItemClicked(index, code); });
    mainUi_->tabChangedCallback = [this](int) {
        removeMessageBox();
        checkEmptyList();
    };
    addChild(mainUi_.get());
    return makePopup(friendMenu_, &Scene::onFriendPopupMenuClosed, "friend menu") &&
           makePopup(enemyMenu_, &Scene::onEnemyPopupMenuClosed, "enemy menu") &&
           makePopup(messagePanel_, &Scene::onSendMessagePanelClosed, "message panel");
}

void Scene::onEnter() {
    BattleEntryGameScene::onEnter();
    invokeFellowList();
}

// --- What the player asks for

void Scene::goBack() { routes::toTown(); }

void Scene::gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) { routes::toBattle(ident_, battle); }

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kAddFriend) routes::pushAddFriend();
}

void Scene::onItemClicked(unsigned index, int code) {
    const Fellow fellow = mainUi_->fellowForIndex(index);
    switch (code) {
        case kRowTapped:
            return showPopupMenuForFellow(fellow);
        case kSendMessage:
            return showSendMessagePanel(fellow);
        case kArena:
            return routes::toArena();
        case kRevenge:
            return enterBattle(fellow.player_id());
        default:
            return;
    }
}

void Scene::showPopupMenuForFellow(const Fellow& fellow) {
    const auto open = [&](auto& menu) {
        menu.setFellow(fellow);
        addChild(&menu);
    };
    if (fellow.status() == Fellow::REQUESTED || fellow.status() == Fellow::ESTABLISHED) open(*friendMenu_);
    if (fellow.status() == Fellow::ENEMY) open(*enemyMenu_);
}

void Scene::onFriendPopupMenuClosed(int reason) {
    const Fellow& fellow = friendMenu_->fellow();
    if (reason == kMenuSendMessage) showSendMessagePanel(fellow);
    if (reason == kMenuViewFormation) invokeFormationInspect(fellow.player_id(), 0);
    if (reason == kMenuRemoveFriend) confirmRemoveFriend(fellow);
}

void Scene::onEnemyPopupMenuClosed(int reason) {
    if (reason == kMenuSendMessage) showSendMessagePanel(enemyMenu_->fellow());
}

void Scene::showSendMessagePanel(const Fellow& fellow) {
    messagePanel_->setRecipients(fellow.player_id(), fellow.player_name());
    addChild(messagePanel_.get());
}

void Scene::onSendMessagePanelClosed(int reason) {
    if (reason == panel::send_message::SendMessageUi::kSend)
        invokeMessageSend(messagePanel_->recipientId, messagePanel_->text());
}

void Scene::confirmRemoveFriend(const Fellow& fellow) {
    auto* const box = showQuestionMessageBox(utility::formatText("PATTERN_REMOVE_FRIEND", fellow.player_name()));
    if (!box) return;
    box->setAnswers("CONFIRM", "ABORT", [this, friendshipId = fellow.friendship_id()](Buttons button) {
        removeMessageBox();
        if (button == kOk) invokeRemoveFriend(friendshipId);
    });
}

void Scene::checkEmptyList() {
    if (mainUi_->isEmptyList())
        showNotification(
            localizedString(mainUi_->catalogFilter() == kFriends ? "EMPTY_FELLOW_LIST" : "EMPTY_ENEMY_LIST"));
}

// --- What the server is asked

void Scene::invokeFellowList() {
    callServer(this, "GETTING_FELLOW", &Scene::handleFellowList, {.cancelled = [this] { goBack(); }});
}

void Scene::handleFellowList(const contract::friendship::FellowList& answer) {
    mainUi_->refreshWithFellowsGroup(std::make_shared<Fellows>(answer.fellows()),
                                     std::make_shared<Fellows>(answer.enemies()));
    checkEmptyList();
}

void Scene::invokeRemoveFriend(std::uint32_t friendshipId) {
    callServer(this, "REMOVING_FRIEND", &Scene::handleRemoveFriend, {}, friendshipId);
}

void Scene::handleRemoveFriend(const contract::friendship::Remove&) { invokeFellowList(); }

void Scene::invokeMessageSend(std::uint32_t playerId, const std::string& content) {
    callServer(this, "SENDING_MESSAGE", &Scene::handleMessageSend, {}, playerId, content);
}

void Scene::invokeFormationInspect(std::uint32_t playerId, std::uint32_t serverId) {
    callServer(this, "GETTING_FORMATION", &Scene::handleFormationInspect, {}, playerId, serverId);
}

void Scene::handleFormationInspect(const contract::battle_data::FormationInspect& answer) {
    routes::pushFormationPreview(ident_, answer.player());
}

}  // namespace qorv::scene::friendship
