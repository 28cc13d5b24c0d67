// Popup that presents rewards on a large card. It shows either a single reward with buttons, or a list of rewards one
// after the other. The rewards must already have been added to the player's data.
#pragma once
#include <cstdint>

#include "control/Decorations.h"
#include "control/ItemCard.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Particles.h"
#include "panel/item_received/Rewards.h"

namespace qorv::panel::item_received {

/// Determines how the reward is presented: its animation and its buttons.
enum ItemReceiveMode {
    kOneHero,
    kOneItem,
    kSummonRecruit,
    kSerial,         // a list of rewards, without buttons
    kNothingToShow,  // the popup closes immediately
    kNoMode,
};

enum PanelCloseReason { kDrawHero = 0, kShowHero = 1, kReceive = 2, kListClosed = 4 };

/// View of the reward popup. Call one of the `show` functions before the popup is added to a scene. To present another
/// reward while the popup is open, call a `show` function again.
class ItemReceivedUi : public control::popup_panel::PopupView<ItemReceivedUi> {
public:
    static constexpr auto kClass = "panel::item_received::ItemReceivedUi";
    static constexpr auto kLayout = "interface/%s/item_received_panel/item_received_ui";
    static void bind(Binding<ItemReceivedUi>& binding) {
        binding.members({LAYOUT_MEMBER(itemCard_), LAYOUT_MEMBER(particleSystem_), LAYOUT_MEMBER(receiveButton_)});
        binding.buttonHandlers(&ItemReceivedUi::closeWithReason, {{"onDrawHeroButtonClicked", kDrawHero},
                                                                  {"onShowHeroButtonClicked", kShowHero},
                                                                  {"onReceiveButtonClicked", kReceive}});
        binding.widgetClasses<control::ItemCard, control::AutoAnimateNode,
                              control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded() { initWidget(itemCard_, false); }
    void onEnter() override;

    void showHeroSummoned(std::uint32_t heroId);
    void showHeroForClassIdWithMode(std::uint32_t classId, ItemReceiveMode mode);
    void showHeroSoulForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode);
    void showEquipmentForIdWithMode(std::uint32_t equipmentId, ItemReceiveMode mode);
    void showSkillForIdWithMode(std::uint32_t skillId, ItemReceiveMode mode);
    void showEquipmentFragmentForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode);
    void showSkillFragmentForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode);
    void showItemForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode);
    /// Shows a reward of any kind. If there is no card for this kind of reward, the popup closes immediately.
    void showLootWithMode(const pb::entity::common::Looted& loot, ItemReceiveMode mode);

    /// Shows a list of rewards one after the other. The popup closes automatically after the last one. If the list has
    /// only one reward, the popup stays open until the player taps the screen.
    void showLootList(std::shared_ptr<const Loots> loots);
    /// Returns the rewards from the last call to `showLootList`, without those that can't be shown. Returns null if
    /// there was nothing to show, or if a single reward has been shown since then.
    const std::shared_ptr<const Loots>& loots() const { return loots_; }

    /// Called when the player taps outside the buttons. Closes the popup if it shows a list with a single reward.
    /// Longer lists close automatically, and a reward with buttons stays until the player taps one of them.
    void close();

    /// Called when a single reward's animation has ended and the buttons are visible.
    std::function<void()> shownCallback;
    engine::Node* receiveButton() const { return receiveButton_.get(); }

protected:
    const char* enterTimeline() const override;
    const char* exitTimeline() const override;
    void onEnterAnimationFinished() override;

private:
    /// Prepares the popup for a new reward. Plays the reward's enter timeline if the popup is already open.
    void startPresentation(ItemReceiveMode mode, int quality = 0);
    void showNextForLoot();
    bool showsReward() const { return mode_ != kNothingToShow && mode_ != kNoMode; }

    ItemReceiveMode mode_ = kNoMode;
    bool isHighQuality_ = false;  // selects a more elaborate animation
    std::shared_ptr<const Loots> loots_;
    int nextLootIndex_ = 0;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::Particles> particleSystem_;
    Owned<engine::Button> receiveButton_;
};

class ItemReceivedPanel : public control::popup_panel::DefaultPanel<ItemReceivedUi, TouchPriority::kPopups> {
public:
    void setLoots(std::shared_ptr<const Loots> loots) { view()->showLootList(std::move(loots)); }
    bool onTouchBegan(const engine::Touch&) override {
        view()->close();
        return true;
    }
};

/// Panel for the first hero that the player recruits. When the hero has appeared, the tutorial points at the button
/// that the player must tap to continue.
class ItemReceivedPanelWithTutorial_drawHero : public ItemReceivedPanel {
public:
    bool init() override;
};

}  // namespace qorv::panel::item_received
