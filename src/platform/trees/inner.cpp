/*
 * Checks the names in a table against the stored fields of a class and raises an error at the
 * first one without a match.
 */
#include "platform/trees/inner.h"

#include "platform/engine/class.h"

namespace engine {

void RequireKnownFields(const ClassInfo& type, const Value& fields) {
    ScriptValue* script = fields.RawScript();
    const bool is_script_table = script && script->IsTable();
    if (fields.GetKind() != Value::Kind::Table && !is_script_table) return;
    if (is_script_table && !script->ToList().empty()) return;  // values without names
    for (const auto& [name, value] : fields.As<Table>()) {
        // A property that is described but not stored counts as unknown too.
        const Property* field = type.FindProperty(name);
        if (!field || !field->stored) throw ArgumentError(type.Name() + " has no field \"" + name + "\"");
    }
}

}  // namespace engine
