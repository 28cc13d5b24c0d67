#include "net/builder/DataSyncInputDataBuilder.h"

#include <algorithm>

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "global_data/AccountManager.h"
#include "global_data/AnnouncementStorage.h"
#include "global_data/AppSetting.h"
#include "global_data/PlayerStorage.h"
#include "utility/Logger.h"

namespace qorv::net::remote_api::builder::entity::game::user_data {

using pb::entity::game::user_data::DataSyncInputData;

namespace {

bool isFirstOrderCheckDone = false;

void addOrders(DataSyncInputData& data) {
    if (!isFirstOrderCheckDone) {
        // Send no order IDs: the server then reports all orders that the client hasn't queried yet.
        LOG_INFO("第一次检查全部未查询的订单信息");
        data.add_sync_type_list(DataSyncInputData::ORDER_INFO);
        return;
    }
    for (const auto& [orderId, receipt] : global_data::PlayerStorage::instance().queuedTransactions()) {
        auto& order = *data.add_order_info_list();
        order.set_order_id(orderId);
        order.set_order_receipt(receipt);
        LOG_INFO("添加订单 (%s)", orderId.c_str());
    }
    if (!data.order_info_list().empty()) data.add_sync_type_list(DataSyncInputData::ORDER_INFO);
}

}  // namespace

void DataSyncInputDataBuilder::output(DataSyncInputData* data, std::uint32_t bitmask) {
    for (const auto type : {DataSyncInputData::PLAYERINFO, DataSyncInputData::DIAMOND, DataSyncInputData::MESSAGE,
                            DataSyncInputData::ONLINE_REWARD, DataSyncInputData::ITEM_USE_LIMITATION,
                            DataSyncInputData::NEWS, DataSyncInputData::DAILY_TASK, DataSyncInputData::TODO_LIST})
        if (bitmask & type) data->add_sync_type_list(type);
    if (bitmask & DataSyncInputData::NEWS) {
        const auto& announcements = global_data::AnnouncementStorage::instance();
        data->set_last_news_id(announcements.lastNewsId_);
        data->set_last_news_template_verion(announcements.newestTemplateVersion_);
    }
    if (bitmask & DataSyncInputData::ORDER_INFO) addOrders(*data);
    if (bitmask & DataSyncInputData::PUSH_ID) {
        data->add_sync_type_list(DataSyncInputData::PUSH_ID);
        data->set_push_id(global_data::AccountManager::instance().getui_getClientId());
    }
    for (const std::uint32_t activityId : global_data::AppSetting::supportedActivities())
        data->add_activities(activityId);
}

void DataSyncInputDataBuilder::confirm(const DataSyncInputData& data) {
    const auto& types = data.sync_type_list();
    const bool hasOrders = std::find(types.begin(), types.end(), DataSyncInputData::ORDER_INFO) != types.end();
    if (hasOrders) isFirstOrderCheckDone = true;
}

}  // namespace qorv::net::remote_api::builder::entity::game::user_data
