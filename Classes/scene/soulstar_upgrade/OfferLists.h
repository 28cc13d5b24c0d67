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
/// - `static Records availableRecords()`, which returns all records that the player can sacrifice.
/// - `static unsigned quantity(const Record&)`, which returns how many units of a record the player has.
/// - `static void show(Layer&, const Record&, unsigned remainingCount)`, which fills a row. `remainingCount` is the
///   number of units that aren't selected yet.
/// - `kSelectsWhileHeld`, which is true if holding a finger down selects one unit after another.
template <class Self, class Layer, class Record>
class OfferList : public control::tableview::RowList<Self, Layer, TouchPriority::kSceneLists> {
    using Base = control::tableview::RowList<Self, Layer, TouchPriority::kSceneLists>;

public:
    using Records = user_data::RecordList<Record>;
    bool init() override {
        constexpr float kInitialIntervalSeconds = 0.5f, kIntervalStepSeconds = 0.15f, kMinIntervalSeconds = 0.05f;
        if (!Base::init()) return false;
        this->setCustomDelegate(std::make_shared<control::tableview::HoldDelegate<Self>>(static_cast<Self*>(this)));
        autoRepeat_ = uniqued_from_object(
            control::AutoRepeat::create(kInitialIntervalSeconds, kIntervalStepSeconds, kMinIntervalSeconds));
        this->addChild(autoRepeat_.get());
        return true;
    }
    /// Reloads all records and clears the selection.
    void refresh() {
        autoRepeat_->stop();
        records_ = Self::availableRecords();
        selectedCounts_.assign(records_.size(), 0);
        this->reloadData();
    }
    const std::shared_ptr<Record>& recordForIndex(unsigned index) const { return records_.at(index); }

    unsigned rowCount() const { return unsigned(records_.size()); }
    void showRow(Layer& row, unsigned index) {
        const Record& record = *records_[index];
        const unsigned quantity = Self::quantity(record);
        if (selectedCounts_[index] > quantity)
            LOG_WARNING("times (%u) larger then quantity: (%u)", selectedCounts_[index], quantity);
        Self::show(row, record, remainingCount(index));
        row.setFullySelected(remainingCount(index) == 0);
    }

    // Called by the `HoldDelegate`, which handles the touches on the list.
    void beginHold(engine::TableCell* cell) {
        const unsigned index = cell->index();
        if (Self::kSelectsWhileHeld && index < rowCount() && remainingCount(index) != 0)
            autoRepeat_->start([this, index] { return selectUnit(index); });
    }
    void endHold() { autoRepeat_->stop(); }
    void tapped(engine::TableCell* cell) { selectUnit(cell->index()); }

private:
    /// Returns how many units of a record can still be selected. Returns 0 if the player's data now contains fewer
    /// units than were already selected.
    unsigned remainingCount(unsigned index) const {
        const unsigned quantity = Self::quantity(*records_[index]);
        const unsigned selectedCount = selectedCounts_[index];
        return quantity > selectedCount ? quantity - selectedCount : 0;
    }
    /// Selects one unit of a record, if possible. Returns whether another one can be selected.
    bool selectUnit(unsigned index) {
        if (index >= rowCount() || remainingCount(index) == 0) return false;
        utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
        ++selectedCounts_[index];
        safeCallFunction(this->itemClickedCallback, index, /*code=*/0);
        this->refreshRow(index);
        return remainingCount(index) != 0;
    }

    Records records_;
    std::vector<unsigned> selectedCounts_;   // number of selected units of each record
    Owned<control::AutoRepeat> autoRepeat_;  // selects more units while the player holds a row down
};

class HeroListItemLayer : public LayoutWidget<HeroListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::HeroListItemLayer";
    static constexpr auto kLayout = "interface/%s/soulstar_upgrade_scene/fragment/hero_list_item";
    static void bind(Binding<HeroListItemLayer>& binding) { bindHeading(binding); }
    void onLayoutLoaded() { initHeading(); }
    void setFullySelected(bool isFullySelected) { playTimeline(isFullySelected ? "highlight" : "normal"); }
    void setHero(const user_data::HeroData& hero) { showHeading(hero, asset_mgr::HeroAvatar::kList); }
};

/// List of the heroes outside the formation. Each hero can be selected once.
class HeroListView : public OfferList<HeroListView, HeroListItemLayer, user_data::HeroData> {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::HeroListView";
    static constexpr bool kSelectsWhileHeld = false;
    static void bind(Binding<HeroListView>&) {}

    static Records availableRecords();
    static unsigned quantity(const user_data::HeroData&) { return 1; }
    static void show(HeroListItemLayer& row, const user_data::HeroData& hero, unsigned) { row.setHero(hero); }
};

class SoulListItemLayer : public LayoutWidget<SoulListItemLayer, engine::Layer>, public control::HeroHeading {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::SoulListItemLayer";
    static constexpr auto kLayout = "interface/%s/soulstar_upgrade_scene/fragment/soul_list_item";
    static void bind(Binding<SoulListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(quantityLabel_)});
        bindHeading(binding);
    }
    void onLayoutLoaded() { initHeading(); }
    void setFullySelected(bool isFullySelected) { playTimeline(isFullySelected ? "highlight" : "normal"); }
    void setHeroSoul(const user_data::HeroSoulData& soul, unsigned remainingCount);

private:
    Owned<engine::TextLabel> quantityLabel_;
};

/// List of all hero souls. Holding a finger down selects one soul after another, at an increasing rate.
class SoulListView : public OfferList<SoulListView, SoulListItemLayer, user_data::HeroSoulData> {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::SoulListView";
    static constexpr bool kSelectsWhileHeld = true;
    static void bind(Binding<SoulListView>&) {}

    static Records availableRecords();
    static unsigned quantity(const user_data::HeroSoulData& soul) { return soul.message().quantity(); }
    static void show(SoulListItemLayer& row, const user_data::HeroSoulData& soul, unsigned remainingCount) {
        row.setHeroSoul(soul, remainingCount);
    }
};

}  // namespace qorv::scene::soulstar_upgrade
