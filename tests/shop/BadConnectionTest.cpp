// Simulates a player with a bad connection who draws heroes, buys items and enhances equipment.
#include <random>

#include "Entity/Game/UserData/HeroDrawData.pb.h"
#include "global_data/AccountManager.h"
#include "heroes/Heroes.h"
#include "panel/quantity_input/QuantityInputPanel.h"
#include "scene/enhance/EnhanceScene.h"
#include "scene/shop/ShopScene.h"
#include "user_data/EquipmentData.h"

using namespace qorv;
using scene::Ident;
using support::server;

namespace {

class BadConnection : public Heroes {
protected:
    BadConnection() {
        setItems(sandbox::kCoin, 100'000'000);
        setItems(sandbox::kDiamond, 1'000'000);
        changePlayer([this](sandbox::Player& player) {
            constexpr unsigned kStaff = 2002;
            equipmentId = sandbox::giveEquipment(player, *tables, kStaff).equipment_id();
            player.mutable_status()->set_level(100);
        });
    }

    /// An action that the player pays for. `start` taps its buttons and returns the displayed price.
    struct Action {
        const char* path;
        unsigned currency;
        std::function<engine::Scene*()> createScene;
        std::function<unsigned()> start;
    };
    std::vector<Action> actions() const {
        const auto draw = [] {
            constexpr engine::Point kKingCard{296, 26};
            const auto* const cards = findNodes<scene::shop::DrawCardPanel>(currentScene()).front();
            const unsigned price = cards->currentPriceForDraw(pb::entity::game::user_data::KING).value();
            tap(kKingCard);
            return price;
        };
        const auto buyPotion = [] {
            tap(engine::Point{388, centerOfText("传承药水").y - 25});
            play(0.5);
            const auto* const popup = findNodes<panel::quantity_input::QuantityInputUi>(currentScene()).front();
            const unsigned price = popup->unitPrice * popup->quantity;
            tap("确定");
            return price;
        };
        const auto enhance = [this] {
            constexpr engine::Point kEnhanceButton{398, 52};
            server().updateTestPlayer([](sandbox::PlayerState& state) { state.clear_forge(); });  // cools the forge
            const unsigned price =
                user_data::PlayerData::instance().equipmentForId(equipmentId)->coinRequiredForEnhance();
            tap(kEnhanceButton);
            return price;
        };
        const auto createShop = [](scene::shop::ShopItemCategory tab) {
            return [tab] { return createNode<scene::shop::Scene>(Ident::kTown, tab); };
        };
        const auto createForge = [this] {
            return createNode<scene::enhance::Scene>(Ident::kFormation,
                                                     user_data::PlayerData::instance().equipmentForId(equipmentId));
        };
        return {{"UserData/HeroDrawNew", sandbox::kDiamond, createShop(scene::shop::kHeroCards), draw},
                {"UserData/Purchase", sandbox::kDiamond, createShop(scene::shop::kItems), buyPotion},
                {"UserData/EquipmentUpgrade", sandbox::kCoin, createForge, enhance}};
    }
    static engine::Scene* currentScene() { return engine::Director::instance().runningScene(); }
    static unsigned countOnServer(unsigned itemClassId) {
        unsigned count = 0;
        server().updateTestPlayer(
            [&](const sandbox::PlayerState& state) { count = sandbox::countItems(state.player(), itemClassId); });
        return count;
    }
    unsigned random(unsigned count) { return unsigned(generator()) % count; }
    /// Makes up to three of the next requests to this path fail, each in a random way.
    void disturbConnection(const char* path) {
        for (unsigned failures = random(4); failures > 0; --failures) {
            const unsigned kind = random(3);
            if (kind == 0) server().loseNextResponse(path);
            if (kind == 1) server().cutNextResponse(path);
            if (kind == 2) server().setNextError(path, 9, "服务器正忙");
        }
    }
    /// Retries or cancels at random until the server call has ended.
    void retryOrCancel() {
        while (sees("重试")) {
            play(0.5);
            tap(random(2) == 0 ? "重试" : "取消");
            play(2);
        }
    }
    static void closeResult() {
        for (const char* const text : {"收下", "点击任意处继续"})
            if (sees(text)) tap(text);
        play(1);
    }
    /// If a new login is required, reloads the player's data and returns true.
    static bool logInIfRequired() {
        const bool isRequired = std::exchange(global_data::AccountManager::instance().reloginRequired_, false);
        if (isRequired) changePlayer([](auto&) {});
        return isRequired;
    }

    std::mt19937 generator;
    unsigned equipmentId = 0;
};

TEST_F(BadConnection, PlayerNeverPaysMoreThanScreenShows) {
    screen = nullptr;
    for (const Action& action : actions()) {
        const unsigned initialCount = countOnServer(action.currency);
        for (int step = 0; step < 25; ++step) {
            SCOPED_TRACE(testing::Message() << action.path << ", step " << step);
            // Keep the scene from the previous step unless a login was required, to test that it has updated its price.
            const bool hasNewLogin = logInIfRequired();
            if (step == 0 || hasNewLogin) engine::Director::instance().replace(action.createScene());
            play(1);
            const unsigned oldCount = countOnServer(action.currency);
            disturbConnection(action.path);
            const unsigned price = action.start();
            play(2);
            retryOrCancel();
            EXPECT_GE(countOnServer(action.currency) + price, oldCount);
            closeResult();
        }
        EXPECT_LT(countOnServer(action.currency), initialCount) << "some of the actions must succeed";
    }
}

}  // namespace
