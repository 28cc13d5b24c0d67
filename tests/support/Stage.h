// Fixture with an empty running scene, and functions that simulate touches.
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
        runFrames(1);
    }
    ~Stage() override {
        engine::Director::instance().replace(engine::Scene::create());
        runFrames(1);
    }

    engine::Scene* scene() const { return engine::Director::instance().runningScene(); }
    template <class T>
    T* addToScene(T* node, engine::Point position = {}) const {
        node->setPosition(position);
        scene()->addChild(node);
        return node;
    }

    static void runFrames(int count) {
        for (int i = 0; i < count; ++i) engine::Director::instance().step(1.0 / 60);
    }
    static void press(engine::Point position) { engine::TouchDispatcher::instance().beginTouch(position); }
    static void slide(engine::Point position) { engine::TouchDispatcher::instance().moveTouch(position); }
    static void lift(engine::Point position) { engine::TouchDispatcher::instance().endTouch(position); }
    static void tap(engine::Point position) {
        press(position);
        lift(position);
    }
    /// Drags from one point to another in ten frames, without lifting the finger.
    static void drag(engine::Point from, engine::Point to) {
        constexpr int kFrames = 10;
        press(from);
        for (int frame = 1; frame <= kFrames; ++frame) {
            runFrames(1);
            const float progress = float(frame) / kFrames;
            slide(from + (to - from) * progress);
        }
    }
};
