#include "sandbox/Operations.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "Contract/System/Passport/BindUserInput.pb.h"
#include "Contract/System/Passport/BindUserOutput.pb.h"
#include "Entity/Common/ContactMessage.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"

namespace sandbox {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::MessageLite;
using qorv::pb::contract::system::passport::BindUserInput;
using qorv::pb::contract::system::passport::BindUserOutput;
using qorv::pb::entity::common::ContactMessage;
using qorv::pb::entity::game::event_data::EventList;

namespace {

constexpr Operation kOperations[] = {
    {"Package/VersionCheck", "system.package.VersionCheck"},
    {"Passport/Retrieve", "system.passport.Retrieve"},
    {"Passport/Login", "system.passport.Login"},
    {"Passport/BindUser", "system.passport.BindUser"},
    {"game/Enter", "game.server.GameEnter"},
    {"UserData/BarPolicy", "game.server.BarPolicy"},
    {"Config/GetNewsboard", "game.server.NewsBoard"},
    {"Battle/fight", "game.battle_data.Battle"},
    {"Fighting/fight", "game.battle_data.Battle"},
    {"Battle/LevelChallenge", "game.battle_data.LevelChallenge"},
    {"Battle/ArenaRank", "game.battle_data.ArenaRank"},
    {"UserData/FormationInspect", "game.battle_data.FormationInspect"},
    {"Battle/LevelBonusDraw", "game.battle_data.LevelBonusDraw"},
    {"Battle/LevelClear", "game.battle_data.LevelClear"},
    {"Battle/LevelReset", "game.battle_data.LevelReset"},
    {"Config/RandomPlayerNamesGet", "game.config.RandomPlayerNamesGet"},
    {"Game/CampaignGet", "game.campaign_data.CampaignGet"},
    {"UserData/PlayerCreate", "game.user_data.PlayerCreate"},
    {"UserData/PlayerFormationSet", "game.user_data.PlayerFormationSet"},
    {"UserData/HeroSwitch", "game.user_data.HeroSwitch"},
    {"UserData/HeroEquip", "game.user_data.HeroEquip"},
    {"UserData/HeroInherit", "game.user_data.HeroInherit"},
    {"UserData/HeroSummon", "game.user_data.HeroSummon"},
    {"UserData/HeroSurmount", "game.user_data.HeroSurmount"},
    {"UserData/HeroDrawNew", "game.user_data.HeroDraw", "game.user_data.HeroDrawNew"},
    {"UserData/EquipmentRefine", "game.user_data.EquipmentRefine"},
    {"UserData/EquipmentSell", "game.user_data.EquipmentSell"},
    {"UserData/EquipmentUpgrade", "game.user_data.EquipmentUpgrade"},
    {"UserData/SkillEquip", "game.user_data.SkillEquip"},
    {"UserData/SkillUpgrade", "game.user_data.SkillUpgrade"},
    {"UserData/SoulStarUpgrade", "game.user_data.SoulStarUpgrade"},
    {"UserData/PlayerDelete", "game.user_data.PlayerDelete"},
    {"UserData/PackageOpen", "game.user_data.PackageOpen"},
    {"UserData/HeroDevelop", "game.user_data.HeroDevelop"},
    {"UserData/HeroDevelopConfirm", "game.user_data.HeroDevelopConfirm"},
    {"UserData/Archive", "game.user_data.Archive"},
    {"UserData/ItemUse", "game.user_data.ItemUse"},
    {"UserData/ItemSell", "game.user_data.ItemSell"},
    {"UserData/HeroExpItemUse", "game.user_data.HeroExpItemUse"},
    {"UserData/DataSync", "game.user_data.DataSync"},
    {"UserData/MessageGet", "game.user_data.MessageGet"},
    {"UserData/MessageSend", "game.user_data.MessageSend"},
    {"UserData/Redeem", "game.user_data.Redeem"},
    {"UserData/OnlineRewardGet", "game.user_data.OnlineRewardGet"},
    {"UserData/Feedback", "game.user_data.Feedback"},
    {"UserData/HeroGet", "game.user_data.HeroGet"},
    {"UserData/FormationRefresh", "game.user_data.FormationRefresh"},
    {"UserData/DailyTask", "game.user_data.DailyTask"},
    {"UserData/DailyTaskBonusGet", "game.user_data.DailyTaskBonusGet"},
    {"UserData/DrawCardUseNew", "game.user_data.DrawCardUse", "game.user_data.DrawCardUseNew"},
    {"UserData/ForgeCooldown", "game.user_data.ForgeCooldown"},
    {"UserData/ForgeStatusGet", "game.user_data.ForgeStatusGet"},
    {"UserData/GoldExchange", "game.user_data.GoldExchange"},
    {"UserData/SkillSynthesis", "game.user_data.SkillSynthesis"},
    {"UserData/EquipmentSynthesis", "game.user_data.EquipmentSynthesis"},
    {"UserData/Purchase", "game.shop_data.Purchase"},
    {"Payment/ChargeOptions", "game.shop_data.ChargeOptions"},
    {"Payment/CreateOrderPb", "game.shop_data.OrderCreate"},
    {"Friendship/FellowList", "game.friendship.FellowList"},
    {"Friendship/Find", "game.friendship.FriendFind"},
    {"Friendship/Establish", "game.friendship.FriendshipEstablish"},
    {"Friendship/FriendRequest", "game.friendship.FriendshipRequest"},
    {"Friendship/Remove", "game.friendship.FriendshipRemove"},
    {"Activity/ActivityRefresh", "game.activity.ActivityRefresh"},
    {"Activity/HolyWineDrink", "game.activity.HolyWineDrink"},
    {"Activity/SoulSacrifice", "game.activity.SoulSacrifice"},
    {"Activity/CardLottery", "game.activity.CardLottery"},
    {"BloodBattle/Enter", "game.activity.BloodBattleEnter"},
    {"BloodBattle/Fight", "game.activity.BloodBattleFight"},
    {"BloodBattle/AdditionChoose", "game.activity.BloodBattleAdditionChoose"},
    {"BloodBattle/DailyRank", "game.activity.BloodBattleRank"},
    {"Activity/GoldenApple", "game.activity.GoldenApple"},
    {"Activity/GoldenAppleLottery", "game.activity.GoldenAppleLottery"},
    {"Activity/GoldenAppleRank", "game.activity.GoldenAppleRank"},
    {"StyxFerry/Enter", "game.activity.StyxEnter"},
    {"StyxFerry/Ferry", "game.activity.StyxFerry"},
    {"StyxFerry/Rank", "game.activity.StyxFerryRank"},
    {"StyxFerry/Rob", "game.activity.StyxRob"},
    {"StyxFerry/BoxGain", "game.activity.StyxTreasureBoxGain"},
    {"StyxFerry/BoxList", "game.activity.StyxTreasureBoxList"},
    {"StyxFerry/Reach", "game.activity.StyxReach"},
    {"StyxFerry/BoxOpen", "game.activity.StyxTreasureBoxOpen"},
    {"UserData/MonthlyCardUse", "game.user_data.MonthlyCardUse"},
    {"Promotion/CodeRedeem", "game.promotion.CodeRedeem"},
    {"Market/MarketInfo", "game.market.MarketInfo"},
    {"Market/MarketPurchase", "game.market.MarketPurchase"},
    {"Market/MarketReset", "game.market.MarketReset"},
    {"ConditionalCampaign/Info", "game.conditional_campaign.ConditionalCampaignInfo"},
    {"ConditionalCampaign/Challenge", "game.conditional_campaign.ConditionalCampaignChallenge"},
    {"ConditionalCampaign/Clear", "game.conditional_campaign.ConditionalCampaignClear"},
};

std::unique_ptr<MessageLite> createMessage(const std::string& name) {
    // These two messages are generated for the lite runtime, so the descriptor pool doesn't contain them.
    if (name == BindUserInput().GetTypeName()) return std::make_unique<BindUserInput>();
    if (name == BindUserOutput().GetTypeName()) return std::make_unique<BindUserOutput>();
    const auto* descriptor = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(name);
    if (!descriptor) {
        std::fprintf(stderr, "sandbox/Operations.cpp names %s, which no schema has.\n", name.c_str());
        std::_Exit(1);
    }
    return std::unique_ptr<MessageLite>(
        google::protobuf::MessageFactory::generated_factory()->GetPrototype(descriptor)->New());
}

/// Recursively sets every missing required field to its default value.
void completeMessage(Message& message) {
    const auto* reflection = message.GetReflection();
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* field = message.GetDescriptor()->field(i);
        if (field->is_required() && !reflection->HasField(message, field)) setDefault(message, field);
        if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) continue;
        if (field->is_repeated()) {
            for (int index = 0; index < reflection->FieldSize(message, field); ++index)
                completeMessage(*reflection->MutableRepeatedMessage(&message, field, index));
        } else if (reflection->HasField(message, field)) {
            completeMessage(*reflection->MutableMessage(&message, field));
        }
    }
}

}  // namespace

