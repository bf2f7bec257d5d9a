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
    // From left to right, until one ends the search by the answer true.
    template <class Visit>
    void VisitMatches(std::string_view text, Visit visit) const;

    struct Code;
    std::unique_ptr<Code> m_code;
};

}  // namespace engine
