#pragma once
#include <array>
#include <functional>

#include "Entity/Game/MessageData/Message.pb.h"
#include "global_data/PerLoginFile.h"

namespace qorv::global_data {

/// The player's mailbox. Stores the last hundred messages in each category on the device. Call `save` after adding or
/// changing messages.
class MessageStorage : private PerLoginFile {
public:
    using Message = pb::entity::game::message_data::Message;

    /// Returns the mailbox of the current player.
    static MessageStorage& instance();

    void save() { saveFile(); }
    void putMessages(const google::protobuf::RepeatedPtrField<Message>& messages);
    std::uint32_t lastMessageId() const { return mailbox_.last_message_id(); }
    int numberOfMessagesForCategory(int category) const;
    int countOfUnreadMessagesForCategory(int category) const;
    /// Returns null if the index is out of range.
    Message* messageForIndex(int index, int category);
    /// Returns -1 if there is no message with this ID.
    int indexForMessageId(std::uint32_t messageId, int category) const;
    /// Returns null if there is no message with this ID. Don't keep the pointer during a server call, because the
    /// mailbox may change. Look up the message again afterwards.
    Message* messageForId(std::uint32_t messageId, int category);
    void setMessageRead(Message* message);
    static std::string formattedSentDate(const Message* message);
    static std::string formattedMessage(const Message* message);

    /// Number of new messages that haven't been fetched from the server yet.
    std::uint32_t newMessageCount_ = 0;
    std::function<void(int category, int unreadCount)> unreadCountChanged_;

private:
    using MessageList = google::protobuf::RepeatedPtrField<Message>;
    MessageStorage() : PerLoginFile(mailbox_, ConflictPolicy::kReplace) {}
    void onLoginChanged() override { newMessageCount_ = 0; }
    void onContentChanged() override;
    /// Returns the messages in a category. Returns null and writes to the log if the category is unknown.
    MessageList* findMessages(int category);
    const MessageList* findMessages(int category) const {
        return const_cast<MessageStorage*>(this)->findMessages(category);
    }
    /// Adds the message. Replaces a stored message with the same ID.
    static void putMessageToList(const Message& message, MessageList& list);
    bool checkCapacity();
    void countUnreadMessages();

    Message::LocalStorage mailbox_;
    std::array<int, 3> unreadCounts_{};  // unread messages per category: system, reward, friend
};

}  // namespace qorv::global_data
