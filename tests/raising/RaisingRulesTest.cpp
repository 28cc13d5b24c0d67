// Tests the game server's rules for improving heroes with experience books and souls.
#include "Contract/Game/UserData/HeroExpItemUseInput.pb.h"
#include "Contract/Game/UserData/HeroExpItemUseOutput.pb.h"
#include "Contract/Game/UserData/HeroSummonInput.pb.h"
#include "Contract/Game/UserData/HeroSummonOutput.pb.h"
#include "Contract/Game/UserData/HeroSurmountInput.pb.h"
#include "Contract/Game/UserData/HeroSurmountOutput.pb.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::user_data;

namespace {

constexpr unsigned kSwordsman = 1001, kYoungGuard = 1006, kMageBook = 17052;

class HeroUpgradeRules : public InWorld {
protected:
    HeroSummonOutput summon(unsigned classId) {
        HeroSummonInput input;
        input.mutable_data()->set_hero_class_id(classId);
        return call<HeroSummonOutput>("UserData/HeroSummon", input);
    }
    HeroSurmountOutput surmount() {
        HeroSurmountInput input;
        input.mutable_data()->set_hero_id(hero().hero_id());
        return call<HeroSurmountOutput>("UserData/HeroSurmount", input);
    }
    /// Uses experience books on the first hero. Returns whether the server accepted the request.
    bool useBooks(unsigned bookClassId, unsigned count) {
        HeroExpItemUseInput input;
        auto& record = *input.mutable_data()->add_records();
        record.set_item_class_no(bookClassId);
        record.set_count(count);
        record.set_hero_id(hero().hero_id());
        return call<HeroExpItemUseOutput>("UserData/HeroExpItemUse", input).contact().code() == 0;
    }
    qorv::pb::entity::game::user_data::Hero& hero() {
        return *player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0);
    }

    sandbox::Player& player = *state->mutable_player();
};

TEST_F(HeroUpgradeRules, NewPlayerCanSummonSurmountAndUseBooks) {
    const auto response = summon(kYoungGuard);
    EXPECT_EQ(response.contact().code(), 0);
    EXPECT_EQ(player.storage().storage_hero().heroes_size(), 2);
    EXPECT_NE(summon(kSwordsman).contact().code(), 0) << "the player already owns this hero";

    EXPECT_EQ(surmount().data().surmount_level().to(), 1u);
    surmount();
    EXPECT_EQ(hero().surmount_level(), 1u) << "not enough souls are left";
    EXPECT_TRUE(useBooks(sandbox::kBookOfBattles, 2));
    EXPECT_EQ(hero().level(), 3u);
    EXPECT_FALSE(useBooks(sandbox::kBookOfBattles, 1)) << "the player's level limits the hero's level";
}

TEST_F(HeroUpgradeRules, SurmountLevelStopsAtSeven) {
    sandbox::giveSouls(player, kSwordsman, 1000);
    for (unsigned star = 1; star <= 7; ++star) EXPECT_EQ(surmount().data().surmount_level().to(), star);
    surmount();
    EXPECT_EQ(hero().surmount_level(), 7u);
}

TEST_F(HeroUpgradeRules, RefusedBooksAreNotConsumed) {
    sandbox::giveItems(player, kMageBook, 1);
    EXPECT_FALSE(useBooks(kMageBook, 1)) << "only mages can use this book";
    EXPECT_EQ(sandbox::countItems(player, kMageBook), 1u);

    sandbox::giveItems(player, sandbox::kBookOfBattles, 10000);
    const unsigned books = sandbox::countItems(player, sandbox::kBookOfBattles);
    EXPECT_FALSE(useBooks(sandbox::kBookOfBattles, books))
        << "the hero reaches the level limit before all books are used";
    EXPECT_EQ(sandbox::countItems(player, sandbox::kBookOfBattles), books);
    EXPECT_EQ(hero().level(), 1u);
}

}  // namespace
