// Templates: objects written down in assets/templates, one JSON file each.
//
//     {
//       "box": [34, 28, 330, 76],                 left, top, width, height in the parent; or
//       "pin": "bottom", "fill": [0, 0, 0, 0],    what the box is measured from; insets of a stretched one
//       "Image": {"Sprite": "ui/parts/pill"},     every member in capitals is a behaviour with its settings
//       "children": [
//         {"name": "Amount", "use": "kit/number", "box": […], "Text": {"Size": 44}}
//       ]
//     }
//
// "use" takes another template and lays this node's members over it; "set": {"Child/Path": {…}} reaches inside it.
#pragma once

#include "host/object.h"

namespace host {

class Template; // loaded once, shared, never changed

/// nullptr when there is no such file. A broken one throws, with the names of the template and the culprit.
const Template* findTemplate(std::string_view id);
const std::string& id(const Template& made);

Object& Instantiate(const Template& made, Object* parent);
Object& Instantiate(const Template& made, Vec2 position, float degrees = 0, Object* parent = nullptr);

} // namespace host
