#include "platform/script/looper.h"

#include "platform/engine/scene_object.h"
#include "platform/script/script_state.h"

namespace engine {
namespace {

constexpr char kWaits[] = R"(
local looper = Looper
local waiting = {}
local stopped = setmetatable({}, {__mode = 'k'})

local function resume(thread, ...)
    local ok, condition = coroutine.resume(thread, ...)
    if not ok then
        LogScriptError(debug.traceback(thread, tostring(condition)))
    elseif coroutine.status(thread) ~= 'dead' then
        waiting[#waiting + 1] = {thread, condition or function() return true end}
    end
end

-- Runs the function up to its first wait; the rest follows in later frames.
function StartCoroutine(f, ...)
    local thread = coroutine.create(f)
    resume(thread, ...)
    return thread
end

function StopCoroutine(thread)
    stopped[thread] = true
end

function WaitUntil(condition) coroutine.yield(condition) end

function WaitFrames(count)
    local last = Time.frameCount + (count or 1)
    coroutine.yield(function() return Time.frameCount >= last end)
end

function WaitSeconds(seconds)
    local due = Time.time + seconds
    coroutine.yield(function() return Time.time >= due end)
end

looper.add_onUpdate(looper, function()
    if #waiting == 0 then return end
    local current = waiting
    waiting = {}
    for _, entry in ipairs(current) do
        if not stopped[entry[1]] then
            local ok, due = pcall(entry[2])
            if not ok then LogScriptError(tostring(due))
            elseif due then resume(entry[1])
            else waiting[#waiting + 1] = entry end
        end
    end
end)
)";

}  // namespace

void ScriptLooper::Prepare(ScriptState& state) {
    state.SetGlobal("Looper", this);
    state.RunText(kWaits, "waits");
}

void ScriptLooper::Destroyed() {
    onUpdate.Clear();
    onLateUpdate.Clear();
    onFixedUpdate.Clear();
}

void Describe(Class<ScriptLooper>& c) {
    c.Base<Component>()
        .Event("onUpdate", &ScriptLooper::onUpdate)
        .Event("onLateUpdate", &ScriptLooper::onLateUpdate)
        .Event("onFixedUpdate", &ScriptLooper::onFixedUpdate)
        .ForScripts();
}

void DescribeScriptRuntime() {
    DescribeAll<ScriptLooper>();
}

}  // namespace engine
