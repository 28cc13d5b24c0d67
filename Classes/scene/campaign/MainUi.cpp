#include "scene/campaign/MainUi.h"

#include "Entity/Game/CampaignData/Chapter.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "utility/Logger.h"

namespace qorv::scene::campaign {

LAYOUT_CLASS(MainUi, "pre_change_scene", "post_change_scene");

void MainUi::onLayoutLoaded() {
    initWidget(playerInformationBar_);
    playerInformationBar_->buttonCallback = [this](int button) { safeCallFunction(statusBarButtonCallback, button); };
    chapterScrollView_->iconSelectedCallback = [this](unsigned index) { chapterSelectionChanged(index); };
}

void MainUi::setCampaign(std::uint32_t campaignClassId) {
    campaignClassId_ = campaignClassId;
    chapterScrollView_->setCampaign(campaignClassId);
}

void MainUi::refresh() {
    playerInformationBar_->refresh();
    levelScrollView_->refresh();
}

// --- Chapters

/// Shows another chapter. If a chapter is already shown, its background picture fades out first.
void MainUi::chapterSelectionChanged(std::uint32_t chapterIndex) {
    LOG_INFO("Chapter selected:%u", chapterIndex);
    const std::uint32_t oldChapterIndex = std::exchange(chapterIndex_, chapterIndex);
    if (oldChapterIndex == chapterIndex) return;
    const bool isChapterShown = oldChapterIndex != control::IconStrip::kNone;
    if (!isChapterShown) return fadeInSceneAvatar();
    playTimeline("pre_change_scene", [this] { fadeInSceneAvatar(); });
}

/// Shows the selected chapter's background picture and stages.
void MainUi::fadeInSceneAvatar() {
    const auto campaign = asset_mgr::CampaignInfoManager::instance()->informationForClassId(campaignClassId_);
    if (!campaign || chapterIndex_ >= campaign->chapters().size()) return;
    const std::uint32_t sceneId = campaign->chapters()[chapterIndex_]->scene_id();
    constexpr unsigned kPictureCategory = 0;  // scene pictures have only one size
    scene_->setFrame(
        utility::Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(sceneId, kPictureCategory));
    // Release the pictures of the previous chapter's monsters.
    utility::Singleton<asset_mgr::HeroAvatarManager>::instance().clearUnusedAvatars();
    levelScrollView_->showChapter(campaignClassId_, chapterIndex_);
    playTimeline("post_change_scene");
    safeCallFunction(chapterShownCallback, chapterIndex_);
}

}  // namespace qorv::scene::campaign
