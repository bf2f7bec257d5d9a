#pragma once

#include <memory>
#include <string_view>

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

  private:
    struct Code;
    std::unique_ptr<Code> m_code;
};

}  // namespace engine
