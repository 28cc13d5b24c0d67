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

/// List in which the player selects the heroes or hero souls to sacrifice. A row shows either a single hero or all
/// souls of one hero. Each tap selects the hero or one more soul, and calls `itemClickedCallback`. `Self` defines:
/// - `static Records availableRecords()`, which returns the data for all rows.
/// - `static unsigned quantity(const Record&)`, which returns 1 for a hero, or the number of souls in a row.
/// - `static void show(Layer&, const Record&, unsigned remainingCount)`, which fills a row. `remainingCount` is the
///   number of souls that aren't selected yet.
/// - `kSelectsWhileHeld`, which is true if holding a finger on a row selects one soul after another.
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
    /// Reloads all rows and clears the selection.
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
    /// Returns how many heroes or souls in a row can still be selected. Returns 0 if the player now has fewer of them
    /// than were already selected.
    unsigned remainingCount(unsigned index) const {
        const unsigned quantity = Self::quantity(*records_[index]);
        const unsigned selectedCount = selectedCounts_[index];
        return quantity > selectedCount ? quantity - selectedCount : 0;
    }
    /// Selects one more hero or soul in a row, if any are left. Returns whether the row contains more to select.
    bool selectUnit(unsigned index) {
        if (index >= rowCount() || remainingCount(index) == 0) return false;
        utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
        ++selectedCounts_[index];
        safeCallFunction(this->itemClickedCallback, index, /*code=*/0);
        this->refreshRow(index);
        return remainingCount(index) != 0;
    }

    Records records_;
    std::vector<unsigned> selectedCounts_;   // number of selected heroes or souls in each row
    Owned<control::AutoRepeat> autoRepeat_;  // selects more souls while the player holds a finger on a row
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
