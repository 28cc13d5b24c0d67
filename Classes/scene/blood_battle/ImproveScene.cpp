#include "scene/blood_battle/ImproveScene.h"

#include "Routes.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "scene/loading/LoadingScene.h"

namespace qorv::scene::blood_battle {

using namespace pb::entity::common;
using net::remote_api::contract::game::activity::BloodBattleAdditionChoose;

LAYOUT_CLASS(ImprovementCard, "attack", "defence", "speed", "intellegence");
LAYOUT_CLASS(ImproveUi, "normal", "inherit");
LAYOUT_CLASS(RewardMessageBoxLayer, "enter", "exit");

// --- ImprovementCard

void ImprovementCard::setStatusAddition(const Status::StatusAddition& addition, std::uint32_t stars) {
    constexpr struct {
        const char *timeline, *font;
    } kLooks[] = {{"attack", "font/num_10.plist"},
                  {"defence", "font/num_11.plist"},
                  {"speed", "font/num_13.plist"},
                  {"intellegence", "font/num_12.plist"}};
    setVisible(addition.target() >= ATTACK && addition.target() <= INTELLIGENCE);
    if (!isVisible()) return;
    const auto& look = kLooks[addition.target() - ATTACK];
    playTimeline(look.timeline);
    if (valueLabel_) valueLabel_->removeFromParent();
    valueLabel_ = control::addNumberLabel(*valueNode_, look.font, 0);
    valueLabel_->setText("+" + std::to_string(addition.addition_percent()) + "%");
    setLabel(starLabel_.get(), addition.consumed_stars(), "-");
    improveButton_->setEnabled(stars >= addition.consumed_stars());
}

// --- ImproveUi and RewardMessageBoxLayer

void ImproveUi::onLayoutLoaded() {
    for (ImprovementCard* const card : cards()) card->setVisible(false);
    const auto data = BattleDataManager::instance().data();
    if (!data) return;
    const Status& status = data->status_data();
    LOG_INFO("Number of Available improvements:%d", status.available_additions_size());
    for (int i = 0; i < std::min(status.available_additions_size(), int(cards().size())); ++i) {
        LOG_INFO("improvement:%d", status.available_additions(i).target());
        cards()[std::size_t(i)]->onLayoutLoaded(i);
        cards()[std::size_t(i)]->setStatusAddition(status.available_additions(i), status.available_stars());
    }
    centreCards(std::min(status.available_additions_size(), int(cards().size())));
    setLabel(starLabels_.get(), status.available_stars());
    refreshStatusAdditions(status.current_additions());
    exitButton_->setEnabled(!haveAvailableImprovement());
}

void ImproveUi::centreCards(int count) {
    if (count == 0) return;
    const float free = cards().back()->position().x - cards()[std::size_t(count) - 1]->position().x;
    for (ImprovementCard* const card : cards()) card->setPosition(card->position() + engine::Point{free / 2, 0});
}

bool ImproveUi::haveAvailableImprovement() const {
    const auto all = cards();
    return std::any_of(all.begin(), all.end(), [](const ImprovementCard* card) { return card->available(); });
}

void ImproveUi::setImprovementCardClickedCallback(const std::function<void(int position)>& callback) {
    for (ImprovementCard* const card : cards()) card->clickCallback = callback;
}

void RewardMessageBoxLayer::onLayoutLoaded() {
    const auto data = BattleDataManager::instance().data();
    if (!data) return;
    const Status& status = data->status_data();
    setLabel(starLabel_.get(), status.yesterday_gained_stars());
    if (!status.available_additions().empty())
        setLabel(multipleLabel_.get(), status.available_additions(0).addition_percent(), "+", "%");
}

// --- ImproveScene

bool ImproveScene::init(ImprovementMode mode) {
    if (!LadderScene::init()) return false;
    mainUi_->setMode(mode);
    mainUi_->buttonCallback = [](int) { routes::toBloodChallenge(); };
    mainUi_->setImprovementCardClickedCallback([this](int position) { invokeBloodBattleAdditionChoose(position); });
    return mode != kInherit || makePopup(rewardBox_, "reward box");
}

void ImproveScene::onEnterTransitionFinished() {
    LadderScene::onEnterTransitionFinished();
    if (rewardBox_) addChild(rewardBox_.get());
}

void ImproveScene::invokeBloodBattleAdditionChoose(int position) {
    const auto goOn = [](const BloodBattleAdditionChoose& answer) {
        BattleDataManager::instance().set(answer.bloodBattleData());
        routes::toBloodChallenge();
    };
    const auto giveUp = [this] {
        BattleDataManager::instance().markStale();
        mainUi_->letLeave();
    };
    panel::callServer<BloodBattleAdditionChoose>(this, "REFRESHING", goOn, {.cancelled = giveUp}, position);
}

}  // namespace qorv::scene::blood_battle

void qorv::routes::toBloodImprovement(scene::blood_battle::ImprovementMode mode) {
    scene::loading::goTo<scene::blood_battle::ImproveScene>(mode);
}
