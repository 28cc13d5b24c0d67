/*
 * Shows the three goddesses with the player's progress and leads from there to the offering,
 * ranking and rules popups. Progress and the heart count are read from `ActivityDataManager` at
 * each refresh, so the cards hold no copy of the data. A click travels from a card through the
 * callback that the panel installs, which hands the goddess to one shared `SacrificePanel`. When
 * that popup closes, the panel refreshes, because the offerings may have changed the numbers.
 */
#include "scene/activity/golden_apple/SelectGodnessPanel.h"

#include "scene/activity/ActivityDataManager.h"
#include "utility/Labels.h"

namespace qorv::scene::activity::golden_apple {

LAYOUT_CLASS(GodnessCard, "hera", "athena", "venus");
LAYOUT_CLASS(SelectGodnessUi, "enter", "exit");
LAYOUT_CLASS(InstructionUi, "enter", "exit");

// --- GodnessCard

void GodnessCard::onLayoutLoaded(Godness godness) {
    constexpr const char* kTimelines[] = {"hera", "athena", "venus"};  // indexed by `Godness`
    godness_ = godness;
    playTimeline(kTimelines[int(godness)]);
    initWidget(friendshipGauge_);
}

void GodnessCard::onEnter() {
    // The base class enters first; the particles are then started afresh each time the card comes
    // on screen.
    LayoutWidget::onEnter();
    restartParticles();
}

void GodnessCard::refresh() {
    const Progress& progress = ActivityDataManager::instance().goldenAppleProgressForGodness(godness_);
    if (!progress.has_option()) return;  // the server's response doesn't contain this goddess
    friendshipGauge_->setValue(progress.progress(), progress.total_intimacy());
    // The gift icon is a hint that at least one draw is left with this goddess.
    giftIcon_->setVisible(progress.left_draw_count() != 0);
    updateParticleRate(progress);
}

// --- SelectGodnessUi

void SelectGodnessUi::onLayoutLoaded() {
    godnessCard1_->onLayoutLoaded(Godness::kHera);
    godnessCard2_->onLayoutLoaded(Godness::kAthena);
    godnessCard3_->onLayoutLoaded(Godness::kAphrodite);
}

void SelectGodnessUi::refresh() {
    const auto& data = ActivityDataManager::instance();
    // Without valid data, the labels and cards keep what they showed before.
    if (!data.valid()) return;
    setLabel(heartLabel_.get(), data.goldenAppleActivity().red_heart_count());
    for (GodnessCard* const card : cards()) card->refresh();
}

void SelectGodnessUi::setGodnessClickedCallback(const std::function<void(Godness godness)>& callback) {
    // One callback can serve all cards because each card passes its own `godness_` when clicked.
    for (GodnessCard* const card : cards()) card->clickCallback = callback;
}

// --- SelectGodnessPanel

bool SelectGodnessPanel::init() {
    if (!HubPanel::init()) return false;
    sacrificePanel_ = uniqued_from_object(createNode<SacrificePanel>());
    rankingPanel_ = uniqued_from_object(createNode<RankingPanel>());
    instructionPanel_ = uniqued_from_object(createNode<InstructionPanel>());
    if (!sacrificePanel_ || !rankingPanel_ || !instructionPanel_) return false;
    // The refresh comes first, so the cards are up to date underneath if the ranking opens next.
    sacrificePanel_->closedCallback = [this](int reason) {
        refresh();
        if (reason == SacrificeUi::kShowRanking) addChild(rankingPanel_.get());
    };
    view()->setGodnessClickedCallback([this](Godness godness) {
        // The goddess must be set before the popup is added, because its opening animation depends
        // on her.
        sacrificePanel_->setGodness(godness);
        addChild(sacrificePanel_.get());
    });
    view()->buttonCallback = [this](int button) {
        if (button == SelectGodnessUi::kInstruction) addChild(instructionPanel_.get());
        if (button == SelectGodnessUi::kRanking) addChild(rankingPanel_.get());
    };
    return true;
}

}  // namespace qorv::scene::activity::golden_apple
