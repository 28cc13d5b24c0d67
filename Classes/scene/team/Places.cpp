/*
 * Draws a formation's slots and switches the content next to them. `showOwnTeam` derives each
 * slot's mode from the formation queue and ends with `markEnds`, which places the two symbols.
 * `Contents::change` works separately: it keeps the latest mode and a flag for a running exit
 * animation, so that quick changes end in a single entrance.
 */
#include "scene/team/Places.h"

#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/protobuf_helper.h"

namespace qorv::scene::team {

using user_data::PlayerData;

LAYOUT_CLASS(HeroIcon, "normal", "highlight", "viewall_normal", "viewall_highlight", "empty_normal", "empty_highlight");

// --- Icon

const char* HeroIcon::timelineFor(State, State now) const {
    constexpr const char* kTimelines[][2] = {
        {"normal", "highlight"}, {"viewall_normal", "viewall_highlight"}, {"empty_normal", "empty_highlight"}};
    // The comparison serves as the column: false is 0 (normal) and true is 1 (highlight). An empty
    // slot (`kEmpty`, 2) that is highlighted gives "empty_highlight".
    return kTimelines[type_][now == kHighlight];
}

void HeroIcon::showType(Type type) {
    type_ = type;
    surmountRating_->setVisible(type == kHero);
    // Replays the current state with the new type's timeline. An icon without a state yet is left
    // alone.
    if (state() != kNoState) playTimelineOf(this, timelineFor(state(), state()));
}

void HeroIcon::showHero(const pb::entity::game::user_data::Hero& hero) {
    // Comes first so that the rating is visible and the hero timelines are in use before the
    // picture is set.
    showType(kHero);
    const auto row = user_data::protobuf_helper::heroInfoForHeroProtobuf(hero);
    control::showPicture(icon_.get(), row ? control::displayDataOf(*row, asset_mgr::HeroAvatar::kList).picture
                                          : asset_mgr::AvatarWithScaling());
    surmountRating_->setRating(hero.surmount_level());
}

void HeroIcon::setSymbol(Outline::Symbol symbol) {
    // At most one of the two nodes is visible, and `kNoSymbol` hides both.
    pioneerNode_->setVisible(symbol == Outline::kPioneer);
    leaderNode_->setVisible(symbol == Outline::kLeader);
}

// --- Overview of all slots

std::array<Outline*, 8> Outlines::outlines() const {
    return {outlineItem1_.get(), outlineItem2_.get(), outlineItem3_.get(), outlineItem4_.get(),
            outlineItem5_.get(), outlineItem6_.get(), outlineItem7_.get(), outlineItem8_.get()};
}

void Outlines::finishOutlines(const ClickCallback& clicked) {
    for (unsigned place = 0; Outline* const item : outlines()) {
        // Numbers the slots from 0 to 7. They share one callback, which tells them apart by its
        // `place` argument.
        item->onLayoutLoaded(place++);
        item->clickCallback = clicked;
    }
}

void Outlines::showOwnTeam() {
    const user_data::FormationData& formation = PlayerData::instance().formation();
    const unsigned open = unsigned(formation.queue().size());
    for (unsigned place = 0; Outline* const item : outlines()) {
        const auto hero = formation.heroForIndex(place);
        item->setHero(hero);
        // The order of the tests matters: a hero wins over the slot's position. With a queue of 3,
        // places 0 to 2 without a hero are `kEmpty`, place 3 is `kEnableSoon`, and places 4 to 7
        // are `kDisable`.
        item->setMode(hero            ? Outline::kNormal
                      : place < open  ? Outline::kEmpty
                      : place == open ? Outline::kEnableSoon
                                      : Outline::kDisable);
        ++place;
    }
    markEnds(open);
}

void Outlines::markEnds(unsigned openPlaces) {
    const auto items = outlines();
    // Clears the old symbols first, because the leader's place moves when the queue grows.
    for (Outline* const item : items) item->setSymbol(Outline::kNoSymbol);
    if (openPlaces == 0) return;
    items[0]->setSymbol(Outline::kPioneer);
    // The early return above keeps this index from wrapping around at 0, and `std::min` keeps it
    // at 7 or below.
    items[std::min<std::size_t>(openPlaces, items.size()) - 1]->setSymbol(Outline::kLeader);
}

// --- Content next to the slot icons

void Contents::change(DisplayMode mode, const Run& playTimeline, const std::function<void()>& prepare) {
    static constexpr const char* kIn[] = {nullptr, "detail_IN", "empty_IN", "hero_list_IN"};
    static constexpr const char* kOut[] = {nullptr, "detail_OUT", "empty_OUT", "hero_list_OUT"};
    if (mode == mode_) return;
    // `before` is needed to choose the exit timeline, since `mode_` already holds the new mode
    // from here on.
    const DisplayMode before = std::exchange(mode_, mode);
    if (isLeaving_) return;  // `comeIn` will show the latest mode
    // Captures copies of both functions, because it can run after `change` has returned. It reads
    // `mode_` only when it runs, and so enters the latest mode.
    const auto comeIn = [this, playTimeline, prepare] {
        isLeaving_ = false;
        safeCallFunction(prepare);
        playTimeline(kIn[mode_], {});
    };
    if (before == kNothing) return comeIn();
    // Must be set before the timeline starts, because `comeIn` resets it and might be called
    // immediately.
    isLeaving_ = true;
    playTimeline(kOut[before], comeIn);
}

}  // namespace qorv::scene::team
