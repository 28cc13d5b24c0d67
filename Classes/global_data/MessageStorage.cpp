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
constexpr int kCapacity = 100;
constexpr std::array kCategories = {message_data::SYSTEM, message_data::REWARD, message_data::FRIEND};

pb::entity::common::Date now() {
    const std::tm local = engine::localTime();
    pb::entity::common::Date date;
    net::remote_api::builder::entity::common::DateBuilder::output(&date, &local);
    return date;
}
}  // namespace

MessageStorage& MessageStorage::instance() {
    static MessageStorage storage;
    storage.openFile(nameForPlayer(Login::current(), ".msgs"));
    return storage;
}

void MessageStorage::contentChanged() {
    if (!mailbox_.has_owner_user_id()) {
        mailbox_.set_last_message_id(0);
        mailbox_.set_owner_user_id(AccountManager::instance().userId_);
        *mailbox_.mutable_sync_time() = now();
    }
    if (checkCapacity()) save();
    countUnreadMessages();
}

MessageStorage::MessageList* MessageStorage::list(int category) {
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
        if (MessageList* const found = list(message.category())) putMessageToList(message, *found);
        mailbox_.set_last_message_id(std::max(mailbox_.last_message_id(), message.message_id()));
    }
    newMessageCount_ = 0;
    checkCapacity();
    countUnreadMessages();
    *mailbox_.mutable_sync_time() = now();
}

void MessageStorage::putMessageToList(const Message& message, MessageList& list) {
    for (Message& held : list) {
        if (held.message_id() != message.message_id()) continue;
        LOG_INFO("Warning! message id %u already in the storage!", message.message_id());
        held = message;
        return;
    }
    *list.Add() = message;
}

/// Deletes the oldest messages of each category that exceeds the capacity. Returns whether any messages were deleted.
bool MessageStorage::checkCapacity() {
    bool isShortened = false;
    for (const int category : kCategories) {
        MessageList& messages = *list(category);
        if (messages.size() <= kCapacity) continue;
        LOG_INFO("Message size (%u) reached capacity!", unsigned(messages.size()));
        messages.DeleteSubrange(0, messages.size() - kCapacity);
        isShortened = true;
    }
    return isShortened;
}

void MessageStorage::countUnreadMessages() {
    for (std::size_t at = 0; at < kCategories.size(); ++at) {
        const MessageList& messages = *list(kCategories[at]);
        unread_[at] =
            int(std::count_if(messages.begin(), messages.end(), [](const auto& mail) { return mail.unread(); }));
    }
}

int MessageStorage::numberOfMessagesForCategory(int category) const {
    const MessageList* const found = list(category);
    return found ? found->size() : 0;
}

int MessageStorage::countOfUnreadMessagesForCategory(int category) const {
    return category >= message_data::SYSTEM && category <= message_data::FRIEND ? unread_[std::size_t(category - 1)]
                                                                                : 0;
}

MessageStorage::Message* MessageStorage::messageForIndex(int index, int category) {
    MessageList* const found = list(category);
    return found && index >= 0 && index < found->size() ? found->Mutable(index) : nullptr;
}

int MessageStorage::indexForMessageId(std::uint32_t messageId, int category) const {
    const MessageList* const found = list(category);
    if (!found) return -1;
    const auto message =
        std::find_if(found->begin(), found->end(), [&](const auto& mail) { return mail.message_id() == messageId; });
    return message == found->end() ? -1 : int(message - found->begin());
}

MessageStorage::Message* MessageStorage::messageForId(std::uint32_t messageId, int category) {
    return messageForIndex(indexForMessageId(messageId, category), category);
}

void MessageStorage::setMessageRead(Message* message) {
    if (!message || !message->unread()) return;
    message->set_unread(false);
    const int category = message->category();
    if (countOfUnreadMessagesForCategory(category) == 0) return;
    const int unread = --unread_[std::size_t(category - 1)];
    if (unreadCountChanged_) unreadCountChanged_(category, unread);
}

std::string MessageStorage::formattedSentDate(const Message* message) {
    const auto& date = message->date();
    char text[64];
    std::snprintf(text, sizeof text, "%d-%02d-%02d %02d:%02d", int(date.year()), int(date.month()), int(date.day()),
                  int(date.hour()), int(date.minute()));
    return text;
}

std::string MessageStorage::formattedMessage(const Message* message) {
    return filledTemplate(asset_mgr::MessageTemplates::instance()->stringForClassId(message->message_class_id()),
                          message->parameters());
}

}  // namespace qorv::global_data
