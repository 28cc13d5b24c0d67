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

}  // namespace

LAYOUT_CLASS(HeroOutlineItem, kModes);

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

void HeroOutlineItem::showFighter(const RewardLook& look, int vocation) {
    showPicture(icon_.get(), look.picture);
    nameLabel_->setName(look.title, look.name, look.quality);
    vocationIcon_->setVisible(true);
    vocationIcon_->setVocation(vocation);
    showGrowth(false);
}

void HeroOutlineItem::showHero(const pb::entity::game::user_data::Hero_Information& row, unsigned level,
                               unsigned surmountLevel) {
    showFighter(lookOf(row, asset_mgr::HeroAvatar::kList), row.vocation());
    showGrowth(true);
    qualityIcon_->setQuality(row.quality());
    levelLabel_->setLevel(level);
    surmountRating_->setRating(surmountLevel);
}

void HeroOutlineItem::showNobody() {
    showFighter({}, 0);
    vocationIcon_->setVisible(false);
}

void HeroOutlineItem::showGrowth(bool shown) {
    qualityIcon_->setVisible(shown);
    levelLabel_->setVisible(shown);
    surmountRating_->setVisible(shown);
}

void HeroOutlineItem::setHero(const std::shared_ptr<user_data::HeroData>& hero) {
    hero_ = hero;
    if (hero)
        showHero(hero->information(), hero->message().level(), hero->message().surmount_level());
    else
        showNobody();
}

void HeroOutlineItem::setMember(const pb::entity::game::battle_data::Team_Member& member) {
    hero_ = nullptr;
    if (member.is_monster()) return setMonster(member.hero_class_id());
    const auto hero = asset_mgr::HeroInfoManager::instance()->informationForClassId(member.hero_class_id());
    if (hero)
        showHero(*hero, member.level(), member.surmount_level());
    else
        showNobody();
}

void HeroOutlineItem::setMonster(std::uint32_t classId) {
    const auto* const monster = asset_mgr::MonsterInfoManager::instance()->informationForClassId(classId);
    if (!monster) return showNobody();
    auto& avatars = utility::Singleton<asset_mgr::HeroAvatarManager>::instance();
    showFighter({.picture = avatars.avatarForId(monster->avatar_class_id(), asset_mgr::HeroAvatar::kList),
                 .name = monster->name()},
                monster->vocation());
}

void HeroOutlineItem::clicked(int tag) { safeCallFunction(clickCallback, index_, ClickTag(tag)); }

}  // namespace qorv::control
