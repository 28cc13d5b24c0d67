// Popup that shows where the player can obtain a hero, a piece of equipment or a skill. It lists the campaign stages
// (`Level` in the code) that drop the hero or item. Tapping a stage opens it.
#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "control/NumberLabels.h"
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"
#include "engine/Sprite.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::pb::entity::game::campaign_data {
class Chapter_Information;
class Level_Information;
}  // namespace qorv::pb::entity::game::campaign_data

namespace qorv::panel::material_source {

enum MaterialType { kHeroSoul = 1, kHero, kEquipment, kSkill };

/// Campaign stage that drops the hero or item, and the stage's chapter.
using Source = std::pair<std::shared_ptr<const pb::entity::game::campaign_data::Chapter_Information>,
                         std::shared_ptr<const pb::entity::game::campaign_data::Level_Information>>;
using Sources = std::vector<Source>;

/// Row for one campaign stage. Shows the number of remaining attempts.
class ListItemLayer : public LayoutWidget<ListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "panel::material_source::ListItem";
    static constexpr auto kLayout = "interface/%s/material_source_panel/fragment/list_item";
    static void bind(Binding<ListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(chapterNameLabel_), LAYOUT_MEMBER(levelNameLabel_),
                         LAYOUT_MEMBER(rareLabel_), LAYOUT_MEMBER(availableTimesLabel_)});
    }
    void refresh(const Source& source);
    void setItemState(control::tableview::Item::State state);

private:
    bool isOpen_ = false;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> chapterNameLabel_;
    Owned<engine::TextLabel> levelNameLabel_;
    Owned<engine::TextLabel> rareLabel_;
    Owned<engine::TextLabel> availableTimesLabel_;
};

class ListView : public control::tableview::SharedRowList<ListView, ListItemLayer, const Sources,
                                                          TouchPriority::kSecondPopupControls> {
public:
    static constexpr auto kClass = "panel::material_source::ListView";
    static void bind(Binding<ListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(ListItemLayer& row, const Source& source) { row.refresh(source); }
};

class MaterialSourceUi : public control::popup_panel::PopupView<MaterialSourceUi> {
public:
    static constexpr auto kClass = "panel::material_source::MaterialSourceUi";
    static constexpr auto kLayout = "interface/%s/material_source_panel/material_source_ui";
    static void bind(Binding<MaterialSourceUi>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(fromArenaLabel_),
                         LAYOUT_MEMBER(unavailableLabel_), LAYOUT_MEMBER(listView_)});
        binding.buttonHandlers(&MaterialSourceUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ListView, control::NameLabel, control::Buttons<TouchPriority::kSecondPopupControls>>();
    }
    void onLayoutLoaded();
    void setSourceItemClickedCallback(const std::function<void(const Source&)>& callback);

    /// Shows the picture and the name of a hero or item. Call `refreshWithClassId` to show the stages that drop it.
    void refresh(MaterialType type, std::uint32_t classId);
    /// Shows the campaign stages that drop the hero or item. Call this after the player's campaign progress has been
    /// loaded.
    void refreshWithClassId(std::uint32_t classId);

private:
    Owned<engine::Sprite> icon_;
    Owned<control::NameLabel> nameLabel_;
    Owned<engine::Node> fromArenaLabel_;
    Owned<engine::Node> unavailableLabel_;
    Owned<ListView> listView_;
};

/// Popup that lists where the player can get an item, shown on top of the item's detail popup. The list includes
/// campaign stages, so the popup requests the player's campaign progress if it isn't loaded yet.
class MaterialSourcePanel : public control::popup_panel::DefaultPanel<MaterialSourceUi, TouchPriority::kSecondPopups>,
                            public message_box::MessageBoxContainer {
public:
    MaterialSourcePanel() : MessageBoxContainer(this) {}
    bool init() override;
    /// Sets the hero or item to look up. Must be called before the panel is added to its parent.
    void refresh(MaterialType type, std::uint32_t classId);

private:
    void invokeQueryCampaign(std::uint32_t classId);
    void onSourceItemClicked(const Source& source);
};

/// Helper for detail popups. Shows the `MaterialSourcePanel`, which is created on first use.
class SourcePopup {
public:
    void show(engine::Node& owner, MaterialType type, std::uint32_t classId);

private:
    Owned<MaterialSourcePanel> panel_;
};

}  // namespace qorv::panel::material_source
