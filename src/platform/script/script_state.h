#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/engine/value.h"

struct lua_State;

namespace engine {

struct ScriptCore;

// Where scripts come from.
struct ScriptLoader {
    // The text of a file named as the script names it: with "/" or ".", with or without ".lua".
    std::function<std::optional<std::string>(const std::string& name)> read;
    // What the error says when there is none.
    std::function<std::string(const std::string& name)> not_found;
    // Whether a file is the user's own and not a library. Warnings name the innermost line in such a file. If
    // not set, all files are.
    std::function<bool(const std::string& name)> is_writers;
};

// One Lua state with the client's classes in it. Only the main thread enters it.
//
// Errors cross both ways: a client error becomes an error of the script that called, an error of a
// script that the client called becomes a ScriptError. No exception passes through the frames of the
// virtual machine.
class ScriptState {
  public:
    explicit ScriptState(ScriptLoader loader);
    ~ScriptState();
    ScriptState(const ScriptState&) = delete;
    ScriptState& operator=(const ScriptState&) = delete;

    // Makes every class that is described for scripts a global table of its name.
    void BindClasses();

    // Each gives all results of the chunk.
    List RunFile(const std::string& name);
    List RunText(std::string_view text, const std::string& name);

    // A global, or an entry of a global table ("ZRUtil.Log"); none when missing.
    Value Global(std::string_view path) const;
    void SetGlobal(const std::string& name, const Value& value);

    // Adds a library under its name, both as a global and for `require`.
    void Open(const char* name, int (*open)(lua_State*));

    // Whether a script can still reach the object. Garbage counts until it is collected.
    bool CanReach(const Object& object) const;
    static bool IsHeldByAny(const Object& object);  // of the states that are open

    size_t MemoryBytes() const;
    void CollectGarbage();

    // A call from the client that runs longer is ended with an error. If it is stuck in a library and hasn't
    // come back five seconds later, the process ends with a failure status. 0: no limit.
    void SetCallLimit(double seconds);
    // Scripts that take more get errors.
    void SetMemoryLimit(size_t bytes);

    // Called before the scripts' print writes, for a program that draws on the same terminal.
    static inline void (*BeforePrint)() = nullptr;
    // Called from another thread, before a call that is stuck ends the process.
    static inline void (*BeforeExit)() = nullptr;
    // Told, besides the log, when an error ends a coroutine of the looper.
    static inline void (*CoroutineFailed)(const char* error) = nullptr;
    // Told, besides the log, what is probably a slip in a script, with its place.
    static inline void (*Warned)(const char* text) = nullptr;

    // File and line of the script that is calling the client, preferring the user's own files; empty when no
    // script is calling.
    static std::string CallingPlace();
    // For what a script's call asks in vain, without an error: Warned is told of it with its place, and once,
    // since scripts repeat themselves in each frame. The log is the caller's to write.
    static void Warn(std::string_view text);

    lua_State* Raw() const;

  private:
    std::shared_ptr<ScriptCore> m_core;
};

}  // namespace engine
