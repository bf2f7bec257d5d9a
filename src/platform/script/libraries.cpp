/*
 * Supplies what scripts can use besides the client's classes: it registers three native libraries
 * with a script state and holds the manual text that describes them along with the waiting
 * functions and the language itself. The two halves are tied by the library names alone, so a
 * change to one needs a matching change to the other.
 */
#include "platform/script/libraries.h"

#include "platform/script/script_state.h"

namespace engine {

// The header's extern declaration gives this constant external linkage; without the include it
// would be private to this source. The raw literal keeps line breaks and indentation as written
// and ends at the first closing parenthesis followed by a double quote, so the text must not
// contain that pair. The number example is 2^53 + 1, which a double would round to
// 9007199254740992.
const char* const kRuntimeManual = R"(
## Waiting

    StartCoroutine(f: function, ...) -> thread          runs f up to its first wait; the rest follows in later frames
    StopCoroutine(thread)
    WaitSeconds(seconds: number)                        of game time; all waits work only in such a function
    WaitFrames([count: whole number = 1])
    WaitUntil(condition: function() -> boolean)         asked once in each frame
    Looper.onUpdate                                     called in each frame; see ScriptLooper

## What comes with the language

Lua 5.1 with its functions and the libraries string, table, math, coroutine and bit. Of os there are time, clock, date and difftime, of debug what only looks at things. There is no io; ZRFileUtil reads and writes files, whose folder is ZRUtil.GetPersistentDataPath(). An integer beyond 2^53 is written 9007199254740993LL. What joins texts with .. writes 14 digits of a number: longer ids need tostring(id).

A script that runs for ten seconds without returning to the client is ended with an error. A match of the string library or of lpeg can't be interrupted: if it hasn't come back five seconds later, the client ends. An lpeg pattern holds about 200,000 letters at most.

    require(name: text)                                 a script beside yours, or one of the game's own
    print(...)                                          one line on standard output
    LogScriptError(message: text)                       as an error that nobody has caught
    LogScriptWarning(message: text)                     said once, with file and line; the game goes on
    pb.load(schema: text, [name: text]) -> boolean      message types from the text of a .proto file, or compiled
    pb.encode(type: text, message: table) -> text
    pb.decode(type: text, bytes: text) -> table
    struct.pack(format: text, ...) -> text              '<i4s': little-endian, a whole number of 4 bytes, a text
    struct.unpack(format: text, bytes: text, [start: whole number = 1]) -> ...
    struct.size(format: text) -> whole number
    lpeg.match(pattern, subject: text)                  patterns as grammars: lpeg.P, lpeg.R, lpeg.S, lpeg.V, lpeg.C, lpeg.Ct
)";

// The names must stay as the manual spells them, as in struct.pack, pb.load and lpeg.match.
void OpenScriptLibraries(ScriptState& state) {
    state.Open("struct", OpenStruct);
    state.Open("pb", OpenProtobuf);
    state.Open("lpeg", OpenLpeg);
}

}  // namespace engine
