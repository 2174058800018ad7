#include "monkey.h"

#include "currency/currencies.h"
#include "home/navigation.h"
#include "host/clock.h"
#include "host/language/texts.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/widgets/text.h"
#include "pilot/commands/commands.h"
#include "ui/button.h"

#include <sstream>

namespace {

// Of words with a | between them, it picks one.
constexpr std::string_view kShortCutsAtHome[]{
    "currency Coins 500|90000|1e9|1e15",
    "currency Gems|RunePotions|SkillPotions|RelicShards 40|3000|90000",
    "timeline 1|2|4|9|15|20|36",
    "age 0|1|2|3|4|5",
    "battle 1|3|5|6",
    "dungeon ZombieRush|Stories|Bosses 1|4|12",
    "task 100000",
    "currency Trophy 5|40|120",
    "event VanguardLeagues 0.02|30",
    "event Candy|Chess|DeepSpace|UnderWater|Race 0.05|1|30",
    "signin",
    "offline|online|online",
    "mail gems|skills|cards 3 A gift",
    "companions 1|4",
    "cards 1|9|10",
    "item iron_blade|sun_sabre|copper_ring 1|9 0|200",
    "currency CompanionPotions 10|100",
    "reward skill-freeze|card-angrygoose|companionitem-hide_vest 1|48",
    "skill Freeze|Meteorite|Heal|Clone|Mines|Champion|Possess 1|5",
    "chest BattleChest|CandyChest",
    "quest 0|1|2 1",
};
constexpr std::string_view kShortCutsInBattle[]{
    "fell enemy|enemy|player",
    "units player|enemy 0|1|2 3|12",
    "suffer player|enemy fire|poison|ice",
};
constexpr std::string_view kLateGame[]{"timeline 36", "currency Gems 200000", "currency SkillPotions 5000",
                                       "currency RunePotions 300", "currency RelicShards 90000"};
// The ends of their paths.
constexpr std::string_view kWaysHome[]{"CloseButton",
                                       "BackgroundButton",
                                       "ExitButton",
                                       "ContinueButton",
                                       "ClickButton",
                                       "Cancel",
                                       "Skip",
                                       "Home/Lifted/Button",
                                       "PauseButtonUiView/Button",
                                       "PauseMenuiUiView/Container/Button"};
constexpr std::string_view kTypings[]{"monkey@example.com", "bananas123", "<b>{0}</b>", "Äffchen 🐒🐒🐒🐒🐒", " "};

[[noreturn]] void Complain(const std::string& fault) { throw std::logic_error(fault); }

template <class Visit>
void ForActiveObjects(host::Object& object, const Visit& visit)
{
    visit(object);
    for (const auto& child : object.children())
        if (child->isActive() && !child->isDestroyed()) ForActiveObjects(*child, visit);
}

int countObjects(const host::Object& object)
{
    int count = 1;
    for (const auto& child : object.children()) count += countObjects(*child);
    return count;
}

bool hasWord(std::string_view text, std::string_view word)
{
    const auto isLetter = [&](size_t at) {
        return at < text.size() && (std::isalpha(uint8_t(text[at])) || text[at] < 0);
    };
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1))
        if (!isLetter(at - 1) && !isLetter(at + word.size())) return true;
    return false;
}

/// What a restart must not make smaller.
std::map<std::string, double> progressOf(GameContext& game)
{
    std::map<std::string, double> progress{{"timeline", game.currentTimeLine()},
                                           {"age", game.currentAge()},
                                           {"battle", game.maxBattle()},
                                           {"cards", game.GetGroup(GameMatcher::Card()).size()},
                                           {"skills", game.GetGroup(GameMatcher::ActiveSkillProxy()).size()},
                                           {"relics", game.GetGroup(GameMatcher::Relic()).size()}};
    for (const CurrencyType type : {CurrencyType::Coins, CurrencyType::Gems, CurrencyType::RunePotions,
                                    CurrencyType::SkillPotions, CurrencyType::RelicShards})
        progress[std::string(host::enumName(type))] = GetCurrencyAmountOwned(game, type);
    return progress;
}

} // namespace

Monkey::Monkey(uint64_t seed, bool isLate, std::ostream& diary)
    : game_([&] {
          host::Options options = HeadlessGame::seeded(seed);
          options.start = options.start + host::TimeSpan::Hours(double(seed * 31 % (28 * 24))); // events differ by day
          if (seed % 4 == 3) options.language = "de";
          return options;
      }()),
      whims_(~seed),
      diary_(diary)
{
    game_.RunToHomeScreen();
    if (isLate)
        for (const std::string_view command : kLateGame) Do(std::string(command));
}

