#include "scene/hero/TapHeroScene.h"

#include "Entity/Game/UserData/HeroExpItemUseData.pb.h"
#include "Routes.h"
#include "asset_mgr/MiscConfig.h"
#include "control/SpriteReplacements.h"
#include "control/tableview/HoldDelegate.h"
#include "engine/Action.h"
#include "net/contract/Heroes.h"
#include "panel/ServerCall.h"
#include "scene/SceneSwitcher.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/Sorting.h"
#include "utility/Labels.h"

namespace qorv::scene::hero {

using user_data::HeroData;
using user_data::PlayerData;
using utility::SceneSwitcher;

LAYOUT_CLASS(TapHeroListItemLayer, "normal", "max_level", "max_player_level");
LAYOUT_CLASS(TapHeroListView);
LAYOUT_CLASS(TapHeroUi, "enter");

// --- Row

void TapHeroListItemLayer::onLayoutLoaded() {
    initHeading();
    experienceBar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
}

void TapHeroListItemLayer::setEntry(const TapHeroModel::Entry& entry) {
    const user_data::HeroGrowth& growth = entry.growth;
    const bool isSameHero = hero_.lock() == entry.hero;
    if (!isSameHero) showHeading(*entry.hero, asset_mgr::HeroAvatar::kList);
    const bool hasLeveledUp = isSameHero && level_ != growth.level();
    // Let the label finish blinking before it blinks again. While the player holds a finger down, levels can rise
    // faster than the label blinks.
    const bool isBlinking = !levelLabel_->isVisible();
    constexpr float kBlinkSeconds = 0.1f;
    constexpr int kBlinkCount = 1;
    if (hasLeveledUp && !isBlinking) levelLabel_->runAction(engine::blink(kBlinkSeconds, kBlinkCount));
    hero_ = entry.hero;
    level_ = growth.level();
    levelLabel_->setLevel(level_);
    experienceBar_->setPercentage(growth.progressPercent());

    std::string_view timeline = "normal";
    if (!growth.isBelowMaxLevel()) {
        const bool hasMaxHeroLevel = level_ >= asset_mgr::MiscConfig::instance()->maxHeroLevel();
        timeline = hasMaxHeroLevel ? "max_level" : "max_player_level";
    }
    if (displayedTimeline_.setIfDifferent(timeline)) playTimeline(timeline);
}

// --- List

namespace {

/// Returns whether the hero can use the book. A book can be restricted to a list of qualities and a list of hero
/// classes. An empty list means no restriction.
bool canUseBook(const HeroData& hero, const pb::entity::game::user_data::Item_Information& book) {
    const auto isAllowed = [](const auto& allowedValues, int value) {
        return allowedValues.empty() ||
               std::find(allowedValues.begin(), allowedValues.end(), value) != allowedValues.end();
    };
    return isAllowed(book.consume_quality(), hero.information().quality()) &&
           isAllowed(book.consume_vocation(), hero.information().vocation());
}

}  // namespace

bool TapHeroListView::init() {
    constexpr float kInitialIntervalSeconds = 0.5f, kIntervalStepSeconds = 0.25f;
    if (!GridList::init()) return false;
    // While the player holds a finger on a hero, keep using experience books on that hero.
    setCustomDelegate(std::make_shared<control::tableview::HoldDelegate<TapHeroListView>>(this));
    autoRepeat_ = uniqued_from_object(control::AutoRepeat::create(kInitialIntervalSeconds, kIntervalStepSeconds));
    addChild(autoRepeat_.get());
    return true;
}

void TapHeroListView::refreshForExperienceBook(const std::shared_ptr<user_data::ItemData>& book) {
    auto heroes = PlayerData::instance().heroesWithPredicater(
        [&](const auto& hero) { return canUseBook(*hero, book->information()); });
    std::stable_sort(heroes.begin(), heroes.end(), user_data::isBetter<HeroData>);
    model_.init(book, heroes);
    reloadData();
}

void TapHeroListView::close() {
    isClosed_ = true;
    endHold();
}

unsigned TapHeroListView::findTouchedHero(engine::TableCell* cell) const {
    const unsigned heroIndex = static_cast<Cell*>(cell)->findRecordAt(tableView()->lastTouchLocation_);
    const bool hasHero = heroIndex < recordCount();  // the last cell may contain fewer heroes
    return hasHero ? heroIndex : Cell::kNone;
}

bool TapHeroListView::increseExperienceForIndex(unsigned heroIndex) {
    if (isClosed_ || !model_.isEntryIncresable(heroIndex)) return false;
    model_.increaseExperience(heroIndex);
    refreshRecord(heroIndex);
    safeCallFunction(itemCountCallback, model_.itemCount());
    return model_.isEntryIncresable(heroIndex);
}

void TapHeroListView::beginHold(engine::TableCell* cell) {
    const unsigned heroIndex = findTouchedHero(cell);
    if (heroIndex != Cell::kNone)
        autoRepeat_->start([this, heroIndex] { return increseExperienceForIndex(heroIndex); });
}

void TapHeroListView::tapped(engine::TableCell* cell) {
    const unsigned heroIndex = findTouchedHero(cell);
    if (heroIndex != Cell::kNone) increseExperienceForIndex(heroIndex);
}

// --- View

void TapHeroUi::onLayoutLoaded() {
    initWidget(listView_);
    listView_->itemCountCallback = [this](std::uint32_t remainingBooks) { showBookCount(remainingBooks); };
}

void TapHeroUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void TapHeroUi::refreshForExperienceBookClassId(std::uint32_t bookClassId) {
    const auto book = PlayerData::instance().itemForClassId(bookClassId);
    constexpr unsigned kSmallPicture = 0;
    control::showPicture(icon_.get(), control::displayDataOf(book->information(), kSmallPicture).picture);
    showBookCount(book->message().quantity());
    listView_->refreshForExperienceBook(book);
}

void TapHeroUi::showBookCount(std::uint32_t bookCount) { setLabelForNumber(countLabel_.get(), bookCount, "x "); }

// --- Scene

bool TapHeroScene::init(std::uint32_t bookClassId) {
    if (!PlayerData::instance().itemForClassId(bookClassId) || !ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int) { saveAndLeave(); };
    mainUi_->refreshForExperienceBookClassId(bookClassId);
    return true;
}

void TapHeroScene::saveAndLeave() {
    using net::remote_api::contract::game::user_data::HeroExpItemUse;
    const TapHeroModel& model = mainUi_->list().model();
    mainUi_->list().close();  // prevents the player from giving more books during the request
    if (!model.isChanged()) return SceneSwitcher::pop();
    const auto leaveAfterResponse = [](const auto&) { SceneSwitcher::pop(); };
    panel::callServer<HeroExpItemUse>(this, "CONNECTING", leaveAfterResponse, {.onCancelled = &SceneSwitcher::pop},
                                      model.serialize());
}

}  // namespace qorv::scene::hero

void qorv::routes::pushExperienceBooks(std::uint32_t bookClassId) {
    utility::SceneSwitcher::push(createNode<scene::hero::TapHeroScene>(bookClassId), /*animated=*/false);
}
