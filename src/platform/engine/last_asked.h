#pragma once

#include <memory>
#include <string>

#include "platform/engine/object.h"

namespace engine {

// What is fetched for a place arrives late, and by then something else may have been asked for. Whoever
// fetches takes a ticket first, and uses what has come only while the ticket holds:
//
//     Load(name, [this, ticket = m_asked.Ask()](Texture* texture) { if (ticket) Show(texture); });
//
//     auto ticket = LastAsked::For(renderer, "_MainTex");  // a place of another class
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

    // From now on only what this ticket brings is wanted here.
    Ticket Ask();
    // Nothing that is on its way is wanted any more.
    void Forget() {
        if (m_last) ++*m_last;
    }

    // The same for a purpose of somebody else's object. To ask is also how one clears such a place.
    static Ticket For(const Object* object, const std::string& purpose);

  private:
    std::shared_ptr<uint64_t> m_last;
};

}  // namespace engine
