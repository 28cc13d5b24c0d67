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
void describe(const engine::Node& node, std::ostream& out) {
    if (!node.isVisible() || node.opacity() == 0) return;
    const engine::Color color = node.color();
    out << "(" << node.position().x << "," << node.position().y << " x" << node.scaleX() << " #" << int(color.r) << ","
        << int(color.g) << "," << int(color.b) << "/" << int(node.opacity());
    const auto describeFrame = [&](const engine::SpriteFrame* frame) {
        if (frame) out << " " << frame->texture() << " " << frame->rect().origin.x << "," << frame->rect().origin.y;
    };
    if (const auto* const label = dynamic_cast<const engine::TextLabel*>(&node)) out << " " << label->text();
    if (const auto* const sprite = dynamic_cast<const engine::Sprite*>(&node)) describeFrame(sprite->frame());
    if (const auto* const slice = dynamic_cast<const engine::NineSlice*>(&node)) describeFrame(slice->frame());
    for (const engine::Node* const child : node.children()) describe(*child, out);
    out << ")\n";
}

class WidgetReuse : public Interface {
protected:
    WidgetReuse() { engine::Files::instance().setPackageRoot(std::filesystem::absolute("../gallery/package")); }

    /// Replaces the layout on the screen with one from the widget gallery. Returns the first widget of type `Widget` in
    /// it.
    template <class Widget, class... Args>
    Widget* make(const char* layout, Args... finishing) {
        if (page) page->removeFromParent();
        page = loadLayoutRoot(layout, [](engine::LoaderLibrary& library) {
            library.add("gallery::Screen", &engine::Layer::create);
            library.add("gallery::Widgets", &engine::Layer::create);
            Widget::registerToNodeLoader(library);
            Buttons<kSceneButtons>::registerToNodeLoader(library);
        });
        screen->addChild(page.get());
        auto* const widget = all<Widget>(page.get()).at(0);
        widget->onLayoutLoaded(finishing...);
        return widget;
    }
    static std::string displayDataOf(const engine::Node& widget) {
        play(0.1);
        std::ostringstream out;
        describe(widget, out);
        return out.str();
    }
    /// Shows each pair of contents in one widget, one after the other. The widget must then look like a new one that
    /// has only shown the second content.
    template <class Widget>
    void expectNoTraces(const std::function<Widget*()>& make,
                        const std::vector<std::pair<const char*, std::function<void(Widget&)>>>& things) {
        std::vector<std::string> fresh;
        for (const auto& thing : things) {
            Widget* const widget = make();
            thing.second(*widget);
            fresh.push_back(displayDataOf(*widget));
        }
        Widget* const reused = make();
        for (const auto& before : things)
            for (std::size_t now = 0; now < things.size(); ++now) {
                before.second(*reused);
                things[now].second(*reused);
                EXPECT_EQ(displayDataOf(*reused), fresh[now]) << things[now].first << " after " << before.first;
            }
    }

    engine::Ref<engine::Node> page;
};

TEST_F(WidgetReuse, CardShowsNoTracesOfPreviousContent) {
    pb::entity::common::Looted formation;
    formation.set_looted_type(pb::entity::common::FORMATION);
    expectNoTraces<ItemCard>([this] { return make<ItemCard>("interface/%s/gallery/widgets"); },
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
                              {"a formation", [&](ItemCard& card) { card.setLooted(formation); }}});
}

TEST_F(WidgetReuse, FormationRowShowsNoTracesOfPreviousHero) {
    const auto fighter = [](const char* text) {
        return [member = support::parseText<pb::entity::game::battle_data::Team_Member>(text)](HeroOutlineItem& row) {
            row.setMember(member);
        };
    };
    user_data::schema::Hero message;
    message.set_hero_class_id(1012);
    message.set_level(7);
    const auto owned = std::make_shared<user_data::HeroData>(message);
    expectNoTraces<HeroOutlineItem>(
        [this] {
            auto* const row = make<HeroOutlineItem>("interface/%s/gallery/formation", 2u);
            row->setMode(HeroOutlineItem::kHighlight);
            return row;
        },
        {{"a hero", fighter("hero_class_id: 1011 is_monster: false level: 42 surmount_level: 3")},
         {"a monster", fighter("hero_class_id: 60003 is_monster: true")},
         {"an unknown hero", fighter("hero_class_id: 999 is_monster: false level: 1")},
         {"an unknown monster", fighter("hero_class_id: 999 is_monster: true")},
         {"an owned hero", [&](HeroOutlineItem& row) { row.setHero(owned); }},
         {"a null hero", [](HeroOutlineItem& row) { row.setHero(nullptr); }}});
}

}  // namespace
