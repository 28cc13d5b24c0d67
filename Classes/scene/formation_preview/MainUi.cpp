/*
 * Builds a view in which the icon strip drives all content. A tap on a slot in the overview goes
 * through selectSlot to the strip, and the strip's callback, onIconSelected, then decides between
 * the overview and a hero's details. Strip index and slot index differ by one, because the
 * overview icon comes first. The strip and the overview are filled from the same player record,
 * which is kept for later selections.
 */
#include "scene/formation_preview/MainUi.h"

#include "user_data/protobuf_helper.h"

namespace qorv::scene::formation_preview {

namespace schema = pb::entity::game::user_data;

LAYOUT_CLASS(HeroIconListScrollView);
LAYOUT_CLASS(HeroOutlineItem);
LAYOUT_CLASS(HeroListPanel);
LAYOUT_CLASS(MainUi, "detail_IN", "detail_OUT", "hero_list_IN", "hero_list_OUT");

// --- Icon strip

bool HeroIconListScrollView::init() {
    debounceSeconds = 0;  // report each selection immediately
    return LayoutWidget::init();
}

void HeroIconListScrollView::refresh(const schema::Player& player) {
    removeIcons();
    if (HeroIcon* const overviewIcon = HeroIcon::load()) {
        overviewIcon->showType(HeroIcon::kViewAll);
        addIcon(overviewIcon);
    }
    for (const std::uint32_t heroId : player.formation().queue()) {
        HeroIcon* const icon = HeroIcon::load();
        if (!icon) continue;
        const schema::Hero* const hero = heroId != 0 ? user_data::protobuf_helper::heroForId(player, heroId) : nullptr;
        if (hero)
            icon->showHero(*hero);
        else
            icon->showType(HeroIcon::kEmpty);
        // The state follows the lookup and not the ID, so a slot whose hero ID isn't found in the
        // player's data is disabled just like one with ID 0.
        icon->setState(hero ? HeroIcon::kNormal : HeroIcon::kDisabled);
        addIcon(icon);
    }
    constexpr unsigned kFirstSlotIcon = 1;  // after the icon that opens the overview
    // Stops when there is no slot icon, as the index of the leader would then be wrong. With five
    // slots, count() is 6, so icon 1 gets the pioneer symbol and icon 5 the leader symbol. With a
    // single slot, both calls go to icon 1.
    if (count() <= kFirstSlotIcon) return;
    heroIcon(kFirstSlotIcon)->setSymbol(FormationSlot::kPioneer);
    heroIcon(count() - 1)->setSymbol(FormationSlot::kLeader);
    setOffset(minOffset());  // scrolls to the first icons
}

// --- Overview of all slots

void HeroListPanel::onLayoutLoaded() {
    initSlots(
        [this](unsigned slotIndex, FormationSlot::ClickTag) { safeCallFunction(itemClickedCallback, slotIndex); });
}

void HeroListPanel::refresh(const schema::Player& player) {
    const auto unlockedSlotCount = unsigned(player.formation().queue_size());
    for (unsigned index = 0; FormationSlot* const slot : slots()) {
        const schema::Hero* const hero = user_data::protobuf_helper::heroForFormationIndex(player, index);
        // Slots past the end of the queue are locked. With a queue of three, indexes 0 to 2 can be
        // empty, and index 3 onwards is disabled.
        const auto modeWithoutHero = index < unlockedSlotCount ? FormationSlot::kEmpty : FormationSlot::kDisable;
        slot->setHeroProtobuf(hero);
        slot->setMode(hero ? FormationSlot::kNormal : modeWithoutHero);
        ++index;
    }
    showSymbols(unlockedSlotCount);
}

// --- Main view

void MainUi::onLayoutLoaded() {
    initWidget(heroDetailPanel_);
    initWidget(heroListPanel_);
    heroListPanel_->itemClickedCallback = [this](unsigned slotIndex) { selectSlot(slotIndex); };
    heroIconScrollView_->iconSelectedCallback = [this](unsigned iconIndex) { onIconSelected(iconIndex); };
}

void MainUi::setPlayerProtobuf(const schema::Player& player) {
    // The copy comes first because onIconSelected looks up heroes in it long after this call, when
    // the caller's record may be gone.
    player_ = player;
    heroIconScrollView_->refresh(player_);
    heroListPanel_->refresh(player_);
}

void MainUi::selectSlot(unsigned slotIndex) {
    const unsigned iconIndex = slotIndex + 1;  // the first icon opens the overview
    // A slot without an icon is ignored. With four icons, slot 2 selects icon 3, while slot 3
    // would need icon 4 and does nothing.
    if (iconIndex < heroIconScrollView_->count()) heroIconScrollView_->select(iconIndex);
}

void MainUi::onIconSelected(unsigned iconIndex) {
    if (heroIconScrollView_->heroIcon(iconIndex)->type() == HeroIcon::kViewAll) return setDisplayMode(kHeroList);
    // Can't wrap below zero as long as icon 0 is the overview icon, which the line above has
    // already handled.
    const unsigned slotIndex = iconIndex - 1;
    const auto* const hero = user_data::protobuf_helper::heroForFormationIndex(player_, slotIndex);
    // Leaves the current content and display mode as they are.
    if (!hero) return;
    heroDetailPanel_->showHero(team::loadoutOf(player_, *hero));
    setDisplayMode(kDetail);
}

void MainUi::setDisplayMode(DisplayMode mode) {
    switchContent(mode, [this](const char* timeline, auto onEnded) { playTimeline(timeline, std::move(onEnded)); });
}

}  // namespace qorv::scene::formation_preview
