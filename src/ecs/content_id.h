// Content id: names a piece of content that the player goes through: a battle, a live event, a season.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

/// Made only by the functions below, so that its text is unique and reads back: "Battle-Main_0_3_2".
class ContentId {
public:
    static ContentId Create(std::string_view type);
    static ContentId Create(std::string_view type, uint32_t level);
    static ContentId Create(std::string_view type, uint32_t universe, uint32_t world, uint32_t level);
    static std::optional<ContentId> TryParse(std::string_view text);

    const std::string& type() const { return type_; }
    std::optional<uint32_t> universeId() const { return universe_; }
    std::optional<uint32_t> worldId() const { return world_; }
    std::optional<uint32_t> levelId() const { return level_; }
    std::string text() const;
    bool operator==(const ContentId&) const = default;

private:
    explicit ContentId(std::string_view type);

    std::string type_;
    std::optional<uint32_t> universe_;
    std::optional<uint32_t> world_;
    std::optional<uint32_t> level_;
};

template <>
struct std::hash<ContentId> {
    size_t operator()(const ContentId& id) const { return std::hash<std::string>()(id.text()); }
};
