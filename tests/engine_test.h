#pragma once

#include <gtest/gtest.h>

#include "platform/engine/describe.h"
#include "platform/engine/input.h"
#include "platform/engine/loop.h"
#include "platform/engine/physics.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/log.h"

// A scene of its own and a clock that only moves when told.
class EngineTest : public testing::Test {
  protected:
    EngineTest() { engine::DescribeEngine(); }
    ~EngineTest() override {
        engine::Scene::Clear();
        engine::Input::Clear();
        engine::Physics::SetAutomatic(true);  // the client turns it off
    }

    // Lets frames pass, each of the given length.
    void Frames(int count, double seconds = 0.1) {
        for (int i = 0; i < count; ++i) {
            clock.Advance(seconds);
            engine::Loop::RunFrame();
        }
    }
    template <class Condition>
    bool FramesUntil(Condition condition, int limit = 1000, double seconds = 0.1) {
        for (int i = 0; i < limit; ++i) {
            if (condition()) return true;
            Frames(1, seconds);
        }
        return condition();
    }

    engine::ManualClock clock;
};
