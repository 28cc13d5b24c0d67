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
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
}

void TapHeroListItemLayer::setEntry(const TapHeroModel::Entry& entry) {
    const user_data::HeroGrowth& growth = entry.growth;
    const bool isSame = hero_.lock() == entry.hero;
    if (!isSame) showHeading(*entry.hero, asset_mgr::HeroAvatar::kList);
    // Let the label finish blinking before it blinks again. While the player holds a finger down, levels can rise
    // faster than the label blinks.
    const bool isBlinking = !levelLabel_->isVisible();
    if (isSame && level_ != growth.level() && !isBlinking) levelLabel_->runAction(engine::blink(0.1f, 1));
    hero_ = entry.hero;
    level_ = growth.level();
    levelLabel_->setLevel(level_);
    bar_->setPercentage(growth.percent());

    constexpr const char* kStates[] = {"normal", "max_level", "max_player_level"};
    const int state = growth.canGrow() ? 0 : level_ >= asset_mgr::MiscConfig::instance()->maxHeroLevel() ? 1 : 2;
    if (state_.changeTo(state)) playTimeline(kStates[state]);
}

// --- List

namespace {

bool canRead(const HeroData& hero, const pb::entity::game::user_data::Item_Information& book) {
    const auto allows = [](const auto& list, int value) {
        return list.empty() || std::find(list.begin(), list.end(), value) != list.end();
    };
    return allows(book.consume_quality(), hero.information().quality()) &&
           allows(book.consume_vocation(), hero.information().vocation());
}

}  // namespace

bool TapHeroListView::init() {
    constexpr float kFirst = 0.5f, kStep = 0.25f;
    if (!GridList::init()) return false;
    setCustomDelegate(std::make_shared<control::tableview::HoldDelegate<TapHeroListView>>(this));
    hold_ = uniqued_from_object(control::AutoRepeat::create(kFirst, kStep));
    addChild(hold_.get());
    return true;
}

void TapHeroListView::refreshForExperienceBook(const std::shared_ptr<user_data::ItemData>& book) {
    auto heroes = PlayerData::instance().heroesWithPredicater(
        [&](const auto& hero) { return canRead(*hero, book->information()); });
    std::stable_sort(heroes.begin(), heroes.end(), user_data::isBetter<HeroData>);
    model_.init(book, heroes);
    reloadData();
}

void TapHeroListView::close() {
    isClosed_ = true;
    endHold();
}

unsigned TapHeroListView::touchedRecord(engine::TableCell* cell) const {
    const unsigned record = static_cast<Cell*>(cell)->findRecordAt(tableView()->lastTouchLocation_);
    return record < recordCount() ? record : Cell::kNone;
}

bool TapHeroListView::increseExperienceForIndex(unsigned record) {
    if (isClosed_ || !model_.isEntryIncresable(record)) return false;
    model_.increaseExperience(record);
    refreshRecord(record);
    safeCallFunction(itemCountCallback, model_.itemCount());
    return model_.isEntryIncresable(record);
}

void TapHeroListView::beginHold(engine::TableCell* cell) {
    const unsigned record = touchedRecord(cell);
    if (record != Cell::kNone) hold_->begin([this, record] { return increseExperienceForIndex(record); });
}

void TapHeroListView::tapped(engine::TableCell* cell) {
    const unsigned record = touchedRecord(cell);
    if (record != Cell::kNone) increseExperienceForIndex(record);
}

// --- View

void TapHeroUi::onLayoutLoaded() {
    initWidget(listView_);
    listView_->itemCountCallback = [this](std::uint32_t left) { showCount(left); };
}

void TapHeroUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void TapHeroUi::refreshForExperienceBookClassId(std::uint32_t classId) {
    const auto book = PlayerData::instance().itemForClassId(classId);
    control::showPicture(icon_.get(), control::displayDataOf(book->information(), 0).picture);
    showCount(book->message().quantity());
    listView_->refreshForExperienceBook(book);
}

void TapHeroUi::showCount(std::uint32_t count) { setLabelForNumber(countLabel_.get(), count, "x "); }

// --- Scene

bool TapHeroScene::init(std::uint32_t bookClassId) {
    if (!PlayerData::instance().itemForClassId(bookClassId) || !ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int) { leave(); };
    mainUi_->refreshForExperienceBookClassId(bookClassId);
    return true;
}

void TapHeroScene::leave() {
    using net::remote_api::contract::game::user_data::HeroExpItemUse;
    const TapHeroModel& model = mainUi_->list().model();
    mainUi_->list().close();
    if (!model.isChanged()) return SceneSwitcher::pop();
    panel::callServer<HeroExpItemUse>(
        this, "CONNECTING", [](const auto&) { SceneSwitcher::pop(); }, {.cancelled = [] { SceneSwitcher::pop(); }},
        model.serialize());
}

}  // namespace qorv::scene::hero

void qorv::routes::pushExperienceBooks(std::uint32_t bookClassId) {
    utility::SceneSwitcher::push(createNode<scene::hero::TapHeroScene>(bookClassId), false);
}
