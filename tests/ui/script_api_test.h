#pragma once

#include <string>

#include "platform/engine/describe.h"
#include "platform/script/script_state.h"
#include "platform/tween/tween.h"
#include "toolkit_test.h"
#include "ui/api/zrui.h"
#include "ui/describe_ui.h"

// The calls of ZRUI as scripts make them: arguments left out, errors by level.
class ScriptApiTest : public ToolkitTest {
  protected:
    ScriptApiTest() : state({[](const std::string&) { return std::nullopt; }, nullptr}) {
        engine::DescribeTween();
        game::DescribeUi();
        state.BindClasses();
        // add(object, 'Class', {field = value}) gives the new component.
        Run("function make(name, parent) return SceneObject.Create(name, parent).transform end\n"
            "function add(trans, class, fields) local new = ZRUI.AddComponent(class, trans)\n"
            "  for key, value in pairs(fields or {}) do new[key] = value end return new end\n"
            "w = make('Shop_uiwindow') a = make('a', w)");
    }
    ~ScriptApiTest() override { game::ZRUI::SetErrorLevel(0); }

    // What the script returns, as a log shows it; "!" for an error.
    std::string Run(const std::string& text) {
        try {
            std::string joined;
            for (const engine::Value& value : state.RunText(text, "test"))
                joined += (joined.empty() ? "" : " ") + value.Describe();
            return joined;
        } catch (const engine::ScriptError& error) {
            last_error = error.what();
            return "!";
        }
    }
    engine::ScriptState state;
    std::string last_error;
};
