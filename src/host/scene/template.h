// Templates: objects written down in assets/templates, one JSON file each. They are built from the measures of a
// design: every length counts from the upper left corner of the parent, to the right and down, on a screen of 1080 ×
// 1920.
//
//     {
//       "size": [1012, 198],
//       "Image": {"Sprite": "ui/parts/panel-row", "Color": "#4A5596"},
//       "Row": {"Gap": 24, "Padding": [24, 0, 24, 10]},
//       "children": [
//         {"use": "kit/cell", "size": [132, 132], "with": {"picture": "ui/parts/icon-food-production"}},
//         {"grow": 1, "Text": {"Role": "number", "Key": "General/FoodProduction"}},
//         {"name": "Buy", "use": "kit/price_button", "size": [286, 128]},
//         {"name": "Badge", "use": "kit/badge", "box": [972, -20], "pin": "top right", "active": false}
//       ]
//     }
//
// Members in capitals are behaviours with their settings (what their Describe lists). The others:
//
//   name      by which behaviours (see Child) and "set" find the object
//   children  in the order in which they are drawn; objects in the same form
//   active    false: inactive at first
//
// Its place. Without one, an object fills its parent or, where that is a Row, Column or Grid, stands in line.
//   box       [left, top, width, height]. A size that is left out, or null, follows from the content.
//   pin       the edges that it follows when the parent has another size than in the design: "top left" (unless given),
//             "right", "bottom", "top left right" (stretches), "center". Without a width, a box ends at its right pin.
//   fill      [left, top, right, bottom] or one number: the distance from the parent's edges, whatever its size
//   size      [width, height] of an object in line, of one that others will place, or of one without a box: that stands
//             right at its pin, "center" unless given
//   min       [width, height]: not smaller, when the size follows from the content or the space
//   grow      its share of the space that is left in the line
//   pivot     what it turns and grows around: "center" (unless given), "top left"…, or [right, down] from 0 to 1
//   rotation  degrees, counter-clockwise
//   scale     a number, or [x, y]
//   at        [x, y] from the parent's pivot, upwards, for objects of the world
//   order     draws before or after the rest of the world (see Object::drawOrder)
//
// Pieces. "use" takes another template and lays the members of this object over it:
//   a behaviour's settings replace those of the same name and leave the others; null removes the behaviour;
//   children come after those of the piece;
//   "set": {"Icon": {…}, "Bar/Label": {…}} lays members over objects inside the piece;
//   "with": {"icon": "coin"} gives the piece its parameters. It names them, with what they are unless given, in
//   "parameters": {"icon": null}; null means that they must be given. "$icon" stands for the value, also inside a text:
//   "ui/parts/icon-$icon".
#pragma once

#include "host/scene/object.h"
#include "host/service.h"

#include <filesystem>

namespace host {

class Fields;
class Template; // loaded once, shared, never changed

/// All templates below a folder.
class Templates : public Service<Templates> {
public:
    /// The engine's are in the assets.
    explicit Templates(const std::filesystem::path& folder);
    ~Templates();

    /// By its path without ending, or by the name of its file alone. nullptr when there is none. Throws a DataError
    /// with the names of template, object and wrong member when it is broken.
    const Template* Find(std::string_view id);
    /// The paths of those that can stand alone: they need no parameters.
    std::vector<std::string> all();

private:
    struct Library;
    std::unique_ptr<Library> library_;
};

inline const Template* FindTemplate(std::string_view id) { return Templates::current().Find(id); }

/// The id of a template in a record. An unknown one is an error of its asset.
struct TemplateId : std::string {
    using std::string::string;
};
void DescribeValue(Fields& fields, TemplateId& id);

/// Places the object as its template says. Throws when a setting is wrong or a behaviour misses a child.
Object& Instantiate(const Template& made, Object* parent);
Object& Instantiate(const Template& made, Vec2 position, float degrees = 0, Object* parent = nullptr);

} // namespace host
