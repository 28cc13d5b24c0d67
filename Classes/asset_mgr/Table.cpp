#include "asset_mgr/Table.h"

#include "asset_mgr/CampaignInfoManager.h"
#include "asset_mgr/CostTables.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/FeatureManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/ItemInfoManager.h"
#include "asset_mgr/MessageTemplates.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/ShopTables.h"
#include "asset_mgr/SkillInfoManager.h"
#include "asset_mgr/VipInfoManager.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::asset_mgr {

bool loadTable(const std::string& path, google::protobuf::MessageLite& table) {
    if (!utility::IoKit::loadProtobuf(utility::IoKit::makeLocalizedFileName(path), table)) {
        LOG_ERROR("Can't load message with filename:%s", path.c_str());
        LOG_FAILED_ASSERTION();
        return false;
    }
    LOG_INFO("Message %s loaded!", path.c_str());
    return true;
}

void releaseUselessInfo() {
    EnhanceConsumptionInfoManager::release();
    RefineInfoManager::release();
    SoulStarConsumptionInfoManager::release();
    HeroUpgradeInfoManager::release();
    CampaignDialogues::release();
    ShopItemInfoManager::release();
    MessageTemplates::release();
    SurmountInfoManager::release();
}

void releaseAllInfo() {
    releaseUselessInfo();
    HeroInfoManager::release();
    EquipmentInfoManager::release();
    SkillInfoManager::release();
    ItemInfoManager::release();
    CampaignInfoManager::release();
    HeroAffections::release();
    FeatureManager::release();
    MiscConfig::release();
    SoulStarInfoManager::release();
    MonsterInfoManager::release();
    VipInfoManager::release();
}

}  // namespace qorv::asset_mgr
