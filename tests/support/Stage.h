// Fixture with an empty running scene, and functions that simulate a finger on the screen.
#pragma once
#include <gmock/gmock.h>

#include "engine/Director.h"
#include "engine/Touch.h"

namespace engine {
inline void PrintTo(const Point& point, std::ostream* out) { *out << point.x << "," << point.y; }
}  // namespace engine

class Stage : public testing::Test {
protected:
    Stage() {
        engine::Director::instance().run(engine::Scene::create());
        frames(1);
    }
    ~Stage() override {
        engine::Director::instance().replace(engine::Scene::create());
        frames(1);
    }

    engine::Scene* scene() const { return engine::Director::instance().runningScene(); }
    template <class T>
    T* onStage(T* node, engine::Point at = {}) const {
        node->setPosition(at);
        scene()->addChild(node);
        return node;
    }

    static void frames(int count) {
        for (int i = 0; i < count; ++i) engine::Director::instance().step(1.0 / 60);
    }
    static void press(engine::Point at) { engine::TouchDispatcher::instance().began(at); }
    static void slide(engine::Point to) { engine::TouchDispatcher::instance().moved(to); }
    static void lift(engine::Point at) { engine::TouchDispatcher::instance().ended(at); }
    static void tap(engine::Point at) {
        press(at);
        lift(at);
    }
    /// Moves the finger from one point to another in ten frames. The finger stays on the screen.
    static void drag(engine::Point from, engine::Point to) {
        press(from);
        for (int i = 1; i <= 10; ++i) {
            frames(1);
            slide(from + (to - from) * (float(i) / 10));
        }
    }
};
