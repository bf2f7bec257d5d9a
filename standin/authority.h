#pragma once

#include <string>

struct ssl_ctx_st;

namespace standin {

// A certificate authority that lives as long as the object, with a server certificate for localhost and
// 127.0.0.1. A client that is given the authority's certificate trusts the servers; any other must not.
class Authority {
  public:
    Authority();
    ~Authority();
    Authority(const Authority&) = delete;
    Authority& operator=(const Authority&) = delete;

    ssl_ctx_st* Context() const { return m_context; }
    const std::string& Certificate() const { return m_certificate; }
    void SaveCertificate(const std::string& path) const;

  private:
    ssl_ctx_st* m_context;
    std::string m_certificate;
};

}  // namespace standin
