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

void HeroDetailPanel::onLayoutLoaded(const std::function<void(int)>& equipmentClicked,
                                     const std::function<void(int)>& skillClicked) {
    team::HeroDetailPanel::onLayoutLoaded();
    for (auto* const icon : equipmentIcons()) icon->clickCallback = equipmentClicked;
    for (auto* const icon : skillIcons()) icon->clickCallback = skillClicked;
}

void HeroDetailPanel::refreshWithHero(const HeroData& hero) {
    showHero(team::shownHero(hero));
    experienceNode_->setVisible(!hero.maxLevelReached());
    setLabelForFraction(experienceLabel_.get(), hero.message().experience(), hero.experienceForNextLevel());
}

// --- Icon strip

bool HeroIconListScrollView::init() {
    debounceSeconds = 0;
    return LayoutWidget::init();
}

void HeroIconListScrollView::onLayoutLoaded() {
    const std::size_t open = PlayerData::instance().formation().queue().size();
    for (std::size_t at = 0; at <= open; ++at) {
        HeroIcon* const icon = HeroIcon::load();
        if (!icon) return;
        icon->showType(at == open ? HeroIcon::kViewAll : HeroIcon::kEmpty);
        addIcon(icon);
    }
    if (open == 0) return;
    heroIcon(0)->setSymbol(control::HeroOutlineItem::kPioneer);
    heroIcon(unsigned(open) - 1)->setSymbol(control::HeroOutlineItem::kLeader);
    setOffset(minOffset());
}

void HeroIconListScrollView::onEnter() {
    LayoutWidget::onEnter();
    refresh();
}

void HeroIconListScrollView::refresh() {
    for (unsigned place = 0; place + 1 < count(); ++place) {
        const auto hero = PlayerData::instance().formation().heroForIndex(place);
        if (hero)
            heroIcon(place)->showHero(hero->message());
        else
            heroIcon(place)->showType(HeroIcon::kEmpty);
    }
}

engine::Node* HeroIconListScrollView::showEmptyPlace() {
    unsigned place = 0;
    while (place < count() && heroIcon(place)->type() != HeroIcon::kEmpty) ++place;
    if (place == count()) return nullptr;
    moveThoughLocked([&] { scrollToIcon(*heroIcon(place), 0); });
    return heroIcon(place);
}

void HeroIconListScrollView::onIconTapped(unsigned index) {
    moveThoughLocked([&] { choose(index); });
}

void HeroIconListScrollView::moveThoughLocked(const std::function<void()>& move) {
    const bool wasLocked = isLocked();
    setLocked(false);
    move();
    setLocked(wasLocked);
}

// --- Overview of all slots

void HeroListPanel::onLayoutLoaded() {
    finishOutlines([this](unsigned place, auto) { safeCallFunction(itemClickedCallback, place); });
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
        safeCallFunction(buttonCallback, button == HeroDetailPanel::kReplace ? kReplace : kDetailButton);
    };
    initWidget(heroIconScrollView_);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    if (displayMode() != kNothing) return;
    begin(kDetail);
    playTimeline("enter");
}

void MainUi::setDisplayMode(DisplayMode mode) {
    change(
        mode, [this](const char* timeline, auto ended) { playTimeline(timeline, std::move(ended)); },
        [this] { heroListPanel_->refresh(); });
}

}  // namespace qorv::scene::formation
