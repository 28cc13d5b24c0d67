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
    mainUi_->players().itemClickedCallback = [this](unsigned index, int code) { onPlayerListItemClicked(index, code); };
    mainUi_->goods().itemClickedCallback = [this](unsigned index, int code) { onRewardListItemClicked(index, code); };

    controller_ = uniqued_from_object(createNode<MarketController>());
    controller_->currencyCallback = [this] { mainUi_->refreshPlayerInfo(); };
    controller_->changedCallback = [this](const auto&) { mainUi_->refreshWithMarket(controller_->market()); };
    controller_->purchasedCallback = [this] { onPurchaseSuccessed(); };
    controller_->refusalCallback = [this](int currency) {
        if (currency != pb::entity::common::ArenaScore) return;
        auto* const box = showConfirmMessageBox(utility::localizedString("NO_ENOUGH_SCORE"));
        if (box) box->setAnswers("CONFIRM", nullptr, nullptr);
    };
    addChild(controller_.get());
    return makePopup(popupMenu_, &Scene::onPopupMenuClosed, "popup menu") &&
           makePopup(timeRewardPanel_, "time reward panel") && makePopup(messagePanel_, "message panel");
}

void Scene::onEnter() {
    ViewScene::onEnter();
    utility::SoundManager::instance().playMusic("media/music/town.mp3", true);
    invokeArenaRank();
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kRefresh) invokeArenaRank();
    if (button == MainUi::kResetMarket) controller_->askForReset();
    if (button != MainUi::kExit) return;
    MainUi::clearState();
    routes::toTown();
}

void Scene::onPlayerListItemClicked(unsigned index, int code) {
    const ArenaRankRecord& record = mainUi_->players().rows()->at(int(index));
    switch (code) {
        case ArenaRankRecord::NONE:  // the player tapped the row, not its button
            if (record.is_me()) return;
            popupMenu_->view()->setRecord(record);
            return addChild(popupMenu_.get());
        case ArenaRankRecord::REFRESH:
            mainUi_->saveState();
            return invokeArenaRank();
        case ArenaRankRecord::CHALLEGE:
        case ArenaRankRecord::REVENGE:
            MainUi::clearState();
            return enterBattle(record.player_id());
        case ArenaRankRecord::INSPECT:
            mainUi_->saveState();
            return lookAtFormation(this, record.player_id(), record.server_id());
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
        panel::send_message::writeTo(this, *messagePanel_, record.player_id(), record.player_name());
    if (reason == kInvite) panel::inviteFriend(this, record.player_id());
}

void Scene::invokeArenaRank() {
    const auto show = [this](const ArenaRank& answer) {
        const int own = ownIndex(answer.rank());
        if (own >= 0) {
            myRank_ = answer.rank()[own].rank();
            LOG_INFO("My rank is %u", myRank_);
        }
        bestRank_ = answer.bestRank();
        mainUi_->refreshWithRanks(answer.rank(), answer.topTen());
        controller_->setMarket(answer.market());
        mainUi_->refreshWithMarket(controller_->market());
    };
    panel::callServer<ArenaRank>(this, "GETTING_RANK", show, {.cancelled = [] { routes::toTown(); }});
}

void Scene::gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) { routes::toBattle(ident_, battle); }

// --- Tutorial for the first challenge

bool SceneWithTutorial_challenge::init() {
    MainUi::clearState();
    if (!Scene::init()) return false;
    Guide::of(this).show<panel::tutorial::TutorialUi_step53>([this]() -> std::vector<engine::Node*> {
        engine::Node* const button = firstChallengeButton();
        return button ? std::vector{button} : std::vector<engine::Node*>();
    });
    return true;
}

engine::Node* SceneWithTutorial_challenge::firstChallengeButton() const {
    const auto& list = mainUi_->players();
    for (unsigned index = 0; index < list.rowCount(); ++index)
        if (const auto* const row = list.visibleRow(index); row && row->canBeChallenged()) return row->button();
    return nullptr;
}

void SceneWithTutorial_challenge::gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) {
    routes::toBattle({ident_, battle::TutorialBattle::kChallenge, false}, battle);
}

// --- Tutorial for the first purchase

bool SceneWithTutorial_redeem::init() {
    MainUi::clearState();
    if (!Scene::init()) return false;
    Guide::of(this).show<panel::tutorial::TutorialUi_step54>(mainUi_->shopTab());
    mainUi_->tabChangedCallback = [this] { teachToBuy(); };
    return true;
}

void SceneWithTutorial_redeem::teachToBuy() {
    mainUi_->tabChangedCallback = nullptr;
    Guide::of(this).show<panel::tutorial::TutorialUi_step55>([this]() -> std::vector<engine::Node*> {
        const auto* const row = mainUi_->goods().visibleRow(0);
        return row ? std::vector{row->purchaseButton()} : std::vector<engine::Node*>();
    });
}

/// Points the tutorial at the button that confirms the purchase. If no confirmation was opened, the player can't buy
/// the item and has already seen the reason, so the tutorial step just ends.
void SceneWithTutorial_redeem::onRewardListItemClicked(unsigned index, int code) {
    const bool isTaught = Guide::of(this).isBusy();
    Scene::onRewardListItemClicked(index, code);
    if (!isTaught) return;
    Guide::of(this).end();
    using Box = panel::message_box::PurchaseConfirmMessageBox;
    if (auto* const box = dynamic_cast<Box*>(controller_->getMessageBoxFromContainer()))
        Guide::of(this).show<panel::tutorial::TutorialUi_step55_1>(box->okButton());
}

void SceneWithTutorial_redeem::onPurchaseSuccessed() {
    Scene::onPurchaseSuccessed();
    if (std::exchange(hasBought_, true)) return;
    Guide::of(this).tell<panel::tutorial::TutorialUi_step56>();
}

}  // namespace qorv::scene::arena

void qorv::routes::toArena() { scene::loading::goTo<scene::arena::Scene>(); }
void qorv::routes::toArenaGuided() { scene::loading::goTo<scene::arena::SceneWithTutorial_challenge>(); }
void qorv::routes::toArenaToRedeem() { scene::loading::goTo<scene::arena::SceneWithTutorial_redeem>(); }
