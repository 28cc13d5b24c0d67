// Presents what the player has just received on one large card: a single thing with buttons, or one thing after the
// other. The player's data must have it already.
#pragma once
#include <cstdint>

#include "control/Decorations.h"
#include "control/ItemCard.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Particles.h"
#include "panel/item_received/Rewards.h"

namespace qorv::panel::item_received {

/// How a thing has come, which decides about the buttons.
enum ItemReceiveMode {
    kOneHero,
    kOneItem,
    kSummonRecruit,
    kSerial,         // a list, without buttons
    kNothingToShow,  // closes by itself
    kNoMode,
};

enum PanelCloseReason { kDrawHero = 0, kShowHero = 1, kReceive = 2, kListClosed = 4 };

/// The owner calls one `show` and adds the panel to his scene; the next thing is shown the same way.
class ItemReceivedUi : public control::popup_panel::PopupView<ItemReceivedUi> {
public:
    static constexpr auto kClass = "panel::item_received::ItemReceivedUi";
    static constexpr auto kLayout = "interface/%s/item_received_panel/item_received_ui";
    static void bind(Binding<ItemReceivedUi>& b) {
        b.members({BOUND(itemCard_), BOUND(particleSystem_), BOUND(receiveButton_)});
        b.codes(&ItemReceivedUi::closeWithReason, {{"onDrawHeroButtonClicked", kDrawHero},
                                                   {"onShowHeroButtonClicked", kShowHero},
                                                   {"onReceiveButtonClicked", kReceive}});
        b.embeds<control::ItemCard, control::AutoAnimateNode, control::Buttons<kPopupControls>>();
    }
    void onLayoutLoaded() { finishLayout(itemCard_, false); }
    void onEnter() override;

    void showHeroSummoned(std::uint32_t heroId);
    void showHeroForClassIdWithMode(std::uint32_t classId, ItemReceiveMode mode);
    void showHeroSoulForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode);
    void showEquipmentForIdWithMode(std::uint32_t equipmentId, ItemReceiveMode mode);
    void showSkillForIdWithMode(std::uint32_t skillId, ItemReceiveMode mode);
    void showEquipmentFragmentForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode);
    void showSkillFragmentForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode);
    void showItemForClassIdWithMode(std::uint32_t classId, std::uint32_t quantity, ItemReceiveMode mode);
    /// By its kind. What has no card closes the popup at once.
    void showLootWithMode(const pb::entity::common::Looted& loot, ItemReceiveMode mode);

    /// One after the other. A single one stays until a tap, more of them close by themselves.
    void showLootList(std::shared_ptr<const Loots> loots);
    /// What was shown last, for an owner who lists it all afterwards; null after a single thing.
    const std::shared_ptr<const Loots>& loots() const { return loots_; }

    /// A tap beside the buttons, which counts for a list alone.
    void close();

    /// Told when a single thing is there, with its buttons.
    std::function<void()> shownCallback;
    engine::Node* receiveButton() const { return receiveButton_.get(); }

protected:
    const char* enterTimeline() const override;
    const char* exitTimeline() const override;
    void onEntered() override;

private:
    void begin(ItemReceiveMode mode, int quality = 0);
    void showNextForLoot();

    ItemReceiveMode mode_ = kNoMode;
    bool isSuper_ = false;
    std::shared_ptr<const Loots> loots_;
    int next_ = 0;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::Particles> particleSystem_;
    Owned<engine::Button> receiveButton_;
};

class ItemReceivedPanel : public control::popup_panel::DefaultPanel<ItemReceivedUi, kPopups> {
public:
    void setLoots(std::shared_ptr<const Loots> loots) { view()->showLootList(std::move(loots)); }
    bool onTouchBegan(const engine::Touch&) override {
        view()->close();
        return true;
    }
};

/// For the first hero that the player draws: once he stands there, the tutorial points at the way on.
class ItemReceivedPanelWithTutorial_drawHero : public ItemReceivedPanel {
public:
    bool init() override;
};

}  // namespace qorv::panel::item_received
