#include "mission/MissionFlow.h"

#include <algorithm>
#include <utility>

#include "Entity/Game/EventData/EventList.pb.h"
#include "campaign_data/CampaignData.h"
#include "global_data/AccountManager.h"
#include "user_data/PlayerData.h"
#include "utility/Logger.h"
#include "utility/Session.h"

namespace qorv::mission {

using namespace pb::entity::game::event_data;
using campaign_data::CampaignData;
using pb::entity::game::common::Diff;
using user_data::PlayerData;

namespace {

template <class Message>
std::shared_ptr<const Message> copyOf(const Message& message) {
    return std::make_shared<const Message>(message);
}

}  // namespace

MissionFlow::MissionFlow() {
    utility::Session::onNewSession([this] { reset(); });
}

void MissionFlow::putMissionsWithEventList(const EventList& list, bool checkNow) {
    for (const auto& event : list.events()) handleEvent(event);
    if (checkNow) checkAfterCursor();
}

void MissionFlow::handleEvent(const EventList_EventData& event) {
    const auto addEntry = [this](const std::shared_ptr<Entry>& entry) {
        const bool checkNow = false;  // `putMissionsWithEventList` checks the queue once, after all events
        put(entry, checkNow);
    };
    const auto addMarketEntry = [&] {
        LOG_INFO("EventList_Event_MARKET_APPEAR:%s", event.market_appear_description().c_str());
        addEntry(
            std::make_shared<MarketAvailable>(event.market_appear_activity_id(), event.market_appear_description()));
    };
    switch (event.event()) {
        case EventList_Event_LOGIN_REWARD:
            LOG_INFO("EventList_Event_LOGIN_REWARD");
            return addEntry(std::make_shared<DisplayLoginReward>(copyOf(event.login_reward())));
        case EventList_Event_NEWSBOARD:
            LOG_INFO("EventList_Event_NEWSBOARD");
            return addEntry(std::make_shared<DisplayNewsboard>(copyOf(event.newsboard())));
        case EventList_Event_HIGH_QUALITY_REWARD:
            LOG_INFO("EventList_Event_HIGH_QUALITY_REWARD:");
            return addEntry(std::make_shared<DisplayRewardList>(std::vector{copyOf(event.high_quality_item())}));
        case EventList_Event_PLAYER_LEVEL_UP:
            LOG_INFO("EventList_Event_PLAYER_LEVEL_UP:");
            return addEntry(std::make_shared<DisplayPlayerLevelUp>(copyOf(event.player_upgrade())));
        case EventList_Event_NEXT_CHAPTER:
            LOG_INFO("EventList_Event_ENABLE_CHAPTER:");
            return addEntry(std::make_shared<EnableChapter>(event.next_charpter_id()));
        case EventList_Event_MARKET_APPEAR:
            return addMarketEntry();
        case EventList_Event_FEATURE_ACTIVE: {
            const Feature feature = event.feature_operation().feature();
            LOG_INFO("EventList_Event_FEATURE_ACTIVE:%d", feature);
            // Despite its name, `ITEM_PURCHASE` means that a market has opened.
            return feature == ITEM_PURCHASE ? addMarketEntry() : addEntry(std::make_shared<EnableFeature>(feature));
        }
        case EventList_Event_FIRST_TIME_CHALLENGE_FIRST_LEVEL:
        case EventList_Event_FIRST_TIME_DRAW_HERO:
        case EventList_Event_FIRST_TIME_SET_FORMATION:
        case EventList_Event_FIRST_TIME_EQUIP_HERO:
        case EventList_Event_FIRST_TIME_CHALLENGE_SECOND_LEVEL:
        case EventList_Event_FIRST_TIME_OPEN_STORAGE:
        case EventList_Event_FIRST_TIME_GAIN_SKILL:
        case EventList_Event_FIRST_TIME_GAIN_EQUIPMENT:
        case EventList_Event_FORMATION_ADD:
        case EventList_Event_LEVEL_UP_PACK:
            LOG_INFO("EventList_Event_TUTORIAL:tutorial: %d", event.event());
            return addEntry(std::make_shared<EnterTutorial>(std::uint32_t(event.event())));
        case EventList_Event_DIFF_DATA:
            return processDiffData(event);
        case EventList_Event_RELOGIN:
            global_data::AccountManager::instance().reloginRequired_ = true;
            return;
        default:
            LOG_INFO("Unknown event:%d", event.event());
    }
}

void MissionFlow::put(const std::shared_ptr<Entry>& entry, bool checkNow) {
    queue_.push_back(entry);
    ++addedEntryCount_;
    if (checkNow) checkAfterCursor();
}

void MissionFlow::checkAfterCursor() {
    if (!delegate) return;
    cursor_ = cursor_ == queue_.end() ? queue_.begin() : std::next(cursor_);
    checkNext();
}

void MissionFlow::checkFirst() {
    if (!delegate) {
        LOG_INFO("delegate is nullptr");
        LOG_FAILED_ASSERTION();
        return;
    }
    cursor_ = queue_.begin();
    checkNext();
}

void MissionFlow::checkNext() {
    while (delegate && cursor_ != queue_.end()) {
        const std::shared_ptr<Entry> entry = *cursor_;
        // Skip an entry that the delegate is still processing: `processMission` may call `checkNext` or `checkFirst`,
        // which must not offer the same entry again.
        if (std::find(offeredEntries_.begin(), offeredEntries_.end(), entry) != offeredEntries_.end()) {
            ++cursor_;
            continue;
        }
        offeredEntries_.push_back(entry);
        const bool isAccepted = delegate->processMission(entry);
        offeredEntries_.pop_back();
        // The delegate may have changed the queue or the cursor, so look up the entry again.
        const auto position = std::find(queue_.begin(), queue_.end(), entry);
        if (position == queue_.end()) return;
        if (cursor_ == position) ++cursor_;
        if (!isAccepted) continue;
        queue_.erase(position);
        return;
    }
}

void MissionFlow::preload() {
    if (!delegate) {
        LOG_INFO("delegate is nullptr");
        LOG_FAILED_ASSERTION();
        return;
    }
    // Iterate over a copy, because the delegate may change the queue.
    const std::vector<std::shared_ptr<Entry>> entries(queue_.begin(), queue_.end());
    for (const auto& entry : entries)
        if (!delegate || !delegate->preloadMission(entry)) return;
}

void MissionFlow::reset() {
    delegate = nullptr;
    queue_.clear();
    cursor_ = queue_.end();
}

void MissionFlow::processDiffData(const EventList_EventData& event) {
    using namespace pb::entity::game::common;
    const Diff& diff = event.diff();
    PlayerData& player = PlayerData::instance();
    switch (diff.type()) {
        case Diff_Type_PLAYER_STATUS:
            LOG_INFO("Diff_Type_PLAYER_STATUS");
            return player.updateWithStatus(diff.player_status());
        case Diff_Type_PLAYER_FORMATION:
            LOG_INFO("Diff_Type_PLAYER_FORMATION");
            return player.formation().updateWithDiff(diff.player_formation());
        case Diff_Type_PLAYER_STORAGE_HERO:
            LOG_INFO("Diff_Type_PLAYER_STORAGE_HERO");
            for (const auto& hero : diff.player_storage_heros()) player.updateHeroWithDiff(hero);
            return;
        case Diff_Type_PLAYER_STORAGE_SKILL:
            LOG_INFO("Diff_Type_PLAYER_STORAGE_SKILL");
            for (const auto& skill : diff.player_storage_skills()) player.updateAcquiredSkillWithDiff(skill);
            return;
        case Diff_Type_PLAYER_STORAGE_EQUIPMENT:
            LOG_INFO("Diff_Type_PLAYER_STORAGE_EQUIPMENT");
            for (const auto& equipment : diff.player_storage_equipments()) player.updateEquipmentWithDiff(equipment);
            return;
        case Diff_Type_PLAYER_STORAGE_SKILL_FRAGMENT:
            LOG_INFO("PLAYER_STORAGE_SKILL_FRAGMENT");
            for (const auto& fragment : diff.skill_fragments()) player.updateSkillFragmentWithDiff(fragment);
            return;
        case Diff_Type_PLAYER_STORAGE_SKILL_PUZZLE:
            LOG_INFO("PLAYER_STORAGE_SKILL_PUZZLE");
            return;  // this client doesn't use puzzles
        case Diff_Type_PLAYER_SOUL_STAR:
            LOG_INFO("PLAYER_SOUL_STAR");
            return player.updateSoulStarWithDiff(diff.soul_star());
        case Diff_Type_PLAYER_STORAGE_HERO_SOUL:
            LOG_INFO("PLAYER_STORAGE_HERO_SOUL:count:%u", unsigned(diff.player_storage_hero_souls_size()));
            for (const auto& soul : diff.player_storage_hero_souls()) player.updateHeroSoulWithDiff(soul);
            return;
        case Diff_Type_PLAYER_STORAGE_HIDDEN_SKILL:
            LOG_INFO("Diff_Type_PLAYER_STORAGE_HIDDEN_SKILL");
            for (const auto& skill : diff.player_storage_hidden_skills()) player.updateHiddenSkillWithDiff(skill);
            return;
        case Diff_Type_PLAYER_STORAGE_MISC:
            LOG_INFO("Diff_Type_PLAYER_STORAGE_MISC");
            return player.updateItemWithDiff(diff.misc());
        case Diff_Type_PLAYER_CHAPTER:
            LOG_INFO("Diff_Type_PLAYER_CHAPTER");
            for (const auto& chapter : diff.player_chapters())
                CampaignData::get(chapter.campaign_class_id()).updateChapterWithDiff(chapter);
            return;
        case Diff_Type_PLAYER_LEVEL:
            LOG_INFO("Diff_Type_PLAYER_LEVEL");
            for (const auto& level : diff.player_levels())
                CampaignData::get(level.campaign_class_id()).updateLevelWithDiff(level);
            return;
        case Diff_Type_PLAYER_HERO_UPDATE:
            LOG_INFO("Diff_Type_PLAYER_HERO_UPDATE");
            for (const auto& hero : diff.hero_updates()) player.updateHeroWithUpdateDiff(hero);
            return;
        case Diff_Type_PLAYER_STORAGE_EQUIPMENT_FRAGMENT:
            LOG_INFO("Diff_Type_PLAYER_STORAGE_EQUIPMENT_FRAGMENT");
            for (const auto& fragment : diff.equip_fragments()) player.updateEquipmentFragmentWithDiff(fragment);
            return;
        default:
            LOG_INFO("Unknown diff type:%d", diff.type());
    }
}

}  // namespace qorv::mission