void Monkey::Play(double seconds)
{
    while (secondsBeforeThisRun_ + host::clock().unscaledTime() < seconds) {
        Act();
        CheckAllIsWell();
    }
    CheckRestart();
    CheckAllIsWell();
}

void Monkey::Note(const std::string& action)
{
    diary_ << host::clock().utcNow().text() << " frame " << host::clock().frame() << ": " << action << std::endl;
}

// ---- What it sees

std::vector<Monkey::Button> Monkey::buttons()
{
    const host::Vec2i size = game_.engine().screenSize();
    std::vector<Button> found;
    ForActiveObjects(host::scene().root(), [&](host::Object& object) {
        const PrismButton* button = object.get<PrismButton>();
        if (button ? !button->isInteractable()
                   : !object.get<host::IPointerDown>() && !object.get<host::IPointerClick>())
            return;
        const host::Rect rect = rectOnScreen(object);
        // The middle of a veil lies under its popup.
        for (const host::Vec2 pixel : {rect.center(), host::Vec2{rect.x + rect.w * 0.02f, rect.y + rect.h * 0.1f}})
            if (host::Rect{0, 0, float(size.x), float(size.y)}.contains(pixel) &&
                host::input().buttonAt(pixel) == &object)
                return found.push_back({object.path(), pixel});
    });
    return found;
}

/// What it has seldom touched tempts it most.
std::optional<Monkey::Button> Monkey::ChooseButton(bool seeksHome)
{
    std::optional<Button> chosen;
    float total = 0;
    for (Button& button : buttons()) {
        const auto isNamed = [&](std::string_view way) { return button.path.ends_with(way); };
        const float weight =
            seeksHome && std::ranges::any_of(kWaysHome, isNamed) ? 20 : 1 / float(1 + taps_[button.path]);
        total += weight;
        if (whims_.Uniform01() * total <= weight) chosen = std::move(button);
    }
    if (chosen) ++taps_[chosen->path];
    return chosen;
}

// ---- What it does

void Monkey::Act()
{
    if (host::input().isTyping() && chance(0.7f)) return Type();
    if (chance(0.004f)) return CheckRestart();
    if (chance(0.004f)) return Restart(chance(0.5f), absence());
    if (chance(0.008f)) return Pause();
    if (chance(game_.game().isActiveBattle() ? 0.06f : 0.025f)) return UseShortCut();

    if (const std::optional<Button> button = ChooseButton()) {
        if (chance(0.04f)) {
            TapTwiceInAFrame(*button);
        } else if (chance(0.03f)) {
            Note("hold " + button->path);
            game_.Touch(button->pixel, whims_.Range(20, 120), {});
        } else if (chance(0.07f)) {
            Note("drag " + button->path);
            game_.Touch(button->pixel, 10, {whims_.Range(-200.f, 200.f), whims_.Range(-900.f, 900.f)});
        } else {
            Tap(*button);
            if (chance(0.1f)) Tap(*button);
        }
    }
    Wait(chance(0.2f) ? 0 : whims_.Range(0.f, chance(0.1f) ? 8.f : 0.8f));
}

void Monkey::Tap(const Button& button)
{
    Note("tap " + button.path);
    game_.Touch(button.pixel, 1, {});
}

void Monkey::TapTwiceInAFrame(const Button& first)
{
    const Button second = chance(0.5f) ? first : ChooseButton().value_or(first);
    Note("tap " + first.path + " and in the same frame " + second.path);
    for (const host::Vec2 pixel : {first.pixel, second.pixel}) {
        host::input().PointerDown(pixel);
        host::input().PointerUp(pixel);
    }
    game_.Step();
}

void Monkey::Wait(float seconds)
{
    game_.Run(seconds);
    if (game_.engine().isQuitting()) Restart(false, {});
}

void Monkey::Type()
{
    const std::string_view text = kTypings[whims_.Range(0, int32_t(std::size(kTypings)))];
    Note("type " + std::string(text));
    host::input().Text(text);
    if (chance(0.6f)) host::input().KeyDown({"Return"});
    game_.Step();
}

host::TimeSpan Monkey::absence()
{
    return host::TimeSpan::Hours(chance(0.4f) ? 0 : whims_.Range(0.f, chance(0.2f) ? 20 * 24.f : 30.f));
}

