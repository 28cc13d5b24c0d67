// Tests for particle systems: when they emit particles, and which settings are valid.
#include "engine/Particles.h"

#include "engine/Layout.h"
#include "support/Stage.h"

using namespace engine;

namespace {

class ParticlesTest : public Stage {
protected:
    /// Sets a layout property. Returns whether the value is valid.
    bool setProperty(const char* name, const char* value) const {
        return sparks->setLayoutProperty(name, LayoutValue(value));
    }
    const Ref<Particles> sparks = Particles::create();
};

TEST_F(ParticlesTest, RestartsEmptyWhenShownAgain) {
    addToScene(sparks.get());
    runFrames(30);
    EXPECT_GT(sparks->count(), 5u);
    sparks->removeFromParent();
    sparks->burst();  // must take effect later: a timeline can start a burst before its node is on screen
    addToScene(sparks.get());
    EXPECT_EQ(sparks->count(), 20u);
    runFrames(1);
    EXPECT_LE(sparks->count(), 21u);
    sparks->stop();
    runFrames(90);
    EXPECT_EQ(sparks->count(), 0u);
    sparks->burst();
    EXPECT_EQ(sparks->count(), 20u) << "a burst must also work while the emitter is stopped";
}

TEST_F(ParticlesTest, RejectsInvalidLifetimeRateAndSize) {
    for (const auto& [name, value, isValid] : {std::tuple("direction", "-90", true),
                                               {"direction", "450", true},
                                               {"life", "0", false},
                                               {"life", "-1", false},
                                               {"life", "0.5", true},
                                               {"rate", "-1", false},
                                               {"rate", "0", true},
                                               {"start_size", "-4", false}})
        EXPECT_EQ(setProperty(name, value), isValid) << name << "=" << value;
}

}  // namespace
