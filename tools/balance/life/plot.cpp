// Plot: three charts over the days of the lives, one below the other.

#include "diary.h"

#include "app/numbers.h"

#include <cmath>
#include <sstream>

namespace {

constexpr int kWidth = 760, kLeft = 50, kRight = 20;
constexpr int kChartHeight = 150, kTitleHeight = 40, kAxisHeight = 24;
// 40 + 150 + 24 = 214 for each chart, so three charts make a picture 642 high.
constexpr int kPitch = kTitleHeight + kChartHeight + kAxisHeight;
constexpr const char* kColors[]{"#2A6FDB", "#E8710A", "#1E9E5A", "#A23BD1"}; // of the lives

struct Chart {
    const char* title;
    double (*value)(const Evening&);
    // Null when the chart has no second line.
    double (*dashed)(const Evening&);
    bool isLogarithmic; ///< its values are the exponents of ten
};
// An age counts as a sixth of a timeline: timeline index 2 in age 3 is drawn at 2 + 1 + 3 / 6 =
// 3.5.
constexpr Chart kCharts[]{
    {"Timeline", [](const Evening& e) { return e.timeline + 1 + e.age / 6.0; }, nullptr, false},
    {"Power of the player's units, and of the enemy's (dashed)", [](const Evening& e) { return std::log10(e.power); },
     [](const Evening& e) { return std::log10(e.enemyPower); }, true},
    {"Tier of the season", [](const Evening& e) { return double(e.seasonTier); }, nullptr, false}};

void Draw(std::ostream& svg, const Chart& chart, const std::vector<Diary>& lives, int top)
{
    // The first life sets the axis, so every other life must have at least as many days.
    const int days = int(lives.front().size());
    double most = 1;
    for (const Diary& diary : lives)
        for (const Evening& evening : diary)
            most = std::max({most, chart.value(evening), chart.dashed ? chart.dashed(evening) : 0});
    // The distance between grid lines. The top of the axis is then rounded up to a whole number of
    // steps: a highest value of 45 gets step 20 and ends at 60. As most starts at 1, it is never 0
    // when y() divides by it.
    const int step = chart.isLogarithmic ? (most > 5 ? 3 : 1) : most > 30 ? 20 : 7;
    most = std::ceil(most / step) * step;
    const auto x = [&](int day) { return kLeft + (kWidth - kLeft - kRight) * day / days; };
    // SVG counts y downwards, so 0 lies at the bottom of the chart and the highest value at its
    // top.
    const auto y = [&](double value) { return top + kTitleHeight + std::lround(kChartHeight * (1 - value / most)); };
    const auto label = [&](long x, long y, const char* anchor, const auto& text) {
        svg << "<text x='" << x << "' y='" << y << "' text-anchor='" << anchor << "'>" << text << "</text>\n";
    };

    label(kLeft, top + kTitleHeight - 12, "start", chart.title);
    for (int value = 0; value <= most; value += step) {
        svg << "<path d='M" << x(0) << ' ' << y(value) << 'H' << x(days) << "' stroke='#DDD'/>\n";
        label(kLeft - 8, y(value) + 4, "end", FormatNumber(chart.isLogarithmic ? std::pow(10, value) : value));
    }
    for (int day = 7; day <= days; day += 7) label(x(day), y(0) + 18, "middle", "day " + std::to_string(day));
    for (size_t life = 0; life < lives.size(); ++life)
        for (const auto line : {chart.value, chart.dashed}) {
            if (!line) continue;
            svg << "<polyline fill='none' stroke='" << kColors[life % std::size(kColors)] << "' "
                << (line == chart.value ? "stroke-width='2'" : "stroke-dasharray='4 3'") << " points='";
            // Day 1 is the entry at index 0; x(0) is the left edge, so the lines begin one day to
            // its right.
            for (int day = 1; day <= days; ++day) svg << x(day) << ',' << y(line(lives[life][size_t(day - 1)])) << ' ';
            svg << "'/>\n";
        }
}

} // namespace

std::string Plot(const std::vector<Diary>& lives)
{
    std::ostringstream svg;
    svg << "<svg xmlns='http://www.w3.org/2000/svg' width='" << kWidth << "' height='" << kPitch * std::size(kCharts)
        << "' font-family='sans-serif' font-size='13' fill='#333'>\n<rect width='100%' height='100%' fill='#FFF'/>\n";
    for (size_t i = 0; i < std::size(kCharts); ++i) Draw(svg, kCharts[i], lives, int(i) * kPitch);
    svg << "</svg>\n";
    return svg.str();
}
