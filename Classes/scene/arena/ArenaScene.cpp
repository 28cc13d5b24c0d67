#include "scene/arena/ArenaScene.h"

#include "Routes.h"
#include "net/contract/Battle.h"
#include "panel/Invitation.h"
#include "panel/send_message/Writing.h"
#include "panel/tutorial/Guide.h"
#include "scene/FormationLookup.h"
#include "scene/loading/LoadingScene.h"
#include "utility/SoundManager.h"

namespace qorv::scene::arena {

using net::remote_api::contract::game::battle_data::ArenaRank;
using panel::tutorial::Guide;

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->playerList().itemClickedCallback = [this](unsigned index, int buttonType) {
        onPlayerListItemClicked(index, buttonType);
    };
    mainUi_->marketList().itemClickedCallback = [this](unsigned index, int rowAction) {
        onRewardListItemClicked(index, rowAction);
    };

    marketController_ = uniqued_from_object(createNode<MarketController>());
    marketController_->currenciesChangedCallback = [this] { mainUi_->refreshPlayerInfo(); };
    marketController_->marketChangedCallback = [this](const auto&) {
        mainUi_->refreshWithMarket(marketController_->market());
    };
    marketController_->purchasedCallback = [this] { onPurchaseSuccessed(); };
    // Replace the default message: it offers to open the arena, but the player is already there.
    marketController_->insufficientCurrencyCallback = [this](int currency) {
        if (currency != pb::entity::common::ArenaScore) return;
        auto* const box = showConfirmMessageBox(utility::localizedString("NO_ENOUGH_SCORE"));
        constexpr const char* kNoCancelButton = nullptr;
        if (box) box->setButtons("CONFIRM", kNoCancelButton, {});
    };
    addChild(marketController_.get());
    return createPopup(popupMenu_, &Scene::onPopupMenuClosed, "popup menu") &&
           createPopup(timeRewardPanel_, "time reward panel") && createPopup(messagePanel_, "message panel");
}

void Scene::onEnter() {
    ViewScene::onEnter();
    constexpr bool kLoops = true;
    utility::SoundManager::instance().playMusic("media/music/town.mp3", kLoops);
    invokeArenaRank();
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kRefresh) invokeArenaRank();
    if (button == MainUi::kResetMarket) marketController_->offerMarketReset();
    if (button != MainUi::kExit) return;
    MainUi::clearState();
    routes::toTown();
}

void Scene::onPlayerListItemClicked(unsigned index, int buttonType) {
    const ArenaRankRecord& record = mainUi_->playerList().rows()->at(int(index));
    switch (buttonType) {
        case ArenaRankRecord::NONE:  // the player tapped the row, not its button
            if (record.is_me()) return;
            popupMenu_->view()->setRecord(record);
            return addChild(popupMenu_.get());
        case ArenaRankRecord::REFRESH:
            mainUi_->saveState();  // restored when the new ranks are shown
            return invokeArenaRank();
        case ArenaRankRecord::CHALLEGE:
        case ArenaRankRecord::REVENGE:
            MainUi::clearState();  // so that the scene opens at the player's own rank after the battle
            return enterBattle(record.player_id());
        case ArenaRankRecord::INSPECT:
            mainUi_->saveState();
            return showPlayerFormation(this, record.player_id(), record.server_id());
        case ArenaRankRecord::REWARD:
            timeRewardPanel_->view()->refreshWithRank(myRank_, bestRank_);
            return addChild(timeRewardPanel_.get());
        default:
            return;
    }
}

void Scene::onPopupMenuClosed(int reason) {
    const ArenaRankRecord& record = popupMenu_->view()->record();
    if (reason == kSendMessage)
        panel::send_message::writeMessageTo(this, *messagePanel_, record.player_id(), record.player_name());
    if (reason == kInvite) panel::inviteFriend(this, record.player_id());
}

