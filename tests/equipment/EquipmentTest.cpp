// Tests for the scene in which the player selects equipment, and for the popup with an item's details.
#include "heroes/Heroes.h"
#include "scene/equipment/DetailPopup.h"
#include "scene/equipment/SelectScene.h"

using namespace qorv;
using scene::equipment::DetailPanel;
using scene::equipment::EquipmentDataPtr;
using user_data::PlayerData;
using EquipmentMessage = pb::entity::game::user_data::Equipment;

namespace {

constexpr auto kWeapon = EquipmentMessage::WEAPON;
constexpr unsigned kBronze = 2001, kStaff = 2002, kDagger = 2003, kDawnSword = 2006, kDawnArmour = 2007;

class Picker : public scene::equipment::SelectScene {
public:
    scene::equipment::EquipListView& list() const { return mainUi_->list(); }
    int clickedButton = -1;

private:
    void onButtonClicked(int button) override { clickedButton = button; }
};

class Equipment : public Heroes {
protected:
    void giveEquipment(std::initializer_list<unsigned> classIds) {
        changePlayer([&](sandbox::Player& player) {
            for (const unsigned classId : classIds) sandbox::giveEquipment(player, *tables, classId);
        });
    }
    static EquipmentDataPtr findEquipment(unsigned id) { return PlayerData::instance().equipmentForId(id); }
    void openPicker() {
        picker = createNode<Picker>();
        ASSERT_TRUE(picker);
        engine::Director::instance().replace(picker.get());
        play(0.5);
    }
    engine::Ref<Picker> picker;
};

TEST_F(Equipment, PickerListsEquippedItemFirst) {
    giveEquipment({kStaff, kBronze, kDagger, kDawnSword, kDawnArmour, kBronze});
    changePlayer([](sandbox::Player& player) {
        player.mutable_storage()->mutable_storage_equipment()->mutable_equipments(5)->set_level(7);
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_equipped_weapon_id(2);
    });
    openPicker();
    picker->listEquipmentsForHeroEquip(kWeapon, findEquipment(2));
    play(0.3);
    saveScreenshot("picker");
    EXPECT_EQ(picker->selectedEquipment(), findEquipment(2));
    EXPECT_TRUE(sees("装备者"));
    EXPECT_FALSE(sees("强化")) << "the picker must not show enhance buttons";
    std::vector<unsigned> ids;
    for (unsigned row = 0; row < picker->numberOfItems(); ++row)
        ids.push_back(picker->list().equipmentForIndex(row)->key());
    EXPECT_EQ(ids, (std::vector<unsigned>{2, 4, 3, 1, 6}))
        << "the other items must be sorted by quality, then by level";

    tap("确定");
    EXPECT_EQ(picker->clickedButton, scene::equipment::SelectUi::kConfirm);
    picker->clickedButton = -1;
    tap("晨曦长剑");
    tap("晨曦长剑");
    tap("确定");
    EXPECT_EQ(picker->clickedButton, -1) << "the second tap must clear the selection";
    picker->listEquipmentsForHeroEquip(EquipmentMessage::ACCESSORY, nullptr);
    EXPECT_EQ(picker->numberOfItems(), 0u);
    EXPECT_EQ(picker->selectedEquipment(), nullptr);
}

TEST_F(Equipment, RowButtonsMatchListPurpose) {
    giveEquipment({kBronze, kDagger, kDagger, kDawnArmour});
    changePlayer([](sandbox::Player& player) {
        auto& equipments = *player.mutable_storage()->mutable_storage_equipment()->mutable_equipments();
        equipments[1].set_level(150);
        equipments[2].set_refine_level(3);
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_equipped_weapon_id(1);
    });
    openPicker();
    picker->list().setOperationMode(control::tableview::kClickable);
    picker->list().listAllEquipmentsForCategory(kWeapon);
    play(0.3);
    saveScreenshot("all");
    const auto countVisibleLabels = [&](const char* text) {
        const auto labels = findNodes<engine::TextLabel>(&picker->list());
        return std::count_if(labels.begin(), labels.end(), [&](auto* label) {
            for (engine::Node* node = label; node; node = node->parent())
                if (!node->isVisible()) return false;
            return label->text() == text;
        });
    };
    EXPECT_EQ(countVisibleLabels("精炼"), 1) << "only the dagger without stars can still be refined";
    EXPECT_EQ(countVisibleLabels("强化"), 2) << "the dagger at the highest level can't be enhanced";
    EXPECT_EQ(countVisibleLabels("满级"), 1);

    picker->list().listIdleEquipmentsForCategory(kWeapon);
    play(0.3);
    saveScreenshot("to-sell");
    EXPECT_EQ(picker->numberOfItems(), 2u);
    EXPECT_FALSE(sees("青铜剑"));
}

TEST_F(Equipment, ReusedPopupShowsOnlyNewEquipment) {
    giveEquipment({kDawnSword, kBronze, kDawnArmour});
    const engine::Ref<DetailPanel> panel = createNode<DetailPanel>();
    panel->view()->setModifiable(false);
    const auto pageHeight = [&] {
        return findNodes<scene::equipment::DetailContentPanel>(panel.get()).at(0)->contentSize().height;
    };

    panel->view()->setEquipment(findEquipment(1));
    openPopup(panel);
    saveScreenshot("suited");
    EXPECT_FALSE(sees("更换"));
    EXPECT_TRUE(sees("专属"));
    const float heightWithSuit = pageHeight();
    drag({310, 100}, {310, 160});
    saveScreenshot("its-suit");
    EXPECT_TRUE(sees("晨曦战甲"));

    panel->removeFromParent();
    panel->view()->setEquipment(findEquipment(2));
    openPopup(panel);
    saveScreenshot("plain");
    EXPECT_FALSE(sees("晨曦战甲"));
    EXPECT_LT(pageHeight(), heightWithSuit);

    panel->removeFromParent();
    panel->view()->setEquipment(findEquipment(1));
    panel->view()->setModifiable(true);
    openPopup(panel);
    EXPECT_EQ(pageHeight(), heightWithSuit);
    tap("更换");
    play(0.3);
    EXPECT_EQ(closeReason, scene::equipment::kReplace);
    EXPECT_EQ(panel->view()->equipment(), findEquipment(1));

    panel->view()->setEquipment(findEquipment(3));
    openPopup(panel);
    saveScreenshot("for-all-classes");
    EXPECT_FALSE(sees("专属")) << "every hero class can use this armour";
}

TEST_F(Equipment, AssemblyRequiresEnoughFragments) {
    const auto setFragments = [](unsigned count) {
        changePlayer([&](sandbox::Player& player) {
            auto& fragments = *player.mutable_storage()->mutable_storage_equip_fragment();
            fragments.clear_equip_fragments();
            fragments.add_equip_fragments()->set_equipment_class_id(kBronze);
            fragments.mutable_equip_fragments(0)->set_quantity(count);
        });
    };
    const engine::Ref<DetailPanel> panel = createNode<DetailPanel>();
    setFragments(4);
    panel->view()->setFragment(PlayerData::instance().equipmentFragmentForClassId(kBronze));
    openPopup(panel);
    saveScreenshot("fragments");
    EXPECT_TRUE(sees("碎片：4/5"));
    tap("合成");
    EXPECT_TRUE(sees("碎片不足"));
    play(2);
    setFragments(5);
    tap("合成");
    play(0.3);
    EXPECT_EQ(closeReason, scene::equipment::kAssemble);
    EXPECT_EQ(panel->view()->classId(), kBronze);
}

}  // namespace
