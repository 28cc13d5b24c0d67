// Popup with the rules for a campaign in the activity hub. The server provides the text.
#pragma once
#include "control/ScrollViewWithBar.h"
#include "control/popup_panel/DefaultPanel.h"

namespace qorv::scene::activity::compact_campaign {

class RuleUi : public control::popup_panel::PopupView<RuleUi> {
public:
    static constexpr auto kClass = "scene::activity::compact_campaign::RuleUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/compact_campaign/rule_panel";
    static void bind(Binding<RuleUi>& binding) {
        binding.members({LAYOUT_MEMBER(scrollView_), LAYOUT_MEMBER(ruleLabel_)});
        binding.buttonHandlers(&RuleUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<control::ScrollViewWithBarAndTouchPriority<TouchPriority::kPopupControls>,
                              control::Buttons<TouchPriority::kPopupControls>>();
    }
    /// Sets the text and scrolls to the top.
    void setRule(const std::string& text);

private:
    Owned<control::ScrollViewWithBar> scrollView_;
    Owned<engine::TextLabel> ruleLabel_;
};
using RulePanel = control::popup_panel::DefaultPanel<RuleUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::activity::compact_campaign
