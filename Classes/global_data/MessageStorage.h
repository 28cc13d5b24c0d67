// The player's mailbox: what the server has sent stays on the device.
#pragma once
#include <array>
#include <functional>

#include "Entity/Game/MessageData/Message.pb.h"
#include "global_data/LoginFile.h"

namespace qorv::global_data {

/// The last hundred mails of each category. Changes are kept by `save`, which whoever makes them calls afterwards.
class MessageStorage : private LoginFile {
public:
    using Message = pb::entity::game::message_data::Message;

    /// That of the current player.
    static MessageStorage& instance();

    void save() { saveFile(); }
    void putMessages(const google::protobuf::RepeatedPtrField<Message>& messages);
    std::uint32_t lastMessageId() const { return mailbox_.last_message_id(); }
    int numberOfMessagesForCategory(int category) const;
    int countOfUnreadMessagesForCategory(int category) const;
    /// Null behind the end.
    Message* messageForIndex(int index, int category);
    /// -1 when it is not there.
    int indexForMessageId(std::uint32_t messageId, int category) const;
    /// Null when it is not there. Whoever waits for an answer about a mail looks it up again: the lists change.
    Message* messageForId(std::uint32_t messageId, int category);
    void setMessageRead(Message* message);
    static std::string formattedSentDate(const Message* message);
    static std::string formattedMessage(const Message* message);

    /// Mails that wait on the server.
    std::uint32_t newMessageCount_ = 0;
    std::function<void(int category, int unread)> unreadCountChanged_;

private:
    using MessageList = google::protobuf::RepeatedPtrField<Message>;
    MessageStorage() : LoginFile(mailbox_, LateFile::kReplaces) {}
    void loginChanged() override { newMessageCount_ = 0; }
    void contentChanged() override;
    /// Null, with a line in the log, for another category.
    MessageList* list(int category);
    const MessageList* list(int category) const { return const_cast<MessageStorage*>(this)->list(category); }
    static void putMessageToList(const Message& message, MessageList& list);
    bool checkCapacity();
    void countUnreadMessages();

    Message::LocalStorage mailbox_;
    std::array<int, 3> unread_{};  // system, reward, friend
};

}  // namespace qorv::global_data
