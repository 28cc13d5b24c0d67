// Tests that cards and rows look exactly like new ones when they are reused for different content.
#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/Team.pb.h"
#include "control/HeroOutlineItem.h"
#include "control/ItemCard.h"
#include "interface/Screen.h"
#include "support/Text.h"
#include "user_data/HeroData.h"

using namespace qorv;
using namespace qorv::control;

namespace {

/// Writes a description of the node and its children to `out`. Skips invisible nodes.
void writeDescription(const engine::Node& node, std::ostream& out) {
    // Returning here leaves out the children too. Content that a reused widget has merely hidden
    // thus doesn't count as a difference.
    if (!node.isVisible() || node.opacity() == 0) return;
    const engine::Color color = node.color();
    // The position is relative to the parent, so a moved parent changes only its own entry. The
    // casts make the colour channels and the opacity print as numbers.
    out << "(" << node.position().x << "," << node.position().y << " x" << node.scaleX() << " #" << int(color.r) << ","
        << int(color.g) << "," << int(color.b) << "/" << int(node.opacity());
    // A texture can hold several pictures, so the origin of the frame is written as well. A sprite
    // without a frame adds nothing.
    const auto describeFrame = [&](const engine::SpriteFrame* frame) {
        if (frame) out << " " << frame->texture() << " " << frame->rect().origin.x << "," << frame->rect().origin.y;
    };
    if (const auto* const label = dynamic_cast<const engine::TextLabel*>(&node)) out << " " << label->text();
    if (const auto* const sprite = dynamic_cast<const engine::Sprite*>(&node)) describeFrame(sprite->frame());
    if (const auto* const nineSlice = dynamic_cast<const engine::NineSlice*>(&node)) describeFrame(nineSlice->frame());
    // The children are written before the closing bracket, so the text mirrors the tree. A changed
    // drawing order of siblings also counts as a difference.
    for (const engine::Node* const child : node.children()) writeDescription(*child, out);
    out << ")\n";
}

// Finds leftovers by comparing text. showWidget() makes a fresh widget, describeWidget() turns
// what is visible into a string, and expectNoTraces() compares the string of a reused widget with
// that of a fresh one.
class WidgetReuse : public Interface {
protected:
    // Must run before the first layout is loaded. The path is relative to the working directory,
    // so the tests have to be started from a sibling of the gallery folder.
    WidgetReuse() { engine::Files::instance().setPackageRoot(std::filesystem::absolute("../gallery/package")); }

    /// Replaces the layout on the screen with one from the widget gallery. Returns the first widget of type `Widget` in
    /// it.
    template <class Widget, class... Args>
    Widget* showWidget(const char* layout, Args... initArguments) {
        // Only one layout is on the screen at a time. This ends the life of the widget from the
        // previous call unless something else holds it.
        if (layoutRoot) layoutRoot->removeFromParent();
        layoutRoot = loadLayoutRoot(layout, [](engine::LoaderLibrary& library) {
            // The gallery's own classes are replaced by plain layers, because only the widgets
            // inside them matter here.
            library.registerClass("gallery::Screen", &engine::Layer::create);
            library.registerClass("gallery::Widgets", &engine::Layer::create);
            Widget::registerToNodeLoader(library);
            Buttons<TouchPriority::kSceneButtons>::registerToNodeLoader(library);
        });
        screen->addChild(layoutRoot.get());
        // at(0) throws if the layout has no such widget, so the test stops here instead of using a
        // bad pointer.
        auto* const widget = findNodes<Widget>(layoutRoot.get()).at(0);
        // Initialises only the widget that is returned, with the arguments of the caller. Other
        // widgets of the same type in the layout stay uninitialised.
        widget->onLayoutLoaded(initArguments...);
        return widget;
    }
    /// Lets the widget's animations run for a moment, then returns a description of its visible nodes.
    static std::string describeWidget(const engine::Node& widget) {
        // New and reused widgets get the same 0.1 seconds, so an animation is compared at the same
        // moment. Without a common wait, equal widgets could differ.
        play(0.1);
        std::ostringstream out;
        writeDescription(widget, out);
        return out.str();
    }
    template <class Widget>
    struct Content {
        // Used only in failure messages, such as "armour after a hero".
        const char* name;
        std::function<void(Widget&)> show;
    };
    /// Checks that a reused widget looks like a new one with the same content. Tests every combination of previous and
    /// new content.
    template <class Widget>
    void expectNoTraces(const std::function<Widget*()>& showNewWidget, const std::vector<Content<Widget>>& contents) {
        // Entry i belongs to contents[i]. Each description is taken before the next call of
        // showNewWidget() replaces the widget.
        std::vector<std::string> expectedDescriptions;
        for (const auto& content : contents) {
            Widget* const widget = showNewWidget();
            content.show(*widget);
            expectedDescriptions.push_back(describeWidget(*widget));
        }
        // One widget goes through all the pairs, so it also carries whatever earlier pairs left
        // behind. With 14 contents that makes 14 * 14 = 196 comparisons, including each content
        // after itself.
        Widget* const reusedWidget = showNewWidget();
        for (const auto& previousContent : contents)
            for (std::size_t i = 0; i < contents.size(); ++i) {
                // No time passes between the two calls, so animations started by the previous
                // content must be stopped or replaced as well.
                previousContent.show(*reusedWidget);
                contents[i].show(*reusedWidget);
                EXPECT_EQ(describeWidget(*reusedWidget), expectedDescriptions[i])
                    << contents[i].name << " after " << previousContent.name;
            }
    }

