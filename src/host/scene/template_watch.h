// Template watch: lets a tool see which templates come into the scene.
#pragma once

#include <functional>
#include <string>

namespace host {

class Object;

/// Called for each new object that is the root of a template or a piece, with that one's path; for one that uses
/// another, with both.
using TemplateWatcher = std::function<void(const Object& root, const std::string& path)>;

/// For the whole process, so that it is there before the engine's first object. nullptr ends it.
void WatchTemplates(TemplateWatcher watcher);

} // namespace host
