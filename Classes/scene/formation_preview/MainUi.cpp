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
    debounceSeconds = 0;
    return LayoutWidget::init();
}

void HeroIconListScrollView::refresh(const schema::Player& player) {
    removeIcons();
    const auto add = [this](const schema::Hero* hero, HeroIcon::Type type) {
        HeroIcon* const icon = HeroIcon::load();
        if (!icon) return;
        hero ? icon->showHero(*hero) : icon->showType(type);
        icon->setState(!hero && type == HeroIcon::kEmpty ? HeroIcon::kDisabled : HeroIcon::kNormal);
        addIcon(icon);
    };
    add(nullptr, HeroIcon::kViewAll);
    for (const std::uint32_t id : player.formation().queue())
        add(id != 0 ? user_data::protobuf_helper::heroForId(player, id) : nullptr, HeroIcon::kEmpty);
    if (count() < 2) return;
    heroIcon(1)->setSymbol(Outline::kPioneer);
    heroIcon(count() - 1)->setSymbol(Outline::kLeader);
    setOffset(minOffset());
}

// --- Overview of all slots

void HeroListPanel::onLayoutLoaded() {
    finishOutlines([this](unsigned place, Outline::ClickTag) { safeCallFunction(itemClickedCallback, place); });
}

void HeroListPanel::refresh(const schema::Player& player) {
    const auto open = unsigned(player.formation().queue_size());
    for (unsigned place = 0; Outline* const item : outlines()) {
        const schema::Hero* const hero = user_data::protobuf_helper::heroForFormationIndex(player, place);
        item->setHeroProtobuf(hero);
        item->setMode(hero ? Outline::kNormal : place < open ? Outline::kEmpty : Outline::kDisable);
        ++place;
    }
    markEnds(open);
}

// --- Main view

void MainUi::onLayoutLoaded() {
    initWidget(heroDetailPanel_);
    initWidget(heroListPanel_);
    heroListPanel_->itemClickedCallback = [this](unsigned place) { selectPlace(place); };
    heroIconScrollView_->choiceCallback = [this](unsigned index) { onIconChosen(index); };
}

void MainUi::setPlayerProtobuf(const schema::Player& player) {
    player_ = player;
    heroIconScrollView_->refresh(player_);
    heroListPanel_->refresh(player_);
}

void MainUi::selectPlace(unsigned place) {
    if (place + 1 < heroIconScrollView_->count()) heroIconScrollView_->choose(place + 1);
}

void MainUi::onIconChosen(unsigned index) {
    if (heroIconScrollView_->heroIcon(index)->type() == HeroIcon::kViewAll) return setDisplayMode(kHeroList);
    const auto* const hero = user_data::protobuf_helper::heroForFormationIndex(player_, index - 1);
    if (!hero) return;
    heroDetailPanel_->showHero(team::shownHero(player_, *hero));
    setDisplayMode(kDetail);
}

void MainUi::setDisplayMode(DisplayMode mode) {
    change(mode, [this](const char* timeline, auto ended) { playTimeline(timeline, std::move(ended)); }, {});
}

}  // namespace qorv::scene::formation_preview
