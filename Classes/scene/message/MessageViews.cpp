#include "scene/message/MessageViews.h"

#include "global_data/MessageStorage.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::message {

LAYOUT_CLASS(MainUi, "enter", "begin_slide", "end_slide");
LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(ListView);
LAYOUT_CLASS(ListItemLayer, "plain_text", "friend_request", "deliver_item", "arena_event", "revenge_request",
             "friend_request_handled", "deliver_item_handled", "plain_text_replyable");

using namespace pb::entity::game::message_data;
using global_data::MessageStorage;

// --- Row

namespace {

const char* timelineForMessage(const Message& message) {
    switch (message.type()) {
        case PLAIN_TEXT: {
            const bool hasSender = message.unknown_id() != 0;  // for this type, `unknown_id` is the sender's player ID
            return hasSender ? "plain_text_replyable" : "plain_text";
        }
        case FRIEND_REQUEST:
            return message.handled() ? "friend_request_handled" : "friend_request";
        case DELIVER_ITEM:
        case DELIVER_ITEM_DYNAMIC:
            return message.handled() ? "deliver_item_handled" : "deliver_item";
        case ARENA_EVENT:
            return "arena_event";
        case REVENGE_REQUEST:
            return "revenge_request";
    }
    return "plain_text";
}

const char* resultTextKey(const Message& message) {
    if (message.type() != FRIEND_REQUEST) return "TAKEN";
    return message.handle_method() == REJECTED ? "REJECTED" : "ACCEPTED";
}

}  // namespace

void ListItemLayer::onLayoutLoaded() { messageFont_ = messageLabel_->font(); }

void ListItemLayer::setMessage(const Message& message) {
    constexpr float kMaxTextHeight = 44;
    constexpr float kMaxNameWidth = 156;
    playTimeline(timelineForMessage(message));
    nameLabel_->setText(elidedText(kMaxNameWidth, message.sender_name(), nameLabel_->font()));
    vipLabel_->setLevel(message.sender_vip_level());
    sentDateLabel_->setText(MessageStorage::formattedSentDate(&message));
    resultLabel_->setText(utility::localizedString(resultTextKey(message)));
    setTextWithinHeight(kMaxTextHeight, messageLabel_.get(), messageFont_.get(),
                        MessageStorage::formattedMessage(&message));
}

// --- List

bool ListView::init() {
    if (!RowList::init()) return false;
    tableView()->setFillOrder(engine::FillOrder::kBottomUp);  // the newest message is stored last, but shown first
    return true;
}

void ListView::setMessageCategory(MessageCategory category) {
    if (category == category_) return;
    category_ = category;
    reloadData();
}

void ListView::onEnter() {
    // Keep the scroll position when the player returns from a scene on top of this one.
    reloadKeepingPosition([this] { RowList::onEnter(); });
}

void ListView::refresh() {
    reloadKeepingPosition([this] { reloadData(); });
}

void ListView::reloadKeepingPosition(const std::function<void()>& reload) {
    auto& table = *tableView();
    // New messages shift the existing rows. To find out by how many rows, compare the old and the new index of a
    // message that was on screen.
    const FilledRow oldRow = latestFilledRow_;  // a copy, because `reload` changes `latestFilledRow_`
    const float oldOffsetY = table.offset().y;
    const bool isAtTop = oldOffsetY <= table.minOffset().y;
    const int newIndex = MessageStorage::instance().indexForMessageId(oldRow.messageId, category_);
    const bool isMessageDeleted = newIndex < 0;
    if (isAtTop || isMessageDeleted) return reload();

    isRestoringPosition_ = true;  // prevents `reload` from marking messages as read that the player won't see
    reload();
    const int movedRows = int(oldRow.index) - newIndex;
    table.setOffset({0, oldOffsetY + float(movedRows) * itemSize().height});
    isRestoringPosition_ = false;
    // Fill the rows again, which marks the visible messages as read. `refreshRow` ignores invisible rows.
    for (unsigned index = 0; index < rowCount(); ++index) refreshRow(index);
}

const Message* ListView::messageForIndex(unsigned index) const {
    return MessageStorage::instance().messageForIndex(int(index), category_);
}

void ListView::refreshWithMessage(std::uint32_t messageId) {
    const int index = MessageStorage::instance().indexForMessageId(messageId, category_);
    if (index >= 0) refreshRow(unsigned(index));
}

unsigned ListView::rowCount() const {
    return unsigned(MessageStorage::instance().numberOfMessagesForCategory(category_));
}

void ListView::showRow(ListItemLayer& row, unsigned index) {
    auto& storage = MessageStorage::instance();
    Message* const message = storage.messageForIndex(int(index), category_);
    if (isOnScreen() && !isRestoringPosition_) storage.setMessageRead(message);
    latestFilledRow_ = {index, message->message_id()};
    row.setMessage(*message);
}

// --- Tabs

void CatalogFilterControl::onEnter() {
    Tabs::onEnter();
    refreshNotification();
    MessageStorage::instance().unreadCountChanged_ = [this](int, int) { refreshNotification(); };
}

void CatalogFilterControl::onExit() {
    MessageStorage::instance().unreadCountChanged_ = nullptr;
    Tabs::onExit();
}

void CatalogFilterControl::refreshNotification() {
    const auto& storage = MessageStorage::instance();
    systemMessageNotification_->setNumber(storage.countOfUnreadMessagesForCategory(SYSTEM));
    rewardMessageNotification_->setNumber(storage.countOfUnreadMessagesForCategory(REWARD));
    friendMessageNotification_->setNumber(storage.countOfUnreadMessagesForCategory(FRIEND));
}

// --- Main view

void MainUi::onLayoutLoaded() {
    initWidget(listView_);
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](MessageCategory category) { setFilter(category); };
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    // Show the selected tab's list, because the player may have left the scene after tapping a tab, but before the list
    // changed.
    listView_->setMessageCategory(catalogFilter());
    playTimeline("enter");
}

void MainUi::setItemClickedCallback(std::function<void(unsigned, int)> callback) {
    listView_->itemClickedCallback = std::move(callback);
}

void MainUi::refresh() {
    catalogFilterControl_->refreshNotification();
    listView_->refresh();
}

void MainUi::setFilter(MessageCategory category) {
    catalogFilterControl_->setFilter(category);
    playTimeline("begin_slide", [this] {
        listView_->setMessageCategory(catalogFilter());
        playTimeline("end_slide");
        safeCallFunction(catalogChangedCallback, catalogFilter());
    });
}

}  // namespace qorv::scene::message
