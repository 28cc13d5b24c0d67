// The one list of ways into scenes. Plain functions, each defined beside its scene, so that any code can lead there
// without knowing it.
#pragma once
#include <memory>
#include <vector>

#include "scene/Ident.h"
#include "scene/battle/Way.h"
#include "scene/blood_battle/ImprovementMode.h"
#include "scene/gallery/GalleryCatalog.h"
#include "scene/hero/ContentType.h"
#include "scene/town/ViewOption.h"

namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}
namespace qorv::pb::entity::common {
class Looted;
}
namespace qorv::pb::entity::game::user_data {
class Player;
}
namespace qorv::user_data {
class EquipmentData;
class HeroData;
class HeroSoulData;
class SkillData;
struct ReplayData;
}  // namespace qorv::user_data

namespace qorv::routes {

/// The title, by way of the loading scene: the player logs in again.
void toTitle();
/// The same without the fade, for when the channel has logged the player out.
void toTitleAtOnce();
bool isTitleShown();
/// Hands the new channel account to the title, if it is shown.
bool switchAccountInTitle(bool ok);

/// As it is when the player comes from somewhere, or with what his last battle has opened.
void toTown(scene::town::ViewOption option = scene::town::ViewOption::kPlain);
void toArena();
void toBattle(scene::battle::Way way, const std::shared_ptr<user_data::ReplayData>& battle);
/// What the battle has brought, and the way back.
void toBattleResult(scene::battle::Way way, const std::shared_ptr<user_data::ReplayData>& battle);
void toBloodBattleResult(scene::battle::Way way, const std::shared_ptr<user_data::ReplayData>& battle);
/// What the player has received. `panel::item_received::showRewards` decides whether it is worth a list.
void toRewardList(scene::Ident returnTo, const std::vector<std::shared_ptr<const pb::entity::common::Looted>>& loots);

// --- The town's other doors
void toCampaign(std::uint32_t campaignClassId);
/// At one of its levels.
void toCampaignLevel(std::uint32_t campaignClassId, std::uint32_t chapterClassId, std::uint32_t levelClassId);
/// From where a lesson leads on to the town, which goes on with it.
void toCampaignThenTown(std::uint32_t campaignClassId, scene::town::ViewOption lesson);
void toBloodBattle();
void toBloodChallenge();
void toBloodImprovement(scene::blood_battle::ImprovementMode mode);
void toBloodRanking();
void toActivities();
/// With the activity in sight, or with its panel open.
void toActivity(std::uint32_t activityId);
void toActivityPanel(std::uint32_t activityId);
void toFormation();
void toHeroes(HeroContentType content);
void toEquipment();
void toSkills();
void toBackpack();
void toSoulStars();
void toGallery();
void toGallery(scene::gallery::GalleryCatalog catalog);
void toFriends();
/// The same scene, at its other tab.
void toEnemies();
void toSettings();
void toMailbox();
void toDailyQuests();
void toShop(scene::Ident returnTo);
void showVip();

// --- Where heroes are raised; the player comes back to where he was
void toTraining(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero);
void toInheritance(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero);
void toSurmounting(scene::Ident returnTo, const std::shared_ptr<user_data::HeroSoulData>& soul);
/// From there: to the heroes, the equipment, the skills or the formation.
void backFromRaising(scene::Ident returnTo);
// What a piece of equipment can become.
void toEnhancing(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment);
void toRefining(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment);
void toSkillUpgrade(scene::Ident returnTo, const std::shared_ptr<user_data::SkillData>& skill);

// --- The same, where a tutorial goes on
void toFirstBattleGuided(std::uint32_t campaignClassId);
void toSecondBattleGuided(std::uint32_t campaignClassId);
void toBloodBattleGuided();
void toArenaGuided();
void toArenaToRedeem();
void toActivitiesGuided();
void toFormationToPlaceHeroes();
void toFormationToEquip();
void toFormationToLearn();
void toHeroesGuided();
void toTrainingGuided(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero);
void toEquipmentGuided();
void toEnhancingGuided(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment);
void toSkillsGuided();
void toSkillUpgradeGuided(scene::Ident returnTo, const std::shared_ptr<user_data::SkillData>& skill);
void toBackpackGuided();
void toSoulStarsGuided();
void toShopGuided(scene::Ident returnTo);

// --- On top of the current scene, which comes back afterwards
/// Books of that kind, to feed to heroes.
void pushExperienceBooks(std::uint32_t bookClassId);
void pushCharge();
void pushAddFriend();
void pushFormationPreview(scene::Ident returnTo, const pb::entity::game::user_data::Player& player);
void pushRewardList(scene::Ident returnTo,
                    std::shared_ptr<const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>> loots);

}  // namespace qorv::routes