    engine::Ref<engine::Node> layoutRoot;
};

TEST_F(WidgetReuse, CardShowsNoTracesOfPreviousContent) {
    // Only the type is set, without a class id. The last case captures this message by reference,
    // so it must outlive the call below.
    pb::entity::common::Looted formationReward;
    formationReward.set_looted_type(pb::entity::common::FORMATION);
    expectNoTraces<ItemCard>([this] { return showWidget<ItemCard>("interface/%s/gallery/widgets"); },
                             {{"a hero", [](ItemCard& card) { card.setHero(1011, 3, 42, true); }},
                              {"a soul", [](ItemCard& card) { card.setHeroSoul(1010, 7, false); }},
                              {"a sword of a set", [](ItemCard& card) { card.setEquipment(2006, 30, 2, true); }},
                              {"armour", [](ItemCard& card) { card.setEquipment(2009, 150, 0, false); }},
                              {"armour fragment", [](ItemCard& card) { card.setEquipmentFragment(2007, 12, false); }},
                              {"a skill", [](ItemCard& card) { card.setSkill(4012, 10, false); }},
                              {"a skill fragment", [](ItemCard& card) { card.setSkillFragment(4008, 3, true); }},
                              {"an apple", [](ItemCard& card) { card.setItem(17074, 99, false); }},
                              {"nothing", [](ItemCard& card) { card.setEmpty(); }},
                              {"an unknown hero", [](ItemCard& card) { card.setHero(999, 1, 1, true); }},
                              {"an unknown sword", [](ItemCard& card) { card.setEquipment(999, 1, 1, true); }},
                              {"an unknown item", [](ItemCard& card) { card.setItem(999, 1, true); }},
                              {"a null skill", [](ItemCard& card) { card.setSkill(nullptr); }},
                              {"a formation", [&](ItemCard& card) { card.setLooted(formationReward); }}});
}

TEST_F(WidgetReuse, FormationRowShowsNoTracesOfPreviousHero) {
    // The text is parsed once, when the case is created. The returned function owns the parsed
    // member, so it can be called many times during the comparison.
    const auto showFighter = [](const char* text) {
        return [member = support::parseText<pb::entity::game::battle_data::Team_Member>(text)](HeroOutlineItem& row) {
            row.setMember(member);
        };
    };
    // An owned hero reaches the row through setHero() rather than setMember(), so both ways of
    // filling a row are mixed in the pairs.
    user_data::schema::Hero heroRecord;
    heroRecord.set_hero_class_id(1012);
    heroRecord.set_level(7);
    const auto ownHero = std::make_shared<user_data::HeroData>(heroRecord);
    expectNoTraces<HeroOutlineItem>(
        [this] {
            // The 2u goes to the row's onLayoutLoaded(). The mode is set once for each new row and
            // must survive all the changes of content.
            auto* const row = showWidget<HeroOutlineItem>("interface/%s/gallery/formation", 2u);
            row->setMode(HeroOutlineItem::kHighlight);
            return row;
        },
        {{"a hero", showFighter("hero_class_id: 1011 is_monster: false level: 42 surmount_level: 3")},
         {"a monster", showFighter("hero_class_id: 60003 is_monster: true")},
         {"an unknown hero", showFighter("hero_class_id: 999 is_monster: false level: 1")},
         {"an unknown monster", showFighter("hero_class_id: 999 is_monster: true")},
         {"an owned hero", [&](HeroOutlineItem& row) { row.setHero(ownHero); }},
         {"a null hero", [](HeroOutlineItem& row) { row.setHero(nullptr); }}});
}

}  // namespace
