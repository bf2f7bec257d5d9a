/*
 * Exercises Coder through Lua, the way scripts reach it: a cipher that undoes itself, gzip and
 * zip. The tests hand bytes and paths over as script globals, run a chunk and compare the joined
 * descriptions of its results. Failures show in two places, the returned values and the global
 * `log`, which a handler set on Coder fills.
 */
#include "net/coder.h"

#include "net/net_services_test.h"
#include "platform/script/script_state.h"
#include "platform/system/zip_archive.h"

namespace game {
namespace {

using engine::ScriptState;
using namespace std::string_literals;

// As scripts call it.
class CoderTest : public NetServicesTest {
  protected:
    // The handler looks up the global `log` at each call, so a chunk that begins with "log = {}"
    // counts its own failures alone.
    CoderTest() : lua(engine::ScriptLoader{}) {
        lua.BindClasses();
        lua.RunText("log = {} Coder.OnLogTrack = function(failure, context) log[#log + 1] = context end",
                    "setup");
    }
    // The handler belongs to this Lua state but hangs on a static member, so it has to go before
    // `lua` is destroyed, which happens after this body.
    ~CoderTest() override { Coder::OnLogTrack = nullptr; }

    // The results' descriptions, one behind the other.
    std::string Run(const std::string& text) {
        std::string joined;
        for (const engine::Value& value : lua.RunText(text, "test"))
            joined += (joined.empty() ? "" : " ") + value.Describe();
        return joined;
    }
    void Set(const char* name, const std::string& bytes) { lua.SetGlobal(name, bytes); }

    ScriptState lua;
};

TEST_F(CoderTest, CipherIsTheSameAtEveryCallAndUndoesItself) {
    Set("expected",
        "\x31\xf4\x80\x29\xd8\xf4\x59\x01\xc4\x22\xec\x1d\x42\xb4\xa5\x2c\x21\x3d\x88\x56\x08\x8e");
    // State left over from the first call would make the second one differ. Applied to its own
    // output the cipher gives the text back.
    EXPECT_EQ(Run("local a = Coder.SetBytes('every call starts anew')\n"
                  "return a == expected, a == Coder.SetBytes('every call starts anew'), Coder.SetBytes(a),"
                  " #Coder.SetBytes('')"),
              "true true every call starts anew 0");
}

TEST_F(CoderTest, GzipGoesThroughBytesAndFiles) {
    Set("path", folder / "file.gz");
    // The s suffix keeps the zero byte; a plain literal would end there and append nothing.
    // Together 300004 bytes.
    Set("long", std::string(300000, 'x') + "\0end"s);
    // With nil as the second argument both functions return a success flag and the bytes. GzipRead
    // with one argument returns the bytes alone.
    EXPECT_EQ(Run("local ok, packed = Coder.GzipWrite(long, nil)\n"
                  "local read, plain = Coder.GzipRead(packed, nil)\n"
                  "return ok, read, plain == long, Coder.GzipRead(Coder.Compress(long)) == long"),
              "true true true true");
    // The second, shorter file replaces the first one whole; appended files read as one.
    EXPECT_EQ(Run("Coder.GzipWrite(tostring({}) .. long, path)\n"
                  "local ok = Coder.GzipWrite('short', path)\n"
                  "return ok, Coder.GzipRead(path, nil)"),
              "true true short");
    EXPECT_EQ(Run("return Coder.GzipRead(Coder.Compress('a') .. Coder.Compress('b'))"), "ab");
}

TEST_F(CoderTest, ZipGivesTheFirstEntry) {
    engine::ZipWriter writer(6);
    writer.AddBytes("a", std::string(5000, 'a'));
    writer.AddBytes("b", "second");
    Set("zip", writer.MakeBytes());
    writer.MakeFile(folder / "two.zip");
    Set("path", folder / "two.zip");
    EXPECT_EQ(Run("local ok, a = Coder.ZipRead(zip, nil) local file_ok, b = Coder.ZipRead(path, nil)\n"
                  "return ok, file_ok, a == string.rep('a', 5000), a == b"),
              "true true true true");
}

TEST_F(CoderTest, FailuresAreToldAndGiveNothing) {
    // The parent folder is missing too, so that writing fails here as well as reading.
    Set("gone", folder / "missing/file");
    // Cutting at -9 drops the last eight bytes, which are the checksum and length that end a gzip
    // stream.
    static constexpr struct {
        const char* call;
        const char* context;
    } kCases[] = {
        {"Coder.ZipRead('no archive', nil)", "[CFileUtil.DecompressBytesByZipInternal]Decompress Error"},
        {"Coder.ZipRead('PK\\3\\4' .. string.rep('\\0', 40), nil)",
         "[CFileUtil.DecompressBytesByZipInternal]Decompress Error"},
        {"Coder.GzipRead(string.sub(Coder.Compress('cut off'), 1, -9), nil)",
         "[Coder.GzipRead]Decompress by bytes error"},
        {"Coder.GzipRead(gone, nil)", "[Coder.GzipRead]Decompress by filePath error"},
        {"Coder.GzipWrite('x', gone)", "[Coder.GzipWrite]Compress bytes error"},
    };
    for (const auto& test : kCases)
        EXPECT_EQ(Run("log = {} local ok, bytes = " + std::string(test.call) +
                      " return ok, bytes == nil, #log, log[1]"),
                  "false true 1 " + std::string(test.context))
            << test.call;
    // The form with one argument has no flag to return and raises a script error, yet it is logged
    // as well.
    EXPECT_EQ(Run("log = {} return pcall(Coder.GzipRead, 'no gzip'), #log"), "false 1");
    EXPECT_THROW(Run("Coder.ZipRead({}, nil)"), engine::ScriptError);
}

}  // namespace
}  // namespace game
