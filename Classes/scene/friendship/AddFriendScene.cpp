/*
 * Connects the search view to the server. The view reports buttons and row taps through callbacks,
 * and the scene answers them with a search, an invitation or the message panel. A search replaces
 * the whole list, while an accepted invitation changes a single record in whatever list is shown
 * by then.
 */
#include "scene/friendship/AddFriendScene.h"

#include "Routes.h"
#include "net/contract/Friendship.h"
#include "panel/Invitation.h"
#include "panel/send_message/Writing.h"
#include "scene/SceneSwitcher.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/PlayerData.h"

namespace qorv::scene::friendship {

using utility::localizedString;

LAYOUT_CLASS(AddFriendUi, "enter");

void AddFriendUi::onLayoutLoaded() {
    // Nothing has been typed yet. The callback below enables the button with the first character
    // and disables it when the text is deleted.
    searchButton_->setEnabled(false);
    initWidget(listView_);
    initWidget(textInputBox_);
    textInputBox_->editBox()->setPlaceholder(localizedString("INPUT_NAME_OR_LEVEL"));
    textInputBox_->textChangedCallback = [this](const std::string& text) { searchButton_->setEnabled(!text.empty()); };
}

void AddFriendUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

bool AddFriendScene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->list().itemClickedCallback = [this](unsigned index, int action) { onItemClicked(index, action); };
    // The scene's init fails if the panel can't be created, so onItemClicked can dereference it
    // without a check.
    return createPopup(messagePanel_, "message panel");
}

void AddFriendScene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    const std::uint32_t ownLevel = user_data::PlayerData::instance().status().level();
    // The level goes out as ordinary search text, so level 12 is sent as "12", just as if the
    // player had typed it.
    invokeFriendFind(std::to_string(ownLevel));  // initially lists players of the same level
}

void AddFriendScene::onButtonClicked(int button) {
    if (button == AddFriendUi::kExit) utility::SceneSwitcher::pop();
    // The text can be empty even though the button is enabled, because the text box's clear button doesn't call
    // `textChangedCallback`.
    if (button == AddFriendUi::kSearch && !mainUi_->criteria().empty()) invokeFriendFind(mainUi_->criteria());
}

void AddFriendScene::onItemClicked(unsigned index, int action) {
    const Fellow& fellow = mainUi_->list().fellowForIndex(index);
    if (action == kInvite) invokeFriendRequest(fellow.player_id());
    // The search can also find players who are already friends. Their rows have a message button.
    if (action == kSendMessage)
        panel::send_message::writeMessageTo(this, *messagePanel_, fellow.player_id(), fellow.player_name());
}

void AddFriendScene::invokeFriendFind(const std::string& criteria) {
    using net::remote_api::contract::game::friendship::FriendFind;
    const auto showPlayers = [this](const FriendFind& response) {
        // An empty result is still passed to the list, so the rows of the previous search
        // disappear along with the notification.
        if (response.candidates().empty()) showNotification(localizedString("SEARCH_FAILED"));
        // The list gets its own copy of the candidates, which invokeFriendRequest can modify
        // later.
        mainUi_->list().setRows(std::make_shared<Fellows>(response.candidates()));
    };
    panel::callServer<FriendFind>(this, "SEARCHING", showPlayers, {}, criteria);
}

void AddFriendScene::invokeFriendRequest(std::uint32_t playerId) {
    // Captures the ID and not the row index or record, since both may refer to something else by
    // the time the request ends.
    const auto markAsRequested = [this, playerId] {
        Fellow* const fellow = mainUi_->list().fellowForPlayerId(playerId);
        if (!fellow) return;  // another search replaced the list during the request
        // The status has to change before the row is refreshed, because the row chooses its
        // appearance from the record.
        fellow->set_status(Fellow::REQUESTED);
        mainUi_->list().refreshWithPlayerId(playerId);
    };
    panel::inviteFriend(this, playerId, markAsRequested);
}

}  // namespace qorv::scene::friendship

void qorv::routes::pushAddFriend() {
    utility::SceneSwitcher::push(scene::loading::Scene::create<scene::friendship::AddFriendScene>(),
                                 /*animated=*/false);
}
