#pragma once

#include "platform/script/marshal.h"

namespace engine {

// A value of a script that the client holds, by a reference in the state's registry.
//
// When an instance holds a function that mentions it, neither side could ever let go: the client's reference
// keeps the function, the function keeps the instance. So where an instance lives for the scripts alone, what
// it alone holds of them is handed over to its userdata, and the collector sees the ring. The client's
// reference then finds the value without keeping it. Once the client may hold the instance again, so do its
// references.
class HeldValue final : public ScriptValue {
  public:
    // Takes the value at the top of the stack.
    HeldValue(lua_State* L, ScriptCore& core);
    ~HeldValue() override { m_core->Forget(m_reference); }

    bool IsOpen() const override { return m_core->state != nullptr; }
    bool IsFunction() const override { return m_type == LUA_TFUNCTION; }
    bool IsTable() const override { return m_type == LUA_TTABLE; }
    bool Same(const ScriptValue& other) const override;
    size_t Hash() const override { return std::hash<const void*>()(m_identity); }
    List Call(const Value* arguments, size_t count) override;
    Table ToTable() const override;
    List ToList() const override;
    bool ToNumbers(const TakeNumbers& take) const override;
    Value Get(std::string_view key) const override;

    // All entries of a table, whatever their keys are.
    std::vector<std::pair<Value, Value>> Entries() const;

    // False when the state is closed or another one.
    bool Push(lua_State* L) const;

    // Between calls: hands over what can be. The state's collector has found that it is time.
    static void HandOver(ScriptCore& core);
    // Takes back what the box at the index holds.
    static void TakeBack(lua_State* L, int index, Box& box);

  private:
    void HandTo(lua_State* L, int owner);

    std::shared_ptr<ScriptCore> m_core;
    int m_reference;
    int m_type;
    const void* m_identity;
    mutable bool m_is_handed_over = false;
};

}  // namespace engine
