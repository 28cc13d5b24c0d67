// Views of the scene that creates a player: hero selection, hero details, and name input.
#pragma once
#include "control/Icons.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/EditBox.h"

namespace qorv::scene::create_player {

// Panel for one hero that can be chosen. It defines no layout of its own, because the panels are
// members of the layout of `MainUi`, which registers this class in its `bind`.
class HeroInfoPanel : public LayoutWidget<HeroInfoPanel, engine::Sprite> {
public:
    static constexpr auto kClass = "scene::create_player::HeroInfoPanel";
    static void bind(Binding<HeroInfoPanel>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(vocationIcon_), LAYOUT_MEMBER(nameLabel_)});
        // Taps go to a method instead of directly to a callback, because the report must carry
        // this panel's hero ID rather than a fixed button number.
        binding.handlers({{"onButtonClicked", &HeroInfoPanel::onButtonClicked}});
        binding.widgetClasses<control::VocationIcon, control::QualityIcon>();
    }
    std::function<void(std::uint32_t heroClassId)> clickCallback;
    void setHeroClassId(std::uint32_t heroClassId);

private:
    void onButtonClicked() { safeCallFunction(clickCallback, heroClassId_); }
    Owned<engine::Sprite> icon_;
    Owned<control::VocationIcon> vocationIcon_;
    Owned<engine::TextLabel> nameLabel_;
    // Stays 0 until `setHeroClassId` is called. The scene does that for each panel while it loads
    // its configuration.
    std::uint32_t heroClassId_ = 0;
};

// Hero selection and name input share this one view and layout. The delegate interfaces are
// inherited privately, so outside code can't use the view as a delegate. It registers itself in
// `onEnter`.
class MainUi : public LayoutWidget<MainUi, engine::Layer>,
               private engine::TimelineDelegate,
               private engine::EditBoxDelegate {
public:
    // `kChooseHero` is 1 and `kInputName` is 2. `displayModeChangedCallback` receives them as
    // integers.
    enum DisplayMode { kChooseHero = 1, kInputName };
    enum Button { kCreate, kRandomName };
    // Must match the number of `heroInfoPanel` members and the array in `heroInfoPanel()`. The
    // scene also refuses a configuration that lists a different number of heroes, so all of these
    // have to change together.
    static constexpr int kHeroCount = 5;

    static constexpr auto kClass = "scene::create_player::MainUi";
    static constexpr auto kLayout = "interface/%s/create_player_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(heroInfoPanel1_), LAYOUT_MEMBER(heroInfoPanel2_), LAYOUT_MEMBER(heroInfoPanel3_),
                         LAYOUT_MEMBER(heroInfoPanel4_), LAYOUT_MEMBER(heroInfoPanel5_),
                         LAYOUT_MEMBER(nameEditBoxBackground_)});
        binding.buttonHandlers(&MainUi::buttonCallback,
                               {{"onConfirmButtonClicked", kCreate}, {"onRandomPlayerNameButtonClicked", kRandomName}});
        binding.widgetClasses<HeroInfoPanel, control::Buttons<TouchPriority::kDefaultButtons>>();
    }
    std::function<void(int button)> buttonCallback;
    std::function<void(int mode)> displayModeChangedCallback;  // called when the animation for the new mode ends
    std::function<void(std::uint32_t heroClassId)> heroClickedCallback;
    std::function<void()> nameTooLongCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void onExit() override;
    // Only starts the animation and returns. The mode isn't stored, so code that depends on it has
    // to wait for `displayModeChangedCallback`.
    void setDisplayMode(DisplayMode mode) { playTimeline(mode == kChooseHero ? "choose_hero" : "input_nickname"); }
    HeroInfoPanel* heroInfoPanel(int index) const;
    // Refers to the text inside the text box instead of a copy, so take a copy if the name must
    // outlast a later edit.
    const std::string& playerName() const { return nameEditBox_->text(); }
    void setPlayerName(const std::string& name) { nameEditBox_->setText(name); }

private:
    void onAnimationSequenceCompleted(const std::string& timelineName) override;
    void onEditingEnded(engine::EditBox* box) override;

    Owned<HeroInfoPanel> heroInfoPanel1_;
    Owned<HeroInfoPanel> heroInfoPanel2_;
    Owned<HeroInfoPanel> heroInfoPanel3_;
    Owned<HeroInfoPanel> heroInfoPanel4_;
    Owned<HeroInfoPanel> heroInfoPanel5_;
    Owned<engine::Sprite> nameEditBoxBackground_;
    // Missing from `bind` on purpose of its origin: `onLayoutLoaded` creates it. The name
    // accessors and `onEnter` dereference it, so they need a loaded layout.
    Owned<engine::EditBox> nameEditBox_;
};

/// Popup with the details of a hero. It shows a different background picture each time it opens.
class DetailUi : public control::popup_panel::PopupView<DetailUi> {
public:
    // `kBack` is 10 and `kConfirm` is 11. The scene goes on to name input only for `kConfirm`;
    // after any other reason the player remains at the hero selection.
    enum CloseReason { kBack = 10, kConfirm };

    static constexpr auto kClass = "scene::create_player::DetailUi";
    static constexpr auto kLayout = "interface/%s/create_player_scene/fragment/detail_ui";
    static void bind(Binding<DetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(skillIcon_),
                         LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(vocationIcon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(racialTraits_), LAYOUT_MEMBER(skillNameLabel_)});
        // Both buttons close the popup. They differ only in the reason that is passed on.
        binding.buttonHandlers(&DetailUi::closeWithReason,
                               {{"onBackButtonClicked", kBack}, {"onConfirmButtonClicked", kConfirm}});
        binding.widgetClasses<control::QualityIcon, control::VocationIcon,
                              control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    // Leaves the view unchanged if the hero isn't in the table.
    void setHeroClassId(std::uint32_t heroClassId);

private:
    /// Shows the next background picture. Despite the name, the pictures have a fixed order.
    void randomScene();
    Owned<engine::Sprite> scene_;
    Owned<engine::Sprite> icon_;
    Owned<engine::Sprite> skillIcon_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<control::VocationIcon> vocationIcon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::Node> racialTraits_;  // shows the strengths of the hero's class
    Owned<engine::TextLabel> skillNameLabel_;
    // `randomScene` advances the ID before it shows a picture. The first opening therefore shows
    // 18002, and 18001 appears after 18006.
    std::uint32_t backgroundId_ = 18001;  // ID of the current background picture
};

// Popup around `DetailUi` that also remembers the chosen hero. The scene reads the ID from here
// when it sends the request to create the player, which happens after the popup has closed.
class DetailPanel : public control::popup_panel::DefaultPanel<DetailUi, TouchPriority::kPopups> {
public:
    void setHeroClassId(std::uint32_t heroClassId);
    std::uint32_t heroClassId() const { return heroClassId_; }

private:
    // 0 means that no hero has been shown yet. `setHeroClassId` compares against this value, so
    // passing 0 first does nothing.
    std::uint32_t heroClassId_ = 0;
};

}  // namespace qorv::scene::create_player
