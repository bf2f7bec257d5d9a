#pragma once

#include <memory>
#include <string>

#include "platform/engine/object.h"

namespace engine {

// Lets the latest request win when asynchronous results arrive out of order. Take a ticket before the
// request, and use the result only while the ticket holds:
//
//     Load(name, [this, ticket = m_asked.Ask()](Texture* texture) { if (ticket) Show(texture); });
//
//     auto ticket = LastAsked::For(renderer, "_MainTex");  // where the class has no such member
class LastAsked {
  public:
    class Ticket {
      public:
        explicit operator bool() const { return m_last && *m_last == m_number; }

      private:
        friend LastAsked;
        std::shared_ptr<const uint64_t> m_last;
        uint64_t m_number = 0;
    };

    LastAsked() = default;
    LastAsked(const LastAsked&) {}  // a copy has asked for nothing yet
    LastAsked& operator=(const LastAsked&) { return *this; }
    ~LastAsked() { Forget(); }

    // A new ticket, which invalidates the earlier ones.
    Ticket Ask();
    // Invalidates all tickets.
    void Forget() {
        if (m_last) ++*m_last;
    }

    // Ask, keyed by an object and a purpose. Call it and drop the ticket to cancel what is pending there.
    static Ticket For(const Object* object, const std::string& purpose);

  private:
    std::shared_ptr<uint64_t> m_last;
};

}  // namespace engine
