// Mail: the welcome messages for new players, packages attached to messages, and messages between players.
#include "Contract/Game/UserData/MessageGetInput.pb.h"
#include "Contract/Game/UserData/MessageGetOutput.pb.h"
#include "Contract/Game/UserData/MessageSendInput.pb.h"
#include "Contract/Game/UserData/MessageSendOutput.pb.h"
#include "Contract/Game/UserData/PackageOpenInput.pb.h"
#include "Contract/Game/UserData/PackageOpenOutput.pb.h"
#include "protobuf/Messages.h"
#include "sandbox/Battles.h"
#include "sandbox/Bots.h"

namespace sandbox {

using namespace qorv::pb::entity::game::message_data;
using qorv::pb::entity::common::Looted;
using qorv::pb::entity::game::battle_data::Replay;
using qorv::pb::entity::game::user_data::Item;
using namespace qorv::pb::contract::game::user_data;

namespace {

// IDs of message templates. The plain text template consists of a single parameter.
constexpr unsigned kPlainTextTemplate = 1, kFriendRequestTemplate = 2, kPackageTemplate = 3, kArenaAttackTemplate = 4,
                   kRobberyTemplate = 5;

struct Sender {
    const char* name;
    unsigned vipLevel = 0;
    unsigned playerId = 0;
};
constexpr Sender kZeus{"宙斯 || Zeus"}, kAthena{"雅典娜 || Athena"};
Sender createSender(const Player& player) {
    return {player.status().name().c_str(), player.status().vip_level(), player.status().player_id()};
}
Sender createSender(const Bot& bot) { return {bot.name.c_str(), bot.vipLevel, bot.playerId}; }
const Sender kHector = createSender(*findBot(kHectorId)), kCassandra = createSender(*findBot(kCassandraId));

// Packages attached to mail messages. The item table defines their contents. To open a package, the client sends the ID
// of the mail message, or for `kSupplies` the class ID of the package.
constexpr unsigned kStarterPack = 17045, kSupplies = 17047, kGoldenChest = 17014;

struct MailContent {
    MessageCategory category;
    MessageType type;
    Sender sender;
    unsigned templateId;
    std::vector<std::pair<const char*, const char*>> parameters;  // keys and values for the template
    unsigned unknownId = 0;  // ID of the package, sender or friend request, depending on `type`
    bool hasReplay = false;  // whether the message links to the replay of an attack by the sender
};
/// New players receive one mail message of each kind, so that they can try them all. The client shows the last one at
/// the top.
const MailContent kWelcomeMails[] = {
    {SYSTEM, ARENA_EVENT, kHector, kArenaAttackTemplate, {{"{player}", kHector.name}}, 0, true},
    {SYSTEM, REVENGE_REQUEST, kCassandra, kRobberyTemplate, {{"{player}", kCassandra.name}}, 0, true},
    {REWARD,
     DELIVER_ITEM_DYNAMIC,
     kAthena,
     kPackageTemplate,
     {{"{count}", "1"}, {"{item}", "金宝箱 || Golden Chest"}},
     kGoldenChest},
    {REWARD,
     DELIVER_ITEM,
     kAthena,
     kPackageTemplate,
     {{"{count}", "1"}, {"{item}", "远征补给 || Expedition Supplies"}},
     kSupplies},
    {REWARD,
     DELIVER_ITEM_DYNAMIC,
     kAthena,
     kPackageTemplate,
     {{"{count}", "1"}, {"{item}", "新手礼包 || Starter Pack"}},
     kStarterPack},
    {FRIEND, FRIEND_REQUEST, kCassandra, kFriendRequestTemplate, {{"{player}", kCassandra.name}}, 1},
    {FRIEND,
     PLAIN_TEXT,
     kHector,
     kPlainTextTemplate,
     {{"{content}", "今晚一起攻打黑铁之门吗？ || Shall we storm the Iron Gate tonight?"}},
     kHector.playerId},
    {SYSTEM,
     PLAIN_TEXT,
     kZeus,
     kPlainTextTemplate,
     {{"{content}", "欢迎来到诸神的战场。 || Welcome to the battlefield of the gods."}}},
};

Message& addMail(const World& world, PlayerState& recipient, const MailContent& content) {
    const unsigned lastId = recipient.mails().empty() ? 0 : recipient.mails().rbegin()->message_id();
    Message& mail = *recipient.add_mails();
    mail.set_message_id(lastId + 1);
    mail.set_category(content.category);
    mail.set_type(content.type);
    mail.set_sender_name(world.localize(content.sender.name));
    mail.set_sender_vip_level(content.sender.vipLevel);
    mail.set_message_class_id(content.templateId);
    *mail.mutable_date() = toLocalDate(world.now());
    for (const auto& [key, value] : content.parameters) {
        auto& parameter = *mail.add_parameters();
        parameter.set_key(key);
        parameter.set_value(world.localize(value));
    }
    if (content.unknownId != 0) mail.set_unknown_id(content.unknownId);
    if (!content.hasReplay) return mail;
    const unsigned recipientId = recipient.player().status().player_id();
    mail.set_fight_replay_url("battle-" + std::to_string(recipientId) + "-" + std::to_string(mail.message_id()));
    mail.set_fight_replay_player_id(recipientId);
    return mail;
}

void fetchMails(CallContext& context, const MessageGetInput& input, MessageGetOutput& output) {
    if (!context.playerState) return;
    for (Message& mail : *context.playerState->mutable_mails()) {
        mail.set_unread(false);
        if (mail.message_id() <= input.data().last_message_id()) continue;
        Message& message = *output.add_messages();
        message = mail;
        message.clear_unread();  // the client treats a message without this field as unread
        if (mail.has_fight_replay_url())
            message.set_fight_replay_url(context.world.getFileUrl(mail.fight_replay_url()));
    }
}

/// Returns the mail message that contains this package, or null if there is none. `DELIVER_ITEM` messages are
/// identified by the class ID of their package, so several messages can match. Prefers one whose package hasn't been
/// opened yet.
Message* findMailWithPackage(PlayerState& state, unsigned packageOrMessageId) {
    Message* openedMail = nullptr;
    for (Message& mail : *state.mutable_mails()) {
        const bool hasPackage = (mail.type() == DELIVER_ITEM_DYNAMIC && mail.message_id() == packageOrMessageId) ||
                                (mail.type() == DELIVER_ITEM && mail.unknown_id() == packageOrMessageId);
        if (!hasPackage) continue;
        if (!mail.handled()) return &mail;
        openedMail = &mail;
    }
    return openedMail;
}

/// Returns the items that the player receives from a package. A chest is given unopened, together with its key.
google::protobuf::RepeatedPtrField<Looted> contentsOf(const Item::Information& package) {
    constexpr unsigned kGoldenKey = 17010;
    if (package.item_class_id() != kGoldenChest) return package.rewards();
    google::protobuf::RepeatedPtrField<Looted> contents;
    for (const unsigned itemClassId : {kGoldenChest, kGoldenKey})
        *contents.Add() = createReward(qorv::pb::entity::common::ITEM, itemClassId, 1);
    return contents;
}

void openPackage(CallContext& context, const PackageOpenInput& input, PackageOpenOutput& output) {
    const unsigned packageOrMessageId = input.data().misc_class_id();
    Message* const mail = context.playerState ? findMailWithPackage(*context.playerState, packageOrMessageId) : nullptr;
    // The package may also be an item in the player's backpack.
    if (!mail && context.player) return openPackItem(context, packageOrMessageId, output);
    const auto& items = context.world.tables.get<Item::All>().items();
    const auto* const package = mail ? find(items, &Item::Information::item_class_id, mail->unknown_id()) : nullptr;
    if (!package) return context.fail(output, kInvalidRequest, "没有这份礼物 || Gift not found");

    const auto contents = contentsOf(*package);
    *output.mutable_data()->mutable_items() = contents;
    if (mail->handled()) return;  // the player has already opened it, for example on another device
    for (const Looted& item : contents) giveItems(*context.player, item.item_class_id(), item.quantity());
    mail->set_handled(true);
}

/// Saves the replay of the battle that a mail message reports. It can't be computed later, because both teams may have
/// changed by then.
void saveReplay(PlayerState& recipient, const Message& mail, const Replay& replay) {
    SavedBattle& savedBattle = *recipient.add_battles();
    savedBattle.set_file_name(mail.fight_replay_url());
    savedBattle.set_replay(qorv::pb::serialize(replay));
}

void sendText(const World& world, PlayerState& recipient, const Sender& sender, const char* text) {
    addMail(world, recipient, {FRIEND, PLAIN_TEXT, sender, kPlainTextTemplate, {{"{content}", text}}, sender.playerId});
}

/// Sends a message to another player on the same server. Bots reply to messages.
void sendMessage(CallContext& context, const MessageSendInput& input, MessageSendOutput&) {
    if (!context.player) return;
    const unsigned recipientId = input.data().to_player_id();
    if (PlayerState* const recipient = context.world.findPlayerById(context.serverId, recipientId))
        sendText(context.world, *recipient, createSender(*context.player), input.data().content().c_str());
    else if (const Bot* const bot = findBot(recipientId))
        sendText(context.world, *context.playerState, createSender(*bot),
                 "收到！战场上见。 || Got it! See you on the battlefield.");
}

}  // namespace

void sendWelcomeMails(const World& world, PlayerState& recipient) {
    for (const MailContent& content : kWelcomeMails) {
        const Message& mail = addMail(world, recipient, content);
        if (!content.hasReplay) continue;
        const Player attacker = createBotPlayer(*findBot(content.sender.playerId), world);
        saveReplay(recipient, mail, duel(attacker, recipient.player(), world.tables, mail.message_id()));
    }
}

void sendAttackReport(World& world, PlayerState& recipient, const Player& attacker, const Replay& replay) {
    const Sender sender = createSender(attacker);
    const MailContent content{.category = SYSTEM,
                              .type = ARENA_EVENT,
                              .sender = sender,
                              .templateId = kArenaAttackTemplate,
                              .parameters = {{"{player}", sender.name}},
                              .hasReplay = true};
    const Message& mail = addMail(world, recipient, content);
    saveReplay(recipient, mail, replay);
}

std::string findMailReplay(World& world, const std::string& fileName) {
    for (const Account& account : world.state.accounts()) {
        for (const PlayerState& recipient : account.players()) {
            const auto* const savedBattle = find(recipient.battles(), &SavedBattle::file_name, fileName);
            if (savedBattle) return savedBattle->replay();
            // Mail from older versions has no saved replay. Compute the battle from the current teams instead.
            const Message* const mail = find(recipient.mails(), &Message::fight_replay_url, fileName);
            const auto attacker =
                mail ? findPlayerOrBot(world, recipient.server_id(), mail->unknown_id()) : std::nullopt;
            if (attacker)
                return qorv::pb::serialize(duel(*attacker, recipient.player(), world.tables, mail->message_id()));
        }
    }
    return "";
}

void registerMailsHandlers(World& world) {
    world.registerHandler<MessageGetInput, MessageGetOutput>("UserData/MessageGet", fetchMails);
    world.registerHandler<MessageSendInput, MessageSendOutput>("UserData/MessageSend", sendMessage);
    world.registerHandler<PackageOpenInput, PackageOpenOutput>("UserData/PackageOpen", openPackage);
}

}  // namespace sandbox
