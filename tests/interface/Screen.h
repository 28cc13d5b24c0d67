// Fixture that provides each test with a scene in which it can show widgets, popups and message boxes.
#pragma once
#include "engine/Sprite.h"
#include "scene/MessageBoxScene.h"
#include "support/Game.h"

/// Scene that counts the touches that the nodes above it don't handle.
class Screen : public qorv::scene::MessageBoxScene {
public:
    Screen() : MessageBoxScene(Ident::kTown, false) {}
    bool init() override {
        if (!GameScene::init()) return false;
        auto* const background = engine::Sprite::create(engine::TextureCache::instance().frame("background_town.png"));
        background->setPosition({240, 160});
        addChild(background);
        setTouchPriority(1000);
        setTouchEnabled(true);
        return true;
    }
    bool onTouchBegan(const engine::Touch&) override {
        ++touches;
        return true;
    }
    int touches = 0;
};

/// Returns all nodes of type `T` in the tree below `root`, including `root` itself. Parents come before their children.
template <class T>
std::vector<T*> findNodes(engine::Node* root) {
    std::vector<T*> nodes;
    const std::function<void(engine::Node*)> addMatchingNodes = [&](engine::Node* node) {
        if (auto* const match = dynamic_cast<T*>(node)) nodes.push_back(match);
        for (engine::Node* const child : node->children()) addMatchingNodes(child);
    };
    addMatchingNodes(root);
    return nodes;
}

class Interface : public Game {
protected:
    Interface() {
        application.applicationDidFinishLaunching();
        screen = qorv::createNode<Screen>();
        engine::Director::instance().replace(screen.get());
        play(0.1);
    }

    /// Switches to an empty scene, then calls `openScene`, which opens the next scene.
    void openFromEmptyScene(const std::function<void()>& openScene) {
        screen = nullptr;
        engine::Director::instance().replace(qorv::createNode<Screen>());
        play(0.1);
        openScene();
    }
    template <class Scene>
    static void waitForScene() {
        ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
        play(1);
    }
    static engine::Point centerOfText(const std::string& text) {
        engine::TextLabel* const label = find(text);
        EXPECT_TRUE(label) << "no label on screen contains: " << text;
        if (!label) return {};
        return label->toWorldSpace({label->contentSize().width / 2, label->contentSize().height / 2});
    }
    /// Waits until a server call has failed, then taps "Cancel".
    static void cancelFailedCall() {
        ASSERT_TRUE(waitFor("重试"));
        play(0.5);
        tap("取消");
        play(0.5);
    }
    /// Taps without letting any game time pass.
    static void tapInstantly(engine::Point position) {
        engine::TouchDispatcher::instance().beginTouch(position);
        engine::TouchDispatcher::instance().endTouch(position);
    }

    qorv::ApplicationDelegate application;
    engine::Ref<Screen> screen;
};
