// Popup in which the player selects hero souls to offer to a goddess. Each hero has its own type of soul, which is
// needed to summon and ascend that hero.
#pragma once
#include <map>

#include "control/HeroHeading.h"
#include "control/tableview/GridList.h"
#include "panel/message_box/PopupWithMessageBoxes.h"
#include "scene/activity/golden_apple/FriendshipGauge.h"
#include "user_data/HeroData.h"

namespace qorv::scene::activity::golden_apple {

class SoulListItemLayer : public LayoutWidget<SoulListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::SoulListItemLayer";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/fragment/soul_list_item";
    static void bind(Binding<SoulListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(quantityLabel_),
                         LAYOUT_MEMBER(qualityIcon_)});
        binding.widgetClasses<control::QualityIcon>();
    }
    /// Shows one type of soul. `remainingCount` is the number of these souls that aren't selected yet; if it is 0, the
    /// item is highlighted.
    void setSoul(const user_data::HeroSoulData& soul, std::uint32_t remainingCount);

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_, quantityLabel_;
    Owned<control::QualityIcon> qualityIcon_;
};

/// Grid of the player's souls. Each item shows the number of souls of its type that aren't selected yet.
class SoulListView
    : public control::tableview::GridList<SoulListView, SoulListItemLayer, 4, TouchPriority::kActivityPopupControls> {
public:
    using Selection = std::vector<std::pair<std::uint32_t, std::uint32_t>>;  // pairs of hero class ID and soul count
    static constexpr auto kClass = "scene::activity::golden_apple::SoulListView";
    static void bind(Binding<SoulListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }

    /// Reloads the player's souls and clears the selection.
    void refresh();
    /// Selects one more soul of the type at `soulIndex` and returns its value in friendship points. Returns 0 if all
    /// souls of this type are already selected, or if they have no value.
    std::uint32_t selectSoul(unsigned soulIndex);
    Selection selectedSouls() const { return {selectedCounts_.begin(), selectedCounts_.end()}; }

    unsigned recordCount() const { return unsigned(souls_.size()); }
    void showRecord(SoulListItemLayer& layer, unsigned soulIndex);

private:
    /// Returns the number of souls of this type that aren't selected yet.
    std::uint32_t remainingCount(unsigned soulIndex) const;

    user_data::RecordList<user_data::HeroSoulData> souls_;
    std::map<std::uint32_t, std::uint32_t> selectedCounts_;  // number of selected souls by hero class ID
};

class SoulSacrificeUi : public panel::message_box::PopupWithMessageBoxes<SoulSacrificeUi> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::SoulSacrificeUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/golden_apple/soul_select_ui";
    static void bind(Binding<SoulSacrificeUi>& binding) {
        binding.members({LAYOUT_MEMBER(soulListView_), LAYOUT_MEMBER(totalQuantityLabel_), LAYOUT_MEMBER(resetButton_),
                         LAYOUT_MEMBER(sacrificeButton_)});
        binding.handlers({{"onExitButtonClicked", &SoulSacrificeUi::onExitClicked},
                          {"onResetButtonClicked", &SoulSacrificeUi::reset},
                          {"onSacrificeButtonClicked", &SoulSacrificeUi::sacrifice}});
        binding.widgetClasses<SoulListView, control::Buttons<TouchPriority::kPopupControls>>();
    }
    std::function<void()> sacrificeCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void reset();
    SoulListView::Selection selectedSouls() const { return soulListView_->selectedSouls(); }

private:
    void sacrifice() { safeCallFunction(sacrificeCallback); }
    /// Closes the popup. If souls are selected, first asks the player whether to sacrifice them.
    void onExitClicked();
    void onItemClicked(unsigned soulIndex);
    void updateControls();

    std::uint32_t totalFriendship_ = 0;  // value of the selected souls, in friendship points
    Owned<SoulListView> soulListView_;
    Owned<engine::TextLabel> totalQuantityLabel_;
    Owned<engine::Button> resetButton_, sacrificeButton_;
};

class SoulSacrificePanel : public control::popup_panel::DefaultPanel<SoulSacrificeUi, TouchPriority::kActivityPopups>,
                           public panel::message_box::MessageBoxContainer {
public:
    SoulSacrificePanel() : MessageBoxContainer(this) {}
    bool init() override;
    void setGodness(Godness godness) { godness_ = godness; }

private:
    void invokeGoldenApple();
    Godness godness_ = Godness::kHera;
};

}  // namespace qorv::scene::activity::golden_apple
