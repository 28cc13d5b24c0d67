#include "scene/deploy/DeployScene.h"

#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "scene/SceneSwitcher.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::deploy {

using user_data::PlayerData;
using utility::SceneSwitcher;

LAYOUT_CLASS(MainUi, "enter");

// --- Slots

void MainUi::onLayoutLoaded() {
    finishOutlines([this](unsigned place, Outline::ClickTag tag) { onItemClicked(place, tag); });
    showOwnTeam();
    heroCount_ = PlayerData::instance().formation().heroes().size();
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void MainUi::onItemClicked(unsigned place, Outline::ClickTag tag) {
    if (tag == Outline::kItem) toggleSelection(place);
    if (tag == Outline::kReplaceButton) swapWith(place);
}

/// Selects the hero in a slot, or clears the selection if the hero was already selected. While a hero is selected, all
/// other heroes have a button to swap slots with this hero.
void MainUi::toggleSelection(unsigned place) {
    if (!holdsHero(place)) return;
    selected_ = selected_ == int(place) ? kNone : int(place);
    for (unsigned at = 0; Outline* const item : outlines()) {
        if (item->hero())
            item->setMode(selected_ == kNone     ? Outline::kNormal
                          : selected_ == int(at) ? Outline::kHighlight
                                                 : Outline::kNormalWithButton);
        ++at;
    }
}

void MainUi::swapWith(unsigned place) {
    if (selected_ == kNone || !holdsHero(place)) {
        LOG_INFO("Invalid selected index");
        return ASSERTION_LINE();
    }
    const auto items = outlines();
    Outline *const one = items[std::size_t(selected_)], *const other = items[place];
    const auto hero = one->hero();
    one->setHero(other->hero());
    other->setHero(hero);
    toggleSelection(unsigned(selected_));
}

bool MainUi::isChanged() const {
    const auto heroes = PlayerData::instance().formation().heroes();
    const auto items = outlines();
    for (std::size_t place = 0; place < std::min(heroes.size(), items.size()); ++place)
        if (items[place]->hero() != heroes[place]) return true;
    return false;
}

std::vector<std::uint32_t> MainUi::currentFormation() const {
    std::vector<std::uint32_t> queue;
    for (const Outline* const item : outlines())
        if (queue.size() < heroCount_ && item->hero()) queue.push_back(item->hero()->key());
    return queue;
}

// --- Scene

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    return true;
}

void Scene::onButtonClicked(int button) {
    if (!mainUi_->isChanged()) return SceneSwitcher::pop();
    if (button == MainUi::kExit) showExitConfirmMessage();
    if (button == MainUi::kConfirm) invokePlayerFormationSet();
}

void Scene::showExitConfirmMessage() {
    auto* const box = showSystemMessageBox(utility::localizedString("CONFIRM_SAVE_FORMATION"));
    if (!box) return;
    box->setAnswers("SAVE", "ABORT", [this](Buttons button) {
        if (button == kOk) return invokePlayerFormationSet();
        SceneSwitcher::pop();
    });
}

void Scene::invokePlayerFormationSet() {
    panel::callServer<net::remote_api::contract::game::user_data::PlayerFormationSet>(
        this, "SAVING_PLAYER_FORMATION", [](const auto&) { SceneSwitcher::pop(); }, {}, mainUi_->currentFormation());
}

}  // namespace qorv::scene::deploy
