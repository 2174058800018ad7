// Template watch: lets a tool see which templates come into the scene.
#pragma once

#include <functional>
#include <string>

namespace host {

class Object;

/// Called for each new object that is the root of a template or a piece, with its path; when a template uses another,
/// with both paths.
using TemplateWatcher = std::function<void(const Object& root, const std::string& path)>;

/// For the whole process, so that it is there before the engine's first object. nullptr ends it.
void WatchTemplates(TemplateWatcher watcher);

} // namespace host
