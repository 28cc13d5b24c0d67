/*
 * Shows a formation as single hero icons and as a board of eight slots, and times the change of
 * the content beside them. `showOwnFormation` reads the player's formation, gives each slot its
 * hero and mode, and then has `showSymbols` mark the two ends. `ContentSwitcher` is independent of
 * the slots: it remembers the requested mode and whether an exit animation is running, and chooses
 * its timelines from these two.
 */
#include "scene/team/FormationSlots.h"

#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/protobuf_helper.h"

namespace qorv::scene::team {

using user_data::PlayerData;

LAYOUT_CLASS(HeroIcon, "normal", "highlight", "viewall_normal", "viewall_highlight", "empty_normal", "empty_highlight");

// --- Icon

const char* HeroIcon::timelineFor(State, State newState) const {
    struct Timelines {
        const char *normal, *highlight;
    };
    // Indexed by `Type`.
    constexpr Timelines kTimelines[] = {
        {"normal", "highlight"}, {"viewall_normal", "viewall_highlight"}, {"empty_normal", "empty_highlight"}};
    // Only `kHighlight` selects the second name; any other state gets the normal one. `kViewAll`
    // has the value 1, so its highlighted icon plays "viewall_highlight".
    return newState == kHighlight ? kTimelines[type_].highlight : kTimelines[type_].normal;
}

void HeroIcon::showType(Type type) {
    // Must be set before the timeline is looked up, because `timelineFor` reads it.
    type_ = type;
    surmountRating_->setVisible(type == kHero);
    // Change the timeline even though the state stays the same, because each type uses different timelines.
    if (state() != kNoState) playTimelineOf(this, timelineFor(state(), state()));
}

void HeroIcon::showHero(const pb::entity::game::user_data::Hero& hero) {
    showType(kHero);
    const auto row = user_data::protobuf_helper::heroInfoForHeroProtobuf(hero);
    // A hero without a table row gets a default-constructed avatar. The rating below comes from
    // the hero's own record, so it is set either way.
    control::showPicture(icon_.get(), row ? control::displayDataOf(*row, asset_mgr::HeroAvatar::kList).picture
                                          : asset_mgr::AvatarWithScaling());
    surmountRating_->setRating(hero.surmount_level());
}

void HeroIcon::setSymbol(FormationSlot::Symbol symbol) {
    pioneerNode_->setVisible(symbol == FormationSlot::kPioneer);
    leaderNode_->setVisible(symbol == FormationSlot::kLeader);
}

// --- Overview of all slots

std::array<FormationSlot*, 8> FormationSlots::slots() const {
    // The position in this array is the slot index used by the methods below.
    return {outlineItem1_.get(), outlineItem2_.get(), outlineItem3_.get(), outlineItem4_.get(),
            outlineItem5_.get(), outlineItem6_.get(), outlineItem7_.get(), outlineItem8_.get()};
}

void FormationSlots::initSlots(const ClickCallback& onSlotClicked) {
    for (unsigned index = 0; FormationSlot* const slot : slots()) {
        slot->onLayoutLoaded(index++);
        slot->clickCallback = onSlotClicked;
    }
}

void FormationSlots::showOwnFormation() {
    const user_data::FormationData& formation = PlayerData::instance().formation();
    const unsigned unlockedSlotCount = unsigned(formation.queue().size());
    const auto modeWithoutHero = [unlockedSlotCount](unsigned index) {
        // With 5 entries in the queue, slots 0 to 4 are empty unless they have a hero, slot 5 is
        // `kEnableSoon`, and slots 6 and 7 are `kDisable`. With 8 entries, no slot is
        // `kEnableSoon`.
        if (index < unlockedSlotCount) return FormationSlot::kEmpty;
        return index == unlockedSlotCount ? FormationSlot::kEnableSoon : FormationSlot::kDisable;
    };
    for (unsigned index = 0; FormationSlot* const slot : slots()) {
        const auto hero = formation.heroForIndex(index);
        slot->setHero(hero);
        slot->setMode(hero ? FormationSlot::kNormal : modeWithoutHero(index));
        ++index;
    }
    showSymbols(unlockedSlotCount);
}

void FormationSlots::showSymbols(unsigned unlockedSlotCount) {
    const auto allSlots = slots();
    for (FormationSlot* const slot : allSlots) slot->setSymbol(FormationSlot::kNoSymbol);
    // Without this return, the unsigned subtraction below would wrap around to a huge index.
    if (unlockedSlotCount == 0) return;
    // A count above 8 is cut to 8, so the index is at most 7. With one unlocked slot, both symbols
    // go to slot 0, the leader's last.
    const std::size_t lastUnlockedIndex = std::min<std::size_t>(unlockedSlotCount, allSlots.size()) - 1;
    allSlots[0]->setSymbol(FormationSlot::kPioneer);
    allSlots[lastUnlockedIndex]->setSymbol(FormationSlot::kLeader);
}

// --- Content next to the slot icons

void ContentSwitcher::switchContent(DisplayMode mode, const PlayTimeline& playTimeline,
                                    const std::function<void()>& prepareNewContent) {
    // Indexed by `DisplayMode`.
    static constexpr const char* kEnterTimelines[] = {nullptr, "detail_IN", "empty_IN", "hero_list_IN"};
    static constexpr const char* kExitTimelines[] = {nullptr, "detail_OUT", "empty_OUT", "hero_list_OUT"};
    if (mode == mode_) return;
    const DisplayMode oldMode = mode_;
    // Stored even during an exit animation. If `kEmpty` and then `kHeroList` are requested while
    // the details are shown, "detail_OUT" is followed by "hero_list_IN". The first call's
    // `prepareNewContent` runs then, and the second call's is dropped.
    mode_ = mode;
    if (isOldContentLeaving_) return;  // `showNewContent` will show the latest mode
    const auto showNewContent = [this, playTimeline, prepareNewContent] {
        isOldContentLeaving_ = false;
        safeCallFunction(prepareNewContent);
        const std::function<void()> noCallback;
        playTimeline(kEnterTimelines[mode_], noCallback);
    };
    if (oldMode == kNothing) return showNewContent();
    // Set before playing, so that the flag still ends up cleared if `playTimeline` calls back at
    // once.
    isOldContentLeaving_ = true;
    playTimeline(kExitTimelines[oldMode], showNewContent);
}

}  // namespace qorv::scene::team
