// Hero scene, which lists the player's heroes and hero souls. The player can train heroes, transfer XP between them,
// and use souls to summon or ascend heroes.
#pragma once
#include "panel/item_received/ItemReceivedPanel.h"
#include "scene/ViewScene.h"
#include "scene/hero/DetailPopups.h"
#include "scene/hero/ManageUi.h"
#include "scene/hero/SummoningPanel.h"

namespace qorv::scene::hero {

class ManageScene : public ViewScene<ManageUi> {
public:
    ManageScene();
    using ViewScene::init;
    virtual bool init(HeroContentType tab);
    void onEnter() override;

protected:
    virtual void gotoTrainScene(const HeroDataPtr& hero);

private:
    void onButtonClicked(int button);
    void onHeroItemClicked(unsigned index, int action);
    void onSoulItemClicked(unsigned index, int action);
    /// Shows a notification if the selected list is empty.
    void checkEmptyList();
    void onHeroDetailPanelClosed(int reason);
    void onSoulDetailPanelClosed(int reason);
    void onSummoningPanelClosed(int reason);
    void onReceivedPanelClosed(int reason);

    void showDetailForHero(const HeroDataPtr& hero);
    void showDetailForSoul(const HeroSoulDataPtr& soul);
    void summonForHeroClassId(std::uint32_t heroClassId);
    void showSurmountSceneForSoul(const HeroSoulDataPtr& soul);
    void gotoInheritScene(const HeroDataPtr& hero);

    Owned<HeroDetailPanel> heroDetailPanel_;
    Owned<SoulDetailPanel> soulDetailPanel_;
    Owned<SummoningPanel> summoningPanel_;
    Owned<panel::item_received::ItemReceivedPanel> heroReceivedPanel_;
    panel::message_box::MessageBoxHandle emptyListNotification_;
};

/// Hero scene with a tutorial that points at the train button of the first hero.
class ManageSceneWithTutorial : public ManageScene {
public:
    using ManageScene::init;
    bool init(HeroContentType tab) override;

private:
    void gotoTrainScene(const HeroDataPtr& hero) override;
};

}  // namespace qorv::scene::hero
