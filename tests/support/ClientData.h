// Helpers that convert the client's player data to text, so that tests can compare the data before and after an action.
#pragma once
#include <sstream>
#include <string>

#include "Entity/Common/CommonTypes.pb.h"
#include "campaign_data/CampaignData.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"

template <class List>
std::string textOf(const List& records) {
    std::string text;
    for (const auto& record : records) text += record->message().ShortDebugString() + "\n";
    return text;
}

/// Returns the player's progress in the main campaign as text.
inline std::string describeCampaign() {
    std::ostringstream text;
    for (const auto& chapter : qorv::campaign_data::CampaignData::get(qorv::campaign_data::kMainCampaign).chapters()) {
        text << "chapter " << chapter->chapterClassId() << ' ' << chapter->state() << '\n';
        for (const auto& level : chapter->levels())
            text << level.levelClassId << ' ' << level.state << ' ' << level.rating << ' ' << level.times << ' '
                 << level.resetTimes << ' ' << level.firstTimeChallenge << '\n';
    }
    return text.str();
}

/// Returns all of the client's player data as text.
inline std::string describeClientData() {
    constexpr int kAllCategories = 0;
    const auto& player = qorv::user_data::PlayerData::instance();
    auto status = player.status();
    // After a daily reset, this field is either missing or 0, which means the same. Set it explicitly, so that the text
    // is the same for both.
    status.set_gold_exchange_times(status.gold_exchange_times());
    std::string text = status.ShortDebugString() + "\nformation";
    for (const auto& hero : player.formation().heroes()) text += ' ' + std::to_string(hero->key());
    text += '\n' + textOf(player.heroes()) + textOf(player.heroSouls()) +
            textOf(player.equipmentsForCategory(kAllCategories)) + textOf(player.equipmentFragments()) +
            textOf(player.acquiredSkills()) + textOf(player.hiddenSkills()) + textOf(player.skillFragments()) +
            textOf(player.items()) + textOf(player.enabledSoulStars());
    for (int currency = 0; currency < qorv::pb::entity::common::CurrencyType_ARRAYSIZE; ++currency)
        text += std::to_string(player.amountForCurrencyType(currency)) + ' ';
    return text + '\n' + describeCampaign();
}
