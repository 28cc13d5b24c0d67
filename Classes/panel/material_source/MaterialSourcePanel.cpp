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

const CampaignData& progress() { return CampaignData::get(kMainCampaign); }

bool isOpen(const Source& source) {
    return progress().isLevelEnabled(source.first->chapter_class_id(), source.second->level_class_id());
}

/// Returns how many times the player can play a stage before it must be reset. Stages with a `conditional_type` belong
/// to the small campaigns in the activity hub. All of these stages share one limit.
std::uint32_t mostTries(const Level::Information& level) {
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
    const Kind kind = type == kEquipment ? Kind{EQUIPMENT, "equipment"}
                      : type == kSkill   ? Kind{SKILL, "skill"}
                                         : Kind{HERO, "hero"};
    Looted thing;
    thing.set_looted_type(kind.type);
    thing.set_item_class_id(classId);
    auto look = control::findDisplayData(thing);
    if (!look) LOG_INFO("Can't find %s by class id:%u", kind.name, classId);
    return look.value_or(control::DisplayData());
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
    rareLabel_->setVisible(level->level_type() != Level::SMALLMONSTER);
    control::showPicture(icon_.get(), level->has_avatar_class_id()
                                          ? utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
                                                level->avatar_class_id(), asset_mgr::HeroAvatar::kList)
                                          : asset_mgr::AvatarWithScaling());

    const campaign_data::LevelRef place{kMainCampaign, progress().indexForClassId(chapter->chapter_class_id()),
                                        level->level_class_id()};
    if (place.progress())
        setLabelForFraction(availableTimesLabel_.get(), place.triesLeft(), mostTries(*level));
    else
        availableTimesLabel_->setText(utility::localizedString("LEVEL_UNAVAILABLE"));
    isOpen_ = isOpen(source);
    setItemState(control::tableview::Item::kNormal);
}

void ListItemLayer::setItemState(control::tableview::Item::State state) {
    playTimeline(state != control::tableview::Item::kNormal ? "selected" : isOpen_ ? "normal" : "disabled");
}

// --- MaterialSourceUi

void MaterialSourceUi::onLayoutLoaded() {
    initWidget(nameLabel_);
    initWidget(listView_);
}

void MaterialSourceUi::setSourceItemClickedCallback(const std::function<void(const Source&)>& clicked) {
    listView_->itemClickedCallback = [this, clicked](unsigned index, int) { clicked(listView_->rows()->at(index)); };
}

void MaterialSourceUi::refresh(MaterialType type, std::uint32_t classId) {
    fromArenaLabel_->setVisible(false);
    unavailableLabel_->setVisible(false);
    listView_->setVisible(false);
    const control::DisplayData look = displayDataOf(type, classId);
    control::showPicture(icon_.get(), look.picture);
    if (type == kEquipment || type == kSkill)
        nameLabel_->setName(look.name);
    else
        nameLabel_->setName(look.title, look.name, look.quality);
}

void MaterialSourceUi::refreshWithClassId(std::uint32_t classId) {
    const auto campaign = asset_mgr::CampaignInfoManager::instance()->informationForClassId(kMainCampaign);
    auto sources = std::make_shared<const Sources>(campaign ? campaign->levelListForLoot(classId) : Sources());
    const bool isDropped = !sources->empty();
    const bool isSold = asset_mgr::RedeemItems::instance()->isExists(classId);
    listView_->setVisible(isDropped);
    listView_->setRows(std::move(sources));
    fromArenaLabel_->setVisible(!isDropped && isSold);
    unavailableLabel_->setVisible(!isDropped && !isSold);
}

// --- MaterialSourcePanel

bool MaterialSourcePanel::init() {
    if (!DefaultPanel::init()) return false;
    view()->setSourceItemClickedCallback([this](const Source& source) { onSourceItemClicked(source); });
    return true;
}

void MaterialSourcePanel::refresh(MaterialType type, std::uint32_t classId) {
    view()->refresh(type, classId);
    if (progress().campaignClassId() != 0)
        view()->refreshWithClassId(classId);
    else
        invokeQueryCampaign(classId);
}

void MaterialSourcePanel::invokeQueryCampaign(std::uint32_t classId) {
    const auto show = [this, classId](const net::remote_api::contract::game::campaign_data::CampaignGet& answer) {
        CampaignData::put(answer.campaign());
        view()->refreshWithClassId(classId);
    };
    callServer<net::remote_api::contract::game::campaign_data::CampaignGet>(
        this, "QUERY_CAMPAIGN", show, {.cancelled = [this] { view()->closeWithReason(0); }}, kMainCampaign);
}

void MaterialSourcePanel::onSourceItemClicked(const Source& source) {
    if (isOpen(source))
        routes::toCampaignLevel(kMainCampaign, source.first->chapter_class_id(), source.second->level_class_id());
}

// --- SourcePopup

void SourcePopup::show(engine::Node& owner, MaterialType type, std::uint32_t classId) {
    if (!panel_) panel_ = uniqued_from_object(createNode<MaterialSourcePanel>());
    if (!panel_) {
        LOG_INFO("Can't create SoulSourcePanel");
        return ASSERTION_LINE();
    }
    panel_->refresh(type, classId);
    owner.addChild(panel_.get());
}

}  // namespace qorv::panel::material_source
