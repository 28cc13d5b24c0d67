#include "scene/blood_battle/ChallengeScene.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Routes.h"
#include "control/DisplayData.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/ReplayData.h"

namespace qorv::scene::blood_battle {

using net::remote_api::contract::game::activity::BloodBattleFight;
using user_data::ReplayData;

LAYOUT_CLASS(BattleCard, "lv1", "lv2", "lv3");
LAYOUT_CLASS(ChallengeUi);

// --- BattleCard

void BattleCard::onLayoutLoaded() {
    attackLabel_ = control::addNumberLabel(*attackMemberNode_, "font/num_08.plist");
    defendLabel_ = control::addNumberLabel(*defendMemberNode_, "font/num_08.plist");
}

void BattleCard::refreshWithChallengeItem(const Status::ChallengeItem& item) {
    constexpr const char* kTimelines[] = {"lv3", "lv2", "lv1"};  // indexed by difficulty, hardest first
    difficulty_ = item.type();
    attackLabel_->setText(std::to_string(item.attack_member_count()));
    defendLabel_->setText(std::to_string(item.defend_member_count()));
    control::showPicture(avatar_.get(), utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
                                            item.avatar_class_id(), asset_mgr::HeroAvatar::kInformation));
    playTimeline(kTimelines[difficulty_]);
}

// --- ChallengeUi

void ChallengeUi::onLayoutLoaded() {
    levelLabel_ = control::addNumberLabel(*levelNode_, "font/num_09.plist");
    levelToBonusLabel_ = control::addNumberLabel(*levelToBonusNode_, "font/num_09.plist");
    for (BattleCard* const card : cards()) card->onLayoutLoaded();
}

void ChallengeUi::onEnter() {
    LayoutWidget::onEnter();
    refresh();
}

void ChallengeUi::refresh() {
    for (BattleCard* const card : cards()) card->setVisible(false);
    const auto data = BattleDataManager::instance().data();
    if (!data) return;
    const Status& status = data->status_data();
    levelLabel_->setText(std::to_string(status.current_level()));
    levelToBonusLabel_->setText(std::to_string(status.level_to_gain_bonus()));
    setLabel(starLabels_.get(), status.available_stars());
    refreshStatusAdditions(status.current_additions());
    for (const Status::ChallengeItem& item : status.challenge_items()) {
        BattleCard* const card = cards()[std::size_t(item.type())];
        card->setVisible(true);
        card->refreshWithChallengeItem(item);
    }
}

void ChallengeUi::setChallengeCallback(const std::function<void(int difficulty)>& callback) {
    for (BattleCard* const card : cards()) card->challengeCallback = callback;
}

// --- ChallengeScene

bool ChallengeScene::init() {
    if (!LadderScene::init()) return false;
    mainUi_->buttonCallback = [](int) { routes::toBloodBattle(); };
    mainUi_->setChallengeCallback([this](int difficulty) { invokeBloodBattleFight(difficulty); });
    return true;
}

void ChallengeScene::invokeBloodBattleFight(int difficulty) {
    const auto handleResponse = [this](const BloodBattleFight& response) {
        BattleDataManager::instance().set(response.bloodBattleData());
        const auto replay = std::make_shared<ReplayData::Replay>(response.replay());
        routes::toBattle(ident_, std::make_shared<ReplayData>(ReplayData::kBloodBattle, replay));
    };
    // The server may have refused the fight because a new day has begun, so the main scene must request the data again.
    const auto onCancelled = [] { BattleDataManager::instance().markStale(); };
    panel::callServer<BloodBattleFight>(this, "REFRESHING", handleResponse, {.onCancelled = onCancelled}, difficulty);
}

}  // namespace qorv::scene::blood_battle

void qorv::routes::toBloodChallenge() { scene::loading::goTo<scene::blood_battle::ChallengeScene>(); }
