// Popup with a list of news from the server. A news item can have a button that opens the player's equipment, skills or
// heroes.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace qorv::pb::entity::game::server {
class Newsboard;
}

namespace qorv::panel::newsboard {

/// Screen that a news item's button opens. Also used as the popup's close reason.
enum NavigateButton { kNoButton, kEquipmentStorage, kSkillStorage, kHeroStorage };

/// One news item with a title, its text and an optional button.
class NewsItem : public LayoutWidget<NewsItem, engine::Layer> {
public:
    static constexpr auto kClass = "panel::newsboard::NewsItem";
    static constexpr auto kLayout = "interface/%s/newsboard_panel/fragment/news_item";
    static void bind(Binding<NewsItem>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(titleLabel_), LAYOUT_MEMBER(messageLabel_),
                         LAYOUT_MEMBER(contentNode_), LAYOUT_MEMBER(actionButtonNode_)});
        binding.buttonHandlers(&NewsItem::actionCallback, {{"onActionButtonClicked", 0}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    std::function<void(int)> actionCallback;

    /// Sets the title and the text, and adjusts the item's height to fit the text and the button.
    void setNews(const std::string& title, const std::string& content, bool hasButton);

private:
    Owned<engine::Node> background_;
    Owned<engine::TextLabel> titleLabel_;
    Owned<engine::TextLabel> messageLabel_;
    Owned<engine::Node> contentNode_;
    Owned<engine::Node> actionButtonNode_;
};

/// List of the news items. It is the content of the popup's scroll view.
class NewsListPanel : public engine::Layer {
public:
    std::function<void(int button)> actionCallback;
    void clear();
    void addNews(const std::string& title, const std::string& content, int button);
};

class NewsboardUi : public control::popup_panel::PopupView<NewsboardUi> {
public:
    static constexpr auto kClass = "panel::newsboard::NewsboardUi";
    static constexpr auto kLayout = "interface/%s/newsboard_panel/newsboard_ui";
    static void bind(Binding<NewsboardUi>& binding) {
        binding.members({LAYOUT_MEMBER(newsScrollView_)});
        binding.buttonHandlers(&NewsboardUi::closeWithReason, {{"onExitButtonClicked", kNoButton}});
        binding.widgetClasses<control::ScrollViewWithTouchPriority<TouchPriority::kPopupControls>,
                              control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void setNews(const pb::entity::game::server::Newsboard& news);

private:
    Owned<engine::ScrollView> newsScrollView_;
    engine::Ref<NewsListPanel> list_;
};

class NewsboardPanel : public control::popup_panel::DefaultPanel<NewsboardUi, TouchPriority::kPopups> {
public:
    void setNews(const pb::entity::game::server::Newsboard& news) { view()->setNews(news); }
};

}  // namespace qorv::panel::newsboard
