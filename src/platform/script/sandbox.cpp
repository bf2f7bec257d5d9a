#include "platform/script/sandbox.h"

namespace engine {

// Scripts come over lines that can be taken, so all that they hold must be harmless in hostile
// hands:
//
// - base: works on values alone. Metatables of the client's userdata are locked, load takes no byte
//   code (nobody checks it), and setfenv changes nothing that the client's functions need: they keep it
//   in locals. collectgarbage harms only scripts, whose memory has a limit. newproxy is gone: its
//   finalizers would run in the middle of anything.
// - package: require asks the client's loader. What opens files or libraries by itself is gone
//   (loadlib, searchpath, the other loaders), and so is what lies ready for require: "string.buffer"
//   writes anywhere in memory and makes pointers of bytes. table.new and table.clear only make and
//   empty tables.
// - string: a match can't be interrupted; one that doesn't come back ends the client (see Watch), which a
//   script may do anyway. What dump gives, nothing takes.
// - table, math, bit: values alone; what calls back into scripts can be interrupted there.
// - coroutine: those that resume each other end before the machine's stack does.
// - debug: looks at functions of scripts only. The locals of native ones are bare pointers, their
//   upvalues the client's own records, and some must not be called by hand; so a look at the stack
//   doesn't give them.
// - os: clocks and dates.
// - ffi: only the few lines below have it. The 64-bit integers that come of it are plain values.
// - struct: stays within the texts that it is given.
// - pb: measures schemas and messages before they cost too much; see there.
// - lpeg: sizes, stack and memory are checked before each call; see lpeg_library.cpp. What happens inside a
//   call can't be guarded from outside, and ends the client: a match or a grammar check that doesn't come
//   back, and captures nested by the million (stack overflow).
//
// The client's own classes take only the very userdata that it has made (ToBox).
const std::string_view kSandbox = R"(
local client = ...
local ffi, is_ended, now, clock, has_room = client.ffi, client.is_ended, client.now, client.clock, client.has_room
local real = os
os = {
    clock = clock, difftime = real.difftime,
    time = function(moment) if moment then return real.time(moment) end return now() end,
    date = function(format, moment) return real.date(format, moment or now()) end,
}
package.loaded.os = os
package.loadlib, package.searchpath, package.cpath, package.path = nil, nil, '', ''
package.loaders = {package.loaders[1], client.find_module}
for name in pairs(package.preload) do
    if name ~= 'table.new' and name ~= 'table.clear' then package.preload[name] = nil end
end
loadfile = nil
newproxy = nil

-- The constants of a class stand behind it, where nobody can change them; a walk over the class meets them too.
local entries, metatable, get, kind = pairs, getmetatable, rawget, type
function pairs(t)
    local meta = metatable(t)
    local constants = kind(meta) == 'table' and get(meta, '=constants')
    if not constants then return entries(t) end
    local members = {}
    for name, value in entries(constants) do members[name] = value end
    for name, value in entries(t) do members[name] = value end
    return entries(members)
end

-- Ids have more digits than Lua shows by itself.
local text_of, format, pick, unpacked = tostring, string.format, select, unpack
local function is_whole(value)
    return kind(value) == 'number' and value % 1 == 0 and value >= -2^63 and value < 2^63
end
function tostring(value) return is_whole(value) and format('%d', value) or text_of(value) end
local function is_id(value) return is_whole(value) and (value >= 1e14 or value <= -1e14) end
function string.format(text, ...)
    local count = pick('#', ...)
    for i = 1, count do
        if is_id((pick(i, ...))) then
            local values = {...}
            for j = i, count do
                if is_id(values[j]) then values[j] = format('%d', values[j]) end  -- serves as a number too
            end
            return format(text, unpacked(values, 1, count))
        end
    end
    return format(text, ...)
end
local concat, find, try = table.concat, string.find, pcall
function table.concat(list, between, from, to)
    local is_joined, text = try(concat, list, between, from, to)
    if not is_joined then return concat(list, between, from, to) end  -- the error tells the caller's place
    if not find(text, 'e+1', 1, true) then return text end  -- no number was shortened
    local texts = {}
    for i = from or 1, to or #list do texts[i] = is_id(list[i]) and format('%d', list[i]) or list[i] end
    return concat(texts, between, from or 1, to or #list)
end

local full, type, error, number, byte = debug, type, error, tonumber, string.byte
local function of_script(f)
    if type(f) ~= 'function' then return false end
    local info = full.getinfo(f, 'S')
    return info.what ~= 'C' and info.source ~= '=setup' and info.source ~= '=index'  -- those hold the real ones
end
-- Coroutine, function or level, and the argument after it. Levels count the function that calls this one too.
local running = coroutine.running
local function target(thread, of, argument)
    if type(thread) ~= 'thread' then thread, of, argument = nil, thread, of end
    if type(of) ~= 'function' then
        of = number(of) or error('function or level expected', 3)
        if not thread or thread == running() then thread, of = nil, of + 2 end
    end
    return thread, of, argument
end
local function info_of(thread, of, what)
    if thread then return full.getinfo(thread, of, what) end
    local info = full.getinfo(of, what)
    return info
end
debug = {
    traceback = full.traceback,
    getinfo = function(...)
        local thread, of, what = target(...)
        what = what or 'flnSu'
        if type(what) ~= 'string' or find(what, '[^flnSuL]') then error('invalid option', 2) end
        local info = info_of(thread, of, what)
        if info and type(of) ~= 'function' and not of_script(info.func) then info.func = nil end
        return info
    end,
    getlocal = function(...)
        local thread, of, index = target(...)
        if type(of) == 'function' then return full.getlocal(of, index) end
        local info = info_of(thread, of, 'f')
        if not info then error('level out of range', 2) end
        if not of_script(info.func) then return nil end
        local name, value
        if thread then name, value = full.getlocal(thread, of, index)
        else name, value = full.getlocal(of - 1, index) end
        if name and byte(name) ~= 40 then return name, value end
    end,
    getmetatable = getmetatable, setmetatable = setmetatable, getfenv = getfenv, setfenv = setfenv,
    getupvalue = function(f, i) if of_script(f) then return full.getupvalue(f, i) end end,
    setupvalue = function(f, i, value) if of_script(f) then return full.setupvalue(f, i, value) end end,
    upvalueid = function(f, i) if of_script(f) then return full.upvalueid(f, i) end end,
    upvaluejoin = function(f, i, g, j) if of_script(f) and of_script(g) then full.upvaluejoin(f, i, g, j) end end,
}
package.loaded.debug = debug

-- Each coroutine that another one resumes takes room on the machine's own stack.
local create, resume = coroutine.create, coroutine.resume
local function enter(...)
    if not has_room() then return false, 'stack overflow: coroutines resume each other without end' end
    return resume(...)
end
local function results(ok, ...)
    if ok then return ... end
    error((...), 0)
end
coroutine.resume = enter
function coroutine.wrap(f)
    local thread = create(f)
    return function(...) return results(enter(thread, ...)) end
end

-- The error that ends a script which runs too long can't be interrupted itself.
local guarded = xpcall
function xpcall(f, handler, ...)
    return guarded(f, function(e) if is_ended() then return e end return handler(e) end, ...)
end

local long, unsigned = ffi.typeof('int64_t'), ffi.typeof('uint64_t')
return {
    make_long = function() return long() end,
    make_unsigned = function() return unsigned() end,
    is_long = function(x) return ffi.istype(long, x) or ffi.istype(unsigned, x) end,
}
)";

}  // namespace engine