std::string Operation::inputName() const { return std::string("qorv.pb.contract.") + messageName + "Input"; }
std::string Operation::outputName() const {
    return std::string("qorv.pb.contract.") + (output ? output : messageName) + "Output";
}
std::unique_ptr<MessageLite> Operation::createInput() const { return createMessage(inputName()); }
std::unique_ptr<MessageLite> Operation::createOutput() const { return createMessage(outputName()); }
bool Operation::isGatewayOperation() const { return std::string_view(messageName).starts_with("system."); }

const Operation* findOperation(std::string_view path) {
    const auto* it = std::find_if(std::begin(kOperations), std::end(kOperations),
                                  [&](const Operation& operation) { return operation.path == path; });
    return it == std::end(kOperations) ? nullptr : it;
}

void setDefault(Message& message, const FieldDescriptor* field) {
    const auto* reflection = message.GetReflection();
    switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
            return reflection->SetInt32(&message, field, field->default_value_int32());
        case FieldDescriptor::CPPTYPE_INT64:
            return reflection->SetInt64(&message, field, field->default_value_int64());
        case FieldDescriptor::CPPTYPE_UINT32:
            return reflection->SetUInt32(&message, field, field->default_value_uint32());
        case FieldDescriptor::CPPTYPE_UINT64:
            return reflection->SetUInt64(&message, field, field->default_value_uint64());
        case FieldDescriptor::CPPTYPE_DOUBLE:
            return reflection->SetDouble(&message, field, field->default_value_double());
        case FieldDescriptor::CPPTYPE_FLOAT:
            return reflection->SetFloat(&message, field, field->default_value_float());
        case FieldDescriptor::CPPTYPE_BOOL:
            return reflection->SetBool(&message, field, field->default_value_bool());
        case FieldDescriptor::CPPTYPE_ENUM:
            return reflection->SetEnum(&message, field, field->default_value_enum());
        case FieldDescriptor::CPPTYPE_STRING:
            return reflection->SetString(&message, field, field->default_value_string());
        case FieldDescriptor::CPPTYPE_MESSAGE:
            reflection->MutableMessage(&message, field);
    }
}

