#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace game {

// MD5 as 32 lower-case hexadecimal digits, on any thread.
class Md5 {
  public:
    Md5();
    void Add(std::string_view bytes);
    std::string Text();  // ends the sum

  private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> m_context;
};

std::string Md5Text(std::string_view bytes);
// Raises the engine's errors. The work given is done between the pieces of a long file, and may end the whole
// by an error of its own.
std::string Md5TextOfFile(const std::string& path, const std::function<void()>& between = {});

}  // namespace game
