/*
 * Checks that enciphered and compressed data comes back unchanged and that damaged data is
 * refused, for strings, caller-sized buffers, files and the ExternalLib calls. Strings report
 * failure as an empty optional, while buffer and file calls return a code; a buffer call that
 * succeeds returns the length it wrote. The cipher key and Const::WITH_ENCRYPT are shared state,
 * so a test that changes one puts it back through the destructor of a local struct.
 */
#include "core/files/crypt_compress.h"

#include <gtest/gtest.h>

#include "core/files/external_lib.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "platform/system/whole_file.h"
#include "temporary_folder.h"

namespace game::crypt_compress {
namespace {

TEST(CryptCompress, EnciphersAnyContentAndNoticesEveryChangedLetter) {
    // The explicit 3 keeps the zero byte and the b; without it the string would end after the a.
    for (const std::string& plain :
         {std::string(), std::string("pa\"ss\\word"), std::string("a\0b", 3), std::string(100, 'x')}) {
        const std::string text = Encipher(plain);
        EXPECT_EQ(Decipher(text + "\n"), plain);
        // The same text enciphers differently each time, so equal contents can't be found by
        // comparing their ciphered forms.
        EXPECT_NE(Encipher(plain), text);
        // Without these letters the text can stand in a quoted string or a URL parameter and needs
        // no escaping.
        EXPECT_EQ(text.find_first_of("\"\\+/=%"), std::string::npos);
        for (size_t i = 0; i < text.size(); ++i) {
            for (char letter : {'A', 'B', 'g', '_', '!'}) {
                std::string damaged = text;
                damaged[i] = letter;
                // The letter may already stand at this place, and then nothing is damaged.
                if (damaged == text) continue;
                EXPECT_EQ(Decipher(damaged), std::nullopt) << i;
            }
        }
        EXPECT_EQ(Decipher(text.substr(0, text.size() - 1)), std::nullopt);
    }
}

TEST(CryptCompress, AnotherKeyReadsNothing) {
    const std::string text = Encipher("secret");
    struct KeyBack {
        ~KeyBack() { SetKey(setting::kCipherKey.fallback); }
    } back;
    SetKey("another");
    EXPECT_EQ(Decipher(text), std::nullopt);
}

TEST(CryptCompress, FixedBuffersNeverOverflow) {
    const std::string plain = "a table of the server";
    const auto length = static_cast<int32_t>(plain.size());
    char text[200];
    const int32_t text_length = encrypt_content(plain.data(), length, text, sizeof text, nullptr, 0);
    ASSERT_GT(text_length, length);
    EXPECT_EQ(text[text_length], '\0');

    // Room for the 21 letters and a closing zero. The x filling reveals whether that zero is
    // really written, and a stated capacity of 21 must be refused.
    std::string out(plain.size() + 1, 'x');
    EXPECT_EQ(decrypt_content(text, text_length, out.data(), length + 1, nullptr, 0), length);
    EXPECT_EQ(out, plain + '\0');
    EXPECT_EQ(decrypt_content(text, text_length, out.data(), length, nullptr, 0), kOutputTooSmall);
    EXPECT_EQ(decrypt_content(text + 1, text_length - 1, out.data(), length + 1, nullptr, 0), kDamaged);

    const std::string repeated(5000, 'r');
    char stream[200];
    const int32_t stream_length = zip_content(repeated.data(), 5000, stream, sizeof stream);
    ASSERT_GT(stream_length, 0);
    std::string unzipped(5001, 'x');
    EXPECT_EQ(unzip_content(stream, stream_length, unzipped.data(), 5001), 5000);
    EXPECT_EQ(unzipped, repeated + '\0');
    EXPECT_EQ(unzip_content(stream, stream_length, unzipped.data(), 5000), kOutputTooSmall);
    EXPECT_EQ(unzip_content(stream, stream_length - 3, unzipped.data(), 5001), kDamaged);
    // The limit of Decompress counts the content alone, so 5000 is enough here, while
    // unzip_content needs 5001 for its closing zero.
    EXPECT_EQ(Decompress({stream, static_cast<size_t>(stream_length)}, 5000), repeated);
    EXPECT_EQ(Decompress({stream, static_cast<size_t>(stream_length)}, 4999), std::nullopt);
}

TEST(CryptCompress, FilesComeBackAndDamagedOnesLeaveTheTargetAlone) {
    const TemporaryFolder folder;
    const std::string plain = folder / "plain", hidden = folder / "hidden", target = folder / "target";
    engine::ReplaceWholeFile(plain, "file content");
    ASSERT_EQ(encrypt_file(plain.c_str(), hidden.c_str()), kOk);
    ASSERT_EQ(decrypt_file(hidden.c_str(), target.c_str()), kOk);
    EXPECT_EQ(engine::ReadWholeFile(target), "file content");
    // Neither failure may touch the target, which still holds the content of the successful call
    // above.
    EXPECT_EQ(decrypt_file(plain.c_str(), target.c_str()), kDamaged);
    EXPECT_EQ(decrypt_file((folder / "missing").c_str(), target.c_str()), kFileFailed);
    EXPECT_EQ(engine::ReadWholeFile(target), "file content");
}

TEST(CryptCompress, TheClientsCallsCopyOnlyWhileCipheringIsOff) {
    struct FlagBack {
        ~FlagBack() { Const::WITH_ENCRYPT = true; }
    } back;
    // Longer than any fixed buffer of the client.
    const std::string record(200000, 'p');
    // Enciphered while the flag is on and read back below while it is off: DecryptString deciphers
    // either way.
    const std::string stored = ExternalLib::EncryptString(record);
    std::string url;
    char out[100];
    EXPECT_GT(ExternalLib::EncryptUrl("log", url), 0);
    EXPECT_GT(ExternalLib::EncryptContent("log", 3, out, sizeof out, nullptr, 0), 3);
    EXPECT_LT(ExternalLib::DecryptContent("plain", 5, out, sizeof out, nullptr, 0, false), 0);

    Const::WITH_ENCRYPT = false;
    EXPECT_EQ(ExternalLib::DecryptString(stored + "\n"), record);
    // With the flag off and a last argument of false, the bytes are copied and the result is 0,
    // not a length. With true they are deciphered all the same, and the result is the length, 3
    // for "log".
    EXPECT_EQ(ExternalLib::DecryptContent("plain", 5, out, sizeof out, nullptr, 0, false), 0);
    EXPECT_STREQ(out, "plain");
    // Five letters need six bytes, because the copy is closed with a zero too.
    EXPECT_LT(ExternalLib::DecryptContent("plain", 5, out, 5, nullptr, 0, false), 0);
    EXPECT_EQ(ExternalLib::DecryptContent(url.data(), static_cast<int>(url.size()), out, sizeof out, nullptr,
                                          0, true),
              3);
    EXPECT_STREQ(out, "log");
}

}  // namespace
}  // namespace game::crypt_compress
