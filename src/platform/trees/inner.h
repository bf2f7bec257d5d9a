#pragma once

#include <memory>

#include "platform/engine/type_name.h"

namespace engine {

// A record that belongs to a task or to another record. There always is one. Scripts get the record itself,
// so what they change in it stays changed; tables of its fields make a new one.
template <class T>
class Inner {
  public:
    Inner() : m_record(std::make_shared<T>()) {}
    explicit Inner(std::shared_ptr<T> record) : m_record(std::move(record)) {}

    T* operator->() const { return m_record.get(); }
    T& operator*() const { return *m_record; }
    const std::shared_ptr<T>& Shared() const { return m_record; }

  private:
    std::shared_ptr<T> m_record;
};

// ArgumentError for a table with a name that no stored field of the class has.
void RequireKnownFields(const ClassInfo& type, const Value& fields);

template <class T>
struct Convert<Inner<T>> {
    static Value To(const Inner<T>& value) { return value.Shared(); }
    static Inner<T> From(const Value& value) {
        if (value.GetKind() == Value::Kind::Instance)
            return Inner<T>(Convert<std::shared_ptr<T>>::From(value));
        RequireKnownFields(ClassOf<T>(), value);
        Inner<T> made;
        if (value.IsNone() || !FillFields(ClassOf<T>(), &*made, value)) value.BadCast("a record");
        return made;
    }
    static int Match(const Value& value) { return value.IsNone() ? 0 : Convert<T>::Match(value); }
};

template <class T>
struct describe::TypeNameOf<Inner<T>> : TypeNameOf<T> {};

}  // namespace engine
