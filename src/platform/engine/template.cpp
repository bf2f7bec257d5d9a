/*
 * Turns JSON text into an object tree or an asset. A tree takes two passes: Build creates the
 * objects, writes their own entries at once and queues the component fields, then ReadTree sets
 * the queued fields, when any object they refer to exists. Nested templates go through the same
 * Reader, which switches the current file name and the object where references start. Broken
 * structure raises an error and the tree begun so far is destroyed, while a wrong entry or field
 * is reported and skipped. Assets have no tree, so they use just the field-setting half.
 */
#include "platform/engine/template.h"

#include "platform/engine/asset.h"
#include "platform/engine/content_fault.h"
#include "platform/engine/json_value.h"
#include "platform/engine/scene.h"

namespace engine {
namespace {

Json Parse(const std::string& text) {
    Json document = ReadJson(text);
    if (!document.IsTable()) throw InputOutputError("no JSON object");
    return document;
}

// "path:Class" where the class may be missing.
std::pair<std::string_view, const ClassInfo*> SplitClass(std::string_view text) {
    // Splits at the last colon, and only if a known class follows: "bar/text:UILabel" gives
    // "bar/text" and its class. Otherwise the colon counts as part of the path, so a misspelled
    // class shows up later as an object or asset that isn't found. The returned path is a view
    // into the given text.
    size_t colon = text.rfind(':');
    const ClassInfo* type =
        colon == std::string_view::npos ? nullptr : ClassInfo::Find(text.substr(colon + 1));
    return {type ? text.substr(0, colon) : text, type};
}

// Serves one read. It keeps a reference to the links, so they must outlive it.
class Reader {
  public:
    explicit Reader(const AssetLinks& links) : m_links(links), m_file(links.file) {}

    SceneObject* ReadTree(const std::string& name, const std::string& text) {
        SceneObject* top = nullptr;
        try {
            top = Build(Parse(text), name, nullptr, nullptr, 0);
            // References need the whole tree.
            for (const Fields& fields : m_fields)
                SetFields(*fields.target, fields.values, fields.top, fields.place);
        } catch (...) {
            // Build sets m_top with the first object it creates, so a tree that failed halfway is
            // removed too, although Build returned nothing.
            Scene::DestroyNow(m_top);
            throw;
        }
        return top;
    }

    // A failing value costs just its own field; the loop goes on with the next one. With no top,
    // as for assets, a "$object" reference fails and is reported like any other bad value.
    void SetFields(Object& target, const Json& values, SceneObject* top, const std::string& place) {
        const ClassInfo& type = target.Class();
        for (const auto& [name, value] : values.AsTable()) {
            const Property* field = type.FindProperty(name);
            // A property without a setter can't be filled from a file and is reported like an
            // unknown one.
            if (!field || !field->set) {
                ContentFault::Report(place + type.Name() + " has no field \"" + std::string(name) + "\"");
                continue;
            }
            try {
                field->set(*field, &target, ToValue(value, References(top)));
            } catch (const std::exception& error) {
                ContentFault::Report(place + type.Name() + "." + std::string(name) + ": " + error.what());
            }
        }
    }

  private:
    // Component fields waiting for the second pass. The values are held here because a nested
    // document is a local of Build and is gone by then. The place is text made in advance for a
    // similar reason: m_file has changed back by the time an error needs it.
    struct Fields {
        Object* target;
        Json values;
        SceneObject* top;  // of the file that holds them
        std::string place;
    };

    // File and object path, for error messages.
    std::string PlaceOf(const SceneObject& object) const {
        // The path climbs to the top of the whole tree, across the borders of nested templates,
        // while the file is the one being read. An entry of a nested button may thus be reported
        // with the button's file and a path that starts at the outer window.
        std::string path = object.name;
        for (const Transform* at = object.GetTransform().Parent(); at; at = at->Parent())
            path = at->Name() + "/" + path;
        return m_file + ": \"" + path + "\": ";
    }

    // Objects with "$object" or "$asset" are references.
    JsonSpecial References(SceneObject* top) const {
        // No value means that the JSON is an ordinary one and not a reference. If both keys are
        // there, "$object" wins.
        return [this, top](const Json& value) -> std::optional<Value> {
            if (const Json& path = value.Get("$object"); path.IsAny()) return FindObject(path.Text(), top);
            if (const Json& path = value.Get("$asset"); path.IsAny()) return LoadAsset(path.Text());
            return std::nullopt;
        };
    }

