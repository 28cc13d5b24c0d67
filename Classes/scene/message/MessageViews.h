// Views of the mailbox: a list of messages, and a tab for each category, which shows the number of unread messages.
#pragma once
#include "Entity/Game/MessageData/Message.pb.h"
#include "control/NumberLabels.h"
#include "control/Tabs.h"
#include "control/tableview/TableList.h"

namespace qorv::scene::message {

using pb::entity::game::message_data::Message;
using pb::entity::game::message_data::MessageCategory;

/// Codes passed to `itemClickedCallback` when the player taps one of a row's buttons.
enum RowButton { kAccept = 1, kReject, kClaimAttachment, kSendMessage, kWatchRevengeBattle, kWatchArenaBattle };

/// Row for a message. Has one timeline for each kind of message, which shows the matching buttons. If the message has
/// already been handled, the timeline shows the player's decision instead.
class ListItemLayer : public LayoutWidget<ListItemLayer> {
public:
    static constexpr auto kClass = "scene::message::ListItemLayer";
    static constexpr auto kLayout = "interface/%s/message_scene/fragment/message_list_item";
    static void bind(Binding<ListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(messageLabel_), LAYOUT_MEMBER(sentDateLabel_),
                         LAYOUT_MEMBER(resultLabel_), LAYOUT_MEMBER(vipLabel_)});
        binding.buttonHandlers(&ListItemLayer::clickCallback, {{"onAcceptButtonClicked", kAccept},
                                                               {"onRejectButtonClicked", kReject},
                                                               {"onTakeButtonClicked", kClaimAttachment},
                                                               {"onSendMessageButtonClicked", kSendMessage},
                                                               {"onRevengeButtonClicked", kWatchRevengeBattle},
                                                               {"onArenaButtonClicked", kWatchArenaBattle}});
        binding.widgetClasses<control::VipLabel>();
    }
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded();
    void setMessage(const Message& message);

private:
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> messageLabel_;
    engine::Ref<engine::Font> messageFont_;  // the layout's font; long messages use a smaller one
    Owned<engine::TextLabel> sentDateLabel_;
    Owned<engine::TextLabel> resultLabel_;
    Owned<control::VipLabel> vipLabel_;
};

/// Lists the messages in the mailbox, newest first. Messages that appear on screen are marked as read. If the player
/// has scrolled down, new messages don't move the visible ones.
class ListView : public control::tableview::RowList<ListView, ListItemLayer, TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::message::ListView";
    static void bind(Binding<ListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    bool init() override;
    void onEnter() override;

    void setMessageCategory(MessageCategory category);
    /// Reloads the list. Call this when the mailbox has changed.
    void refresh();
    /// Returns null if the index is out of range.
    const Message* messageForIndex(unsigned index) const;
    /// Updates the row for a message if it is visible.
    void refreshWithMessage(std::uint32_t messageId);

    unsigned rowCount() const;
    void showRow(ListItemLayer& row, unsigned index);

private:
    /// Calls `reload`, and keeps the visible messages in place even if their indexes change.
    void reloadKeepingPosition(const std::function<void()>& reload);

    struct FilledRow {
        unsigned index = 0;
        std::uint32_t messageId = 0;
    };
    MessageCategory category_ = MessageCategory::SYSTEM;
    FilledRow latestFilledRow_;
    bool isRestoringPosition_ = false;
};

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, MessageCategory> {
public:
    static constexpr auto kClass = "scene::message::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding, {{"onSystemMessageActivated", MessageCategory::SYSTEM},
                           {"onRewardMessageActivated", MessageCategory::REWARD},
                           {"onFriendMessageActivated", MessageCategory::FRIEND}});
        binding.members({LAYOUT_MEMBER(systemMessageNotification_), LAYOUT_MEMBER(rewardMessageNotification_),
                         LAYOUT_MEMBER(friendMessageNotification_)});
        binding.widgetClasses<control::NumberNotification>();
    }
    CatalogFilterControl() : Tabs(MessageCategory::SYSTEM) {}
    void onEnter() override;
    void onExit() override;

    void refreshNotification();

private:
    Owned<control::NumberNotification> systemMessageNotification_;
    Owned<control::NumberNotification> rewardMessageNotification_;
    Owned<control::NumberNotification> friendMessageNotification_;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    static constexpr auto kClass = "scene::message::MainUi";
    static constexpr auto kLayout = "interface/%s/message_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(catalogFilterControl_), LAYOUT_MEMBER(listView_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<CatalogFilterControl, ListView, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    /// Called after the player switches to another tab, once its list is visible.
    std::function<void(MessageCategory category)> catalogChangedCallback;

    void onLayoutLoaded();
    void onEnter() override;

    void setFilter(MessageCategory category);
    MessageCategory catalogFilter() const { return catalogFilterControl_->filter(); }
    /// Updates the list and the unread counts. Call this when the mailbox has changed.
    void refresh();
    void refreshWithMessage(std::uint32_t messageId) { listView_->refreshWithMessage(messageId); }
    const Message* messageForIndex(unsigned index) const { return listView_->messageForIndex(index); }
    bool listEmpty() const { return listView_->rowCount() == 0; }
    void setItemClickedCallback(std::function<void(unsigned index, int rowButton)> callback);

private:
    Owned<CatalogFilterControl> catalogFilterControl_;
    Owned<ListView> listView_;
};

}  // namespace qorv::scene::message
