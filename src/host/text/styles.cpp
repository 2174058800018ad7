/*
 * Answers questions about text roles, materials and outlines from one configuration, loaded at the
 * first question and kept from then on. The tables don't change afterwards, so the pointers that
 * FindTextRole gives out stay valid.
 */
#include "host/text/styles.h"

namespace host {
namespace {

struct TextStyles {
    std::vector<std::pair<std::string, TextRole>> Roles; // from large to small
    std::map<std::string, TextMaterial> Materials;
    void Describe(Fields& f) { f("Roles", Roles)("Materials", Materials); }
};

const TextStyles& styles()
{
    static const std::shared_ptr<const TextStyles> styles = LoadConfig<TextStyles>("TextStyles");
    return *styles;
}

} // namespace

std::span<const EnumEntry> EnumEntries(TypefaceId)
{
    static constexpr EnumEntry kEntries[]{{"Display", int64_t(TypefaceId::Display)},
                                          {"Text", int64_t(TypefaceId::Text)}};
    return kEntries;
}

const TextRole* FindTextRole(std::string_view name)
{
    for (const auto& [roleName, role] : styles().Roles)
        if (roleName == name) return &role;
    return nullptr;
}

TextMaterial GetTextMaterial(std::string_view name)
{
    const auto found = styles().Materials.find(std::string(name));
    return found != styles().Materials.end() ? found->second : TextMaterial{};
}

// Relies on Roles running from large to small; roles without an outline are skipped. Between size
// 40 with outline 4 and size 20 with outline 3, size 30 gets 3.5, rounded to halves. Beyond either
// end the outline grows with the size: 80 gets 8.
float OutlineWidth(float size)
{
    const TextRole* larger = nullptr;
    for (const auto& [name, role] : styles().Roles) {
        if (role.Outline == 0) continue;
        if (role.Size <= size) {
            if (!larger) return role.Outline * size / role.Size;
            const float outline = Lerp(role.Outline, larger->Outline, (size - role.Size) / (larger->Size - role.Size));
            return std::round(outline * 2) / 2;
        }
        larger = &role;
    }
    return larger ? larger->Outline * size / larger->Size : 0;
}

} // namespace host
