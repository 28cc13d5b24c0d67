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

void ImprovementCard::setStatusAddition(const Status::StatusAddition& addition, std::uint32_t availableStars) {
    constexpr struct {
        const char *timeline, *font;
    } kCardStyles[] = {{"attack", "font/num_10.plist"},
                       {"defence", "font/num_11.plist"},
                       {"speed", "font/num_13.plist"},
                       {"intellegence", "font/num_12.plist"}};
    const int attribute = addition.target();
    const bool isValidAttribute = attribute >= ATTACK && attribute <= INTELLIGENCE;
    setVisible(isValidAttribute);
    if (!isValidAttribute) return;
    const auto& [timeline, font] = kCardStyles[attribute - ATTACK];
    playTimeline(timeline);
    if (valueLabel_) valueLabel_->removeFromParent();
    constexpr unsigned kDigitOverlap = 0;
    valueLabel_ = control::addNumberLabel(*valueNode_, font, kDigitOverlap);
    valueLabel_->setText("+" + std::to_string(addition.addition_percent()) + "%");
    setLabel(starLabel_.get(), addition.consumed_stars(), "-");
    improveButton_->setEnabled(availableStars >= addition.consumed_stars());
}

// --- ImproveUi and RewardMessageBoxLayer

void ImproveUi::onLayoutLoaded() {
    for (ImprovementCard* const card : cards()) card->setVisible(false);
    const auto data = BattleDataManager::instance().data();
    if (!data) return;
    const Status& status = data->status_data();
    const auto& additions = status.available_additions();
    LOG_INFO("Number of Available improvements:%d", additions.size());
    const int cardCount = std::min(additions.size(), int(cards().size()));
    for (int index = 0; index < cardCount; ++index) {
        LOG_INFO("improvement:%d", additions.Get(index).target());
        ImprovementCard* const card = cards()[std::size_t(index)];
        card->onLayoutLoaded(index);
        card->setStatusAddition(additions.Get(index), status.available_stars());
    }
    centerCards(cardCount);
    setLabel(starLabels_.get(), status.available_stars());
    refreshStatusAdditions(status.current_additions());
    exitButton_->setEnabled(!haveAvailableImprovement());  // a player who can afford a boost must choose one
}

void ImproveUi::centerCards(int usedCardCount) {
    if (usedCardCount == 0) return;
    const ImprovementCard* const lastUsedCard = cards()[std::size_t(usedCardCount) - 1];
    const float unusedWidth = cards().back()->position().x - lastUsedCard->position().x;
    const engine::Point offset{unusedWidth / 2, 0};
    for (ImprovementCard* const card : cards()) card->setPosition(card->position() + offset);
}

bool ImproveUi::haveAvailableImprovement() const {
    const auto allCards = cards();
    return std::any_of(allCards.begin(), allCards.end(), [](const ImprovementCard* card) { return card->available(); });
}

void ImproveUi::setImprovementCardClickedCallback(const std::function<void(int index)>& callback) {
    for (ImprovementCard* const card : cards()) card->clickCallback = callback;
}

void RewardMessageBoxLayer::onLayoutLoaded() {
    const auto data = BattleDataManager::instance().data();
    if (!data) return;
    const Status& status = data->status_data();
    setLabel(starLabel_.get(), status.yesterday_gained_stars());
    // Only show the first boost as an example: the cards behind this popup show all boosts.
    if (!status.available_additions().empty())
        setLabel(multipleLabel_.get(), status.available_additions(0).addition_percent(), "+", "%");
}

// --- ImproveScene

bool ImproveScene::init(ImprovementMode mode) {
    if (!LadderScene::init()) return false;
    mainUi_->setMode(mode);
    mainUi_->buttonCallback = [](int) { routes::toBloodChallenge(); };
    mainUi_->setImprovementCardClickedCallback([this](int index) { invokeBloodBattleAdditionChoose(index); });
    // At the beginning of a run, a popup shows the stars that the player gained yesterday.
    if (mode != kInherit) return true;
    return createPopup(rewardBox_, "reward box");
}

void ImproveScene::onEnterTransitionFinished() {
    LadderScene::onEnterTransitionFinished();
    if (rewardBox_) addChild(rewardBox_.get());
}

void ImproveScene::invokeBloodBattleAdditionChoose(int index) {
    const auto handleResponse = [](const BloodBattleAdditionChoose& response) {
        BattleDataManager::instance().set(response.bloodBattleData());
        routes::toBloodChallenge();
    };
    // The server may have refused the choice because a new day has begun, so let the player leave without a boost.
    const auto onCancelled = [this] {
        BattleDataManager::instance().markStale();
        mainUi_->enableExitButton();
    };
    panel::callServer<BloodBattleAdditionChoose>(this, "REFRESHING", handleResponse, {.onCancelled = onCancelled},
                                                 index);
}

}  // namespace qorv::scene::blood_battle

void qorv::routes::toBloodImprovement(scene::blood_battle::ImprovementMode mode) {
    scene::loading::goTo<scene::blood_battle::ImproveScene>(mode);
}
