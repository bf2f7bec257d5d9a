/*
 * Lays out a label's text as lines of estimated letter widths, and answers from that layout for
 * size, emoji pictures and hits by a point. Printed makes the layout when it is asked for and
 * keeps it until something clears m_is_printed; it wraps the text, then shrinks it or cuts it off
 * as the overflow mode demands. In Wrap the text and its advances grow side by side, one advance
 * for each UTF-16 unit, and the pictures refer to places in that printed text. Such places differ
 * from those in the label's own text, and IndexInText leads back. Emojis are shown by a child
 * object that takes its size from the label.
 */
#include "platform/toolkit/ui_label.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "platform/engine/scene_object.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/eastern_breaks.h"
#include "platform/toolkit/emoji_provider.h"
#include "platform/toolkit/emoji_texture.h"

namespace engine {
namespace {

constexpr char16_t kEllipsis = 0x2026;

bool IsHexDigit(char16_t unit) {
    return (unit >= '0' && unit <= '9') || (unit >= 'a' && unit <= 'f') || (unit >= 'A' && unit <= 'F');
}

constexpr const char* kEmojiTexture = "Emoji Texture";

}  // namespace

UILabel::FromAbove& UILabel::HandedIn() {
    // Created at the first call and never freed, so it can be used whatever the order in which
    // statics are set up and torn down.
    static auto* s_handed_in = new FromAbove;
    return *s_handed_in;
}

void UILabel::SetText(std::string text) {
    // A template keeps what its author wrote.
    if (Owner().IsTemplate()) return Change(m_text, std::move(text));
    if (text == m_text) return;
    // An earlier single line may have left the spacing at 0. It is put back before the lines are
    // counted, as the spacing has a say in how many fit.
    SetSpacingY(mySpacingY);
    // The label's emoji provider takes precedence. The filter that was handed in is used only when
    // there is none.
    if (EmojiProvider* provider = text.empty() ? nullptr : GetEmojiProvider()) {
        const std::u16string units = ToUtf16(text);
        const std::u16string shown = provider->ConvertNotExistEmoji2Default(units);
        if (shown != units) text = ToUtf8(shown);
    } else if (!text.empty() && HandedIn().filter_text) {
        text = HandedIn().filter_text(text);
    }
    Change(m_text, std::move(text));
    if (m_uses_emojis && IsRunning()) ShowEmojiTexture();
    ResizeCollider();
    // A single line needs no distance to the next one.
    bool one_line = mySpacingY >= 1 && LineCount() == 1 &&
                    (m_overflow == Overflow::ShrinkContent || m_overflow == Overflow::CustomEllipsis);
    // Only the spacing in use goes to 0. The one that is wanted stays in mySpacingY for the next
    // text.
    if (one_line || m_overflow == Overflow::ResizeFreely) SetSpacingY(0);
}

// The layout itself must ask UIWidget::Width() and not this method, which would lead back into
// Printed. The same goes for Height().
int UILabel::Width() const {
    if (m_overflow != Overflow::ResizeFreely) return UIWidget::Width();
    return static_cast<int>(std::ceil(Printed().width));
}

int UILabel::Height() const {
    if (m_overflow != Overflow::ResizeFreely && m_overflow != Overflow::ResizeHeight)
        return UIWidget::Height();
    return static_cast<int>(std::ceil(Printed().height));
}

void UILabel::SetSize(int width, int height) {
    // The old layout was wrapped and cut for the old size.
    m_is_printed = false;
    UIWidget::SetSize(width, height);
}

void UILabel::MakePixelPerfect() {
    const std::u16string text = ToUtf16(m_text);
    // A width of 0 means no wrapping, so the size becomes that of the text at its full font size
    // with just its own line breaks.
    const Print print = Wrap(text, MatchEmojis(text), {}, m_font_size, 0, {});
    SetSize(static_cast<int>(std::ceil(print.width)), static_cast<int>(std::ceil(print.height)));
}

std::string UILabel::ProcessedText() const {
    // Without a text, Printed holds the placeholder, which is not to be taken for the label's
    // text.
    return m_text.empty() ? std::string() : ToUtf8(Printed().text);
}

std::string UILabel::VisibleText() const {
    const std::u16string text = ToUtf16(m_text);
    std::u16string visible;
    for (size_t i = 0; i < text.size();) {
        const size_t mark = MarkLength(text, i);
        if (mark == 0) visible += text[i];
        i += std::max<size_t>(mark, 1);
    }
    return ToUtf8(visible);
}

// ---- Printing

size_t UILabel::MarkLength(std::u16string_view text, size_t at) const {
    if (!m_uses_marks || text[at] != '[') return 0;
    // The longest mark has 8 hex digits and two brackets, which makes 10 units. For "[u]" the
    // bracket is found at 2, the inside is 1 long and the result is 3.
    size_t end = text.substr(at, 10).find(']');
    if (end == std::u16string_view::npos) return 0;
    std::u16string_view mark = text.substr(at + 1, end - 1);
    bool known = mark == u"-";
    // A colour has 6 or 8 hex digits. The slash is taken off only afterwards, so it closes a
    // letter mark such as "[/b]" but no colour.
    if (mark.size() == 6 || mark.size() == 8) known = std::all_of(mark.begin(), mark.end(), IsHexDigit);
    if (mark.starts_with('/')) mark.remove_prefix(1);
    known = known || mark == u"b" || mark == u"i" || mark == u"u" || mark == u"s";
    return known ? end + 1 : 0;
}

// The result is either empty, and Wrap then goes by the width of the letters, or has an entry for
// each unit of the text, since Wrap looks it up by index. Marks are left out of the search, as
// they would tear words apart. In "ab[b]cd" the visible letters lie at 0, 1, 5 and 6, so what is
// found for the third goes to entry 5.
std::vector<bool> UILabel::EasternBreaks(std::u16string_view text) const {
    if (!HasEasternLetters(text)) return {};
    std::u16string visible;
    std::vector<size_t> places;
    for (size_t i = 0; i < text.size();) {
        const size_t mark = MarkLength(text, i);
        if (mark == 0) {
            visible += text[i];
            places.push_back(i);
        }
        i += std::max<size_t>(mark, 1);
    }
    const std::vector<bool> found = FindEasternBreaks(visible);
    if (found.empty()) return {};
    std::vector<bool> breaks(text.size());
    for (size_t i = 0; i < found.size(); ++i)
        breaks[places[i]] = found[i];
    return breaks;
}

// Goes through the text once and breaks a line when the next letter would pass the width. The
// Print handed in is emptied first, so Printed can pass in its old one. Marks are copied with an
// advance of 0, which keeps text and advances equally long.
UILabel::Print UILabel::Wrap(const std::u16string& text, const Matches& emojis,
                             const std::vector<bool>& eastern_breaks, int font_size, float width,
                             Print print) const {
    print.Clear();
    print.font_size = font_size;
    print.text.reserve(text.size() + 8);
    print.advances.reserve(text.size() + 8);
    constexpr size_t kNone = std::u16string::npos;
    size_t begin = 0;              // of the line
    size_t chance = kNone;         // the last place to break it: a blank, or a letter that may begin a line
    float x = 0, x_at_chance = 0;  // behind the blank, or before the letter
    // The last argument is the width of what has already been printed behind the break and now
    // begins the new line.
    auto break_line = [&](size_t end, size_t next, float left) {
        print.lines.push_back({begin, end});
        begin = next;
        chance = kNone;
        x = left;
    };
    // Text and advances have to grow together, and pictures at or behind the place move along.
    // They are in order, so the search from the back can stop at the first one before it.
    const auto insert_break = [&](size_t at) {
        print.text.insert(at, 1, '\n');
        print.advances.insert(print.advances.begin() + static_cast<std::ptrdiff_t>(at), 0);
        for (auto picture = print.pictures.rbegin(); picture != print.pictures.rend() && picture->at >= at;
             ++picture)
            ++picture->at;
    };
    const auto size = static_cast<float>(font_size), spacing = static_cast<float>(m_spacing_x);
    const int last_line = LastLine(font_size);
    // Only in an upright caption may a closing sign begin a line.
    const bool is_upright = width < 2 * size + spacing;
    size_t next_emoji = 0;
    for (size_t i = 0; i < text.size();) {
        if (size_t mark = MarkLength(text, i)) {
            print.text.append(text, i, mark);
            print.advances.resize(print.text.size());
            i += mark;
            continue;
        }
        const bool is_emoji = next_emoji < emojis.size() && emojis[next_emoji].index == i;
        char16_t unit = text[i++];
        // Returns are dropped here without a trace. IndexInText has to skip them in the same way.
        if (unit == '\r') continue;
        if (unit == '\n' && !m_multi_line) unit = ' ';
        size_t at = print.text.size();
        const bool is_wide = is_emoji || IsWide(unit);
        // What doesn't fit into the last line is cut off. By words, a long name would vanish from it.
        const bool is_last = std::ssize(print.lines) + 1 >= last_line;
        // The last line is filled letter by letter up to its edge, since nothing follows that
        // could take the rest of a word.
        const bool by_letters =
            is_last && (m_overflow == Overflow::CustomEllipsis || !eastern_breaks.empty());
        const bool by_words = !eastern_breaks.empty() && !is_last;
        const bool may_begin = by_words ? is_emoji || eastern_breaks[i - 1] : is_wide;
        // A low surrogate has no width of its own, so the pair counts once and can't be parted by
        // a break. At size 20 and spacing 2 a wide letter takes 22 and a narrow one 12.
        const float advance =
            unit == '\n' || IsLowSurrogate(unit) ? 0 : (is_wide ? size : size / 2) + spacing;
        print.text += unit;
        print.advances.push_back(advance);
        if (unit == '\n') {
            break_line(at, at + 1, 0);
            continue;
        }
        // The spacing behind the last letter doesn't count: three wide letters of 22 fit into a
        // width of 64. The first letter of a line stays there even if it is too wide, or the line
        // would be empty.
        if (width > 0 && advance > 0 && x > 0 && x + advance - spacing > width) {
            if (unit == ' ') {
                // The blank itself becomes the break, so no unit is added and the places stay as
                // they are.
                print.text[at] = '\n';
                break_line(at, at + 1, 0);
                continue;
            }
            if (may_begin || chance == kNone || by_letters) {
                // Remembered for Fits, which then makes ShrinkContent try a smaller size rather
                // than accept a torn word.
                print.breaks_words = print.breaks_words || !(may_begin || (is_wide && is_upright));
                insert_break(at++);
                break_line(at - 1, at, 0);
            } else if (print.text[chance] == ' ') {
                // With letters 10 wide and a width of 50, the last letter of "aaa bb" doesn't fit.
                // The blank, behind which x was 40, becomes the break, and the new line begins
                // with the 10 of the first "b" before the second is added.
                print.text[chance] = '\n';
                break_line(chance, chance + 1, x - x_at_chance);
            } else {
                insert_break(chance);
                // The current letter has moved by one as well, and its picture is noted below with
                // this place.
                ++at;
                break_line(chance, chance + 1, x - x_at_chance);
            }
        } else if (by_words && may_begin && x > 0 && (chance == kNone || x > x_at_chance)) {
            // Directly behind a blank x equals x_at_chance, and the blank stays the chance. It can
            // be replaced, where a letter needs a break put in.
            chance = at;
            x_at_chance = x;
        }
        x += advance;
        if (unit == ' ') {
            chance = at;
            x_at_chance = x;
        }
        if (is_emoji) {
            // As wide as the letters are high, whatever size it has in the atlas.
            const EmojiSymbol& symbol = *emojis[next_emoji].symbol;
            const float scale = size / symbol.advance;
            print.pictures.push_back(
                {at,
                 next_emoji++,
                 symbol.offset,
                 {std::trunc(symbol.size.x * scale), std::trunc(symbol.size.y * scale)}});
        }
    }
    // The last line ends without a break, so there is at least one line, even for an empty text.
    print.lines.push_back({begin, print.text.size()});
    Measure(print);
    return print;
}

int UILabel::LastLine(int font_size) const {
    int last = m_max_line_count > 0 ? m_max_line_count : INT_MAX;
    // The lowest line needs no spacing below it, so one is added to the height. With a height of
    // 62, a size of 20 and a spacing of 1, 63 / 21 gives 3 lines. The divisor is kept at 1 or
    // more.
    if (m_overflow == Overflow::CustomEllipsis)
        last = std::min(last, (UIWidget::Height() + m_spacing_y) / std::max(font_size + m_spacing_y, 1));
    return last;
}

void UILabel::Measure(Print& print) const {
    print.width = print.height = 0;
    auto picture = print.pictures.begin();
    for (Line& line : print.lines) {
        line.width = 0;
        for (size_t i = line.begin; i < line.end; ++i)
            line.width += print.advances[i];
        if (line.width > 0) line.width -= static_cast<float>(m_spacing_x);
        print.width = std::max(print.width, line.width);
        // Each line includes the spacing to the next one, and the total gives back one of them at
        // the end: two lines of 20 with a spacing of 4 make 44. A picture that reaches lower makes
        // its own line higher.
        line.height = static_cast<float>(print.font_size + m_spacing_y);
        for (; picture != print.pictures.end() && picture->at < line.end; ++picture)
            line.height = std::max(line.height, picture->offset.y + picture->size.y);
        print.height += line.height;
    }
    print.height = print.text.empty() ? 0 : std::max(print.height - static_cast<float>(m_spacing_y), 0.0f);
}

bool UILabel::Fits(const Print& print) const {
    if (print.breaks_words && m_overflow == Overflow::ShrinkContent) return false;
    return print.width <= static_cast<float>(UIWidget::Width()) &&
           print.height <= static_cast<float>(UIWidget::Height()) &&
           (m_max_line_count <= 0 || static_cast<int>(print.lines.size()) <= m_max_line_count);
}

// Leaves the lines that there is room for, the last one with an ellipsis.
void UILabel::CutOff(Print& print) const {
    const size_t most = m_max_line_count > 0 ? static_cast<size_t>(m_max_line_count) : print.lines.size();
    // Every line's height contains a spacing, so the room is given one more for the lowest. At
    // least one line stays, even if there is no room for it.
    float room = static_cast<float>(UIWidget::Height() + m_spacing_y);
    size_t count = 0;
    while (count < std::min(most, print.lines.size()) && (room -= print.lines[count].height) >= 0)
        ++count;
    print.lines.resize(std::max<size_t>(count, 1));
    Line& last = print.lines.back();
    // Half the font size is kept free for the ellipsis. With a width of 100 and wide letters of
    // 20, four of them fit into the remaining 90, and the ellipsis takes 10 more. If no letter
    // fits, it stands alone.
    float left = static_cast<float>(UIWidget::Width()) - static_cast<float>(print.font_size) / 2;
    size_t end = last.begin;
    while (end < last.end && (left -= print.advances[end]) >= 0)
        ++end;
    print.text.resize(end);
    print.text += kEllipsis;
    print.advances.resize(end);
    print.advances.push_back(static_cast<float>(print.font_size) / 2 + static_cast<float>(m_spacing_x));
    // Pictures behind the cut would otherwise refer to places that are no longer in the text.
    std::erase_if(print.pictures, [&](const Picture& picture) { return picture.at >= end; });
    last.end = print.text.size();
    Measure(print);
}

const UILabel::Print& UILabel::Printed() const {
    if (m_is_printed) return m_print;
    // Set before the work begins, so a call from within gets the unfinished layout instead of
    // starting over without end.
    m_is_printed = true;
    std::u16string text = ToUtf16(m_text.empty() ? placeholder : m_text);
    auto width = static_cast<float>(UIWidget::Width());
    bool wraps = m_multi_line && m_overflow != Overflow::ResizeFreely;
    const Matches emojis = MatchEmojis(text);
    const std::vector<bool> breaks = wraps && width > 0 ? EasternBreaks(text) : std::vector<bool>();
    auto wrap = [&](int font_size) { return Wrap(text, emojis, breaks, font_size, wraps ? width : 0, {}); };
    m_print = Wrap(text, emojis, breaks, m_font_size, wraps ? width : 0, std::move(m_print));
    if (m_overflow == Overflow::CustomEllipsis) {
        if (!Fits(m_print)) CutOff(m_print);
    } else if (m_overflow == Overflow::ShrinkContent) {
        // The largest size that fits lies between one that does (or is the smallest) and one that doesn't.
        for (int low = 1, high = m_font_size; !Fits(m_print) && low < high;) {
            // If 30 is too large, the sizes tried are 15, 22, 18, 20 and 19. When 15 and 18 fit
            // and the others don't, 18 is taken. If nothing fits, it ends at size 1.
            int middle = (low + high) / 2;
            Print smaller = wrap(middle);
            if (Fits(smaller))
                low = middle;
            else
                high = middle;
            if (high - low <= 1) {
                m_print = wrap(low);
                break;
            }
        }
    } else if (m_max_line_count > 0 && static_cast<int>(m_print.lines.size()) > m_max_line_count) {
        // The other modes drop the lines beyond the limit without an ellipsis.
        m_print.lines.resize(static_cast<size_t>(m_max_line_count));
        const size_t end = m_print.lines.back().end;
        m_print.text.resize(end);
        std::erase_if(m_print.pictures, [&](const Picture& picture) { return picture.at >= end; });
        Measure(m_print);
    }
    return m_print;
}

// ---- Emoji

void UILabel::SetUsesEmojis(bool uses_emojis) {
    Change(m_uses_emojis, uses_emojis);
    if (IsRunning()) ShowEmojiTexture();
}

EmojiProvider* UILabel::GetEmojiProvider() const {
    if (!m_uses_emojis) return nullptr;
    return m_emoji_provider ? m_emoji_provider.get() : HandedIn().emoji_provider();
}

void UILabel::SetEmojiProvider(std::shared_ptr<EmojiProvider> provider) {
    m_emoji_provider = std::move(provider);
    // Another provider may know other emojis, which changes the widths and breaks.
    m_is_printed = false;
    if (IsRunning()) ShowEmojiTexture();
}

void UILabel::SwitchedOn() {
    if (m_uses_emojis) ShowEmojiTexture();
}

UILabel::Matches UILabel::MatchEmojis(const std::u16string& text) const {
    EmojiProvider* provider = GetEmojiProvider();
    if (!provider || !provider->HasEmojis()) return {};
    const std::span<const EmojiMatch> found = provider->MatchEmojis(text);
    return {found.begin(), found.end()};
}

void UILabel::ShowEmojiTexture() {
    const EmojiProvider* provider = GetEmojiProvider();
    const bool is_shown = provider && provider->HasEmojis();
    Transform* place = GetTransform().Find(kEmojiTexture);
    // The child object is made when it is first needed. Later it is switched off rather than
    // removed.
    if (!place && !is_shown) return;
    if (!place) place = &SceneObject::Create(kEmojiTexture, &GetTransform())->GetTransform();
    place->Owner().layer = Owner().layer;
    auto* texture = place->Owner().GetOrAdd<UIEmojiTexture>();
    texture->SetEnabled(is_shown);
    if (!is_shown) return;
    texture->pivot = pivot;
    texture->mainTexture = provider->mainTexture();
}

const UILabel* UIEmojiTexture::Label() const {
    const Transform* parent = GetTransform().Parent();
    return parent ? parent->Owner().Get<UILabel>() : nullptr;
}

int UIEmojiTexture::Width() const {
    return Label() ? Label()->Width() : UITexture::Width();
}

int UIEmojiTexture::Height() const {
    return Label() ? Label()->Height() : UITexture::Height();
}

std::vector<UILabel::EmojiQuad> UILabel::EmojiQuads() const {
    std::vector<EmojiQuad> quads;
    const Print& print = Printed();
    if (print.pictures.empty()) return quads;
    // Picture.match is an index into these matches, so they are found again in the same order as
    // for the layout.
    const Matches emojis = MatchEmojis(ToUtf16(m_text));
    auto picture = print.pictures.begin();
    const float shift = static_cast<float>(emojiAlignment) / 2;  // of what is left over in a line
    const float usual = LineHeight(print);
    float top = Top(print);
    for (const Line& line : print.lines) {
        float x = LineStart(line);
        for (size_t i = line.begin; i < line.end && picture != print.pictures.end(); ++i) {
            if (picture->at == i) {
                const float extent = picture->offset.y + picture->size.y;
                // In a line at least as high as usual, this lowers the picture by shift *
                // (line.height - extent). An extent of 16 in a line of 30, where 20 is usual,
                // gives 2 + 5 = 7 at a shift of 0.5, which puts it in the middle.
                const float upper = top - picture->offset.y + shift * (extent - usual) -
                                    shift * std::max(line.height - usual, 0.0f);
                // Pictures of a placeholder have no match, as the label's text is empty then, and
                // get no quad.
                if (picture->match < emojis.size())
                    quads.push_back(
                        {emojis[picture->match].symbol,
                         {x + picture->offset.x, upper - picture->size.y, picture->size.x, picture->size.y}});
                ++picture;
            }
            x += print.advances[i];
        }
        top -= line.height;
    }
    return quads;
}

// ---- Points

float UILabel::Top(const Print& print) const {
    const Rectangle rect = LocalRect();
    // The pivot counts the nine places row by row from the top left. Pivot 4 is row 1, so a text
    // 40 high in a rectangle of 100 begins 30 below its top.
    const int row = std::clamp(static_cast<int>(pivot), 0, 8) / 3;
    return rect.Top() - (rect.height - print.height) * static_cast<float>(row) / 2;
}

float UILabel::LineStart(const Line& line) const {
    const Rectangle rect = LocalRect();
    const int side = alignment == Alignment::Automatic ? std::clamp(static_cast<int>(pivot), 0, 8) % 3
                                                       : std::clamp(static_cast<int>(alignment), 1, 3) - 1;
    return rect.x + (rect.width - line.width) * static_cast<float>(side) / 2;
}

// The result is a place in the printed text, not in the label's own, or -1 if no letter is hit. A
// placeholder can't be hit. The space between two lines belongs to the upper one.
int UILabel::CharacterIndex(Vector2 point) const {
    if (m_text.empty()) return -1;
    const Print& print = Printed();
    float down = Top(print) - point.y;
    auto line = print.lines.begin();
    // A height of less than 1, as a negative spacing can make it, counts as 1.
    while (line != print.lines.end() && down >= std::max(line->height, 1.0f))
        down -= std::max((line++)->height, 1.0f);
    if (down < 0 || line == print.lines.end()) return -1;
    float x = LineStart(*line);
    for (size_t i = line->begin; i < line->end; ++i) {
        // Marks and low surrogates have no width and so are never hit.
        if (point.x >= x && point.x < x + print.advances[i]) return static_cast<int>(i);
        x += print.advances[i];
    }
    return -1;
}

int UILabel::CharacterIndexAtWorld(Vector3 world_point) const {
    Vector3 point = GetTransform().PointToLocal(world_point);
    return CharacterIndex({point.x, point.y});
}

size_t UILabel::IndexInText(std::u16string_view text, size_t printed_index) const {
    const std::u16string& printed = Printed().text;
    size_t at = 0;
    const auto skip_returns = [&] {
        while (at < text.size() && text[at] == '\r')
            ++at;
    };
    for (size_t i = 0; i < printed_index && at < text.size(); ++i) {
        skip_returns();
        // A printed break where the text has neither a break nor a blank was put in by Wrap, and
        // the text stands still for it. In "abcd", printed as "ab\ncd", the printed index 3 leads
        // back to 2.
        const bool is_added = at < text.size() && printed[i] == '\n' && text[at] != '\n' && text[at] != ' ';
        if (!is_added) ++at;
    }
    skip_returns();
    return at;
}

std::string UILabel::GetUnderLineStringAtPosition(Vector3 world_point) const {
    constexpr std::u16string_view kStart = u"[u]", kEnd = u"[/u]";
    std::u16string text = ToUtf16(m_text);
    const int index = CharacterIndexAtWorld(world_point);
    if (index < 0) return {};
    const size_t at = IndexInText(text, static_cast<size_t>(index));
    // The closing mark takes four units, so with fewer left from here on none can follow.
    if (at + 3 >= text.size()) return {};
    size_t start = text.rfind(kStart, at);
    if (start == std::u16string::npos) return {};
    start += kStart.size();
    size_t end = text.find(kEnd, start);
    // If the first closing mark behind the start lies before the point, the point is behind the
    // underlined part. In "[u]ab[/u] and more" a hit on "b" gives "ab", and one on "more" gives
    // nothing.
    if (end == std::u16string::npos || end < at) return {};
    return ToUtf8(std::u16string_view(text).substr(start, end - start));
}

}  // namespace engine