void fillRequiredFields(MessageLite& message) {
    if (auto* fullMessage = dynamic_cast<Message*>(&message)) return completeMessage(*fullMessage);
    // `BindUserOutput` is generated for the lite runtime, but the messages in its fields aren't.
    if (auto* bindUserOutput = dynamic_cast<BindUserOutput*>(&message)) {
        completeMessage(*bindUserOutput->mutable_contact());
        if (bindUserOutput->has_data() && bindUserOutput->data().has_token())
            completeMessage(*bindUserOutput->mutable_data()->mutable_token());
    }
}

int resultCodeOf(const MessageLite& output) {
    const auto* const fullMessage = dynamic_cast<const Message*>(&output);
    // `BindUserOutput` is the only response that is generated for the lite runtime.
    if (!fullMessage) return static_cast<const BindUserOutput&>(output).contact().code();
    const auto* const resultField = fullMessage->GetDescriptor()->FindFieldByName("contact");
    const auto& result = fullMessage->GetReflection()->GetMessage(*fullMessage, resultField);
    return static_cast<const ContactMessage&>(result).code();
}

EventList* eventsOf(MessageLite& output) {
    auto* const fullMessage = dynamic_cast<Message*>(&output);
    if (!fullMessage) return nullptr;
    const auto* const eventsField = fullMessage->GetDescriptor()->FindFieldByName("events");
    if (!eventsField || eventsField->message_type() != EventList::descriptor()) return nullptr;
    return static_cast<EventList*>(fullMessage->GetReflection()->MutableMessage(fullMessage, eventsField));
}

}  // namespace sandbox
