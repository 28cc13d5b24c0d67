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
    static void bind(Binding<Row>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_)});
        binding.buttonHandlers(&Row::clickCallback, {{"onTakeButtonClicked", 1}});
    }
    std::function<void(int code)> clickCallback;
    Owned<engine::TextLabel> nameLabel_;
};

struct NameList
    : control::tableview::SharedRowList<NameList, Row, std::vector<std::string>, TouchPriority::kSceneLists> {
    static constexpr auto kClass = "test::NameList";
    static constexpr auto kLayout = "interface/%s/test/name_list";
    static void show(Row& row, const std::string& name) { row.nameLabel_->setText(name); }
};

/// Popup that asks a question. One of its buttons can open another question on top of it.
template <int kPriority>
struct QuestionUi : control::popup_panel::PopupView<QuestionUi<kPriority>> {
    using Self = QuestionUi;
    static constexpr auto kClass = "test::QuestionUi";
    static constexpr auto kLayout = "interface/%s/test/question";
    static void bind(Binding<QuestionUi>& binding) {
        binding.buttonHandlers(&QuestionUi::closeWithReason, {{"onYesButtonClicked", 1}, {"onNoButtonClicked", 0}});
        binding.buttonHandlers(&QuestionUi::openAnotherCallback, {{"onOpenAnotherButtonClicked", 0}});
        binding.template widgetClasses<control::Buttons<kPriority>>();
    }
    std::function<void(int)> openAnotherCallback;
};
template <int kPriority>
using QuestionPanel = control::popup_panel::DefaultPanel<QuestionUi<kPriority - 1>, kPriority>;

class SmallViews : public Interface {
protected:
    SmallViews() {
        writeLayout("row", R"(test::Row size=300x40
  Text member=nameLabel_ at=0,10
  Button on=onTakeButtonClicked size=60x30 at=250,20
)");
        writeLayout("name_list", "test::NameList size=300x120\n");
        writeLayout("question", R"(test::QuestionUi size=480x320
  control::ControlButtonWithTouchPriority on=onYesButtonClicked size=60x30 at=100,200
  control::ControlButtonWithTouchPriority on=onNoButtonClicked size=60x30 at=200,200
  control::ControlButtonWithTouchPriority on=onOpenAnotherButtonClicked size=60x30 at=300,200
  timeline enter
    self opacity 0=0 0.1=255
  timeline exit
    self opacity 0=255 0.1=0
)");
        nameList = NameList::load();
        auto names = std::make_shared<std::vector<std::string>>();
        for (int i = 0; i < 1000; ++i) names->push_back("item " + std::to_string(i));
        nameList->setRows(names);
        screen->addChild(nameList.get());
    }
    void writeLayout(const std::string& name, const std::string& text) const {
        write(".com.kestovia.tovas/library/DLC/interface/zh/test/" + name + ".layout", text);
    }
    static constexpr engine::Point kSecondRow{250, 60}, kYes{100, 200}, kNo{200, 200}, kOpenAnother{300, 200};
    engine::Ref<NameList> nameList;
};

TEST_F(SmallViews, ClickCallbackCanRemoveRow) {
    std::vector<std::string> clickedNames;
    nameList->itemClickedCallback = [&](unsigned index, int code) {
        if (code != 1) return;
        clickedNames.push_back((*nameList->rows())[index]);
        nameList->rows()->erase(nameList->rows()->begin() + index);
        nameList->reloadData();  // also reloads the row that called this function
    };
    tap(kSecondRow);
    tap(kSecondRow);
    EXPECT_THAT(clickedNames, testing::ElementsAre("item 1", "item 2"));
    EXPECT_TRUE(sees("item 3"));
    EXPECT_FALSE(sees("item 9")) << "this row is below the visible part of the list";
}

TEST_F(SmallViews, UpperPopupReceivesTouchesFirst) {
    std::string closedPopups;
    const auto lowerPopup = uniqued_from_object(createNode<QuestionPanel<TouchPriority::kPopups>>());
    lowerPopup->closedCallback = [&](int reason) { closedPopups += reason ? "yes." : "no."; };
    lowerPopup->view()->openAnotherCallback = [&](int) {
        auto* const upperPopup = createNode<QuestionPanel<TouchPriority::kSecondPopups>>();
        upperPopup->closedCallback = [&](int reason) { closedPopups += reason ? "sure, " : "unsure, "; };
        screen->addChild(upperPopup);  // only the scene owns the popup, so closing it destroys it
    };
    for (int round = 0; round < 2; ++round) {
        screen->addChild(lowerPopup.get());
        play(0.2);
        tap(kSecondRow);  // must not reach the list or the screen below the popup
        tap(kOpenAnother);
        tap(kNo);
        tap(kYes);
    }
    EXPECT_EQ(closedPopups, "unsure, yes.unsure, yes.");
    EXPECT_EQ(screen->touches, 0);
}

TEST_F(SmallViews, CallbackCanReplaceItsScene) {
    const engine::Weak<NameList> weakList = nameList.get();
    std::string clickedName;
    nameList->itemClickedCallback = [&, list = nameList.get()](unsigned index, int) {
        engine::Director::instance().replace(createNode<Screen>());
        clickedName = (*list->rows())[index];  // the list and its rows must still exist
        list->reloadData();
    };
    nameList = nullptr;
    screen = nullptr;
    tap(kSecondRow);
    EXPECT_EQ(clickedName, "item 1");
    EXPECT_FALSE(weakList) << "the list must be destroyed with its scene";
}

}  // namespace
