#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/function.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

class EmojiProvider;
struct EmojiMatch;
struct EmojiSymbol;

// Shows a text, which may hold marks: [b] [i] [u] [s] with their ends [/b] ..., [RRGGBB] or [RRGGBBAA] for a
// colour and [-] for the one before. All letters of a size are equally wide, those of the East twice as wide
// as the others.
class UILabel : public UIWidget {
  public:
    enum class Overflow {
        ShrinkContent,   // smaller letters until all fits
        CustomEllipsis,  // what doesn't fit is cut off, with a "…"
        ResizeFreely,    // the label is as large as its text
        ResizeHeight,    // the label is as high as its text
    };
    enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };
    enum class Effect { None, Shadow, Outline, Outline8 };
    enum class Alignment { Automatic, Left, Center, Right };  // Automatic: on the side of the pivot
    enum class EmojiAlignment { Top, Center, Bottom };        // of letters and pictures of unlike heights

    Ref<Font> trueTypeFont;
    FontStyle fontStyle = FontStyle::Normal;
    Effect effectStyle = Effect::None;
    Color effectColor{0, 0, 0, 1};
    Vector2 effectDistance{1, 1};
    Alignment alignment = Alignment::Automatic;
    std::string placeholder;  // shown while there is no text
    int mySpacingY = 0;       // the designed distance between lines

    const std::string& Text() const { return m_text; }
    void SetText(std::string text);

    // Emoji as pictures, drawn by a texture of their own below the label.
    EmojiAlignment emojiAlignment = EmojiAlignment::Top;
    bool UsesEmojis() const { return m_uses_emojis; }
    void SetUsesEmojis(bool uses_emojis);
    // The label's own provider, else the one that all share; none while it shows no emoji.
    EmojiProvider* GetEmojiProvider() const;
    void SetEmojiProvider(std::shared_ptr<EmojiProvider> provider);

    // What higher layers hand in at start-up.
    struct FromAbove {
        // What becomes of every text on its way into a label that shows no emoji. None: nothing.
        std::function<std::string(const std::string&)> filter_text;
        std::function<EmojiProvider*()> emoji_provider = [] { return static_cast<EmojiProvider*>(nullptr); };
    };
    static FromAbove& HandedIn();

    // Where each picture is drawn, in the label's space.
    struct EmojiQuad {
        const EmojiSymbol* symbol;  // good until some label is printed
        Rectangle rect;
    };
    std::vector<EmojiQuad> EmojiQuads() const;

    void SwitchedOn() override;

    int FontSize() const { return m_font_size; }
    void SetFontSize(int size) { Change(m_font_size, Sane(size)); }
    int SpacingX() const { return m_spacing_x; }
    void SetSpacingX(int spacing) { Change(m_spacing_x, Sane(spacing)); }
    int SpacingY() const { return m_spacing_y; }
    void SetSpacingY(int spacing) { Change(m_spacing_y, Sane(spacing)); }
    bool IsMultiLine() const { return m_multi_line; }
    void SetMultiLine(bool multi_line) { Change(m_multi_line, multi_line); }
    int MaxLineCount() const { return m_max_line_count; }  // 0: any number
    void SetMaxLineCount(int count) { Change(m_max_line_count, count); }
    Overflow GetOverflow() const { return m_overflow; }
    void SetOverflow(Overflow overflow) { Change(m_overflow, overflow); }
    bool UsesMarks() const { return m_uses_marks; }
    void SetUsesMarks(bool uses_marks) { Change(m_uses_marks, uses_marks); }

    int Width() const override;
    int Height() const override;
    void SetSize(int width, int height) override;
    void MakePixelPerfect() override;

    // The text as printed: broken into lines, marks included.
    std::string ProcessedText() const;
    // What is read of the text: no marks, no lines broken for lack of room.
    std::string VisibleText() const;
    // Length of the colour or style mark that begins at this position, or 0.
    size_t MarkLength(std::u16string_view text, size_t at) const;
    int LineCount() const { return static_cast<int>(Printed().lines.size()); }
    int PrintedFontSize() const { return Printed().font_size; }

    // The character of the printed text under a point, in UTF-16 units; -1 when there is none.
    int CharacterIndex(Vector2 local_point) const;
    int CharacterIndexAtWorld(Vector3 world_point) const;
    // The underlined part under a point.
    std::string GetUnderLineStringAtPosition(Vector3 world_point) const;

  private:
    // Sizes are added up and multiplied by lines.
    static int Sane(int size) { return std::clamp(size, -1000, 1000); }

    struct Line {
        size_t begin, end;
        float width = 0, height = 0;  // the height with the distance to the next line
    };
    struct Picture {
        size_t at;
        size_t match;  // its place among the matches of the text
        Vector2 offset, size;
    };
    struct Print {
        std::u16string text;
        std::vector<float> advances;  // of each unit; 0 for marks
        std::vector<Picture> pictures;
        std::vector<Line> lines;
        int font_size = 0;
        float width = 0, height = 0;
        bool breaks_words = false;

        void Clear() {
            text.clear();
            advances.clear();
            pictures.clear();
            lines.clear();
            breaks_words = false;
        }
    };
    template <class T>
    void Change(T& field, T value) {
        if (field == value) return;
        field = value;
        m_is_printed = false;
    }
    const Print& Printed() const;
    using Matches = std::vector<EmojiMatch>;
    Matches MatchEmojis(const std::u16string& text) const;
    void ShowEmojiTexture();
    // Like FindEasternBreaks, for a text with marks.
    std::vector<bool> EasternBreaks(std::u16string_view text) const;
    // Where there is an earlier print, its room is used again.
    Print Wrap(const std::u16string& text, const Matches& emojis, const std::vector<bool>& eastern_breaks,
               int font_size, float width, Print print) const;
    // The number of the last line that there is room for.
    int LastLine(int font_size) const;
    void Measure(Print& print) const;
    void CutOff(Print& print) const;
    bool Fits(const Print& print) const;
    float LineHeight(const Print& print) const {
        return static_cast<float>(std::max(print.font_size + m_spacing_y, 1));
    }
    // The upper left corner of what is printed, and how far a line is moved to its side.
    float Top(const Print& print) const;
    float LineStart(const Line& line) const;
    // Where a printed character stands in the text itself, which lacks the line breaks that wrapping adds.
    size_t IndexInText(std::u16string_view text, size_t printed_index) const;

    std::string m_text;
    int m_font_size = 16;
    int m_spacing_x = 0;
    int m_spacing_y = 0;
    int m_max_line_count = 0;
    bool m_multi_line = true;
    bool m_uses_marks = true;
    bool m_uses_emojis = false;
    std::shared_ptr<EmojiProvider> m_emoji_provider;
    Overflow m_overflow = Overflow::ShrinkContent;
    mutable bool m_is_printed = false;
    mutable Print m_print;
};

}  // namespace engine
