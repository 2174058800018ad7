/*
 * Builds content ids and converts them to text and back, with underscores between the type and up
 * to three numbers. The constructor checks the type for all ways of making an id; Create throws on
 * a bad one, while TryParse returns nullopt for bad text.
 */
#include "ecs/content_id.h"

#include <charconv>
#include <stdexcept>
#include <vector>

ContentId::ContentId(std::string_view type) : type_(type)
{
    if (type.find_first_not_of(" \t\r\n") == std::string_view::npos)
        throw std::invalid_argument("Content type cannot be null or empty");
    // The first underscore ends the type when text is parsed, so a type "A_1" would read back as
    // type "A" with level 1.
    if (type.find('_') != std::string_view::npos)
        throw std::invalid_argument("Content type cannot contain underscores");
}

ContentId ContentId::Create(std::string_view type) { return ContentId(type); }

ContentId ContentId::Create(std::string_view type, uint32_t level)
{
    ContentId id(type);
    id.level_ = level;
    return id;
}

ContentId ContentId::Create(std::string_view type, uint32_t universe, uint32_t world, uint32_t level)
{
    ContentId id = Create(type, level);
    id.universe_ = universe;
    id.world_ = world;
    return id;
}

std::optional<ContentId> ContentId::TryParse(std::string_view text)
{
    const size_t end = std::min(text.find('_'), text.size());
    const std::string_view type = text.substr(0, end);
    // Tested here as well, because the constructor would throw.
    if (type.find_first_not_of(" \t\r\n") == std::string_view::npos) return std::nullopt;

    std::vector<uint32_t> numbers;
    for (size_t at = end; at < text.size();) {
        const size_t next = std::min(text.find('_', at + 1), text.size());
        uint32_t number = 0;
        const auto [stop, error] = std::from_chars(text.data() + at + 1, text.data() + next, number);
        // Rejects an empty part, a sign, trailing letters and a number beyond 32 bits: "A_",
        // "A_-1" and "A_1x" all fail.
        if (error != std::errc() || stop != text.data() + next) return std::nullopt;
        numbers.push_back(number);
        at = next;
    }
    if (numbers.size() > 3) return std::nullopt;

    ContentId id(type);
    std::optional<uint32_t>* const parts[] = {&id.level_, &id.world_, &id.universe_};
    // Fills from the last number backwards, so "A_3_2" gives level 2 and world 3 and leaves the
    // universe unset.
    for (size_t i = 0; i < numbers.size(); ++i) *parts[i] = numbers[numbers.size() - 1 - i];
    return id;
}

std::string ContentId::text() const
{
    std::string text = type_;
    for (const std::optional<uint32_t>& number : {universe_, world_, level_})
        if (number) text += "_" + std::to_string(*number);
    return text;
}
