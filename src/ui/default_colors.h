// Default colors: those of the interface, by name.
#pragma once

#include "ecs/enums.h"
#include "host/math.h"

namespace DefaultColors {

inline constexpr host::Color White = host::kWhite;
inline constexpr host::Color OffWhite = host::Color::Hex(0xE6E6E6);
inline constexpr host::Color Red = host::Color::Hex(0xF9595F);
inline constexpr host::Color PaleRed = host::Color::Hex(0xFF747B);
inline constexpr host::Color LightRed = host::Color::Hex(0xFF8F97);
inline constexpr host::Color LightRedUi = host::Color::Hex(0x9F7070);
inline constexpr host::Color Blue = host::Color::Hex(0x00A3FF);
inline constexpr host::Color Green = host::Color::Hex(0x24FF00);
inline constexpr host::Color LightGreen = host::Color::Hex(0xBDFF00);
inline constexpr host::Color LightGreenUi = host::Color::Hex(0x779F70);
inline constexpr host::Color Gold = host::Color::Hex(0xFFC700);
inline constexpr host::Color DarkGrey = host::Color::Hex(0x42495B);
inline constexpr host::Color DarkGreyHighlight = host::Color::Hex(0x707D9F);
// GetColor gives this to common cards, and Of to the first Prestige, so a change here shows in
// both.
inline constexpr host::Color LightGrey = host::Color::Hex(0xBDBDBD);
inline constexpr host::Color Purple = host::Color::Hex(0xA163FE);
inline constexpr host::Color Yellow = host::Color::Hex(0xFFF59A);
inline constexpr host::Color BackgroundBlue = host::Color::Hex(0x343C69);
// The same value as DarkGrey, but written out separately: changing one leaves the other.
inline constexpr host::Color BackgroundGray = host::Color::Hex(0x42495B);
// Black at a fifth of full opacity, so it darkens what lies beneath it instead of covering it.
inline constexpr host::Color Faded{0, 0, 0, 0.2f};

/// The colour of a story event's difficulty.
constexpr host::Color Of(Prestige prestige)
{
    // Indexed by the number of the enumerator: the order must be that of Prestige, and a new
    // enumerator needs an entry here, or the index runs past the end.
    constexpr host::Color kColors[] = {LightGrey, host::Color::Hex(0x74A7FF), host::Color::Hex(0xAB72FF),
                                       host::Color::Hex(0xD14D57)};
    return kColors[int(prestige)];
}

} // namespace DefaultColors

/// The grey that looks as bright as the colour.
constexpr host::Color ToGrayScale(host::Color color)
{
    // The weights add up to 1, so white, black and greys stay as they are. Gold, with red 1, green
    // 0.78 and no blue, becomes a grey of about 0.76.
    const float grey = 0.299f * color.r + 0.587f * color.g + 0.114f * color.b;
    return {grey, grey, grey, color.a};
}
