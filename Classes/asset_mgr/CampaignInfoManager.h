// Game-data tables of the campaigns (with their chapters and stages), the dialogues, and the monsters.
#pragma once
#include <unordered_map>

#include "asset_mgr/Table.h"

namespace qorv::pb::entity::game::campaign_data {
class Campaign_Information;
class Chapter_Information;
class Dialog_All;
class Dialog_Information;
class Level_Information;
class Monster_All;
class Monster_Information;
}  // namespace qorv::pb::entity::game::campaign_data

namespace qorv::asset_mgr {

/// Definition of one campaign in the game's tables.
class CampaignInformation {
public:
    using Chapter = std::shared_ptr<const pb::entity::game::campaign_data::Chapter_Information>;
    using Level = std::shared_ptr<const pb::entity::game::campaign_data::Level_Information>;

    explicit CampaignInformation(const pb::entity::game::campaign_data::Campaign_Information& information);
    virtual ~CampaignInformation() = default;

    std::uint32_t campaignClassId() const { return campaignClassId_; }
    const std::string& name() const { return name_; }
    /// Returns the chapters in the same order as in the table.
    const std::vector<Chapter>& chapters() const { return chapters_; }
    /// Returns the zero-based index of the chapter, or -1 if the campaign doesn't contain it.
    int indexForChapterClassId(std::uint32_t chapterClassId) const;
    Level levelInformaitonForClassId(std::uint32_t levelClassId) const;
    /// Returns all stages (levels) that can drop the item, in campaign order.
    std::vector<std::pair<Chapter, Level>> levelListForLoot(std::uint32_t itemClassId) const;

private:
    std::uint32_t campaignClassId_;
    std::string name_;
    std::vector<Chapter> chapters_;
    SortedRecords<pb::entity::game::campaign_data::Level_Information> levels_;
};

class CampaignInfoManager : public Table<CampaignInfoManager> {
public:
    static constexpr auto kPath = "%s/information/campaign/all_campaigns.bin";

    std::shared_ptr<const CampaignInformation> informationForClassId(std::uint32_t campaignClassId) const;
    /// Adds a campaign that the server sent, or replaces its previous definition. Pointers to the replaced definition
    /// stay valid.
    void putCampaign(const pb::entity::game::campaign_data::Campaign_Information& information);
    bool load(const std::string& path);

private:
    std::unordered_map<std::uint32_t, std::shared_ptr<const CampaignInformation>> campaigns_;
};

class CampaignDialogues : public Table<CampaignDialogues>,
                          public SimpleProtobufHolder<pb::entity::game::campaign_data::Dialog_All> {
public:
    static constexpr auto kPath = "%s/information/campaign/all_dialogs.bin";
    /// Returns null and logs a warning if there is no such dialogue. The pointer is valid until the table is released.
    const pb::entity::game::campaign_data::Dialog_Information* informationForClassId(std::uint32_t dialogClassId) const;
};

class MonsterInfoManager : public Table<MonsterInfoManager>,
                           public SimpleProtobufHolder<pb::entity::game::campaign_data::Monster_All> {
public:
    static constexpr auto kPath = "%s/information/hero/all_monsters.bin";
    const pb::entity::game::campaign_data::Monster_Information* informationForClassId(
        std::uint32_t monsterClassId) const;
};

}  // namespace qorv::asset_mgr
