#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/engine/scene_object.h"

namespace engine {

// The file that is read, for messages, and where its references to others lead.
struct AssetLinks {
    std::string file;
    std::function<Object*(std::string_view path, const ClassInfo& kind)> load;
    std::function<std::optional<std::string>(std::string_view path)> template_text;
};

// Makes a template, an object tree outside the scene, from its JSON text:
//
//     {
//       "position": [0, 20, 0],  "angles", "scale", "tag", "layer", "active": false
//       "components": {
//         "ZRMarquee": {"speed": 40, "label": {"$object": "bar/text:UILabel"}},
//         "TweenAlpha": [{"from": 0}, {"from": 1, "enabled": false}]      // two of them
//       },
//       "children": [
//         {"name": "bar", "children": [{"name": "text", "components": {"UILabel": {"text": "Hi"}}}]},
//         {"name": "close", "template": "prefab/ui/button", "position": [90, 0, 0]}
//       ]
//     }
//
// Fields are those of the class's description. {"$object": "path from the top:Class"} is an object or
// component of the same file, {"$asset": "path:Class"} an asset; the class may be left out. A node with
// "template" starts as a copy of that file's tree; what it says itself comes on top.
//
// Raises an error for text that is no template. Unknown classes and fields are logged and left out.
SceneObject* ReadTemplate(const std::string& name, const std::string& text, const AssetLinks& links);

// Makes a free-standing asset: {"class": "AnimationClip", "length": 1.5, ...}.
Object* ReadAsset(const std::string& name, const std::string& text, const AssetLinks& links);

}  // namespace engine
