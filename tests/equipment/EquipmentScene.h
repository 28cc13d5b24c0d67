// Fixture for tests of the equipment scene. Each test defines the player's equipment.
#pragma once
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/equipment/ManageScene.h"

class InEquipmentScene : public Heroes {
protected:
    using Manage = qorv::scene::equipment::ManageScene;
    static constexpr unsigned kBronze = 2001, kStaff = 2002, kDagger = 2003, kBow = 2005, kDawnSword = 2006,
                              kDawnArmour = 2007, kJerkin = 2009;
    static constexpr engine::Point kBackButton{22, 284};

    void giveEquipment(std::initializer_list<unsigned> classIds, unsigned level = 1) {
        changePlayer([&](sandbox::Player& player) {
            for (const unsigned classId : classIds) sandbox::giveEquipment(player, *tables, classId).set_level(level);
        });
    }
    /// Replaces all of the player's equipment fragments with `fragments`: pairs of class ID and quantity.
    static void setFragments(std::initializer_list<std::pair<unsigned, unsigned>> fragments) {
        changePlayer([&](sandbox::Player& player) {
            player.mutable_storage()->clear_storage_equip_fragment();
            for (const auto& [classId, quantity] : fragments)
                sandbox::giveEquipmentFragments(player, classId, quantity);
        });
    }
    void enter(const std::function<void()>& openScene = qorv::routes::toEquipment) {
        openFromEmptyScene(openScene);
        waitForScene<Manage>();
    }
    /// Waits until any message about an empty list has disappeared, then opens the tab.
    static void openTab(const char* tab) {
        play(2.5);
        tap(tab);
        play(0.6);
    }
    static float scrollPosition() {
        const auto lists = findNodes<qorv::control::tableview::ListLayer>(scene<Manage>());
        return lists.at(0)->tableView()->offset().y;
    }
    /// Positions of the "sell" and "assemble" buttons in the row of the item with this name.
    static engine::Point sellButton(const char* name) { return {312, centerOfText(name).y}; }
    static engine::Point assembleButton(const char* name) { return {392, centerOfText(name).y}; }
    static unsigned coins() { return qorv::user_data::PlayerData::instance().itemQuantityForClassId(sandbox::kCoin); }
};
