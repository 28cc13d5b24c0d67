/*
 * Makes campaigns, dialogues and monsters available by class ID from protobuf messages. Campaigns
 * are copied into separate shared objects, which `putCampaign` can replace one at a time, whereas
 * dialogues and monsters are searched inside the loaded message. Chapters refer to their levels by
 * class ID, and `CampaignInformation` resolves these IDs among the levels of the same campaign.
 */
#include "Entity/Game/CampaignData/Campaign.pb.h"
#include "Entity/Game/CampaignData/Chapter.pb.h"
#include "Entity/Game/CampaignData/Dialog.pb.h"
#include "Entity/Game/CampaignData/Level.pb.h"
#include "Entity/Game/CampaignData/Monster.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "asset_mgr/SimpleProtobufHolder.inl"
#include "utility/Logger.h"

namespace qorv::asset_mgr {

using namespace pb::entity::game::campaign_data;

// The header only forward-declares the message types. The template's members are therefore
// instantiated here, where the types are complete.
template class SimpleProtobufHolder<Dialog_All>;
template class SimpleProtobufHolder<Monster_All>;

CampaignInformation::CampaignInformation(const Campaign_Information& information)
    : campaignClassId_(information.campaign_class_id()), name_(information.campaign_name()) {
    chapters_.reserve(information.all_chapter_informations_size());
    for (const auto& chapter : information.all_chapter_informations())
        chapters_.push_back(std::make_shared<Chapter_Information>(chapter));
    auto copiedLevels = information.all_level_informations();  // copied, because `moveFrom` empties its argument
    levels_.moveFrom(copiedLevels, &Level_Information::level_class_id);
}

int CampaignInformation::indexForChapterClassId(std::uint32_t chapterClassId) const {
    // The index is the position in the table. If an ID occurred twice, the first position would be
    // returned.
    for (std::size_t i = 0; i < chapters_.size(); ++i)
        if (chapters_[i]->chapter_class_id() == chapterClassId) return int(i);
    return -1;
}

CampaignInformation::Level CampaignInformation::levelInformaitonForClassId(std::uint32_t levelClassId) const {
    auto level = levels_.find(levelClassId);
    if (!level) LOG_WARNING("can't find information for id:%u", levelClassId);
    return level;
}

std::vector<std::pair<CampaignInformation::Chapter, CampaignInformation::Level>> CampaignInformation::levelListForLoot(
    std::uint32_t itemClassId) const {
    std::vector<std::pair<Chapter, Level>> levels;
    // Goes through the chapters instead of `levels_`, because this gives campaign order and the
    // chapter for each pair. A level that two chapters list appears twice, once with each chapter.
    for (const Chapter& chapter : chapters_) {
        for (const std::uint32_t levelClassId : chapter->level_class_id_list()) {
            const Level level = levelInformaitonForClassId(levelClassId);
            // Level IDs without a definition are skipped after the warning from the lookup. A
            // level is added once even if its rewards name the item several times.
            if (level && findRecord(level->reward_stuff(), &pb::entity::common::Looted::item_class_id, itemClassId))
                levels.emplace_back(chapter, level);
        }
    }
    return levels;
}

bool CampaignInfoManager::load(const std::string& path) {
    Campaign_All allCampaigns;
    loadTable(path, allCampaigns);
    // `try_emplace` keeps an existing entry, so the first of several campaigns with the same ID
    // wins. `putCampaign` assigns instead, so there the latest wins.
    for (const auto& campaign : allCampaigns.campaigns())
        campaigns_.try_emplace(campaign.campaign_class_id(), std::make_shared<CampaignInformation>(campaign));
    LOG_INFO("Number of campaigns:%zu", campaigns_.size());
    return true;
}

std::shared_ptr<const CampaignInformation> CampaignInfoManager::informationForClassId(
    std::uint32_t campaignClassId) const {
    const auto campaign = campaigns_.find(campaignClassId);
    return campaign == campaigns_.end() ? nullptr : campaign->second;
}

void CampaignInfoManager::putCampaign(const Campaign_Information& information) {
    campaigns_[information.campaign_class_id()] = std::make_shared<CampaignInformation>(information);
}

const Dialog_Information* CampaignDialogues::informationForClassId(std::uint32_t dialogClassId) const {
    const auto* dialog = findRecord(message().dialogs(), &Dialog_Information::dialog_class_id, dialogClassId);
    if (!dialog) LOG_WARNING("Can't find dialogue for class id:%u", dialogClassId);
    return dialog;
}

const Monster_Information* MonsterInfoManager::informationForClassId(std::uint32_t monsterClassId) const {
    // Unlike the dialogue lookup, this returns null without logging if the monster is unknown.
    return findRecord(message().monsters(), &Monster_Information::monster_class_id, monsterClassId);
}

}  // namespace qorv::asset_mgr
