/*
 * Finds the emoji in UTF-16 text and pairs them with sprites of an atlas. LoadEmojis builds the
 * table from the sprite names, MatchEmojis looks up what IsEmoji accepts, and
 * ConvertNotExistEmoji2Default works from those matches. The matches and defaultEmoji point into
 * mEmojisDict, so a reload has to drop them together with the table. FilterEmoji needs no atlas.
 */
#include "ui/text/default_emoji_provider.h"

#include <algorithm>
#include <bitset>

#include "core/bus/session.h"
#include "platform/engine/assets.h"
#include "platform/system/read_number.h"
#include "platform/system/utf16.h"

namespace game {
namespace {

using engine::EmojiMatch;
using engine::EmojiSymbol;
using engine::IsHighSurrogate;
using engine::IsLowSurrogate;

// Lies above the last code point, 0x10FFFF, so no character of a text has this key.
constexpr char32_t kNoCharacter = 0xFFFFFFFF;  // the key of the sprite for all others
constexpr std::u16string_view kGrin = u"\U0001F600";

// Emoji that take one unit: the first and the last of each run.
constexpr char16_t kSmallEmoji[][2] = {
    {0x00A9, 0x00A9}, {0x00AE, 0x00AE}, {0x203C, 0x203C}, {0x2049, 0x2049}, {0x2122, 0x2122},
    {0x2139, 0x2139}, {0x2194, 0x2199}, {0x21A9, 0x21AA}, {0x231A, 0x231B}, {0x2328, 0x2328},
    {0x23CF, 0x23CF}, {0x23E9, 0x23F3}, {0x23F8, 0x23FA}, {0x25AA, 0x25AB}, {0x25B6, 0x25B6},
    {0x25C0, 0x25C0}, {0x25FB, 0x25FE}, {0x2600, 0x2604}, {0x260E, 0x260E}, {0x2611, 0x2611},
    {0x2614, 0x2615}, {0x2618, 0x2618}, {0x261D, 0x261D}, {0x2620, 0x2620}, {0x2622, 0x2623},
    {0x2626, 0x2626}, {0x262A, 0x262A}, {0x262E, 0x262F}, {0x2638, 0x263A}, {0x2648, 0x2653},
    {0x2660, 0x2660}, {0x2663, 0x2663}, {0x2665, 0x2666}, {0x2668, 0x2668}, {0x267B, 0x267B},
    {0x267F, 0x267F}, {0x2692, 0x2694}, {0x2696, 0x2697}, {0x2699, 0x2699}, {0x269B, 0x269C},
    {0x26A0, 0x26A1}, {0x26AA, 0x26AB}, {0x26B0, 0x26B1}, {0x26BD, 0x26BE}, {0x26C4, 0x26C5},
    {0x26C8, 0x26C8}, {0x26CE, 0x26CF}, {0x26D1, 0x26D1}, {0x26D3, 0x26D4}, {0x26E9, 0x26EA},
    {0x26F0, 0x26F5}, {0x26F7, 0x26FA}, {0x26FD, 0x26FD}, {0x2702, 0x2702}, {0x2705, 0x2705},
    {0x2708, 0x270D}, {0x270F, 0x270F}, {0x2712, 0x2712}, {0x2714, 0x2714}, {0x2716, 0x2716},
    {0x271D, 0x271D}, {0x2721, 0x2721}, {0x2728, 0x2728}, {0x2733, 0x2734}, {0x2744, 0x2744},
    {0x2747, 0x2747}, {0x274C, 0x274C}, {0x274E, 0x274E}, {0x2753, 0x2755}, {0x2757, 0x2757},
    {0x2763, 0x2764}, {0x2795, 0x2797}, {0x27A1, 0x27A1}, {0x27B0, 0x27B0}, {0x27BF, 0x27BF},
    {0x2934, 0x2935}, {0x2B05, 0x2B07}, {0x2B1B, 0x2B1C}, {0x2B50, 0x2B50}, {0x2B55, 0x2B55},
    {0x3030, 0x3030}, {0x303D, 0x303D}, {0x3297, 0x3297}, {0x3299, 0x3299}};

// One more than the last entry of the table. A later run needs a higher value here, or filling the
// set throws.
constexpr size_t kBehindSmallEmoji = 0x329A;

// The runs are spread into one bit per unit on the first call, so each later test is a single
// lookup. The bound is checked first because the set's index operator doesn't check it.
bool IsSmallEmoji(char16_t unit) {
    static const auto s_set = [] {
        std::bitset<kBehindSmallEmoji> set;
        for (const auto& [first, last] : kSmallEmoji)
            for (size_t unit = first; unit <= last; ++unit)
                set.set(unit);
        return set;
    }();
    return unit < kBehindSmallEmoji && s_set[unit];
}

// The index must lie within the text. A high surrogate at the very end is no pair, and the size is
// tested before the next unit is read.
bool IsPair(std::u16string_view text, size_t index) {
    return IsHighSurrogate(text[index]) && index + 1 < text.size() && IsLowSurrogate(text[index + 1]);
}

// For D83D DE00 the halves give 0xF400 and 0x200, and with 0x10000 the sum is 0x1F600. A surrogate
// without its partner is returned as it is.
char32_t CodePoint(std::u16string_view text, size_t index) {
    if (!IsPair(text, index)) return text[index];
    return (static_cast<char32_t>(text[index] - 0xD800) << 10) + (text[index + 1] - 0xDC00) + 0x10000;
}

bool IsVariation(char16_t unit) {
    return unit == 0xFE0E || unit == 0xFE0F;
}

// Variation selectors, the joiner of sequences and the frame of a key.
bool IsAttached(char16_t unit) {
    return IsVariation(unit) || unit == 0x200D || unit == 0x20E3;
}

// The number that a sprite is named by.
char32_t CharacterOf(const std::string& sprite) {
    // Each character has one accepted spelling: "a9" is read, while "00a9" and "A9" give
    // kNoCharacter. The name must not be empty, since its first letter is read.
    const auto number = engine::ReadNumber<uint32_t>(sprite, 16);
    const bool is_exact = sprite.front() != '0' && std::ranges::none_of(sprite, [](char letter) {
                              return letter >= 'A' && letter <= 'F';
                          });
    return number && is_exact ? *number : kNoCharacter;
}

}  // namespace

DefaultEmojiProvider::DefaultEmojiProvider(engine::UIAtlas* atlas)
    : mAtlas(atlas), m_reload([this] { LoadEmojis(); }) {
    if (mAtlas) mAtlas->onChange.Add(m_reload);
    LoadEmojis();
}

// The reload function holds this object's address, so it must not stay with the atlas after the
// provider is gone.
DefaultEmojiProvider::~DefaultEmojiProvider() {
    if (mAtlas) mAtlas->onChange.Remove(m_reload);
}

engine::EmojiProvider* DefaultEmojiProvider::instance() {
    // An atlas that wasn't there may have come with an update by the next session.
    static SessionPart<std::unique_ptr<DefaultEmojiProvider>> s_instance;
    // A provider that found no emoji is kept too, so that a missing atlas isn't loaded again on
    // each call.
    std::unique_ptr<DefaultEmojiProvider>& instance = *s_instance;
    // The atlas may have been released, as every asset may.
    if (!instance || (instance->HasEmojis() && !instance->mAtlas))
        instance =
            std::make_unique<DefaultEmojiProvider>(engine::Assets::Load<engine::UIAtlas>("Atlas/EmojiAtlas"));
    return instance.get();
}

void DefaultEmojiProvider::LoadEmojis() {
    // An atlas without sprites leaves the former table and matches in place.
    if (!mAtlas || mAtlas->sprites.empty()) return;
    // The cached matches point to the old sprites.
    mEmojisDict.clear();
    mEmojiMatchCache.clear();
    // If the text stayed, asking for it again would return the emptied cache as its answer.
    mLastMatchText.clear();
    defaultEmoji = nullptr;
    const engine::Texture* texture = mAtlas->texture.Get();
    if (!texture || texture->width <= 0 || texture->height <= 0) return;
    const auto width = static_cast<float>(texture->width), height = static_cast<float>(texture->height);
    for (const engine::UIAtlasSprite& sprite : mAtlas->sprites) {
        const bool is_default = sprite.name == "default_emoji";
        const char32_t character =
            sprite.name.empty() || is_default ? kNoCharacter : CharacterOf(sprite.name);
        // Left padding, picture and right padding: 2 + 60 + 2 advance the text by 64. Sprites with
        // no advance or an unreadable name are skipped, and of two for the same character the
        // later one stays.
        const float advance = sprite.padding.x + sprite.rect.width + sprite.padding.z;
        if ((character == kNoCharacter && !is_default) || advance <= 0) continue;
        EmojiSymbol& symbol = mEmojisDict[character];
        symbol = {sprite.name,
                  {sprite.padding.x, sprite.padding.w},
                  {sprite.rect.width, sprite.rect.height},
                  advance,
                  {sprite.rect.x / width, sprite.rect.y / height, sprite.rect.width / width,
                   sprite.rect.height / height}};
    }
    // Without a default sprite the pointer stays null, and emoji that have no picture of their own
    // are not matched.
    const auto found = mEmojisDict.find(kNoCharacter);
    if (found != mEmojisDict.end()) defaultEmoji = &found->second;
}

// A lone high surrogate gives a value around 0xD800, below the range, so it isn't an emoji.
bool DefaultEmojiProvider::IsEmoji(std::u16string_view text, size_t index) {
    if (!IsHighSurrogate(text[index])) return IsSmallEmoji(text[index]);
    const char32_t character = CodePoint(text, index);
    return character >= 0x1D000 && character <= 0x1F9FF;
}

// The result points to the cache and holds until the next call with another text or the next
// reload.
std::span<const EmojiMatch> DefaultEmojiProvider::MatchEmojis(std::u16string_view text) {
    if (text == mLastMatchText) return mEmojiMatchCache;
    mLastMatchText = text;
    mEmojiMatchCache.clear();
    if (mEmojisDict.empty()) return {};
    for (size_t i = 0; i < text.size(); ++i) {
        // The first run of the table must stay the lowest, as this quick test skips all units
        // below it, plain ASCII among them. The second half of a pair needs no skip: it is in no
        // run.
        if (text[i] < kSmallEmoji[0][0] || !IsEmoji(text, i)) continue;
        const auto found = mEmojisDict.find(CodePoint(text, i));
        const EmojiSymbol* symbol = found == mEmojisDict.end() ? defaultEmoji : &found->second;
        if (symbol) mEmojiMatchCache.push_back({i, IsPair(text, i) ? size_t{2} : size_t{1}, symbol});
    }
    return mEmojiMatchCache;
}

std::u16string DefaultEmojiProvider::ConvertNotExistEmoji2Default(std::u16string_view text) {
    std::u16string result;
    result.reserve(text.size());
    size_t copied = 0;
    // Copies up to a place and leaves out the attached marks, even those behind emoji that do have
    // a picture. With an unknown pair at 1 in a text of four units, unit 0 is copied, the grin is
    // added, and copying goes on at 3.
    const auto copy_until = [&](size_t end) {
        for (; copied < end; ++copied)
            if (!IsAttached(text[copied])) result += text[copied];
    };
    for (const EmojiMatch& match : MatchEmojis(text)) {
        if (match.symbol != defaultEmoji) continue;
        copy_until(match.index);
        result += kGrin;
        copied += match.length;
    }
    copy_until(text.size());
    return result;
}

// Goes by IsEmoji alone, so emoji without a sprite are removed too. A digit in a key frame stays
// as the plain digit, since only its marks are dropped.
std::u16string DefaultEmojiProvider::FilterEmoji(std::u16string_view text) {
    std::u16string result;
    for (size_t i = 0; i < text.size(); ++i) {
        if (IsEmoji(text, i))
            i += IsPair(text, i) ? 1 : 0;
        else if (!IsAttached(text[i]))
            result += text[i];
    }
    return result;
}

}  // namespace game
