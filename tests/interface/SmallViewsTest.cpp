// Tests for three small views that are built like the game's own: a list with buttons in its rows, a popup above
// another popup, and a list whose callback switches to another scene.
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"
#include "interface/Screen.h"

using namespace qorv;

namespace {

struct Row : LayoutWidget<Row, engine::Layer> {
    static constexpr auto kClass = "test::Row";
    static constexpr auto kLayout = "interface/%s/test/row";
    static void bind(Binding<Row>& b) {
        b.members({BOUND(nameLabel_)});
        b.codes(&Row::clickCallback, {{"onTakeButtonClicked", 1}});
    }
    std::function<void(int code)> clickCallback;
    Owned<engine::TextLabel> nameLabel_;
};

struct Shelf : control::tableview::SharedRowList<Shelf, Row, std::vector<std::string>, kSceneLists> {
    static constexpr auto kClass = "test::Shelf";
    static constexpr auto kLayout = "interface/%s/test/shelf";
    static void show(Row& row, const std::string& name) { row.nameLabel_->setText(name); }
};

/// Popup that asks a question. One of its buttons can open another question on top of it.
template <int kPriority>
struct Question : control::popup_panel::PopupView<Question<kPriority>> {
    using Self = Question;
    static constexpr auto kClass = "test::Question";
    static constexpr auto kLayout = "interface/%s/test/question";
    static void bind(Binding<Question>& b) {
        b.codes(&Question::closeWithReason, {{"onYesButtonClicked", 1}, {"onNoButtonClicked", 0}});
        b.codes(&Question::doubtCallback, {{"onDoubtButtonClicked", 0}});
        b.template embeds<control::Buttons<kPriority>>();
    }
    std::function<void(int)> doubtCallback;
};
template <int kPriority>
using QuestionPanel = control::popup_panel::DefaultPanel<Question<kPriority - 1>, kPriority>;

class SmallViews : public Interface {
protected:
    SmallViews() {
        layout("row", R"(test::Row size=300x40
  Text member=nameLabel_ at=0,10
  Button on=onTakeButtonClicked size=60x30 at=250,20
)");
        layout("shelf", "test::Shelf size=300x120\n");
        layout("question", R"(test::Question size=480x320
  control::ControlButtonWithTouchPriority on=onYesButtonClicked size=60x30 at=100,200
  control::ControlButtonWithTouchPriority on=onNoButtonClicked size=60x30 at=200,200
  control::ControlButtonWithTouchPriority on=onDoubtButtonClicked size=60x30 at=300,200
  timeline enter
    self opacity 0=0 0.1=255
  timeline exit
    self opacity 0=255 0.1=0
)");
        shelf = Shelf::load();
        auto rows = std::make_shared<std::vector<std::string>>();
        for (int i = 0; i < 1000; ++i) rows->push_back("thing " + std::to_string(i));
        shelf->setRows(rows);
        screen->addChild(shelf.get());
    }
    void layout(const std::string& name, const std::string& text) const {
        write(".com.kestovia.tovas/library/DLC/interface/zh/test/" + name + ".layout", text);
    }
    static constexpr engine::Point kSecondRow{250, 60}, kYes{100, 200}, kNo{200, 200}, kDoubt{300, 200};
    engine::Ref<Shelf> shelf;
};

TEST_F(SmallViews, ClickCallbackCanRemoveRow) {
    std::vector<std::string> taken;
    shelf->itemClickedCallback = [&](unsigned index, int code) {
        if (code != 1) return;
        taken.push_back((*shelf->rows())[index]);
        shelf->rows()->erase(shelf->rows()->begin() + index);
        shelf->reloadData();  // also reloads the row that called this function
    };
    tap(kSecondRow);
    tap(kSecondRow);
    EXPECT_THAT(taken, testing::ElementsAre("thing 1", "thing 2"));
    EXPECT_TRUE(sees("thing 3"));
    EXPECT_FALSE(sees("thing 9")) << "this row is below the visible part of the list";
}

TEST_F(SmallViews, UpperPopupReceivesTouchesFirst) {
    std::string story;
    const auto first = uniqued_from_object(createNode<QuestionPanel<kPopups>>());
    first->closedCallback = [&](int reason) { story += reason ? "yes." : "no."; };
    first->view()->doubtCallback = [&](int) {
        auto* const second = createNode<QuestionPanel<kSecondPopups>>();
        second->closedCallback = [&](int reason) { story += reason ? "sure, " : "unsure, "; };
        screen->addChild(second);  // the scene is the popup's only owner
    };
    for (int round = 0; round < 2; ++round) {
        screen->addChild(first.get());
        play(0.2);
        tap(kSecondRow);  // must not reach the list or the screen below the popup
        tap(kDoubt);
        tap(kNo);
        tap(kYes);
    }
    EXPECT_EQ(story, "unsure, yes.unsure, yes.");
    EXPECT_EQ(screen->touches, 0);
}

TEST_F(SmallViews, CallbackCanReplaceItsScene) {
    const engine::Weak<Shelf> old = shelf.get();
    std::string left;
    shelf->itemClickedCallback = [&, list = shelf.get()](unsigned index, int) {
        engine::Director::instance().replace(createNode<Screen>());
        left = (*list->rows())[index];  // the list and its rows must still exist
        list->reloadData();
    };
    shelf = nullptr;
    screen = nullptr;
    tap(kSecondRow);
    EXPECT_EQ(left, "thing 1");
    EXPECT_FALSE(old) << "the list must be destroyed with its scene";
}

}  // namespace
