// Arena scene. Players challenge each other for a better rank, earn Arena Points depending on their rank, and spend
// these points in the arena shop.
#pragma once
#include "panel/ReloadableScreen.h"
#include "panel/send_message/SendMessagePanel.h"
#include "scene/BattleEntryGameScene.h"
#include "scene/ViewScene.h"
#include "scene/activity/market/MarketController.h"
#include "scene/arena/ArenaViews.h"
#include "scene/arena/TimeRewardPanel.h"

namespace qorv::scene::arena {

class Scene : public ViewScene<MainUi, BattleEntryGameScene>, public panel::ReloadableScreen {
public:
    Scene() : ViewScene(Ident::kArena) { releaseUnusedResources(); }
    bool init() override;
    void onEnter() override;

protected:
    using MarketController = activity::market::MarketController;

    void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) override;
    void onPurchaseSuccessed() override { mainUi_->refreshPlayerInfo(); }
    void onItemUseSuccessed() override { mainUi_->refreshPlayerInfo(); }
    virtual void onRewardListItemClicked(unsigned index, int code) { marketController_->onItemClicked(index, code); }

    Owned<MarketController> marketController_;

private:
    void reload() override { invokeArenaRank(); }
    void onButtonClicked(int button);
    /// `buttonType` is an `ArenaRankRecord::ButtonType`.
    void onPlayerListItemClicked(unsigned index, int buttonType);
    void onPopupMenuClosed(int reason);
    void invokeArenaRank();

    std::uint32_t myRank_ = 0, bestRank_ = 0;
    Owned<PopupMenu> popupMenu_;
    Owned<panel::send_message::SendMessagePanel> messagePanel_;
    Owned<TimeRewardPanel> timeRewardPanel_;
};

/// Arena scene with the tutorial for the first challenge. After the battle, the tutorial continues with the arena shop.
class SceneWithTutorial_challenge : public Scene {
public:
    bool init() override;

private:
    void gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) override;
    /// Returns null if no visible player can be challenged.
    engine::Node* findFirstChallengeButton() const;
};

/// Arena scene with the tutorial for the first purchase in the arena shop.
class SceneWithTutorial_redeem : public Scene {
public:
    bool init() override;

private:
    void onPurchaseSuccessed() override;
    void onRewardListItemClicked(unsigned index, int code) override;
    /// Shows the tutorial step that points at the first product's purchase button.
    void showPurchaseStep();
    bool hasPurchased_ = false;
};

}  // namespace qorv::scene::arena
