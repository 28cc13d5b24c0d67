#include "control/HeroOutlineItem.h"

#include "Entity/Game/BattleData/Team.pb.h"
#include "Entity/Game/CampaignData/Monster.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/MiscConfig.h"
#include "user_data/HeroData.h"
#include "utility/Labels.h"
#include "utility/Logger.h"

namespace qorv::control {
namespace {

constexpr const char* kModes[] = {"normal", "highlight", "normal_with_button", "enable_soon", "disable", "empty"};

void showPicture(engine::Sprite& icon, const asset_mgr::AvatarWithScaling& avatar) {
    icon.setFrame(avatar.first.get());
    icon.setScale(avatar.second);
}

asset_mgr::AvatarWithScaling portrait(std::uint32_t avatarId) {
    return utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(avatarId,
                                                                                    asset_mgr::HeroAvatar::kList);
}

}  // namespace

void HeroOutlineItem::bind(Binding<HeroOutlineItem>& b) {
    b.members({BOUND(number_), BOUND(icon_), BOUND(qualityIcon_), BOUND(vocationIcon_), BOUND(surmountRating_),
               BOUND(levelLabel_), BOUND(nameLabel_), BOUND(enabledLevelLabel_), BOUND(pioneerNode_),
               BOUND(leaderNode_)})
        .codes(&HeroOutlineItem::clicked, {{"onItemClicked", kItem}, {"onReplaceButtonClicked", kReplaceButton}})
        .embeds<ItemListNumber, QualityIcon, LevelLabel, NameLabel, StarNumberRating, VocationIcon>();
}

HeroOutlineItem::HeroOutlineItem() { TRACE_CONSTRUCTION(); }
HeroOutlineItem::~HeroOutlineItem() { TRACE_DESTRUCTION(); }

void HeroOutlineItem::onLayoutLoaded(unsigned index) {
    finishLayout(number_, index);
    finishLayout(qualityIcon_);
    finishLayout(vocationIcon_);
    finishLayout(nameLabel_);
    finishLayout(surmountRating_);
    finishLayout(levelLabel_, LevelLabel::kNormal, asset_mgr::MiscConfig::instance()->maxHeroLevel());
    setIndex(index);
    setSymbol(kNoSymbol);
}

void HeroOutlineItem::setMode(Mode mode) {
    if (!mode_.change(mode)) return;
    run(kModes[mode]);
    levelLabel_->setHighlight(mode == kHighlight);
}

void HeroOutlineItem::setSymbol(int symbol) {
    if (symbol < kNoSymbol || symbol > kLeader) return;
    pioneerNode_->setVisible(symbol == kPioneer);
    leaderNode_->setVisible(symbol == kLeader);
}

void HeroOutlineItem::setIndex(unsigned index) {
    index_ = index;
    number_->setNumber(index);
    setLabel(enabledLevelLabel_.get(), asset_mgr::MiscConfig::instance()->enabledLevelForFormationIndex(index));
}

void HeroOutlineItem::showGrowth(bool shown) {
    qualityIcon_->setVisible(shown);
    levelLabel_->setVisible(shown);
    surmountRating_->setVisible(shown);
}

void HeroOutlineItem::setHero(const std::shared_ptr<user_data::HeroData>& hero) {
    hero_ = hero;
    if (!hero) return;
    const auto& row = hero->information();
    showPicture(*icon_, hero->avatar(asset_mgr::HeroAvatar::kList));
    vocationIcon_->setVocation(row.vocation());
    nameLabel_->setName(row.title(), row.name(), row.quality());
    showGrowth(true);
    qualityIcon_->setQuality(row.quality());
    levelLabel_->setLevel(hero->message().level());
    surmountRating_->setRating(hero->message().surmount_level());
}

void HeroOutlineItem::setMember(const pb::entity::game::battle_data::Team_Member& member) {
    if (member.is_monster()) {
        const auto* const monster =
            asset_mgr::MonsterInfoManager::instance()->informationForClassId(member.hero_class_id());
        if (!monster) return;
        showPicture(*icon_, portrait(monster->avatar_class_id()));
        nameLabel_->setName(monster->name());
        vocationIcon_->setVocation(monster->vocation());
        return showGrowth(false);
    }
    const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(member.hero_class_id());
    if (!hero) return;
    showPicture(*icon_, portrait(hero->avatar_class_id()));
    nameLabel_->setName(hero->title(), hero->name(), hero->quality());
    vocationIcon_->setVocation(hero->vocation());
    showGrowth(true);
    qualityIcon_->setQuality(hero->quality());
    levelLabel_->setLevel(member.level());
    surmountRating_->setRating(member.surmount_level());
}

void HeroOutlineItem::clicked(int tag) { safeCallFunction(clickCallback, index_, ClickTag(tag)); }

}  // namespace qorv::control
