#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A regular expression for texts from outside. What a word is, it knows for every script; damaged UTF-8
// matches nothing. A bad expression, or a match that takes far too long, raises an ArgumentError.
class Pattern {
  public:
    explicit Pattern(std::string_view expression);
    ~Pattern();
    Pattern(Pattern&&) noexcept;
    Pattern& operator=(Pattern&&) noexcept;

    bool IsIn(std::string_view text) const;
    // All matches from left to right, but empty ones.
    std::vector<std::string> Matches(std::string_view text) const;

  private:
    // Where the next match from a place on lies; false when there is none.
    bool Find(std::string_view text, size_t from, size_t& begin, size_t& end) const;

    struct Code;
    std::unique_ptr<Code> m_code;
};

}  // namespace engine
