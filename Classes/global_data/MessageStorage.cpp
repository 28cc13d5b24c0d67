/*
 * Keeps a player's messages in one list per category, inside a single protobuf message that the
 * base class loads and saves. `instance` switches to the current player's file, and newly loaded
 * content is completed, trimmed and counted before use. Fetched messages are merged into the
 * lists, after which the limit and the unread counts are applied again. Merging and marking as
 * read change only the memory, so the caller has to save.
 */
#include "global_data/MessageStorage.h"

#include <algorithm>

#include "asset_mgr/MessageTemplates.h"
#include "engine/Clock.h"
#include "global_data/AccountManager.h"
#include "global_data/FilledTemplate.h"
#include "utility/DateBuilder.h"
#include "utility/Logger.h"

namespace qorv::global_data {

namespace message_data = pb::entity::game::message_data;

namespace {
// Applies to each category separately, so the mailbox holds up to 300 messages after trimming.
constexpr int kCapacity = 100;
// The order must follow the enum values, which have to be consecutive from `SYSTEM`, because
// `indexOfCategory` just subtracts. `unreadCounts_` needs one element for each entry.
constexpr std::array kCategories = {message_data::SYSTEM, message_data::REWARD, message_data::FRIEND};

/// Returns the index of the category in `kCategories`.
std::size_t indexOfCategory(int category) { return std::size_t(category - message_data::SYSTEM); }

pb::entity::common::Date currentDate() {
    const std::tm local = engine::localTime();
    pb::entity::common::Date date;
    net::remote_api::builder::entity::common::DateBuilder::output(&date, &local);
    return date;
}
}  // namespace

MessageStorage& MessageStorage::instance() {
    static MessageStorage storage;
    // Open the current player's file if another player has logged in since the last call.
    storage.openFile(nameForPlayer(Login::current(), ".msgs"));
    return storage;
}

void MessageStorage::onContentChanged() {
    // A missing owner marks a mailbox that didn't come from a file, since the owner is set here
    // before any save.
    if (!mailbox_.has_owner_user_id()) {
        // The mailbox is new. Set all required fields, or it can't be saved.
        mailbox_.set_last_message_id(0);
        mailbox_.set_owner_user_id(AccountManager::instance().userId_);
        *mailbox_.mutable_sync_time() = currentDate();
    }
    const bool areMessagesDeleted = checkCapacity();
    if (areMessagesDeleted) save();
    // Counting comes after trimming; otherwise deleted messages would still be included.
    countUnreadMessages();
}

MessageStorage::MessageList* MessageStorage::findMessages(int category) {
    switch (category) {
        case message_data::SYSTEM:
            return mailbox_.mutable_system_messages();
        case message_data::REWARD:
            return mailbox_.mutable_reward_messages();
        case message_data::FRIEND:
            return mailbox_.mutable_friend_messages();
        default:
            LOG_INFO("Unknown catalog of message:%d", category);
            return nullptr;
    }
}

void MessageStorage::putMessages(const MessageList& messages) {
    for (const Message& message : messages) {
        // A message of an unknown category is dropped, but its ID still counts for the last
        // message ID below.
        if (MessageList* const list = findMessages(message.category())) putMessageToList(message, *list);
        // The maximum makes the order of arrival irrelevant: with 50 stored, messages 52 and 51
        // leave 52.
        mailbox_.set_last_message_id(std::max(mailbox_.last_message_id(), message.message_id()));
    }
    newMessageCount_ = 0;  // all new messages have now been fetched
    checkCapacity();       // deletes the oldest messages if there are too many
    countUnreadMessages();
    *mailbox_.mutable_sync_time() = currentDate();
}

void MessageStorage::putMessageToList(const Message& message, MessageList& list) {
    for (Message& storedMessage : list) {
        if (storedMessage.message_id() != message.message_id()) continue;
        LOG_INFO("Warning! message id %u already in the storage!", message.message_id());
        // Overwrites in place, so the message keeps its position. The unread flag is replaced too,
        // which is why `putMessages` recounts afterwards.
        storedMessage = message;
        return;
    }
    *list.Add() = message;
}

/// Deletes the oldest messages of each category that exceeds the capacity. Returns whether any messages were deleted.
bool MessageStorage::checkCapacity() {
    bool areMessagesDeleted = false;
    for (const int category : kCategories) {
        // Never null, because `findMessages` handles each category in `kCategories`.
        MessageList& messages = *findMessages(category);
        if (messages.size() <= kCapacity) continue;
        LOG_INFO("Message size (%u) reached capacity!", unsigned(messages.size()));
        // New messages are appended, so the oldest additions are at the front. With 103 messages,
        // indexes 0 to 2 go and 100 remain. The others move down, so indexes and pointers obtained
        // earlier no longer fit.
        messages.DeleteSubrange(0, messages.size() - kCapacity);
        areMessagesDeleted = true;
    }
    return areMessagesDeleted;
}

// Counts from scratch and doesn't call `unreadCountChanged_`; only `setMessageRead` reports a
// change.
void MessageStorage::countUnreadMessages() {
    for (const int category : kCategories) {
        const MessageList& messages = *findMessages(category);
        unreadCounts_[indexOfCategory(category)] =
            int(std::count_if(messages.begin(), messages.end(), [](const auto& message) { return message.unread(); }));
    }
}

int MessageStorage::numberOfMessagesForCategory(int category) const {
    const MessageList* const messages = findMessages(category);
    return messages ? messages->size() : 0;
}

int MessageStorage::countOfUnreadMessagesForCategory(int category) const {
    // Must be checked before the array access, since another category would give an index outside
    // `unreadCounts_`.
    const bool isKnownCategory = category >= message_data::SYSTEM && category <= message_data::FRIEND;
    return isKnownCategory ? unreadCounts_[indexOfCategory(category)] : 0;
}

MessageStorage::Message* MessageStorage::messageForIndex(int index, int category) {
    MessageList* const messages = findMessages(category);
    const bool isInRange = messages && index >= 0 && index < messages->size();
    // Points into the mailbox itself, so changes through it are part of the next save.
    return isInRange ? messages->Mutable(index) : nullptr;
}

int MessageStorage::indexForMessageId(std::uint32_t messageId, int category) const {
    const MessageList* const messages = findMessages(category);
    if (!messages) return -1;
    const auto it = std::find_if(messages->begin(), messages->end(),
                                 [&](const auto& message) { return message.message_id() == messageId; });
    return it == messages->end() ? -1 : int(it - messages->begin());
}

MessageStorage::Message* MessageStorage::messageForId(std::uint32_t messageId, int category) {
    // An ID that isn't found gives index -1, which `messageForIndex` turns into null.
    return messageForIndex(indexForMessageId(messageId, category), category);
}

void MessageStorage::setMessageRead(Message* message) {
    // A message that has already been read is left alone, so repeated calls lower the count only
    // once.
    if (!message || !message->unread()) return;
    message->set_unread(false);
    const int category = message->category();
    // Keeps the count from going below zero and the index within the array.
    if (countOfUnreadMessagesForCategory(category) == 0) return;  // also 0 for an unknown category
    // Lowered before the callback runs, so that a callback that asks for the count gets the new
    // value.
    const int unreadCount = --unreadCounts_[indexOfCategory(category)];
    if (unreadCountChanged_) unreadCountChanged_(category, unreadCount);
}

// The message must not be null. The parts are padded to two digits except for the year, as in
// "2000-01-02 03:04".
std::string MessageStorage::formattedSentDate(const Message* message) {
    const auto& date = message->date();
    char text[64];
    std::snprintf(text, sizeof text, "%d-%02d-%02d %02d:%02d", int(date.year()), int(date.month()), int(date.day()),
                  int(date.hour()), int(date.minute()));
    return text;
}

std::string MessageStorage::formattedMessage(const Message* message) {
    // The message carries only a class ID and parameters; its wording comes from the client's
    // templates and is put together anew on each call.
    const std::string textTemplate =
        asset_mgr::MessageTemplates::instance()->stringForClassId(message->message_class_id());
    return fillTemplate(textTemplate, message->parameters());
}

}  // namespace qorv::global_data
