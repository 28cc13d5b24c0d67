// Mail: the first messages for a new player, packages attached to messages, and messages between players.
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

constexpr unsigned kAnyText = 1;  // ID of a message template that consists of a single parameter

struct Sender {
    const char* name;
    unsigned vip = 0;
    unsigned playerId = 0;
};
constexpr Sender kZeus{"宙斯 || Zeus"}, kAthena{"雅典娜 || Athena"};
Sender senderFor(const Player& player) {
    return {player.status().name().c_str(), player.status().vip_level(), player.status().player_id()};
}
Sender senderFor(const Bot& bot) { return {bot.name.c_str(), bot.vipLevel, bot.playerId}; }
const Sender kHector = senderFor(*findBot(kHectorId)), kCassandra = senderFor(*findBot(kCassandraId));

// Packages attached to mail messages. The item table defines their contents. To open `kSupplies`, the client sends the
// class ID of the package. To open any other package, it sends the ID of the message.
constexpr unsigned kStarterPack = 17045, kSupplies = 17047, kGoldenChest = 17014;

struct Letter {
    MessageCategory category;
    MessageType type;
    Sender sender;
    unsigned text;  // ID of the message template
    std::vector<std::pair<const char*, const char*>> parameters;
    unsigned unknownId = 0;
    bool hasBattle = false;  // whether the message reports an attack by the sender
};
/// New players receive one mail message of each kind, so that they can try them all. The client shows the last one at
/// the top.
const Letter kLetters[] = {
    {SYSTEM, ARENA_EVENT, kHector, 4, {{"{player}", kHector.name}}, 0, true},
    {SYSTEM, REVENGE_REQUEST, kCassandra, 5, {{"{player}", kCassandra.name}}, 0, true},
    {REWARD, DELIVER_ITEM_DYNAMIC, kAthena, 3, {{"{count}", "1"}, {"{item}", "金宝箱 || Golden Chest"}}, kGoldenChest},
    {REWARD, DELIVER_ITEM, kAthena, 3, {{"{count}", "1"}, {"{item}", "远征补给 || Expedition Supplies"}}, kSupplies},
    {REWARD,
     DELIVER_ITEM_DYNAMIC,
     kAthena,
     3,
     {{"{count}", "1"}, {"{item}", "新手礼包 || Starter Pack"}},
     kStarterPack},
    {FRIEND, FRIEND_REQUEST, kCassandra, 2, {{"{player}", kCassandra.name}}, 1},
    {FRIEND,
     PLAIN_TEXT,
     kHector,
     kAnyText,
     {{"{content}", "今晚一起攻打黑铁之门吗？ || Shall we storm the Iron Gate tonight?"}},
     kHector.playerId},
    {SYSTEM,
     PLAIN_TEXT,
     kZeus,
     kAnyText,
     {{"{content}", "欢迎来到诸神的战场。 || Welcome to the battlefield of the gods."}}},
};

Message& addMail(const World& world, PlayerState& to, const Letter& letter) {
    const unsigned last = to.mails().empty() ? 0 : to.mails().rbegin()->message_id();
    Message& mail = *to.add_mails();
    mail.set_message_id(last + 1);
    mail.set_category(letter.category);
    mail.set_type(letter.type);
    mail.set_sender_name(world.text(letter.sender.name));
    mail.set_sender_vip_level(letter.sender.vip);
    mail.set_message_class_id(letter.text);
    *mail.mutable_date() = dateOf(world.now());
    for (const auto& [key, value] : letter.parameters) {
        auto& parameter = *mail.add_parameters();
        parameter.set_key(key);
        parameter.set_value(world.text(value));
    }
    if (letter.unknownId != 0) mail.set_unknown_id(letter.unknownId);
    if (!letter.hasBattle) return mail;
    const unsigned playerId = to.player().status().player_id();
    mail.set_fight_replay_url("battle-" + std::to_string(playerId) + "-" + std::to_string(mail.message_id()));
    mail.set_fight_replay_player_id(playerId);
    return mail;
}

void fetch(CallContext& context, const MessageGetInput& input, MessageGetOutput& output) {
    if (!context.state) return;
    for (Message& mail : *context.state->mutable_mails()) {
        mail.set_unread(false);
        if (mail.message_id() <= input.data().last_message_id()) continue;
        Message& sent = *output.add_messages();
        sent = mail;
        sent.clear_unread();
        if (mail.has_fight_replay_url())
            sent.set_fight_replay_url(context.world.addressOfFile(mail.fight_replay_url()));
    }
}

