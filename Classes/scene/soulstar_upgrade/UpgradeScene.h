// Scene in which the player sacrifices heroes and hero souls to upgrade a soul star. It shows a preview of the result
// before the player confirms the sacrifice.
#pragma once
#include <map>

#include "scene/ViewScene.h"
#include "scene/soulstar_upgrade/OfferLists.h"
#include "scene/soulstar_upgrade/StarPreview.h"

namespace qorv::scene::soulstar_upgrade {

/// Crystal that fills up as the star gets closer to the next level. Its colour depends on the star's attribute.
class CrystalIcon : public LayoutWidget<CrystalIcon> {
public:
    static constexpr auto kClass = "scene::soulstar_upgrade::CrystalIcon";
    static void bind(Binding<CrystalIcon>& binding) { binding.members({LAYOUT_MEMBER(progressBar_)}); }

    void onLayoutLoaded();
    void setStatusType(int type);
    /// If `animated` is true, the crystal fills up at 100 percent per second. Decreases always appear immediately.
    void setPercent(float percent, bool animated);

private:
    /// Called in every frame of the animation, with the time since the last frame.
    void fillFurther(float seconds);
    void showPercent(float percent);

    Owned<engine::Sprite> progressBar_;  // picture of the full bar; replaced with `bar_` at run time
    Owned<engine::ProgressBar> bar_;
    float targetPercent_ = 0, displayedPercent_ = 0;
    bool isAnimating_ = false;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kAbort, kConfirm };
    static constexpr auto kClass = "scene::soulstar_upgrade::MainUi";
    static constexpr auto kLayout = "interface/%s/soulstar_upgrade_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(heroListView_), LAYOUT_MEMBER(soulListView_), LAYOUT_MEMBER(crystalIcon_),
                         LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(statusTypeLabel_), LAYOUT_MEMBER(nextStatusTypeLabel_),
                         LAYOUT_MEMBER(valueLabel_), LAYOUT_MEMBER(nextValueLabel_),
                         LAYOUT_MEMBER(currentQuantityLabel_), LAYOUT_MEMBER(quantityRequiredLabel_),
                         LAYOUT_MEMBER(confirmButton_)});
        binding.buttonHandlers(
            &MainUi::buttonCallback,
            {{"onExitButtonClicked", kExit}, {"onAbortButtonClicked", kAbort}, {"onConfirmButtonClicked", kConfirm}});
        binding.widgetClasses<HeroListView, SoulListView, CrystalIcon, control::LevelLabel,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void setSoulStar(const std::shared_ptr<user_data::SoulStarData>& star);
    /// Updates the star and both lists from the player's data.
    void refresh();
    void addPoint(std::uint32_t points) { preview_.addPoint(points); }
    HeroListView& heroList() const { return *heroListView_; }
    SoulListView& soulList() const { return *soulListView_; }
    /// Returns the controls that the tutorial points at: both lists and the confirm button. If one of the lists is
    /// empty, the other one comes first.
    std::vector<engine::Node*> tutorialControls() const;

private:
    /// Called every frame, with the time since the last one.
    void updatePreview(float seconds);
    void showPreview(const user_data::SoulStarData& star, bool animated);

    std::weak_ptr<user_data::SoulStarData> star_;
    StarPreview preview_;
    Owned<HeroListView> heroListView_;
    Owned<SoulListView> soulListView_;
    Owned<CrystalIcon> crystalIcon_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_, statusTypeLabel_, nextStatusTypeLabel_, valueLabel_, nextValueLabel_,
        currentQuantityLabel_, quantityRequiredLabel_;
    Owned<engine::Node> confirmButton_;
};

class Scene : public ViewScene<MainUi> {
public:
    Scene() : ViewScene(Ident::kSoulStarUpgrade) { releaseUnusedResources(); }
    using ViewScene::init;
    /// `returnTo` has no effect: the exit button always returns to the list of soul stars.
    bool init(Ident returnTo, const std::shared_ptr<user_data::SoulStarData>& star);

protected:
    virtual void onButtonClicked(int button);

private:
    void onHeroItemClicked(unsigned index);
    void onSoulItemClicked(unsigned index);
    void clearSelection();
    void confirmSelection();
    void invokeSoulStarUpgrade();

    std::shared_ptr<user_data::SoulStarData> star_;
    std::map<std::uint32_t, std::uint32_t> selectedHeroes_;  // hero IDs, each with a count of 1
    std::map<std::uint32_t, std::uint32_t> selectedSouls_;   // soul counts by hero class ID
};

/// Soul star upgrade with a tutorial, which points at the lists and the confirm button until the player taps a button.
class SceneWithTutorial : public Scene {
public:
    using Scene::init;
    bool init(Ident returnTo, const std::shared_ptr<user_data::SoulStarData>& star);

private:
    void onButtonClicked(int button) override;
};

}  // namespace qorv::scene::soulstar_upgrade
