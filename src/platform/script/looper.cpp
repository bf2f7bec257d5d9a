/*
 * Gives scripts coroutines that can wait, and events they can listen to. Prepare runs a Lua text
 * that defines the global waiting functions and returns a scheduler function, which is kept as the
 * listener in m_coroutines. Each call of that listener asks the conditions of the paused
 * coroutines and resumes those whose condition holds.
 */
#include "platform/script/looper.h"

#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "platform/script/script_state.h"

namespace engine {
namespace {

// A pass works through current, while coroutines that pause again go to waiting and are not asked
// before a later pass. The position at moves on before an entry runs, so a pass that was cut short
// continues behind the culprit, which unfinished still names. WaitFrames(1) in frame 10 is due at
// 11; even WaitFrames(0) pauses once. The keys of stopped are weak, so the mark doesn't keep a
// thread alive.
constexpr char kWaits[] = R"(
local log, traceback = LogScriptError, debug.traceback
local tostring, type, pcall, Time = tostring, type, pcall, Time
local create, run, status = coroutine.create, coroutine.resume, coroutine.status
local running, pause, error = coroutine.running, coroutine.yield, error
local waiting, current, at = {}, {}, 1
local stopped = setmetatable({}, {__mode = 'k'})

local function next_frame() return true end

local unfinished  -- the coroutine that runs

local function resume(thread, ...)
    local outer = unfinished
    unfinished = thread
    local ok, condition = run(thread, ...)
    unfinished = outer
    if not ok then
        log(traceback(thread, tostring(condition)))
    elseif status(thread) ~= 'dead' then
        waiting[#waiting + 1] = {thread, condition or next_frame}
    end
end

local function check(name, kind, given)
    if type(given) ~= kind then error(name .. ' takes a ' .. kind .. ', got ' .. type(given), 3) end
end

-- Runs the function up to its first wait; the rest follows in later frames.
function StartCoroutine(f, ...)
    check('StartCoroutine', 'function', f)
    local thread = create(f)
    resume(thread, ...)
    return thread
end

function StopCoroutine(thread)
    if thread then stopped[thread] = true end
end

local function wait(name, condition)
    if not running() then
        error(name .. ' works only in a coroutine: StartCoroutine(function() ' .. name .. '(...) end)', 3)
    end
    pause(condition)
end

function WaitUntil(condition)
    check('WaitUntil', 'function', condition)
    wait('WaitUntil', condition)
end

function WaitFrames(count)
    count = count or 1
    check('WaitFrames', 'number', count)
    local last = Time.frameCount + count
    wait('WaitFrames', function() return Time.frameCount >= last end)
end

function WaitSeconds(seconds)
    check('WaitSeconds', 'number', seconds)
    local due = Time.time + seconds
    wait('WaitSeconds', function() return Time.time >= due end)
end

return function()
    -- A coroutine that ran too long ends this function too; those behind it have their turn now.
    if unfinished then
        log(traceback(unfinished, 'the script ran too long'))
        unfinished = nil
    end
    if at > #current then
        if #waiting == 0 then return end
        current, waiting, at = waiting, {}, 1
    end
    while at <= #current do
        local entry = current[at]
        at = at + 1
        if not stopped[entry[1]] then
            local ok, due = pcall(entry[2])
            if not ok then log(tostring(due))
            elseif stopped[entry[1]] then  -- its own condition has stopped it
            elseif due then resume(entry[1])
            else waiting[#waiting + 1] = entry end
        end
    end
end
)";

}  // namespace

void ScriptLooper::Prepare(ScriptState& state) {
    // The Lua text copies LogScriptError and Time into locals as it loads, so both must be in the
    // state before this method is called.
    state.SetGlobal("Looper", this);
    onUpdate.Add([] {});  // never nil, so that a script can wrap the current handler
    m_coroutines.Set(Convert<Event<>::Listener>::From(state.RunText(kWaits, "waits").front()));
}

// Listeners may be script functions that keep other objects alive, so they are let go here even if
// something still holds the looper.
void ScriptLooper::Destroyed() {
    m_coroutines.Clear();
    onUpdate.Clear();
    onLateUpdate.Clear();
    onFixedUpdate.Clear();
}

// m_coroutines is left out, so this description gives scripts no way to replace the scheduler.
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
