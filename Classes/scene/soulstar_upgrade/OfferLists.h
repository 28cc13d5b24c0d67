// Lists of the heroes and hero souls that the player can sacrifice to upgrade a soul star. Heroes in the formation
// aren't listed.
#pragma once
#include "control/AutoRepeat.h"
#include "control/HeroHeading.h"
#include "control/tableview/HoldDelegate.h"
#include "user_data/HeroData.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::scene::soulstar_upgrade {

/// List in which the player selects what to sacrifice. Each tap selects one unit of a record, for example one soul from
/// a stack, and calls `itemClickedCallback`. `Self` defines:
/// - `static Records offers()`, which returns all records that the player can sacrifice.
/// - `static unsigned quantity(const Record&)`, which returns how many units of a record the player has.
/// - `static void show(Layer&, const Record&, unsigned left)`, which fills a row. `left` is the number of units that
///   aren't selected yet.
/// - `kCanBeHeld`, which is true if holding a finger down selects one unit after another.
template <class Self, class Layer, class Record>
class OfferList : public control::tableview::RowList<Self, Layer, kSceneLists> {
    using Base = control::tableview::RowList<Self, Layer, kSceneLists>;

public:
    using Records = user_data::RecordList<Record>;
    bool init() override {
        constexpr float kFirst = 0.5f, kStep = 0.15f, kLast = 0.05f;
        if (!Base::init()) return false;
        this->setCustomDelegate(std::make_shared<control::tableview::HoldDelegate<Self>>(static_cast<Self*>(this)));
        hold_ = uniqued_from_object(control::AutoRepeat::create(kFirst, kStep, kLast));
        this->addChild(hold_.get());
        return true;
    }
    /// Reloads all records and clears the selection.
    void refresh() {
        hold_->end();
        offers_ = Self::offers();
        taken_.assign(offers_.size(), 0);
        this->reloadData();
    }
    const std::shared_ptr<Record>& offer(unsigned index) const { return offers_.at(index); }
    /// Selects one unit of a record, as if the player had tapped it.
    void select(const Record& record) {
        const auto isSame = [&](const auto& offer) { return offer->key() == record.key(); };
        const auto offer = std::find_if(offers_.begin(), offers_.end(), isSame);
        if (offer != offers_.end()) take(unsigned(offer - offers_.begin()));
    }

    unsigned rowCount() const { return unsigned(offers_.size()); }
    void showRow(Layer& row, unsigned index) {
        if (const unsigned quantity = Self::quantity(*offers_[index]); taken_[index] > quantity)
            LOG_WARNING("times (%u) larger then quantity: (%u)", taken_[index], quantity);
        Self::show(row, *offers_[index], left(index));
        row.setUsedUp(left(index) == 0);
    }

    // Called by the `HoldDelegate`, which handles the touches on the list.
    void beginHold(engine::TableCell* cell) {
        const unsigned index = cell->index();
        if (Self::kCanBeHeld && index < rowCount() && left(index) != 0)
            hold_->begin([this, index] { return take(index); });
    }
    void endHold() { hold_->end(); }
    void tapped(engine::TableCell* cell) { take(cell->index()); }

private:
    /// Returns how many units of a record can still be selected. Returns 0 if the player's data now contains fewer
    /// units than were already selected.
    unsigned left(unsigned index) const {
        return std::max(Self::quantity(*offers_[index]), taken_[index]) - taken_[index];
    }
    /// Selects one unit of a record, if possible. Returns whether another one can be selected.
    bool take(unsigned index) {
        if (index >= rowCount() || left(index) == 0) return false;
        utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
        ++taken_[index];
        safeCallFunction(this->itemClickedCallback, index, 0);
        if (index >= rowCount()) return false;  // the callback has called `refresh()`
        this->refreshRow(index);
        return left(index) != 0;
    }

    Records offers_;
    std::vector<unsigned> taken_;
    Owned<control::AutoRepeat> hold_;
};

class HeroListItemLayer : public LayoutWidget<HeroListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::HeroListItemLayer";
    static constexpr auto kLayout = "interface/%s/soulstar_upgrade_scene/fragment/hero_list_item";
    static void bind(Binding<HeroListItemLayer>& b) { bindHeading(b); }
    void onLayoutLoaded() { initHeading(); }
    void setUsedUp(bool usedUp) { playTimeline(usedUp ? "highlight" : "normal"); }
    void setHero(const user_data::HeroData& hero) { showHeading(hero, asset_mgr::HeroAvatar::kList); }
};

/// List of the heroes outside the formation. Each hero can be selected once.
class HeroListView : public OfferList<HeroListView, HeroListItemLayer, user_data::HeroData> {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::HeroListView";
    static constexpr bool kCanBeHeld = false;
    static void bind(Binding<HeroListView>&) {}

    static Records offers();
    static unsigned quantity(const user_data::HeroData&) { return 1; }
    static void show(HeroListItemLayer& row, const user_data::HeroData& hero, unsigned) { row.setHero(hero); }
};

class SoulListItemLayer : public LayoutWidget<SoulListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::SoulListItemLayer";
    static constexpr auto kLayout = "interface/%s/soulstar_upgrade_scene/fragment/soul_list_item";
    static void bind(Binding<SoulListItemLayer>& b) {
        b.members({BOUND(quantityLabel_)});
        bindHeading(b);
    }
    void onLayoutLoaded() { initHeading(); }
    void setUsedUp(bool usedUp) { playTimeline(usedUp ? "highlight" : "normal"); }
    void setHeroSoul(const user_data::HeroSoulData& soul, unsigned left);

private:
    Owned<engine::TextLabel> quantityLabel_;
};

/// List of all hero souls. Holding a finger down selects one soul after another, at an increasing rate.
class SoulListView : public OfferList<SoulListView, SoulListItemLayer, user_data::HeroSoulData> {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::SoulListView";
    static constexpr bool kCanBeHeld = true;
    static void bind(Binding<SoulListView>&) {}

    static Records offers();
    static unsigned quantity(const user_data::HeroSoulData& soul) { return soul.message().quantity(); }
    static void show(SoulListItemLayer& row, const user_data::HeroSoulData& soul, unsigned left) {
        row.setHeroSoul(soul, left);
    }
};

}  // namespace qorv::scene::soulstar_upgrade
