// What a page costs: opening it, and a frame of scrolling it.
#pragma once

#include "home/navigation.h"
#include "pilot/headless_game.h"
#include "timing.h"

#include <cstdio>

/// The time of `open` includes the frame after it, and its own frame if it is a tap. Without a `list` the page doesn't
/// scroll, and its frames are measured at rest.
inline void MeasurePage(HeadlessGame& game, const char* name, const std::function<void()>& leave,
                        const std::function<void()>& open, const char* list = nullptr)
{
    constexpr int kRounds = 21, kFrames = 20;
    std::vector<double> opening, scrolling;
    for (int round = 0; round < kRounds; ++round) {
        leave();
        game.Run(0.5f);
        auto start = std::chrono::steady_clock::now();
        open();
        game.Step();
        opening.push_back(SecondsSince(start) * 1000);
        game.Run(0.5f);

        const host::Vec2 middle = list ? RectOnScreen(game.Object(list)).center() : host::Vec2();
        start = std::chrono::steady_clock::now();
        if (list)
            game.Touch(middle, kFrames, {0, round % 2 ? 300.f : -300.f});
        else
            for (int frame = 0; frame < kFrames; ++frame) game.Step();
        scrolling.push_back(SecondsSince(start) * 1000 / kFrames);
    }
    std::printf("%-11s opening %5.2f ms (the first time %5.2f ms), a frame %s %.3f ms\n", name, Median(opening),
                opening.front(), list ? "of scrolling" : "at rest", Median(scrolling));
}
