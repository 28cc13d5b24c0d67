/*
 * Registers the client's node classes with a layout loader in a form that records how well each
 * class fits its layout. For each node created, a Watch lists the names that the class's layout
 * tables want. While the layout is loaded, the node notes each name that the class accepts. The
 * caller passes the library to addClientClasses, loads a layout and then reads the result from
 * watches(), a list shared by the whole process that nothing here empties.
 */
#include "ClientClasses.h"

#include "control/AnnouncementBar.h"
#include "control/Decorations.h"
#include "control/HeroOutlineItem.h"
#include "control/ItemCard.h"
#include "control/PlayerInformationBar.h"
#include "control/RadioMenu.h"
#include "control/ScrollBar.h"
#include "control/TextInputBox.h"
#include "panel/message_box/MessageBoxLayers.h"
#include "panel/quantity_input/QuantityInputPanel.h"
#include "panel/send_message/SendMessagePanel.h"
#include "panel/tutorial/InstructionPanel.h"
#include "panel/tutorial/TutorialUi.h"
#include "scene/create_player/CreatePlayerViews.h"
#include "scene/friendship/FriendViews.h"
#include "scene/loading/LoadingScene.h"
#include "scene/main_menu/MainUi.h"
#include "scene/main_menu/ServerList.h"
#include "scene/opening/OpeningScene.h"

namespace {

using namespace qorv;
using namespace qorv::control;
using namespace qorv::panel::message_box;

// Finds the entry by comparing node pointers. For a node that isn't listed, it appends a blank
// entry without setting its node, so a later call for the same node won't find that one. Use the
// returned reference at once, because the vector may move its elements when it grows.
Watch& watchOf(const engine::Node* node) {
    for (Watch& watch : watches())
        if (watch.node == node) return watch;
    return watches().emplace_back();
}

void want(Watch& watch, const LayoutTable& table) {
    for (const auto& member : table.members) watch.wanted.insert(member.name);
    for (const auto& handler : table.handlers) watch.wanted.insert(handler.name);
}

/// The tables of a class and of the one that it extends.
template <class Class>
void wantAll(Watch& watch) {
    // The second step is compiled only for classes that name an Extended type with a table. It
    // goes up one level: if that type extends another one in turn, the further table isn't read.
    want(watch, Class::table());
    if constexpr (requires { Class::Extended::table(); }) want(watch, Class::Extended::table());
}

// Stands in for Class in a layout. Each override lets Class answer first and returns that answer
// unchanged, so loading proceeds as it would with the plain class, and only the note is added.
template <class Class>
class Watched : public Class {
public:
    bool onBindLayoutMember(engine::Node* target, const std::string& name, engine::Node* node) override {
        return note(Class::onBindLayoutMember(target, name, node), name);
    }
    engine::ButtonHandler onResolveButtonAction(engine::Node* target, const std::string& name) override {
        return note(Class::onResolveButtonAction(target, name), name);
    }
    engine::MenuHandler onResolveMenuAction(engine::Node* target, const std::string& name) override {
        return note(Class::onResolveMenuAction(target, name), name);
    }

private:
    template <class Result>
    Result note(Result result, const std::string& name) const {
        // A result counts if it is true or holds a handler. A name that Class rejects is therefore
        // wanted but not given. The entry is looked up after Class has answered, so entries added
        // during that call can't invalidate the reference. The note goes to this node, whatever
        // the target was.
        if (result) watchOf(this).given.insert(name);
        return result;
    }
};

// Registers a loader for Class under its kClass name. Nothing is created or watched until the
// library runs the loader, and each run adds one more Watch, so a class used three times in a
// layout has three entries.
template <class Class>
void add(engine::LoaderLibrary& library, const std::vector<std::string>& timelines = {},
         const std::set<std::string>& optional = {}) {
    // The lists are captured by copy, because the loader runs after this function has returned and
    // its arguments may be temporaries.
    library.add(Class::kClass, [timelines, optional]() -> engine::Node* {
        auto* const node = createNode<Watched<Class>>();
        Watch watch{Class::kClass, engine::Ref<engine::Node>(node), {}, optional, timelines};
        // Fill the entry before it is moved into the list. It must be in the list before the node
        // is returned, because the names are bound afterwards and watchOf looks for the node
        // there.
        wantAll<Class>(watch);
        watches().push_back(std::move(watch));
        return node;
    });
}

}  // namespace

// The list is created on first use. Callers get the list itself, not a copy, so they can also
// clear it between layouts.
std::vector<Watch>& watches() {
    static std::vector<Watch> list;
    return list;
}