/// Returns the mail message that contains this package, or null if there is none. Prefers messages whose package hasn't
/// been opened yet.
Message* findPackage(PlayerState& state, unsigned id) {
    Message* opened = nullptr;
    for (Message& mail : *state.mutable_mails()) {
        const bool isMeant = mail.type() == DELIVER_ITEM_DYNAMIC
                                 ? mail.message_id() == id
                                 : mail.type() == DELIVER_ITEM && mail.unknown_id() == id;
        if (isMeant && !mail.handled()) return &mail;
        if (isMeant) opened = &mail;
    }
    return opened;
}

/// Returns the items that the player receives from a package. A chest isn't opened, but comes with its key.
google::protobuf::RepeatedPtrField<Looted> contentsOf(const Item::Information& package) {
    constexpr unsigned kGoldenKey = 17010;
    if (package.item_class_id() != kGoldenChest) return package.rewards();
    google::protobuf::RepeatedPtrField<Looted> contents;
    for (const unsigned itemClassId : {kGoldenChest, kGoldenKey}) {
        Looted& item = *contents.Add();
        item.set_looted_type(qorv::pb::entity::common::ITEM);
        item.set_item_class_id(itemClassId);
        item.set_quantity(1);
    }
    return contents;
}

void openPackage(CallContext& context, const PackageOpenInput& input, PackageOpenOutput& output) {
    const unsigned id = input.data().misc_class_id();
    Message* const mail = context.state ? findPackage(*context.state, id) : nullptr;
    if (!mail && context.player) return openOwnPack(context, id, output);
    const auto& items = context.world.tables.get<Item::All>().items();
    const auto* const package = mail ? find(items, &Item::Information::item_class_id, mail->unknown_id()) : nullptr;
    if (!package) return context.refuse(output, kNotPossible, "没有这份礼物 || Gift not found");

    const auto contents = contentsOf(*package);
    *output.mutable_data()->mutable_items() = contents;
    if (mail->handled()) return;
    for (const Looted& item : contents) giveItems(*context.player, item.item_class_id(), item.quantity());
    mail->set_handled(true);
}

/// Saves the battle that a mail message reports. It can't be computed later, because both teams may have changed by
/// then.
void keepBattle(PlayerState& to, const Message& mail, const Replay& battle) {
    SavedBattle& saved = *to.add_battles();
    saved.set_file_name(mail.fight_replay_url());
    saved.set_replay(qorv::pb::serialize(battle));
}

void write(const World& world, PlayerState& to, const Sender& sender, const char* text) {
    addMail(world, to, {FRIEND, PLAIN_TEXT, sender, kAnyText, {{"{content}", text}}, sender.playerId});
}

/// Sends a message to another player on the same server. Bots reply to messages.
void send(CallContext& context, const MessageSendInput& input, MessageSendOutput&) {
    if (!context.player) return;
    const unsigned receiver = input.data().to_player_id();
    if (PlayerState* const to = context.world.findPlayerById(context.serverId, receiver))
        write(context.world, *to, senderFor(*context.player), input.data().content().c_str());
    else if (const Bot* const bot = findBot(receiver))
        write(context.world, *context.state, senderFor(*bot),
              "收到！战场上见。 || Got it! See you on the battlefield.");
}

}  // namespace

void sendFirstMails(const World& world, PlayerState& to) {
    for (const Letter& letter : kLetters) {
        const Message& mail = addMail(world, to, letter);
        if (!letter.hasBattle) continue;
        const Player attacker = playerFor(*findBot(letter.sender.playerId), world);
        keepBattle(to, mail, duel(attacker, to.player(), world.tables, mail.message_id()));
    }
}

void reportAttack(World& world, PlayerState& to, const Player& attacker, const Replay& battle) {
    const Sender sender = senderFor(attacker);
    const Letter letter{SYSTEM, ARENA_EVENT, sender, 4, {{"{player}", sender.name}}, 0, true};
    keepBattle(to, addMail(world, to, letter), battle);
}

std::string battleOfMail(World& world, const std::string& fileName) {
    for (const Account& account : world.state.accounts()) {
        for (const PlayerState& to : account.players()) {
            const auto* const saved = find(to.battles(), &SavedBattle::file_name, fileName);
            if (saved) return saved->replay();
            // Older versions didn't save the battles that mail messages report. Compute the battle from the current
            // teams instead.
            const Message* const mail = find(to.mails(), &Message::fight_replay_url, fileName);
            const auto attacker = mail ? findAnyPlayer(world, to.server_id(), mail->unknown_id()) : std::nullopt;
            if (attacker) return qorv::pb::serialize(duel(*attacker, to.player(), world.tables, mail->message_id()));
        }
    }
    return "";
}

void addMails(World& world) {
    world.handle<MessageGetInput, MessageGetOutput>("UserData/MessageGet", fetch);
    world.handle<MessageSendInput, MessageSendOutput>("UserData/MessageSend", send);
    world.handle<PackageOpenInput, PackageOpenOutput>("UserData/PackageOpen", openPackage);
}

}  // namespace sandbox
