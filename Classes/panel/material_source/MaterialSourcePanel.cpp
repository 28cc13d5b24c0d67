#include "panel/material_source/MaterialSourcePanel.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/CampaignData/Chapter.pb.h"
#include "Entity/Game/CampaignData/Level.pb.h"
#include "Routes.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "asset_mgr/ShopTables.h"
#include "campaign_data/CampaignData.h"
#include "campaign_data/LevelRef.h"
#include "control/DisplayData.h"
#include "net/contract/Battle.h"
#include "panel/ServerCall.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::panel::material_source {
namespace {

using campaign_data::CampaignData;
using campaign_data::kMainCampaign;
using pb::entity::game::campaign_data::Level;

/// Returns the player's progress in the main campaign.
const CampaignData& campaignProgress() { return CampaignData::get(kMainCampaign); }

bool isOpen(const Source& source) {
    const auto& [chapter, level] = source;
    return campaignProgress().isLevelEnabled(chapter->chapter_class_id(), level->level_class_id());
}

/// Returns the number of times that the player can play a stage before it must be reset. Stages with a
/// `conditional_type` are part of the small campaigns in the activity hub (the menu of limited-time events). All of
/// these stages share one limit.
std::uint32_t maxAttemptsOf(const Level::Information& level) {
    return level.conditional_type() != 0
               ? user_data::PlayerData::instance().status().conditional_campaign_challenge_times_max()
               : level.challenge_threshold();
}

/// Returns the display data for a hero, piece of equipment or skill. If the game's tables don't contain it, logs the
/// error and returns empty display data.
control::DisplayData displayDataOf(MaterialType type, std::uint32_t classId) {
    using namespace pb::entity::common;
    struct Kind {
        LootedType type;
        const char* name;
    };
    Kind kind{HERO, "hero"};
    if (type == kEquipment) kind = {EQUIPMENT, "equipment"};
    if (type == kSkill) kind = {SKILL, "skill"};
    Looted looted;
    looted.set_looted_type(kind.type);
    looted.set_item_class_id(classId);
    auto displayData = control::findDisplayData(looted);
    if (!displayData) LOG_INFO("Can't find %s by class id:%u", kind.name, classId);
    return displayData.value_or(control::DisplayData());
}

}  // namespace

LAYOUT_CLASS(ListItemLayer, "normal", "disabled", "selected");
LAYOUT_CLASS(ListView);
LAYOUT_CLASS(MaterialSourceUi);

// --- ListItemLayer

void ListItemLayer::refresh(const Source& source) {
    const auto& [chapter, level] = source;
    chapterNameLabel_->setText(chapter->title());
    levelNameLabel_->setText(level->title());
    const bool isOrdinaryLevel = level->level_type() == Level::SMALLMONSTER;
    rareLabel_->setVisible(!isOrdinaryLevel);
    asset_mgr::AvatarWithScaling picture;
    if (level->has_avatar_class_id())
        picture = utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
            level->avatar_class_id(), asset_mgr::HeroAvatar::kList);
    control::showPicture(icon_.get(), picture);

    const auto chapterIndex = campaignProgress().indexForClassId(chapter->chapter_class_id());
    const campaign_data::LevelRef levelRef{kMainCampaign, chapterIndex, level->level_class_id()};
    const bool isUnlocked = levelRef.progress() != nullptr;
    if (isUnlocked)
        setLabelForFraction(availableTimesLabel_.get(), levelRef.remainingAttempts(), maxAttemptsOf(*level));
    else
        availableTimesLabel_->setText(utility::localizedString("LEVEL_UNAVAILABLE"));
    isOpen_ = isOpen(source);
    setItemState(control::tableview::Item::kNormal);
}

void ListItemLayer::setItemState(control::tableview::Item::State state) {
    if (state != control::tableview::Item::kNormal)
        playTimeline("selected");
    else
        playTimeline(isOpen_ ? "normal" : "disabled");
}

// --- MaterialSourceUi

void MaterialSourceUi::onLayoutLoaded() {
    initWidget(nameLabel_);
    initWidget(listView_);
}

void MaterialSourceUi::setSourceItemClickedCallback(const std::function<void(const Source&)>& callback) {
    listView_->itemClickedCallback = [this, callback](unsigned index, int) { callback(listView_->rows()->at(index)); };
}

void MaterialSourceUi::refresh(MaterialType type, std::uint32_t classId) {
    fromArenaLabel_->setVisible(false);
    unavailableLabel_->setVisible(false);
    listView_->setVisible(false);
    const control::DisplayData displayData = displayDataOf(type, classId);
    control::showPicture(icon_.get(), displayData.picture);
    if (type == kEquipment || type == kSkill)
        nameLabel_->setName(displayData.name);
    else
        nameLabel_->setName(displayData.title, displayData.name, displayData.quality);
}

/// Lists the campaign stages that drop the hero or item. If there are none, shows whether the arena shop sells it.
void MaterialSourceUi::refreshWithClassId(std::uint32_t classId) {
    const auto campaign = asset_mgr::CampaignInfoManager::instance()->informationForClassId(kMainCampaign);
    auto sources = std::make_shared<const Sources>(campaign ? campaign->levelListForLoot(classId) : Sources());
    const bool isDropped = !sources->empty();
    const bool isSoldInArena = asset_mgr::RedeemItems::instance()->isExists(classId);
    listView_->setVisible(isDropped);
    listView_->setRows(std::move(sources));
    fromArenaLabel_->setVisible(!isDropped && isSoldInArena);
    unavailableLabel_->setVisible(!isDropped && !isSoldInArena);
}

// --- MaterialSourcePanel

bool MaterialSourcePanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->setSourceItemClickedCallback([this](const Source& source) { onSourceItemClicked(source); });
    return true;
}

void MaterialSourcePanel::refresh(MaterialType type, std::uint32_t classId) {
    view()->refresh(type, classId);
    const bool isProgressLoaded = campaignProgress().campaignClassId() != 0;
    if (isProgressLoaded)
        view()->refreshWithClassId(classId);
    else
        invokeQueryCampaign(classId);
}

void MaterialSourcePanel::invokeQueryCampaign(std::uint32_t classId) {
    using net::remote_api::contract::game::campaign_data::CampaignGet;
    const auto showSources = [this, classId](const CampaignGet& response) {
        CampaignData::put(response.campaign());
        view()->refreshWithClassId(classId);
    };
    callServer<CampaignGet>(this, "QUERY_CAMPAIGN", showSources,
                            {.onCancelled = [this] { view()->closeWithReason(Ui::kAnyReason); }}, kMainCampaign);
}

void MaterialSourcePanel::onSourceItemClicked(const Source& source) {
    if (!isOpen(source)) return;
    const auto& [chapter, level] = source;
    routes::toCampaignLevel(kMainCampaign, chapter->chapter_class_id(), level->level_class_id());
}

// --- SourcePopup

void SourcePopup::show(engine::Node& owner, MaterialType type, std::uint32_t classId) {
    if (!panel_) panel_ = uniqued_from_object(createNode<MaterialSourcePanel>());
    if (!panel_) {
        LOG_INFO("Can't create SoulSourcePanel");
        LOG_FAILED_ASSERTION();
        return;
    }
    panel_->refresh(type, classId);
    owner.addChild(panel_.get());
}

}  // namespace qorv::panel::material_source
