#include "panel/newsboard/NewsboardPanel.h"

#include "Entity/Game/Server/Newsboard.pb.h"
#include "utility/Labels.h"

namespace qorv::panel::newsboard {

LAYOUT_CLASS(NewsboardUi);
LAYOUT_CLASS(NewsItem, "normal");

void NewsItem::setNews(const std::string& title, const std::string& content, bool hasButton) {
    playTimeline("normal");
    const auto [width, before] = messageLabel_->contentSize();
    titleLabel_->setText(elidedText(width, title, titleLabel_->font()));
    messageLabel_->setText(content);
    actionButtonNode_->setVisible(hasButton);

    float grown = std::max(messageLabel_->contentSize().height - before, 0.0f);
    if (!hasButton) grown -= actionButtonNode_->contentSize().height;
    const engine::Size size{contentSize().width, contentSize().height + grown};
    setContentSize(size);
    contentNode_->setPosition(contentNode_->position() + engine::Point{0, grown});
    background_->setContentSize({background_->contentSize().width, size.height});
}

// --- NewsListPanel and NewsboardUi

void NewsListPanel::clear() {
    removeAllChildren();
    setContentSize({contentSize().width, 0});
}

/// Adds a news item at the bottom and moves the other items up to make room.
void NewsListPanel::addNews(const std::string& title, const std::string& content, int button) {
    NewsItem* const item = NewsItem::load();
    if (!item) return;
    item->actionCallback = [this, button](int) { safeCallFunction(actionCallback, button); };
    item->setNews(title, content, button != kNoButton);

    constexpr float kGap = 10;
    const float height = item->contentSize().height + kGap;
    for (engine::Node* const other : children()) other->setPosition(other->position() + engine::Point{0, height});
    setContentSize({contentSize().width, contentSize().height + height});
    addChild(item);
}

void NewsboardUi::onLayoutLoaded() {
    list_ = createNode<NewsListPanel>();
    list_->setContentSize({newsScrollView_->viewSize().width, 0});
    list_->actionCallback = [this](int button) {
        closeWithReason(button >= kEquipmentStorage && button <= kHeroStorage ? button : kNoButton);
    };
    newsScrollView_->setContainer(list_.get());
}

void NewsboardUi::setNews(const pb::entity::game::server::Newsboard& news) {
    list_->clear();
    for (const auto& item : news.news_item_list()) list_->addNews(item.title(), item.content(), item.button());
    newsScrollView_->setOffset({0, newsScrollView_->minOffset().y});
}

}  // namespace qorv::panel::newsboard
