// Functions that open the scenes. Each one is defined in the source file of its scene, so that other code can open a
// scene without including its header.
#pragma once
#include <memory>
#include <vector>

#include "scene/Ident.h"
#include "scene/battle/BattleContext.h"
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

/// Shows the loading scene and then the title scene, where the player logs in again.
void toTitle();
/// Like `toTitle`, but without a fade. Used when the session has ended, for example because the channel SDK (the app
/// store's login and payment library) has logged the player out.
void toTitleWithoutFade();
bool isTitleVisible();
/// Passes the result of an account switch to the title scene. Returns false if that scene isn't shown.
bool handleAccountSwitchInTitle(bool ok);

/// Opens the town. After a tutorial battle, `option` selects the feature that the tutorial explains next.
void toTown(scene::town::ViewOption option = scene::town::ViewOption::kPlain);
void toArena();
void toBattle(scene::battle::BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle);
/// Shows the result of a battle. From there, the player returns to the scene in `context.returnTo`.
void toBattleResult(scene::battle::BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle);
void toBloodBattleResult(scene::battle::BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle);
/// Shows a list of received rewards. To show a single reward in a popup, use `panel::item_received::showRewards`.
void toRewardList(scene::Ident returnTo, const std::vector<std::shared_ptr<const pb::entity::common::Looted>>& loots);

// --- Scenes for the game's features
void toCampaign(std::uint32_t campaignClassId);
/// Opens the campaign and scrolls to a stage (`level` in the code).
void toCampaignLevel(std::uint32_t campaignClassId, std::uint32_t chapterClassId, std::uint32_t levelClassId);
/// Opens the campaign during the tutorial. `tutorial` selects how the tutorial continues in the town afterwards.
void toCampaignTutorial(std::uint32_t campaignClassId, scene::town::ViewOption tutorial);
void toBloodBattle();
void toBloodChallenge();
void toBloodImprovement(scene::blood_battle::ImprovementMode mode);
void toBloodRanking();
void toActivities();
/// Opens the activity scene and scrolls to an activity (limited-time event). `toActivityPanel` opens the activity's
/// panel instead of scrolling.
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
/// Opens the friends scene with the tab that lists the player's enemies.
void toEnemies();
void toSettings();
void toMailbox();
void toDailyQuests();
void toShop(scene::Ident returnTo);
void showVipPopup();

// --- Scenes that upgrade heroes, equipment and skills
// When the player leaves one of these scenes, the game returns to `returnTo`.
void toTraining(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero);
void toInheritance(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero);
void toSurmounting(scene::Ident returnTo, const std::shared_ptr<user_data::HeroSoulData>& soul);
/// Leaves an upgrade scene. `returnTo` must be the hero, equipment, skill or formation scene.
void leaveUpgradeScene(scene::Ident returnTo);
void toEnhancing(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment);
void toRefining(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment);
void toSkillUpgrade(scene::Ident returnTo, const std::shared_ptr<user_data::SkillData>& skill);

// --- Scenes that continue the tutorial
void toFirstBattleTutorial(std::uint32_t campaignClassId);
void toSecondBattleTutorial(std::uint32_t campaignClassId);
void toBloodBattleTutorial();
void toArenaTutorial();
void toArenaRedeemTutorial();
void toActivitiesTutorial();
void toFormationPlacementTutorial();
void toFormationEquipmentTutorial();
void toFormationSkillTutorial();
void toHeroesTutorial();
void toTrainingTutorial(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero);
void toEquipmentTutorial();
void toEnhancingTutorial(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment);
void toSkillsTutorial();
void toSkillUpgradeTutorial(scene::Ident returnTo, const std::shared_ptr<user_data::SkillData>& skill);
void toBackpackTutorial();
void toSoulStarsTutorial();
void toShopTutorial(scene::Ident returnTo);

// --- Scenes pushed on top of the current one
// When the player closes such a scene, the previous one is shown again.

/// Lets the player use experience books on heroes. `bookClassId` selects the kind of book.
void pushExperienceBooks(std::uint32_t bookClassId);
void pushChargeScene();
void pushAddFriend();
void pushFormationPreview(const pb::entity::game::user_data::Player& player);
void pushRewardList(scene::Ident returnTo,
                    std::shared_ptr<const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>> loots);

}  // namespace qorv::routes