void Scene::invokeArenaRank() {
    const auto handleResponse = [this](const ArenaRank& response) {
        const int ownIndex = findOwnIndex(response.rank());
        if (ownIndex >= 0) {
            myRank_ = response.rank()[ownIndex].rank();
            LOG_INFO("My rank is %u", myRank_);
        }
        bestRank_ = response.bestRank();
        mainUi_->refreshWithRanks(response.rank(), response.topTen());
        marketController_->setMarket(response.market());
        mainUi_->refreshWithMarket(marketController_->market());
    };
    panel::callServer<ArenaRank>(this, "GETTING_RANK", handleResponse, {.onCancelled = [] { routes::toTown(); }});
}

void Scene::gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) { routes::toBattle(ident_, battle); }

// --- Tutorial for the first challenge

bool SceneWithTutorial_challenge::init() {
    MainUi::clearState();
    if (!Scene::init()) return false;
    // The list is empty until the server responds. The tutorial step waits until this function returns a button.
    const auto findControls = [this]() -> std::vector<engine::Node*> {
        engine::Node* const button = findFirstChallengeButton();
        if (!button) return {};
        return {button};
    };
    Guide::of(this).show<panel::tutorial::TutorialUi_step53>(findControls);
    return true;
}

engine::Node* SceneWithTutorial_challenge::findFirstChallengeButton() const {
    const auto& list = mainUi_->playerList();
    for (unsigned index = 0; index < list.rowCount(); ++index) {
        const auto* const visibleRow = list.visibleRow(index);
        if (visibleRow && visibleRow->canBeChallenged()) return visibleRow->button();
    }
    return nullptr;
}

void SceneWithTutorial_challenge::gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) {
    constexpr bool kShowAdvert = false;
    routes::toBattle({ident_, battle::TutorialBattle::kChallenge, kShowAdvert}, battle);
}

// --- Tutorial for the first purchase

bool SceneWithTutorial_redeem::init() {
    MainUi::clearState();
    if (!Scene::init()) return false;
    Guide::of(this).show<panel::tutorial::TutorialUi_step54>(mainUi_->shopTab());
    mainUi_->tabChangedCallback = [this] { showPurchaseStep(); };
    return true;
}

void SceneWithTutorial_redeem::showPurchaseStep() {
    mainUi_->tabChangedCallback = nullptr;  // only the first tab change starts this step
    const auto findControls = [this]() -> std::vector<engine::Node*> {
        const auto* const firstRow = mainUi_->marketList().visibleRow(0);
        if (!firstRow) return {};
        return {firstRow->purchaseButton()};
    };
    Guide::of(this).show<panel::tutorial::TutorialUi_step55>(findControls);
}

/// Handles the tap, then points the tutorial at the button that confirms the purchase. If no confirmation box is open,
/// the player can't buy the item and has already seen the reason, so the tutorial step just ends.
void SceneWithTutorial_redeem::onRewardListItemClicked(unsigned index, int code) {
    const bool isTutorialStep = Guide::of(this).hasStep();
    Scene::onRewardListItemClicked(index, code);
    if (!isTutorialStep) return;
    Guide::of(this).endStep();
    using ConfirmBox = panel::message_box::PurchaseConfirmMessageBox;
    auto* const confirmBox = dynamic_cast<ConfirmBox*>(marketController_->getMessageBoxFromContainer());
    if (confirmBox) Guide::of(this).show<panel::tutorial::TutorialUi_step55_1>(confirmBox->okButton());
}

void SceneWithTutorial_redeem::onPurchaseSuccessed() {
    Scene::onPurchaseSuccessed();
    const bool isFirstPurchase = !std::exchange(hasPurchased_, true);
    if (!isFirstPurchase) return;
    Guide::of(this).showMessages<panel::tutorial::TutorialUi_step56>();
}

}  // namespace qorv::scene::arena

void qorv::routes::toArena() { scene::loading::goTo<scene::arena::Scene>(); }
void qorv::routes::toArenaTutorial() { scene::loading::goTo<scene::arena::SceneWithTutorial_challenge>(); }
void qorv::routes::toArenaRedeemTutorial() { scene::loading::goTo<scene::arena::SceneWithTutorial_redeem>(); }
