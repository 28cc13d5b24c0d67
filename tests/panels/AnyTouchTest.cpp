// Tests a popup that closes when the player touches the screen anywhere.
#include "control/popup_panel/DefaultPanel.h"
#include "panels/Popups.h"

using namespace qorv;

namespace {

constexpr int kTappedOutside = 7;  // close reason; the number is arbitrary

// Passes the close reason as a template argument, so the test can recognise a close caused by a
// touch.
class TestUi : public control::popup_panel::PopupView<TestUi, kTappedOutside> {
public:
    static constexpr auto kClass = "panel::level_up::LevelUpUi";
    static constexpr auto kLayout = "interface/%s/level_up_panel/level_up_ui";
    static void bind(Binding<TestUi>& binding) {
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
};

using AnyTouch = Popups;

TEST_F(AnyTouch, ClosesPopupOnlyAfterOpeningAnimation) {
    const engine::Ref panel(createNode<control::popup_panel::DefaultPanel<TestUi, TouchPriority::kPopups>>());
    startOpeningPopup(panel);
    // The popup has only started to open, so this tap falls into the animation. Playing on
    // afterwards shows that the tap wasn't merely delayed.
    tapInstantly({30, 200});
    play(2);
    EXPECT_EQ(closeReason, -1) << "a touch during the opening animation is ignored";
    // Same position as before, so only the timing differs.
    tapInstantly({30, 200});
    play(0.5);
    EXPECT_EQ(closeReason, kTappedOutside);
    // Neither tap may pass through to the screen below.
    EXPECT_EQ(screen->touches, 0);
}

}  // namespace
