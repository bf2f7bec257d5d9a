/*
 * Gives widget tests a UIRoot on a 750 by 1334 screen to build under, and helpers that make named
 * objects with or without a component.
 */
#pragma once

#include "engine_test.h"
#include "platform/engine/screen.h"
#include "platform/system/device.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_root.h"

// A root for widgets on a screen as large as its design.
class ToolkitTest : public EngineTest {
  protected:
    ToolkitTest() {
        engine::DescribeToolkit();
        engine::Device::Load("");
        engine::Screen::SetResolution(750, 1334, true);
        ui_root = engine::SceneObject::Create("UI_root")->Add<engine::UIRoot>();
        root = &ui_root->GetTransform();
    }
    // Device facts are static and would otherwise carry over into the next test.
    ~ToolkitTest() override { engine::Device::Load(""); }

    static engine::Transform* MakeTransform(std::string_view name, engine::Transform* parent) {
        return &engine::SceneObject::Create(name, parent)->GetTransform();
    }
    // The position is local to parent and is set before the component is added, so T starts out in
    // its place.
    template <class T>
    static T* Make(std::string_view name, engine::Transform* parent, engine::Vector3 position = {}) {
        engine::SceneObject* object = engine::SceneObject::Create(name, parent);
        object->GetTransform().SetLocalPosition(position);
        return object->Add<T>();
    }

    // Both point into objects made in the scene; the fixture doesn't delete them.
    engine::UIRoot* ui_root;
    engine::Transform* root;
};