// One line for each class: with the timelines that it runs, where it has any.
void addClientClasses(engine::LoaderLibrary& library, const std::string& layout) {
    const std::vector<std::string> qualities = {"d", "c", "b", "a", "s"};

    // These three classes register themselves, without add(), so their nodes get no entry in
    // watches().
    ControlButtonWithTouchPriority<0>::registerToNodeLoader(library);
    ScrollViewWithTouchPriority<0>::registerToNodeLoader(library);
    RadioMenuWithTouchPriority<0>::registerToNodeLoader(library);
    // Without a second argument, the entry has an empty list of timelines.
    add<RadioMenu>(library);
    add<AnimationNode>(library);
    add<AnimationSprite>(library);
    add<AutoAnimateNode>(library, {"enter"});
    add<ConnectingLabel>(library, {"enter"});
    add<IconLabel>(library);
    add<ScrollBar>(library);
    add<TextInputBox>(library);
    // Icons
    add<QualityIcon>(library, qualities);
    add<RankIcon>(library, {"1st", "2nd", "3rd"});
    add<CurrencyIcon>(library, {"coin", "diamond", "rmb", "score", "cyan_jade", "white_jade"});
    add<ItemListNumber>(
        library, {"1n", "1h", "2n", "2h", "3n", "3h", "4n", "4h", "5n", "5h", "6n", "6h", "7n", "7h", "8n", "8h"});
    add<SuitIcon>(library, {"normal", "highlight", "complete"});
    add<VocationIcon>(library, {"soldier", "mage", "assassin", "barbarian", "hunter"});
    add<WeaponCategoryIcon>(library, {"edge", "stave", "concealed", "blunt", "crossbow"});
    add<StarRating>(library, {"0", "1", "2", "3"});
    add<StarNumberRating>(library, {"1", "2", "3", "4", "5", "6", "7", "8"});
    add<FragmentIcon>(library);
    add<ItemIcon>(library);
    add<ItemCard>(library, {"armor", "equipment", "skill", "hero", "soul", "item", "empty", "armor_fragment",
                            "equipment_fragment", "skill_fragment"});
    add<HeroOutlineItem>(library, {"normal", "highlight", "normal_with_button", "enable_soon", "disable", "empty"});
    // Labels
    add<LevelLabel>(library, {"normal", "detail", "update", "largest", "1st", "2nd", "3rd", "max", "highlight"});
    add<NameLabel>(library, qualities);
    add<PlayerLevel>(library);
    add<NumberNotification>(library);
    add<IncrementLabel>(library, {"normal", "max", "plus"});
    add<IncrementLevel>(library, {"normal", "max", "empty"});
    add<IncrementRating>(library, {"normal", "max"});
    add<ValueChangingLabel>(library, {"normal", "increased", "decreased"});
    add<VipLabel>(library);
    add<TalentLabel>(library, {"normal", "highlight"});
    add<PlayerInformationBar>(library);
    add<AnnouncementBar>(library);

    // Message boxes and popups
    const std::vector<std::string> popup = {"enter", "exit"};
    // This class and the next one are registered only for their own layouts. The test looks at the
    // end of the name, so a folder in front of it doesn't matter, but an extension after it would
    // prevent the match.
    if (layout.ends_with("charge_reward_message_box")) add<ChargeRewardMessageBoxLayer>(library, popup);
    if (layout.ends_with("purchase_confirm_message_box")) add<PurchaseConfirmMessageBoxLayer>(library, popup);
    add<MessageBoxWithButtonLayer>(library, popup);
    add<StaticMessageBoxLayer>(library, popup);
    add<panel::quantity_input::QuantityInputUi>(library, popup);
    add<panel::send_message::SendMessageUi>(library, popup);
    add<panel::tutorial::InstructionUi>(library, popup);
    // The last argument names members that are marked as optional in the entry. They aren't taken
    // out of the wanted names, so whoever reads the list must allow for them.
    add<panel::tutorial::TutorialUi>(library, popup, {"arrow_", "touchableArea_", "transparentSprite_"});
    add<panel::tutorial::TutorialDialog>(library);
    add<panel::tutorial::TransparentSprite>(library);
    add<panel::tutorial::TransparentSprite9>(library);

    // The title flow
    add<scene::loading::MainUi>(library);
    // Several scenes have a class called MainUi, so the namespace is needed to choose one. The
    // library knows each by its kClass, not by its C++ name.
    add<scene::main_menu::MainUi>(library, {"initial", "initial_from_updating", "menu", "updating"});
    add<scene::main_menu::ServerListUi>(library, popup);
    add<scene::main_menu::ServerListContent>(library);
    add<scene::main_menu::ServerListItem>(library, {"normal", "selected", "begin_change", "end_change"});
    add<scene::main_menu::ServerStatusIcon>(library, {"normal", "busy", "unavailable"});
    add<scene::opening::MainUi>(library, {"enter"});
    add<scene::create_player::MainUi>(library, {"choose_hero", "input_nickname"});
    add<scene::create_player::HeroInfoPanel>(library);
    add<scene::create_player::DetailUi>(library, popup);

    // Friends
    if (layout.ends_with("enemy_popup_ui")) add<scene::friendship::EnemyPopupUi>(library, popup);
    // Added for every layout, including those for which EnemyPopupUi has just been added.
    add<scene::friendship::FriendPopupUi>(library, popup);
    add<scene::friendship::MainUi>(library, {"enter", "begin_slide", "end_slide"});
    add<scene::friendship::CatalogFilterControl>(library);
    add<scene::friendship::ListView>(library);
    add<scene::friendship::ListItemLayer>(library, {"requested", "friend", "arena", "revenge", "stranger"});
}
