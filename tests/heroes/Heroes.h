// Fixture with a player who has two heroes in the formation, and functions to add heroes, souls and items.
#pragma once
#include "panels/Popups.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "user_data/HeroData.h"

class Heroes : public Popups {
protected:
    // Class IDs of heroes, each with the name that is shown on the screen.
    static constexpr unsigned kEmberBlade = 1001;       // 赤焰剑士
    static constexpr unsigned kFrostwhisper = 1002;     // 霜语法师
    static constexpr unsigned kNightblade = 1003;       // 夜刃
    static constexpr unsigned kStonebreaker = 1004;     // 裂岩者
    static constexpr unsigned kWindrunner = 1005;       // 逐风猎手
    static constexpr unsigned kYoungGuard = 1006;       // 见习卫士
    static constexpr unsigned kGroveApprentice = 1007;  // 山林学徒
    static constexpr unsigned kSilverMarshal = 1008;    // 银铠统领
    static constexpr unsigned kThunderSeer = 1009;      // 雷鸣先知
    static constexpr unsigned kMoonshade = 1010;        // 月影
    static constexpr unsigned kSonOfWar = 1011;         // 战神之子
    static constexpr unsigned kDaystarArcher = 1012;    // 晨星射手

    Heroes() {
        support::server().updateWorld([this](sandbox::World& world) { tables = &world.tables; });
        changePlayer([this](sandbox::Player& player) {
            player.mutable_status()->set_level(20);
            player.mutable_storage()->mutable_storage_hero()->clear_heroes();
            player.mutable_storage()->clear_storage_hero_soul();
            player.mutable_formation()->mutable_queue()->Clear();
            for (const unsigned classId : {kFrostwhisper, kYoungGuard})
                player.mutable_formation()->add_queue(addHero(player, classId, 8));
            player.mutable_formation()->add_queue(0);
        });
    }

    /// Gives the player a hero, and returns the hero's ID.
    unsigned addHero(sandbox::Player& player, unsigned classId, unsigned level, unsigned surmountLevel = 0) const {
        auto& hero = sandbox::giveHero(player, *tables, classId);
        sandbox::levelUpHero(hero, *tables, level);
        hero.set_surmount_level(surmountLevel);
        return hero.hero_id();
    }
    static void addSouls(sandbox::Player& player, unsigned classId, unsigned quantity) {
        auto& souls = *player.mutable_storage()->mutable_storage_hero_soul()->add_hero_souls();
        souls.set_hero_class_id(classId);
        souls.set_quantity(quantity);
    }
    static void setItems(unsigned itemClassId, unsigned count) {
        changePlayer([&](sandbox::Player& player) {
            EXPECT_TRUE(sandbox::removeItems(player, itemClassId, sandbox::countItems(player, itemClassId)));
            sandbox::giveItems(player, itemClassId, count);
        });
    }
    static std::shared_ptr<qorv::user_data::HeroData> heroOfClass(unsigned classId) {
        return qorv::user_data::PlayerData::instance().heroForClassId(classId);
    }
    /// Returns the strings from `texts` that are visible on the screen, sorted from top to bottom.
    static std::vector<std::string> visibleTextsFromTop(std::vector<std::string> texts) {
        std::erase_if(texts, [](const std::string& text) { return !sees(text); });
        std::sort(texts.begin(), texts.end(), [](const std::string& first, const std::string& second) {
            return centerOfText(first).y > centerOfText(second).y;
        });
        return texts;
    }
    static void drag(engine::Point from, engine::Point to) {
        engine::TouchDispatcher::instance().beginTouch(from);
        constexpr int kSteps = 10;
        for (int step = 1; step <= kSteps; ++step) {
            play(0.05);
            const float progress = float(step) / kSteps;
            engine::TouchDispatcher::instance().moveTouch(from + (to - from) * progress);
        }
        play(0.3);  // pauses before lifting the finger, to prevent momentum scrolling
        engine::TouchDispatcher::instance().endTouch(to);
        play(1);
    }
    const sandbox::Tables* tables = nullptr;
};
