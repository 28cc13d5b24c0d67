// Request handlers for the news board and for the data sync, which refreshes the values that the client displays.
#include <algorithm>

#include "Contract/Game/Server/NewsBoardInput.pb.h"
#include "Contract/Game/Server/NewsBoardOutput.pb.h"
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/Shop.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::server;
using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::server::NewsItem;

namespace {

void writePlayerInfo(const CallContext& context, DataSyncPlayerInfo& info) {
    const auto& config = context.world.tables.get<ConfigMisc>();
    const auto secondsToNextPoint = [&](unsigned secondsPerPoint, std::int64_t lastPointAt) {
        return secondsPerPoint - unsigned(context.world.now() - lastPointAt);
    };
    info.set_current_energy(context.player->status().energy());
    info.set_current_morale(context.player->status().morale());
    info.set_player_energy_next_sync_seconds(
        secondsToNextPoint(config.player_energy_regenerate_seconds(), context.playerState->energy_regained_at()));
    info.set_player_morale_next_sync_seconds(
        secondsToNextPoint(config.player_morale_regenerate_seconds(), context.playerState->morale_regained_at()));
}

/// Writes the daily use limits of items, and how many uses are left today.
void writeItemLimits(const Player::Status& status, DataSyncItemUseLimitation& info) {
    const auto addLimit = [&](unsigned itemClassId, unsigned usedCount, unsigned maxCount) {
        auto& limit = *info.add_limitations();
        limit.set_item_class_id(itemClassId);
        limit.set_item_use_limit(maxCount);
        limit.set_item_use_balance(maxCount - usedCount);
    };
    // The protocol calls holy wine "holy water".
    addLimit(kHolyWine, status.holy_water_consumed_times(), status.holy_water_max_times());
    addLimit(kDrum, status.drum_consumed_times(), status.drum_max_times());
}

void writeUnreadMailCounts(const PlayerState& state, DataSyncMessageInfo& info) {
    using qorv::pb::entity::game::message_data::MessageCategory;
    const auto countUnreadMails = [&](MessageCategory category) {
        return unsigned(std::count_if(state.mails().begin(), state.mails().end(),
                                      [&](const auto& mail) { return mail.unread() && mail.category() == category; }));
    };
    info.set_message_count_system(countUnreadMails(MessageCategory::SYSTEM));
    info.set_message_count_reward(countUnreadMails(MessageCategory::REWARD));
    info.set_message_count_friend(countUnreadMails(MessageCategory::FRIEND));
}

void writeOnlineReward(const CallContext& context, DataSyncOnlineRewardInfo& info) {
    const OnlineReward& reward = context.playerState->online_reward();
    info.set_total_second(reward.total_second());
    info.set_remaining_second(unsigned(std::max<std::int64_t>(0, reward.ready_at() - context.world.now())));
    info.set_reward_left_times(reward.left_times());
}

void syncData(CallContext& context, const DataSyncInput& input, DataSyncOutput& output) {
    auto& result = *output.mutable_result();
    if (!context.player) return;  // without a player, the response only contains default values
    // The client only syncs after it has entered the town, so it must have received the login reward.
    context.playerState->set_is_login_reward_seen(true);
    const auto isRequested = [&](DataSyncInputData::SyncType type) {
        const auto& types = input.data().sync_type_list();
        return std::find(types.begin(), types.end(), type) != types.end();
    };
    // Credit the orders first, because this can change the number of diamonds reported below.
    if (isRequested(DataSyncInputData::ORDER_INFO)) creditOrders(context, input.data(), result);
    if (isRequested(DataSyncInputData::PLAYERINFO)) writePlayerInfo(context, *result.mutable_player_info());
    if (isRequested(DataSyncInputData::DIAMOND))
        result.mutable_diamond_info()->set_current_diamond(countItems(*context.player, kDiamond));
    if (isRequested(DataSyncInputData::ITEM_USE_LIMITATION))
        writeItemLimits(context.player->status(), *result.mutable_item_use_limitation_info());
    if (isRequested(DataSyncInputData::MESSAGE))
        writeUnreadMailCounts(*context.playerState, *result.mutable_message_info());
    if (isRequested(DataSyncInputData::ONLINE_REWARD)) writeOnlineReward(context, *result.mutable_online_reward_info());
    if (isRequested(DataSyncInputData::DAILY_TASK))
        result.set_daily_task_bonus_count(context.playerState->daily_task_bonus_count());
    if (isRequested(DataSyncInputData::TODO_LIST)) result.set_todo_items_count(countAvailableActivities(context));
    if (isRequested(DataSyncInputData::PUSH_ID)) {
        context.player->set_getui_push_id(input.data().push_id());
        result.set_push_id_confirmed(true);
    }
}

void addNews(World& world, const char* title, const char* content, NewsItem::NavigateButton button) {
    NewsItem& news = *world.newsboard.add_news_item_list();
    news.set_title(world.localize(title));
    news.set_content(world.localize(content));
    news.set_button(button);
}

}  // namespace

void registerTownHandlers(World& world) {
    world.registerHandler<DataSyncInput, DataSyncOutput>("UserData/DataSync", syncData);
    world.registerHandler<NewsBoardInput, NewsBoardOutput>(
        "Config/GetNewsboard",
        [](CallContext& context, auto&, auto& output) { *output.mutable_newsboard() = context.world.newsboard; });

    addNews(world, "新的英雄 || New heroes",
            "月影与裂岩者加入了远征军。 || Moonshade and Stonebreaker join the expedition.",
            NewsItem::NAVIGATE_TO_HERO_STORAGE);
    addNews(
        world, "铁匠铺 || The forge",
        "铁匠铺的炉火重新点燃。每一件装备都可以在那里强化；集齐一套装备，还能激活套装效果。 || The forge is lit again! "
        "Enhance any piece of equipment there, and collect a full set to activate its bonus.",
        NewsItem::NAVIGATE_TO_EQUIPMENT_STORAGE);
    addNews(world, "维护通知 || Maintenance",
            "服务器将于周四清晨短暂维护。 || Servers will be down briefly early on Thursday.", NewsItem::NO_BUTTON);
}

}  // namespace sandbox