void Monkey::Pause()
{
    const host::TimeSpan away = absence();
    Note(host::format("pause for {0} hours", away.totalHours()));
    game_.engine().Pause(true);
    host::clock().SetUtcNow(host::clock().utcNow() + away);
    game_.engine().Pause(false);
}

void Monkey::Restart(bool isKilled, host::TimeSpan away)
{
    Note(host::format("{0} {1}", isKilled ? "kill" : "restart", away.totalHours()));
    secondsBeforeThisRun_ += host::clock().unscaledTime();
    if (isKilled)
        game_.Kill(away);
    else
        game_.Restart(away);
    game_.RunToHomeScreen();
}

void Monkey::UseShortCut()
{
    const bool isInBattle = game_.game().isActiveBattle();
    if (!isInBattle && (!isAtHome() || game_.game().gameMode() != GameMode::Normal)) return;
    const std::span<const std::string_view> table =
        isInBattle ? std::span<const std::string_view>(kShortCutsInBattle) : kShortCutsAtHome;
    std::istringstream words{std::string(table[size_t(whims_.Range(0, int32_t(table.size())))])};
    std::string command;
    for (std::string word; words >> word;) {
        std::ranges::replace(word, '|', ' ');
        const Arguments choices("of " + word);
        command += choices.text(size_t(whims_.Range(0, int32_t(choices.size())))) + " ";
    }
    Do(command);
    if (command.starts_with("age")) Do("currency Coins 0"); // a real evolution takes them, too
}

void Monkey::Do(const std::string& command)
{
    Note(command);
    try {
        game_.Do(command);
    } catch (const ecs::EcsError&) {
        throw;
    } catch (const std::exception& refusal) {
        Note(std::string("refused: ") + refusal.what());
    }
}

// ---- What it checks

/// With nothing over the bottom bar.
bool Monkey::isAtHome()
{
    if (!IsMainScreenTypeOpen(game_.ui(), MainScreenType::Home) || game_.game().isBattleSession()) return false;
    const host::Object* bar = game_.find("BottomUiView/Home");
    const host::Object* touched = bar ? host::input().buttonAt(rectOnScreen(*bar).center()) : nullptr;
    return touched && (touched == bar || touched->isChildOf(*bar));
}

void Monkey::GoHome()
{
    constexpr int kMostTaps = 600; // long enough for a first battle, which can't be given up
    Note("looks for the way home");
    for (int taps = 0; !isAtHome(); ++taps) {
        if (taps == kMostTaps) Complain("no tap leads home");
        if (const std::optional<Button> button = ChooseButton(true)) Tap(*button);
        Wait(0.7f);
        CheckAllIsWell();
    }
}

/// A new run knows all that counts, so what an old one holds beyond that is left over.
void Monkey::CheckRestart()
{
    constexpr int kSpareEntities = 400, kSpareObjects = 4000; // pools, and what is still flying
    const auto entities = [&] { return game_.game().entityCount() + game_.ui().entityCount(); };
    GoHome();
    Wait(0.5f);
    if (game_.game().gameMode() != GameMode::Normal) return;
    const std::map<std::string, double> before = progressOf(game_.game());
    const int oldEntities = entities(), oldObjects = countObjects(host::scene().root());
    Restart(false, {});
    Wait(0.5f);
    if (game_.game().gameMode() != GameMode::Normal) return;
    for (const auto& [name, now] : progressOf(game_.game()))
        if (now < before.at(name))
            Complain(host::format("a restart loses {0}: {1}, then {2}", name, before.at(name), now));
    if (oldEntities > entities() + kSpareEntities || oldObjects > countObjects(host::scene().root()) + kSpareObjects)
        Complain(host::format("{0} entities and {1} objects had piled up", oldEntities, oldObjects));
}

void Monkey::CheckAllIsWell()
{
    ForActiveObjects(host::scene().root(), [](host::Object& object) {
        host::Text* label = object.get<host::Text>();
        if (!label) return;
        for (const std::string_view word : {"nan", "NaN", "inf", "Infinity"})
            if (hasWord(label->text(), word)) Complain(object.path() + " says " + label->text());
    });
    if (!host::texts().missing().empty()) Complain("there is no text " + *host::texts().missing().begin());
    if (const std::string logged = faults_.Take(); !logged.empty()) Complain("the game logged: " + logged);
}
