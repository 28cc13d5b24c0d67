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
constexpr unsigned kPictureCategory = asset_mgr::HeroAvatar::kList;

}  // namespace

LAYOUT_CLASS(HeroOutlineItem, kModes);

void HeroOutlineItem::bind(Binding<HeroOutlineItem>& binding) {
    binding
        .members({LAYOUT_MEMBER(number_), LAYOUT_MEMBER(enabledLevelLabel_), LAYOUT_MEMBER(pioneerNode_),
                  LAYOUT_MEMBER(leaderNode_)})
        .buttonHandlers(&HeroOutlineItem::clicked,
                        {{"onItemClicked", kItem}, {"onReplaceButtonClicked", kReplaceButton}})
        .widgetClasses<ItemListNumber>();
    bindHeading(binding);
}

HeroOutlineItem::HeroOutlineItem() { TRACE_CONSTRUCTION(); }
HeroOutlineItem::~HeroOutlineItem() { TRACE_DESTRUCTION(); }

void HeroOutlineItem::onLayoutLoaded(unsigned index) {
    initWidget(number_, index);
    initHeading();
    setIndex(index);
    setSymbol(kNoSymbol);
}

void HeroOutlineItem::setMode(Mode mode) {
    if (!mode_.setIfDifferent(mode)) return;
    playTimeline(kModes[mode]);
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

void HeroOutlineItem::showEmptySlot() {
    constexpr int kNoVocation = 0;
    showHeading(DisplayData(), kNoVocation);
    setLevelAndStarsVisible(false);
}

void HeroOutlineItem::setLevelAndStarsVisible(bool visible) {
    qualityIcon_->setVisible(visible);
    levelLabel_->setVisible(visible);
    surmountRating_->setVisible(visible);
}

void HeroOutlineItem::setHero(const std::shared_ptr<user_data::HeroData>& hero) {
    hero_ = hero;
    if (!hero) return showEmptySlot();
    setLevelAndStarsVisible(true);
    showHeading(*hero, kPictureCategory);
}

void HeroOutlineItem::setHeroProtobuf(const pb::entity::game::user_data::Hero* hero) {
    hero_ = nullptr;
    if (!hero) return showEmptySlot();
    const auto row = asset_mgr::HeroInfoManager::instance()->informationForClassId(hero->hero_class_id());
    if (!row) return showEmptySlot();
    setLevelAndStarsVisible(true);
    showHeading(*row, kPictureCategory);
    showLevelAndStars(hero->level(), hero->surmount_level());
}

void HeroOutlineItem::setMember(const pb::entity::game::battle_data::Team_Member& member) {
    hero_ = nullptr;
    if (member.is_monster()) return setMonster(member.hero_class_id());
    const auto row = asset_mgr::HeroInfoManager::instance()->informationForClassId(member.hero_class_id());
    if (!row) return showEmptySlot();
    setLevelAndStarsVisible(true);
    showHeading(*row, kPictureCategory);
    showLevelAndStars(member.level(), member.surmount_level());
}

void HeroOutlineItem::setMonster(std::uint32_t classId) {
    const auto* const monster = asset_mgr::MonsterInfoManager::instance()->informationForClassId(classId);
    if (!monster) return showEmptySlot();
    auto& avatars = utility::Singleton<asset_mgr::HeroAvatarManager>::instance();
    const auto picture = avatars.avatarForId(monster->avatar_class_id(), kPictureCategory);
    showHeading({.picture = picture, .name = monster->name()}, monster->vocation());
    setLevelAndStarsVisible(false);
}

void HeroOutlineItem::clicked(int tag) { safeCallFunction(clickCallback, index_, ClickTag(tag)); }

}  // namespace qorv::control
