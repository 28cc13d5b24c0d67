#include "sandbox/Levels.h"

#include "sandbox/Tables.h"

namespace sandbox {

using namespace qorv::pb::entity::game::campaign_data;

LevelRef findLevel(Player& player, const Tables& tables, unsigned levelClassId) {
    LevelRef levelRef;
    const auto* const campaign =
        find(tables.get<Campaign::All>().campaigns(), &Campaign::Information::campaign_class_id, kMainCampaign);
    if (!campaign) return levelRef;
    levelRef.row = find(campaign->all_level_informations(), &Level::Information::level_class_id, levelClassId);
    for (const auto& chapterRow : campaign->all_chapter_informations()) {
        const auto& levelClassIds = chapterRow.level_class_id_list();
        const bool containsLevel =
            std::find(levelClassIds.begin(), levelClassIds.end(), levelClassId) != levelClassIds.end();
        if (!containsLevel) continue;
        levelRef.chapterRow = &chapterRow;
        levelRef.chapter = find(*player.mutable_campaign()->mutable_chapters(), &Chapter::chapter_class_id,
                                chapterRow.chapter_class_id());
        if (levelRef.chapter)
            levelRef.level = find(*levelRef.chapter->mutable_levels(), &Level::level_class_id, levelClassId);
    }
    return levelRef;
}

bool isLevelWon(const Player& player, unsigned levelClassId) {
    for (const Chapter& chapter : player.campaign().chapters())
        if (const Level* const level = find(chapter.levels(), &Level::level_class_id, levelClassId))
            return level->rating() != 0;  // every victory earns at least one star
    return false;
}

std::vector<unsigned> levelsUnlockedBy(const Tables& tables, unsigned levelClassId) {
    std::vector<unsigned> levelClassIds;
    for (const auto& campaign : tables.get<Campaign::All>().campaigns())
        for (const auto& row : campaign.all_level_informations())
            if (row.pre_level_no() == levelClassId) levelClassIds.push_back(row.level_class_id());
    return levelClassIds;
}

bool unlockLevel(Player& player, const Tables& tables, unsigned levelClassId) {
    const LevelRef levelRef = findLevel(player, tables, levelClassId);
    const bool isUnlocked = levelRef.level != nullptr;
    if (!levelRef.row || !levelRef.chapter || isUnlocked) return false;
    Level& level = *levelRef.chapter->add_levels();
    level.set_level_class_id(levelClassId);
    level.set_chapter_class_id(levelRef.chapter->chapter_class_id());
    level.set_campaign_class_id(kMainCampaign);
    level.set_state(Level::NORMAL);
    level.set_first_time_challenge(true);
    const bool isNewChapter = levelRef.chapter->state() != Chapter::NORMAL;
    levelRef.chapter->set_state(Chapter::NORMAL);
    return isNewChapter;
}

}  // namespace sandbox
