// Tests a popup that closes when the player touches the screen anywhere.
#include "control/popup_panel/DefaultPanel.h"
#include "panels/Popups.h"

using namespace qorv;

namespace {

class SeenUi : public control::popup_panel::PopupView<SeenUi, 7> {
public:
    static constexpr auto kClass = "panel::level_up::LevelUpUi";
    static constexpr auto kLayout = "interface/%s/level_up_panel/level_up_ui";
    static void bind(Binding<SeenUi>& b) { b.embeds<control::Buttons<kPopupControls>>(); }
};

using AnyTouch = Popups;

TEST_F(AnyTouch, ClosesPopupOnlyAfterOpeningAnimation) {
    const engine::Ref panel(createNode<control::popup_panel::DefaultPanel<SeenUi, kPopups>>());
    add(panel);
    press({30, 200});
    play(2);
    EXPECT_EQ(closed, -1) << "a touch during the opening animation is ignored";
    press({30, 200});
    play(0.5);
    EXPECT_EQ(closed, 7);
    EXPECT_EQ(screen->touches, 0);
}

}  // namespace
