#include "panel/newsboard/NewsboardPanel.h"

#include "Entity/Game/Server/Newsboard.pb.h"
#include "utility/Labels.h"

namespace qorv::panel::newsboard {

LAYOUT_CLASS(NewsboardUi);
LAYOUT_CLASS(NewsItem, "normal");

void NewsItem::setNews(const std::string& title, const std::string& content, bool hasButton) {
    playTimeline("normal");
    const auto [messageWidth, oldMessageHeight] = messageLabel_->contentSize();
    titleLabel_->setText(elidedText(messageWidth, title, titleLabel_->font()));
    messageLabel_->setText(content);
    actionButtonNode_->setVisible(hasButton);

    float heightChange = std::max(messageLabel_->contentSize().height - oldMessageHeight, 0.0f);
    if (!hasButton) heightChange -= actionButtonNode_->contentSize().height;
    const float newHeight = contentSize().height + heightChange;
    setContentSize({contentSize().width, newHeight});
    // Positions are measured from the lower edge, so move the content up to keep it at the top.
    contentNode_->setPosition(contentNode_->position() + engine::Point{0, heightChange});
    background_->setContentSize({background_->contentSize().width, newHeight});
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
    const float addedHeight = item->contentSize().height + kGap;
    for (engine::Node* const olderItem : children())
        olderItem->setPosition(olderItem->position() + engine::Point{0, addedHeight});
    setContentSize({contentSize().width, contentSize().height + addedHeight});
    addChild(item);
}

void NewsboardUi::onLayoutLoaded() {
    list_ = createNode<NewsListPanel>();
    list_->setContentSize({newsScrollView_->viewSize().width, 0});
    list_->actionCallback = [this](int button) {
        const bool isKnown = button >= kEquipmentStorage && button <= kHeroStorage;
        closeWithReason(isKnown ? button : kNoButton);
    };
    newsScrollView_->setContainer(list_.get());
}

void NewsboardUi::setNews(const pb::entity::game::server::Newsboard& news) {
    list_->clear();
    for (const auto& item : news.news_item_list()) list_->addNews(item.title(), item.content(), item.button());
    newsScrollView_->setOffset({0, newsScrollView_->minOffset().y});  // scrolls to the top
}

}  // namespace qorv::panel::newsboard