    static Value FindObject(std::string_view text, SceneObject* top) {
        auto [path, type] = SplitClass(text);
        Transform* place = top ? top->GetTransform().Find(path) : nullptr;
        if (!place) throw ArgumentError("no object \"" + std::string(path) + "\"");
        // SceneObject is no component, so naming it means the same as naming no class. An empty
        // path is the top itself: ":UILabel" finds the label on the top object.
        if (!type || type == &ClassOf<SceneObject>()) return &place->Owner();
        Component* component = place->Owner().Get(*type);
        if (!component) throw ArgumentError("no " + type->Name() + " on \"" + std::string(path) + "\"");
        return component;
    }

    Value LoadAsset(std::string_view text) const {
        auto [path, type] = SplitClass(text);
        Object* asset = m_links.load(path, type ? *type : ClassOf<Object>());
        if (!asset) throw ArgumentError("no asset \"" + std::string(text) + "\"");
        return asset;
    }

    Json ReadNested(const std::string& path, const std::string& object) const {
        const std::optional<std::string> text = m_links.template_text(path);
        // The file that holds the reference is named only when it is itself a nested template.
        const std::string from = m_file == m_links.file ? "" : m_file + ": ";
        if (!text) throw InputOutputError(from + "\"" + object + "\": no template \"" + path + "\"");
        try {
            return Parse(*text);
        } catch (const std::exception& error) {
            throw InputOutputError(path + ": " + error.what());
        }
    }

    // Top is the highest object of the same file, none when that is the one to be built.
    SceneObject* Build(const Json& node, const std::string& name, Transform* parent, SceneObject* top,
                       int depth) {
        // Both children and nested templates add a level, so a template that names itself as its
        // template ends here with an error instead of recursing without end.
        if (depth > kDeepestJson) throw InputOutputError("too deep");
        const Json& given_name = node.Get("name");
        std::string own_name = given_name.IsString() ? given_name.AsString() : name;
        SceneObject* object;
        if (const Json& other = node.Get("template"); other.IsAny()) {
            if (!other.IsString()) throw InputOutputError("the template of \"" + own_name + "\" is no text");
            const std::string path = other.AsString();
            const Json nested = ReadNested(path, own_name);
            const std::string outer = std::exchange(m_file, path);
            // No top is passed, so the nested file's references start at its own highest object
            // and not at that of the outer file.
            object = Build(nested, own_name, parent, nullptr, depth + 1);
            m_file = outer;
            // A "name" inside the nested file won during its build; the name from the outer node
            // has to be put back.
            object->name = own_name;
        } else {
            object = Scene::CreateTemplate(own_name, parent);
            if (!m_top) m_top = object;
        }
        // After a nested build this is still empty for the first node of the outer file, which
        // makes the finished copy the top for the outer file's own references.
        if (!top) top = object;

        // Runs after the nested build, so these entries overwrite the copy's. Component fields
        // keep the same order in the queue: the nested ones are set first, the outer ones after
        // them. Null leaves an entry as it was.
        for (const auto& [key, value] : node.AsTable()) {
            if ((key == "name" && value.IsString()) || key == "template" || value.IsNull()) continue;
            if (key == "components" && value.IsTable())
                AddComponents(*object, value, top);
            else if (key == "children" && value.IsArray())
                AddChildren(*object, value, top, depth);
            else
                SetOwnField(*object, key, value);
        }
        return object;
    }

    void SetOwnField(SceneObject& object, std::string_view key, const Json& value) const {
        try {
            if (!SetKnownField(object, key, value))
                ContentFault::Report(PlaceOf(object) + "unknown entry \"" + std::string(key) + "\"");
        } catch (const std::exception& error) {
            ContentFault::Report(PlaceOf(object) + std::string(key) + ": " + error.what());
        }
    }

