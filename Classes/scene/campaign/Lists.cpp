#include "scene/campaign/Lists.h"

#include "Entity/Game/CampaignData/Chapter.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "campaign_data/CampaignData.h"
#include "utility/Logger.h"

namespace qorv::scene::campaign {

using asset_mgr::CampaignInfoManager;
using campaign_data::CampaignData;

LAYOUT_CLASS(ChapterIcon, "normal", "highlight", "disable");
LAYOUT_CLASS(ChapterListScrollView);
LAYOUT_CLASS(LevelListScrollView);

// --- Chapters

void ChapterListScrollView::setCampaign(std::uint32_t campaignClassId) {
    campaignClassId_ = campaignClassId;
    removeIcons();
    const auto campaign = CampaignInfoManager::instance()->informationForClassId(campaignClassId);
    if (!campaign) return LOG_INFO("Can't find campaign information %u!", campaignClassId);
    for (const auto& chapter : campaign->chapters()) {
        ChapterIcon* const loadedIcon = ChapterIcon::load();
        // If the layout is missing, add an empty icon, so that the indices of the icons still match the chapters.
        ChapterIcon* const icon = loadedIcon ? loadedIcon : ChapterIcon::create();
        icon->setTitle(chapter->title());
        icon->setState(ChapterIcon::kDisabled);
        addIcon(icon);
    }
}

void ChapterListScrollView::refresh() {
    for (unsigned index = 0; index < count(); ++index) {
        const auto chapter = CampaignData::get(campaignClassId_).chapterForIndex(index);
        const bool isUnlocked = chapter && chapter->state() == campaign_data::kUnlockedState;
        const auto unlockedState = index == selectedIndex() ? ChapterIcon::kHighlight : ChapterIcon::kNormal;
        icon(index)->setState(isUnlocked ? unlockedState : ChapterIcon::kDisabled);
    }
}

void ChapterListScrollView::scrollToFirstChapter() {
    if (count() > 0) select(0);
}

void ChapterListScrollView::scrollToLastAvailableChapter() {
    for (unsigned index = count(); index-- > 0;) {
        const bool isAvailable = icon(index)->state() != ChapterIcon::kDisabled;
        if (isAvailable) return select(index);
    }
}

// --- Stages

LevelIcon* LevelListScrollView::createIcon() {
    LevelIcon* const icon = LevelIcon::load();
    if (!icon) return nullptr;
    icon->battleCallback = [this](const auto& level, bool isSweep) {
        safeCallFunction(battleCallback, level, isSweep);
    };
    icon->rewardItemClickedCallback = [this](const auto& reward) {
        safeCallFunction(rewardItemClickedCallback, reward);
    };
    return icon;
}

void LevelListScrollView::onEnter() {
    LayoutWidget::onEnter();
    refresh();                                   // the player may have bought something in another scene
    schedule(&LevelListScrollView::refresh, 1);  // energy recovers over time, and a new day brings new attempts
}

void LevelListScrollView::showChapter(std::uint32_t campaignClassId, std::uint32_t chapterIndex) {
    for (unsigned index = 0; index < count(); ++index) iconPool_.free(levelIcon(index));
    removeIcons();
    setOffset({0, 0});
    const auto campaign = CampaignInfoManager::instance()->informationForClassId(campaignClassId);
    if (!campaign) return LOG_INFO("Can't find campaign information %u!", campaignClassId);
    if (chapterIndex >= campaign->chapters().size()) return LOG_INFO("chapterIndex %u out of bounding", chapterIndex);
    for (const std::uint32_t levelClassId : campaign->chapters()[chapterIndex]->level_class_id_list()) {
        const engine::Ref<LevelIcon> icon = iconPool_.alloc();
        if (!icon) continue;
        icon->setLevelIcon({campaignClassId, chapterIndex, levelClassId});
        addIcon(icon.get());
    }
    refresh();
}

void LevelListScrollView::refresh(float) {
    for (unsigned index = 0; index < count(); ++index) levelIcon(index)->refresh();
}

// --- Scroll position

void LevelListScrollView::scrollToFirstLevel() {
    if (count() > 0) scrollToIcon(*icon(0));
}

void LevelListScrollView::scrollToLastAvailableLevel(float seconds) {
    for (unsigned index = count(); index-- > 0;) {
        const bool isAvailable = icon(index)->state() != LevelIcon::kDisabled;
        if (isAvailable) return scrollToIcon(*icon(index), seconds);
    }
}

bool LevelListScrollView::scrollToLevelClassId(std::uint32_t levelClassId, float seconds) {
    for (unsigned index = 0; index < count(); ++index) {
        if (levelIcon(index)->level().levelClassId != levelClassId) continue;
        scrollToIcon(*icon(index), seconds);
        return true;
    }
    return false;
}

}  // namespace qorv::scene::campaign
