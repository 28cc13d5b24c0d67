// Views of the scene that creates a player: hero selection, hero details, and name input.
#pragma once
#include "control/Icons.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/EditBox.h"

namespace qorv::scene::create_player {

class HeroInfoPanel : public LayoutWidget<HeroInfoPanel, engine::Sprite> {
public:
    static constexpr auto kClass = "scene::create_player::HeroInfoPanel";
    static void bind(Binding<HeroInfoPanel>& b) {
        b.members({BOUND(icon_), BOUND(vocationIcon_), BOUND(nameLabel_)});
        b.handlers({{"onButtonClicked", &HeroInfoPanel::onButtonClicked}});
        b.embeds<control::VocationIcon, control::QualityIcon>();
    }
    std::function<void(std::uint32_t heroClassId)> clickCallback;
    void setHeroClassId(std::uint32_t heroClassId);

private:
    void onButtonClicked() { safeCallFunction(clickCallback, heroClassId_); }
    Owned<engine::Sprite> icon_;
    Owned<control::VocationIcon> vocationIcon_;
    Owned<engine::TextLabel> nameLabel_;
    std::uint32_t heroClassId_ = 0;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer>,
               private engine::TimelineDelegate,
               private engine::EditBoxDelegate {
public:
    enum DisplayMode { kChooseHero = 1, kInputName };
    enum Button { kCreate, kRandomName };

    static constexpr auto kClass = "scene::create_player::MainUi";
    static constexpr auto kLayout = "interface/%s/create_player_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(heroInfoPanel1_), BOUND(heroInfoPanel2_), BOUND(heroInfoPanel3_), BOUND(heroInfoPanel4_),
                   BOUND(heroInfoPanel5_), BOUND(nameEditBoxBackground_)});
        b.codes(&MainUi::buttonCallback,
                {{"onConfirmButtonClicked", kCreate}, {"onRandomPlayerNameButtonClicked", kRandomName}});
        b.embeds<HeroInfoPanel, control::Buttons<kDefaultButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void(int mode)> displayModeChangedCallback;  // called when the animation for the new mode ends
    std::function<void(std::uint32_t heroClassId)> heroClickedCallback;
    std::function<void()> nameTooLongCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void onExit() override;
    void setDisplayMode(DisplayMode mode) { playTimeline(mode == kChooseHero ? "choose_hero" : "input_nickname"); }
    HeroInfoPanel* heroPanel(int index) const;
    const std::string& playerName() const { return nameBox_->text(); }
    void setPlayerName(const std::string& name) { nameBox_->setText(name); }

private:
    void onAnimationSequenceCompleted(const std::string& name) override;
    void onEditingEnded(engine::EditBox* box) override;

    Owned<HeroInfoPanel> heroInfoPanel1_;
    Owned<HeroInfoPanel> heroInfoPanel2_;
    Owned<HeroInfoPanel> heroInfoPanel3_;
    Owned<HeroInfoPanel> heroInfoPanel4_;
    Owned<HeroInfoPanel> heroInfoPanel5_;
    Owned<engine::Sprite> nameEditBoxBackground_;
    Owned<engine::EditBox> nameBox_;
};

/// Popup with the details of a hero. It shows a different background picture each time it opens.
class DetailUi : public control::popup_panel::PopupView<DetailUi> {
public:
    enum CloseReason { kBack = 10, kConfirm };

    static constexpr auto kClass = "scene::create_player::DetailUi";
    static constexpr auto kLayout = "interface/%s/create_player_scene/fragment/detail_ui";
    static void bind(Binding<DetailUi>& b) {
        b.members({BOUND(scene_), BOUND(icon_), BOUND(skillIcon_), BOUND(qualityIcon_), BOUND(vocationIcon_),
                   BOUND(nameLabel_), BOUND(racialTraits_), BOUND(skillNameLabel_)});
        b.codes(&DetailUi::closeWithReason, {{"onBackButtonClicked", kBack}, {"onConfirmButtonClicked", kConfirm}});
        b.embeds<control::QualityIcon, control::VocationIcon, control::Buttons<kPopupControls>>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    void setHeroClassId(std::uint32_t heroClassId);

private:
    void randomScene();
    Owned<engine::Sprite> scene_;
    Owned<engine::Sprite> icon_;
    Owned<engine::Sprite> skillIcon_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<control::VocationIcon> vocationIcon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::Node> racialTraits_;
    Owned<engine::TextLabel> skillNameLabel_;
    std::uint32_t sceneId_ = 18001;
};

class DetailPanel : public control::popup_panel::DefaultPanel<DetailUi, kPopups> {
public:
    void setHeroClassId(std::uint32_t heroClassId);
    std::uint32_t heroClassId() const { return heroClassId_; }

private:
    std::uint32_t heroClassId_ = 0;
};

}  // namespace qorv::scene::create_player