    // False stands for an unknown key. Build handles a well-formed "name", "components" or
    // "children" itself, so these keys arrive here only with a value of the wrong kind. They are
    // converted so that an error from the conversion gets reported with the right place.
    static bool SetKnownField(SceneObject& object, std::string_view key, const Json& value) {
        Transform& place = object.GetTransform();
        if (key == "name")
            object.name = value.AsString();
        else if (key == "components")
            (void)value.AsTable();
        else if (key == "children")
            (void)value.AsArray();
        else if (key == "active")
            object.SetActive(value.AsBool());
        else if (key == "tag")
            object.tag = value.AsString();
        else if (key == "layer")
            object.layer = value.AsInt();
        else if (key == "position")
            place.SetLocalPosition(ToValue(value).As<Vector3>());
        else if (key == "angles")
            place.SetLocalAngles(ToValue(value).As<Vector3>());
        else if (key == "scale")
            place.SetLocalScale(ToValue(value).As<Vector3>());
        else
            return false;
        return true;
    }

    void AddChildren(SceneObject& object, const Json& children, SceneObject* top, int depth) {
        for (const Json& child : children.AsArray()) {
            if (child.IsTable())
                Build(child, "object", &object.GetTransform(), top, depth + 1);
            else
                ContentFault::Report(PlaceOf(object) + "a child that is no object");
        }
    }

    void AddComponents(SceneObject& object, const Json& components, SceneObject* top) {
        for (const auto& [class_name, values] : components.AsTable()) {
            // A list adds a new component for each item, while a single table changes the one
            // already there. If the copied template has a TweenAlpha, {"from": 1} alters it and
            // [{"from": 1}] adds a second.
            if (values.IsArray()) {
                for (const Json& one : values.AsArray())
                    AddComponent(object, Made(object, class_name), class_name, one, top);
            } else {
                // An object that began as a copy may have the component already.
                const ClassInfo* type = ClassInfo::Find(class_name);
                Component* known = type ? object.Get(*type) : nullptr;
                AddComponent(object, known ? known : Made(object, class_name), class_name, values, top);
            }
        }
    }

    // Checks the kind first, since a known class may be something other than a component. None is
    // passed on to AddComponent, which reports it.
    static Component* Made(SceneObject& object, std::string_view class_name) {
        const ClassInfo* type = ClassInfo::Find(class_name);
        return type && type->IsA(ClassOf<Component>()) ? object.Add(class_name) : nullptr;
    }

    // Queues the fields without setting them. Null values leave the new component with its
    // defaults.
    void AddComponent(const SceneObject& object, Component* component, std::string_view class_name,
                      const Json& values, SceneObject* top) {
        if (!component)
            ContentFault::Report(PlaceOf(object) + "no component class " + std::string(class_name));
        else if (!values.IsTable() && !values.IsNull())
            ContentFault::Report(PlaceOf(object) + std::string(class_name) + ": its fields stand in { }");
        else if (!values.IsNull())
            m_fields.push_back({component, values, top, PlaceOf(object)});
    }

    const AssetLinks& m_links;
    std::string m_file;  // being read now; it may be a nested template
    std::vector<Fields> m_fields;
    SceneObject* m_top = nullptr;
};

}  // namespace

SceneObject* ReadTemplate(const std::string& name, const std::string& text, const AssetLinks& links) {
    return Reader(links).ReadTree(name, text);
}

Object* ReadAsset(const std::string& name, const std::string& text, const AssetLinks& links) {
    Json values = Parse(text);
    if (!values.Get("class").IsString()) throw InputOutputError("an asset that names no \"class\"");
    const std::string class_name = values.Get("class").AsString();
    // Otherwise SetFields would look for a field of that name.
    values.Remove("class");
    const ClassInfo* type = ClassInfo::Find(class_name);
    // The pointer owns the asset until Scene::Keep takes it over. The check of the kind is also
    // what makes the cast to Asset below valid.
    std::unique_ptr<Object> made(type && type->IsA(ClassOf<Asset>()) ? type->Create() : nullptr);
    if (!made) throw ArgumentError("no asset class " + class_name);
    auto* asset = static_cast<Asset*>(Scene::Keep(std::move(made)));
    asset->name = name;
    Reader(links).SetFields(*asset, values, nullptr, links.file + ": ");
    // Called after the fields are set, including when some of them were reported and skipped.
    asset->Loaded();
    return asset;
}

}  // namespace engine
