// Fixture for tests of the equipment scene. Each test defines the player's equipment.
#pragma once
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/equipment/ManageScene.h"

class Depot : public Heroes {
protected:
    using Manage = qorv::scene::equipment::ManageScene;
    using Pieces = qorv::pb::entity::game::user_data::Equipment;
    static constexpr unsigned kBronze = 2001, kStaff = 2002, kDagger = 2003, kBow = 2005, kDawnSword = 2006,
                              kDawnArmour = 2007, kJerkin = 2009;
    static constexpr engine::Point kBack{22, 284};

    void own(std::initializer_list<unsigned> classIds, unsigned level = 1) {
        change([&](sandbox::Player& player) {
            for (const unsigned classId : classIds) sandbox::giveEquipment(player, *tables, classId).set_level(level);
        });
    }
    /// Replaces all of the player's equipment fragments with `fragments`: pairs of class ID and quantity.
    static void setFragments(std::initializer_list<std::pair<unsigned, unsigned>> fragments) {
        change([&](sandbox::Player& player) {
            player.mutable_storage()->clear_storage_equip_fragment();
            for (const auto& [classId, quantity] : fragments) sandbox::giveFragments(player, classId, quantity);
        });
    }
    void enter(const std::function<void()>& way = qorv::routes::toEquipment) {
        leaveTo(way);
        arrive<Manage>();
    }
    /// Waits until any message about an empty list has disappeared, then opens the tab.
    static void open(const char* tab) {
        play(2.5);
        tap(tab);
        play(0.6);
    }
    static float offset(bool fragments = false) {
        const auto lists = all<qorv::control::tableview::ListLayer>(scene<Manage>());
        return lists.at(fragments)->tableView()->offset().y;
    }
    static unsigned coins() { return qorv::user_data::PlayerData::instance().itemQuantityForClassId(sandbox::kCoin); }
};
