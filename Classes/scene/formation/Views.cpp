#include "scene/formation/Views.h"

#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"

namespace qorv::scene::formation {

using user_data::PlayerData;

LAYOUT_CLASS(EquipmentIcon);
LAYOUT_CLASS(SkillIcon);
LAYOUT_CLASS(HeroDetailPanel);
LAYOUT_CLASS(HeroIcon, "normal", "highlight", "viewall_normal", "viewall_highlight", "empty_normal", "empty_highlight");
LAYOUT_CLASS(HeroIconListScrollView);
LAYOUT_CLASS(HeroListPanel);
LAYOUT_CLASS(MainUi, "enter", "detail_IN", "detail_OUT", "empty_IN", "empty_OUT", "hero_list_IN", "hero_list_OUT");

// --- Details of the selected hero

void HeroDetailPanel::onLayoutLoaded(const std::function<void(int)>& onEquipmentClicked,
                                     const std::function<void(int)>& onSkillClicked) {
    team::HeroDetailPanel::onLayoutLoaded();
    for (auto* const icon : equipmentIcons()) icon->clickCallback = onEquipmentClicked;
    for (auto* const icon : skillIcons()) icon->clickCallback = onSkillClicked;
}

void HeroDetailPanel::refreshWithHero(const HeroData& hero) {
    showHero(team::loadoutOf(hero));
    experienceNode_->setVisible(!hero.maxLevelReached());
    setLabelForFraction(experienceLabel_.get(), hero.message().experience(), hero.experienceForNextLevel());
}

// --- Icon strip

bool HeroIconListScrollView::init() {
    debounceSeconds = 0;  // report each selection immediately
    return LayoutWidget::init();
}

void HeroIconListScrollView::onLayoutLoaded() {
    const unsigned unlockedSlotCount = unsigned(PlayerData::instance().formation().queue().size());
    for (unsigned index = 0; index <= unlockedSlotCount; ++index) {
        HeroIcon* const icon = HeroIcon::load();
        if (!icon) return;
        const bool isLastIcon = index == unlockedSlotCount;
        icon->showType(isLastIcon ? HeroIcon::kViewAll : HeroIcon::kEmpty);
        addIcon(icon);
    }
    if (unlockedSlotCount == 0) return;
    heroIcon(0)->setSymbol(team::FormationSlot::kPioneer);
    heroIcon(unlockedSlotCount - 1)->setSymbol(team::FormationSlot::kLeader);
    setOffset(minOffset());  // scrolls to the first icons
}

void HeroIconListScrollView::onEnter() {
    LayoutWidget::onEnter();
    refresh();
}

void HeroIconListScrollView::refresh() {
    for (unsigned slotIndex = 0; slotIndex + 1 < count(); ++slotIndex) {  // skips the icon that opens the overview
        const auto hero = PlayerData::instance().formation().heroForIndex(slotIndex);
        if (hero)
            heroIcon(slotIndex)->showHero(hero->message());
        else
            heroIcon(slotIndex)->showType(HeroIcon::kEmpty);
    }
}

engine::Node* HeroIconListScrollView::scrollToFirstEmptySlot() {
    unsigned slotIndex = 0;
    while (slotIndex < count() && heroIcon(slotIndex)->type() != HeroIcon::kEmpty) ++slotIndex;
    if (slotIndex == count()) return nullptr;
    HeroIcon* const emptySlotIcon = heroIcon(slotIndex);
    constexpr float kImmediately = 0;  // in seconds
    scrollEvenIfLocked([&] { scrollToIcon(*emptySlotIcon, kImmediately); });
    return emptySlotIcon;
}

void HeroIconListScrollView::onIconTapped(unsigned index) {
    scrollEvenIfLocked([&] { select(index); });
}

void HeroIconListScrollView::scrollEvenIfLocked(const std::function<void()>& scroll) {
    const bool wasLocked = isLocked();
    setLocked(false);
    scroll();
    setLocked(wasLocked);
}

// --- Overview of all slots

void HeroListPanel::onLayoutLoaded() {
    initSlots([this](unsigned slotIndex, auto) { safeCallFunction(itemClickedCallback, slotIndex); });
}

void HeroListPanel::onEnter() {
    LayoutWidget::onEnter();
    refresh();
}

// --- Main view

void MainUi::onLayoutLoaded() {
    initWidget(heroListPanel_);
    initWidget(
        heroDetailPanel_, [this](int category) { safeCallFunction(equipmentIconClickedCallback, category); },
        [this](int slot) { safeCallFunction(skillIconClickedCallback, slot); });
    heroDetailPanel_->buttonCallback = [this](int button) {
        safeCallFunction(buttonCallback, button == HeroDetailPanel::kReplace ? kReplace : kDetails);
    };
    initWidget(heroIconScrollView_);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    const bool isFirstVisit = displayMode() == kNothing;
    if (!isFirstVisit) return;
    setInitialMode(kDetail);
    playTimeline("enter");
}

void MainUi::setDisplayMode(DisplayMode mode) {
    const auto refreshSlotOverview = [this] { heroListPanel_->refresh(); };
    switchContent(
        mode, [this](const char* timeline, auto onEnded) { playTimeline(timeline, std::move(onEnded)); },
        refreshSlotOverview);
}

}  // namespace qorv::scene::formation
