// Fixture with a player who has two heroes in the formation, and functions to add heroes, souls and items.
#pragma once
#include "panels/Popups.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "user_data/HeroData.h"

class Heroes : public Popups {
protected:
    Heroes() {
        support::server().changeWorld([this](sandbox::World& world) { tables = &world.tables; });
        change([this](sandbox::Player& player) {
            player.mutable_status()->set_level(20);
            player.mutable_storage()->mutable_storage_hero()->clear_heroes();
            player.mutable_storage()->clear_storage_hero_soul();
            player.mutable_formation()->mutable_queue()->Clear();
            for (const unsigned classId : {1002u, 1006u})
                player.mutable_formation()->add_queue(add(player, classId, 8));
            player.mutable_formation()->add_queue(0);
        });
    }

    unsigned add(sandbox::Player& player, unsigned classId, unsigned level, unsigned surmountLevel = 0) const {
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
        change([&](sandbox::Player& player) {
            EXPECT_TRUE(sandbox::removeItems(player, itemClassId, sandbox::countItems(player, itemClassId)));
            sandbox::giveItems(player, itemClassId, count);
        });
    }
    static std::shared_ptr<qorv::user_data::HeroData> heroOfClass(unsigned classId) {
        return qorv::user_data::PlayerData::instance().heroForClassId(classId);
    }
    /// Returns the strings from `texts` that are visible on the screen, sorted from top to bottom.
    static std::vector<std::string> order(std::vector<std::string> texts) {
        std::erase_if(texts, [](const std::string& text) { return !sees(text); });
        std::sort(texts.begin(), texts.end(),
                  [](const std::string& a, const std::string& b) { return middle(a).y > middle(b).y; });
        return texts;
    }
    static void drag(engine::Point from, engine::Point to) {
        engine::TouchDispatcher::instance().began(from);
        for (int step = 1; step <= 10; ++step) {
            play(0.05);
            engine::TouchDispatcher::instance().moved(from + (to - from) * (float(step) / 10));
        }
        play(0.3);  // the finger rests, so that the list doesn't keep scrolling
        engine::TouchDispatcher::instance().ended(to);
        play(1);
    }
    const sandbox::Tables* tables = nullptr;
};
