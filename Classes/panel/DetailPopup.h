#pragma once
#include "control/ScrollViewWithBar.h"
#include "panel/material_source/MaterialSourcePanel.h"
#include "panel/message_box/PopupWithMessageBoxes.h"

namespace qorv::panel {

/// Base class for popups that show the details of a hero, an item or a skill on a scrollable page of class `Page`.
/// Subclasses can also open a second popup, which lists where the player can obtain the hero or item.
template <class Self, class Page>
class DetailPopup : public message_box::PopupWithMessageBoxes<Self> {
protected:
    static void bindPage(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(contentScrollView_), LAYOUT_MEMBER(scrollBar_)});
        binding.buttonHandlers(&Self::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.template widgetClasses<Page, control::ScrollBar, control::Buttons<TouchPriority::kPopupControls>,
                                       control::ScrollViewWithBarAndTouchPriority<TouchPriority::kPopupControls>>();
    }
    void initPage() {
        if (page()) page()->onLayoutLoaded();
        contentScrollView_->setScrollBar(scrollBar_.get());
    }
    /// Fills the page by calling `showRecord`, one of its member functions, then scrolls to the top.
    template <class Record>
    void showPage(void (Page::*showRecord)(const Record&), const Record& record) {
        if (page()) (page()->*showRecord)(record);
        contentScrollView_->scrollToTop();
    }
    /// Opens the popup that lists where the player can obtain a hero, a piece of equipment or a skill.
    void showSource(material_source::MaterialType type, std::uint32_t classId) {
        sourcePopup_.show(*this, type, classId);
    }

private:
    Page* page() const { return dynamic_cast<Page*>(contentScrollView_->container()); }

    Owned<control::ScrollViewWithBar> contentScrollView_;
    Owned<control::ScrollBar> scrollBar_;
    material_source::SourcePopup sourcePopup_;
};

}  // namespace qorv::panel
