// Scrollable row of buttons at the bottom of the town. The buttons open other scenes.
#pragma once
#include <array>

#include "control/NavigateButton.h"
#include "control/TouchPriority.h"

namespace qorv::scene::town {

enum NavigateButtonId {
    kFormationButton,
    kHeroButton,
    kEquipmentButton,
    kSkillButton,
    kStorageButton,
    kSoulStarButton,
    kGalleryButton,
    kFriendButton,
    kSettingButton,
};

class NavigateButtonBar : public LayoutWidget<NavigateButtonBar, control::TouchableContainer> {
public:
    static constexpr auto kClass = "scene::town::NavigateButtonBar";
    static void bind(Binding<NavigateButtonBar>& binding) {
        binding.members({LAYOUT_MEMBER(formationButton_), LAYOUT_MEMBER(heroButton_), LAYOUT_MEMBER(equipmentButton_),
                         LAYOUT_MEMBER(skillButton_), LAYOUT_MEMBER(storageButton_), LAYOUT_MEMBER(soulStarButton_),
                         LAYOUT_MEMBER(galleryButton_), LAYOUT_MEMBER(friendButton_), LAYOUT_MEMBER(settingButton_)});
        binding.widgetClasses<control::NavigateButton>();
    }
    /// Called when the player taps a button, even a locked one, so that the town scene can show why it is locked.
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void refresh();
    control::NavigateButton* button(int id) const;

    void beginTouch(const engine::Touch& touch) override;
    void moveTouch(const engine::Touch& touch) override;
    void cancelTouch() override { releaseTouchedButton(); }
    void endTouch(const engine::Touch& touch) override;

private:
    void releaseTouchedButton();
    Owned<control::NavigateButton> formationButton_, heroButton_, equipmentButton_, skillButton_, storageButton_,
        soulStarButton_, galleryButton_, friendButton_, settingButton_;
    static constexpr int kNoButtonId = -1;
    int touchedButtonId_ = kNoButtonId;
};

class NavigateScrollView
    : public LayoutWidget<NavigateScrollView, control::ScrollViewWithTouchableContainer<TouchPriority::kSceneButtons>> {
public:
    static constexpr auto kClass = "scene::town::NavigateScrollView";
};

}  // namespace qorv::scene::town
