// The view of a team: a strip of its places, and beside it one hero or all places.
#pragma once
#include "Entity/Game/UserData/Player.pb.h"
#include "scene/formation_preview/HeroDetail.h"
#include "scene/formation_preview/HeroList.h"

namespace qorv::scene::formation_preview {

/// What stands beside the strip. It leaves before the next comes in, and only the one that was asked for last does.
class Contents {
public:
    enum DisplayMode { kNothing, kDetail, kEmpty, kHeroList };
    DisplayMode displayMode() const { return mode_; }

protected:
    /// `run` plays a timeline of the view.
    using Run = std::function<void(const char* timeline, std::function<void()> ended)>;
    void change(DisplayMode mode, const Run& run, const std::function<void()>& prepare);
    /// The layout shows it already.
    void begin(DisplayMode mode) { mode_ = mode; }

private:
    DisplayMode mode_ = kNothing;
    bool isLeaving_ = false;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer>, public Contents {
public:
    static constexpr auto kClass = "scene::formation_preview::MainUi";
    static constexpr auto kLayout = "interface/%s/formation_preview_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(heroListPanel_), BOUND(heroDetailPanel_), BOUND(heroIconScrollView_)});
        b.codes(&MainUi::buttonCallback, {{"onExitButtonClicked", 0}});
        b.handlers({{"onScrollUpButtonClicked", &MainUi::onScrollUpButtonClicked},
                    {"onScrollDownButtonClicked", &MainUi::onScrollDownButtonClicked}});
        b.embeds<HeroListPanel, HeroDetailPanel, HeroIconListScrollView, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    /// Keeps a copy.
    void setPlayerProtobuf(const pb::entity::game::user_data::Player& player);
    /// The hero who stands there; nothing happens for an empty place.
    void selectPlace(unsigned place);

private:
    void onIconChosen(unsigned index);
    void setDisplayMode(DisplayMode mode);
    void onScrollUpButtonClicked() { heroIconScrollView_->scrollUp(); }
    void onScrollDownButtonClicked() { heroIconScrollView_->scrollDown(); }

    Owned<HeroListPanel> heroListPanel_;
    Owned<HeroDetailPanel> heroDetailPanel_;
    Owned<HeroIconListScrollView> heroIconScrollView_;
    pb::entity::game::user_data::Player player_;
};

}  // namespace qorv::scene::formation_preview
