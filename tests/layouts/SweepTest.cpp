// Tests every view that has its own layout file: shows it, presses all its buttons and removes it, three times in a
// row. The views must work without their usual scene.
#include "engine/Timeline.h"
#include "interface/Screen.h"
#include "utility/Binding.h"

#ifndef NDEBUG  // release builds have no list of the layout classes
namespace {

using namespace qorv;

void collectButtons(engine::Node* node, std::vector<engine::Ref<engine::Button>>& buttons) {
    if (auto* const button = dynamic_cast<engine::Button*>(node)) buttons.emplace_back(button);
    for (engine::Node* const child : node->children()) collectButtons(child, buttons);
}

using Sweep = Interface;

TEST_F(Sweep, EveryViewCanBeShownTappedAndRemoved) {
    unsigned viewCount = 0;
    for (const LayoutClass& layoutClass : layoutClasses()) {
        if (!layoutClass.load) continue;
        SCOPED_TRACE(layoutClass.name);
        ++viewCount;
        engine::clearSystemLog();
        for (int visit = 0; visit < 3; ++visit) {
            engine::Weak<engine::Node> weakView;
            const std::size_t childCount = screen->children().size();
            {
                const engine::Ref<engine::Node> view = layoutClass.load();
                ASSERT_TRUE(view);
                weakView = view.get();
                screen->addChild(view.get());
                play(0.5);
                std::vector<engine::Ref<engine::Button>> buttons;
                collectButtons(view.get(), buttons);
                for (const auto& button : buttons)
                    for (const auto event : {engine::ButtonEvent::kDown, engine::ButtonEvent::kUpInside})
                        button->sendEvent(event);
                view->removeFromParent();
            }
            play(0.1);
            EXPECT_FALSE(weakView.lock()) << "the removed view must be destroyed";
            EXPECT_EQ(screen->children().size(), childCount);
        }
        for (const char* const errorText : {"the layout lacks", "unknown class"})
            EXPECT_THAT(engine::systemLogLines(), testing::Not(testing::Contains(testing::HasSubstr(errorText))));
    }
    EXPECT_GT(viewCount, 10u);
}

}  // namespace
#endif
