#include "scene/formation_preview/HeroList.h"

#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/protobuf_helper.h"

namespace qorv::scene::formation_preview {

using user_data::PlayerData;
namespace schema = pb::entity::game::user_data;

LAYOUT_CLASS(HeroIcon, "normal", "highlight", "viewall_normal", "viewall_highlight", "empty_normal", "empty_highlight");
LAYOUT_CLASS(HeroIconListScrollView);
LAYOUT_CLASS(HeroOutlineItem);
LAYOUT_CLASS(HeroListPanel);

// --- An icon

const char* HeroIcon::timelineFor(State, State now) const {
    constexpr const char* kTimelines[][2] = {
        {"normal", "highlight"}, {"viewall_normal", "viewall_highlight"}, {"empty_normal", "empty_highlight"}};
    return kTimelines[type_][now == kHighlight];
}

void HeroIcon::showType(Type type) {
    type_ = type;
    surmountRating_->setVisible(type == kHero);
    if (state() != kNoState) runTimeline(this, timelineFor(state(), state()));
}

void HeroIcon::showHero(const schema::Hero& hero) {
    showType(kHero);
    const auto row = user_data::protobuf_helper::heroInfoForHeroProtobuf(hero);
    control::showPicture(icon_.get(), row ? control::lookOf(*row, asset_mgr::HeroAvatar::kList).picture
                                          : asset_mgr::AvatarWithScaling());
    surmountRating_->setRating(hero.surmount_level());
}

void HeroIcon::setSymbol(Outline::Symbol symbol) {
    pioneerNode_->setVisible(symbol == Outline::kPioneer);
    leaderNode_->setVisible(symbol == Outline::kLeader);
}

// --- The strip

bool HeroIconListScrollView::init() {
    patience = 0;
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

// --- All places

std::array<Outline*, 8> Outlines::outlines() const {
    return {outlineItem1_.get(), outlineItem2_.get(), outlineItem3_.get(), outlineItem4_.get(),
            outlineItem5_.get(), outlineItem6_.get(), outlineItem7_.get(), outlineItem8_.get()};
}

void Outlines::finishOutlines(const ClickCallback& clicked) {
    for (unsigned place = 0; Outline* const item : outlines()) {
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
    for (Outline* const item : items) item->setSymbol(Outline::kNoSymbol);
    if (openPlaces == 0) return;
    items[0]->setSymbol(Outline::kPioneer);
    items[std::min<std::size_t>(openPlaces, items.size()) - 1]->setSymbol(Outline::kLeader);
}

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

}  // namespace qorv::scene::formation_preview
