// The level gifts panel in the activity hub. It lists the packages that the player receives for reaching new levels,
// and lets the player open them.
#pragma once
#include "scene/activity/HubPanel.h"
#include "scene/activity/level_gift/GiftList.h"

namespace qorv::scene::activity::level_gift {

class LevelGiftUi : public control::popup_panel::PopupView<LevelGiftUi> {
public:
    static constexpr auto kClass = "scene::activity::level_gift::LevelGiftUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/level_gift/level_gift_ui";
    static void bind(Binding<LevelGiftUi>& binding) {
        binding.members({LAYOUT_MEMBER(listView_), LAYOUT_MEMBER(exitButton_)});
        binding.buttonHandlers(&LevelGiftUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<GiftListView, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    void onLayoutLoaded() { initWidget(listView_); }
    GiftListView& list() const { return *listView_; }
    engine::Node* exitButton() const { return exitButton_.get(); }

private:
    Owned<GiftListView> listView_;
    Owned<engine::Node> exitButton_;
};

class LevelGiftPanel : public HubPanel<LevelGiftUi> {
public:
    bool init() override;
    void refresh() override { view()->list().refresh(); }

protected:
    virtual void showLoots(const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& rewards);

private:
    void onItemClicked(unsigned index, int code);
    void invokePackageOpen(std::uint32_t packageClassId);
};

/// Panel with a tutorial that points at the first package that can be opened, then at the exit button.
class LevelGiftPanelWithTutorial : public LevelGiftPanel {
public:
    void onEnter() override;

private:
    void showLoots(const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& rewards) override;
    void pointAtExitButton();
    bool hasOpenedPackage_ = false;
};

}  // namespace qorv::scene::activity::level_gift
