#include "monkey.h"

#include "account/cloud/cloud_save_service.h"
#include "battle/field/map.h"
#include "calendar/events.h"
#include "currency/currencies.h"
#include "gacha/gacha.h"
#include "home/navigation.h"
#include "host/clock.h"
#include "host/language/texts.h"
#include "host/outside/outside.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/widgets/text.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "ui/button.h"

#include <fstream>

namespace {

// The ends of their paths: buttons that lead to the home screen.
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
// None holds "nan" or "inf": typed into one another, they would look like a wrong number.
constexpr std::string_view kTypings[]{"monkey@example.com", "pebbles123", "<b>{0}</b>", "Äffchen 🐒🐒🐒🐒🐒", " "};

[[noreturn]] void Complain(const std::string& fault) { throw std::logic_error(fault); }

template <class Visit>
void ForActiveObjects(host::Object& object, const Visit& visit)
{
    visit(object);
    for (const auto& child : object.children())
        if (child->isActive() && !child->isDestroyed()) ForActiveObjects(*child, visit);
}

int CountObjects(const host::Object& object)
{
    int count = 1;
    for (const auto& child : object.children()) count += CountObjects(*child);
    return count;
}

bool HasWord(std::string_view text, std::string_view word)
{
    const auto isLetter = [&](size_t at) {
        return at < text.size() && (std::isalpha(uint8_t(text[at])) || uint8_t(text[at]) >= 0x80);
    };
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1))
        if (!isLetter(at - 1) && !isLetter(at + word.size())) return true;
    return false;
}

void SpoilSavegame(const std::filesystem::path& file)
{
    if (file.stem().string().starts_with("savegame")) std::ofstream(file) << "spoilt";
}

void RemoveUnlessInCloud(const std::filesystem::path& entry)
{
    if (entry.filename() != "cloud") std::filesystem::remove_all(entry);
}

/// What the player has, what is open, and how strong both sides are: a restart must change none of it. Only events that
/// still run for the time `left` are included.
Amounts StandingOf(GameContext& game, host::TimeSpan left)
{
    Amounts standing{{"timeline", game.currentTimeLine()},
                     {"age", game.currentAge()},
                     {"battle", game.maxBattle()},
                     {"companions", game.GetGroup(GameMatcher::Companion()).size()}};
    for (const CurrencyType type :
         {CurrencyType::Coins, CurrencyType::Gems, CurrencyType::RunePotions, CurrencyType::SkillPotions,
          CurrencyType::CompanionPotions, CurrencyType::RelicShards})
        standing[std::string(host::EnumName(type))] = GetCurrencyAmountOwned(game, type);
    for (const GameEntity& item : game.GetGroup(GameMatcher::GachaItem())) {
        const std::string type(host::EnumName(item.gachaType()));
        standing[type] += GainedCopies(item);
        if (item.isEquipped()) standing[type + " in slot " + std::to_string(item.slotId())] = GainedCopies(item);
    }
    for (const GameEntity& feature : game.GetGroup(GameMatcher::Feature()))
        if (feature.isLocked())
            standing["the lock of " + feature.feature()] = 1; // `timeline` may lead back and lock more
    for (const GameEntity& node : game.GetGroup(GameMatcher::StatNode())) {
        const StatId& id = node.statId();
        if (id.StatType == StatType::BattleSpeed || IsBattleSpeedChild(id.StatType) ||
            id.StatType == StatType::GoldGainedMultiplier)
            continue; // they are sold, and a start may restore them
        standing[host::Format("{0} of {1} {2}", host::EnumName(id.StatType), host::EnumName(id.LayerType),
                              id.LayerIdx)] = node.totalMultiplier();
    }
    // Events end by the servers' clock, not by the device's.
    const host::DateTime now = host::clock().utcNow() - host::outside().deviceClockError;
    for (const auto& event : game.gameSavegame()->EventsSavegame.ActiveEvents) {
        const host::DateTime end = event->ForcedEarlyEndDateUtc.value_or(event->EndDateUtc);
        if (now < event->StartDateUtc || now + left > end) continue;
        const GameEntity* running = TryGetActiveEventEntity(game, event->EventName);
        const bool counts = running && !running->isDisabled() && GetEventSavegame(*running) == event.get();
        double& amount = standing[event->EventName + " since " + event->StartDateUtc.text()] = 1;
        if (const auto& season = event->EventSlayerSeasonSavegame)
            amount += season->PaidTrackUnlocked +
                      (counts ? GetCurrencyAmountOwned(game, CurrencyType::Skulls) : season->SkullAmount);
        if (event->EventVanguardLeaguesSavegame)
            amount += counts ? GetCurrencyAmountOwned(game, CurrencyType::Trophy) : GetLeaguesTrophyAmount(event.get());
    }
    return standing;
}

MainGame MainGameOf(Contexts& contexts)
{
    const AgeSavegame& age = contexts.game.gameSavegame()->AgesSavegame.CurrentAge;
    const CloudSaveMetadata told = contexts.service.cloudSaveService()->CreateSavegameMetadata();
    return {contexts.game.gameMode() != GameMode::Normal,
            contexts.app.savegame()->Id,
            {{"timeline", age.TimelineId},
             {"age", age.AgeId},
             {"battle", age.MaxBattle},
             {"coins", age.CoinsAmount},
             {"units", age.UpgradeSavegame.UnlockedUnits.size()},
             {"damage in the cloud", told.AllUnitDamage},
             {"health in the cloud", told.AllUnitHealth}}};
}

} // namespace

Monkey::Monkey(uint64_t seed, std::ostream& diary, Sightings& sightings)
    : game_([&] {
          host::Options options = HeadlessGame::Seeded(seed);
          options.start = options.start + host::TimeSpan::Hours(double(seed * 31 % (28 * 24))); // events differ by day
          if (seed % 4 == 3) options.language = "de";
          return options;
      }()),
      whims_(~seed),
      diary_(diary),
      sightings_(sightings),
      doServersKnow_(seed / 2 % 2 == 0)
{
    game_.nextFrameSeconds = [this] {
        CheckFrame();
        return DrawBetween(kShortestFrame, longestFrame_);
    };
    AwaitHomeScreen();
}

void Monkey::Inherit(const Inheritance& inheritance)
{
    game_.Quit();
    std::filesystem::remove_all(game_.dataFolder());
    std::filesystem::copy(inheritance.folder, game_.dataFolder(), std::filesystem::copy_options::recursive);
    game_.Restart(inheritance.age);
    AwaitHomeScreen();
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

void Monkey::Note(std::string action)
{
    constexpr std::string_view kEverywhere = "MainCanvas/SafeArea/SafeArea/";
    for (size_t at; (at = action.find(kEverywhere)) != action.npos;) action.erase(at, kEverywhere.size());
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
        const host::Rect rect = RectOnScreen(object);
        // The middle of a popup's background lies under the popup.
        for (const host::Vec2 pixel : {rect.center(), host::Vec2{rect.x + rect.w * 0.02f, rect.y + rect.h * 0.1f}})
            if (host::Rect{0, 0, float(size.x), float(size.y)}.Contains(pixel) &&
                host::input().ButtonAt(pixel) == &object)
                return found.push_back({object.path(), pixel});
    });
    return found;
}

/// Buttons that were seldom tapped are the most likely ones, and then buttons that lead to them.
float Monkey::Memory::lure() const
{
    constexpr float kPerTap = 0.8f;
    return std::max(1 / float(1 + taps), kPerTap * promise);
}

std::optional<Monkey::Button> Monkey::ChooseButton(bool seeksHome)
{
    std::optional<Button> chosen;
    float total = 0, greatest = 0;
    for (Button& button : buttons()) {
        const auto isNamed = [&](std::string_view way) { return button.path.ends_with(way); };
        const Memory& memory = memories_[button.path];
        const float lure = memory.lure();
        if (&memory != lastTapped_) greatest = std::max(greatest, lure);
        const float weight = seeksHome ? (std::ranges::any_of(kWaysHome, isNamed) ? 20 : lure) : lure * lure * lure;
        total += weight;
        if (whims_.Uniform01() * total <= weight) chosen = std::move(button);
    }
    if (!chosen) return std::nullopt;
    if (lastTapped_) lastTapped_->promise = greatest;
    lastTapped_ = &memories_[chosen->path];
    ++lastTapped_->taps;
    return chosen;
}

// ---- What it does

void Monkey::Act()
{
    if (!game_.game().isActiveBattle()) siege_.reset();
    if (siege_) return FightOn();
    if (Chance(0.02f)) longestFrame_ = DrawBetween(kShortestFrame, kLongestFrame);
    if (host::input().isTyping() && Chance(0.7f)) return Type();
    if (Chance(0.004f)) return CheckRestart();
    if (Chance(0.004f)) {
        const host::TimeSpan away = absence(); // first, since C++ doesn't fix the order of arguments
        return Restart(Chance(0.5f), away);
    }
    if (Chance(0.008f)) {
        const bool isAsleep = Chance(0.5f);
        return Pause(isAsleep, absence());
    }
    if (Chance(0.008f)) return ChangeServers();
    if (Chance(0.008f)) return SetClock();
    if (Chance(0.008f)) return ChangeTimeZone();
    if (Chance(0.008f)) return Resize();
    if (Chance(game_.game().isActiveBattle() ? 0.12f : isAtHome() ? 0.1f : 0.005f)) return UseShortCut();

    if (const std::optional<Button> button = ChooseButton()) {
        if (Chance(0.04f)) {
            TapTwiceInAFrame(*button);
        } else if (Chance(0.04f)) {
            TapOnAndOn(*button);
        } else if (Chance(0.03f)) {
            Note("hold " + button->path);
            game_.Touch(button->pixel, whims_.Range(5, 40), {});
        } else if (Chance(0.07f)) {
            Note("drag " + button->path);
            game_.Touch(button->pixel, 10, {whims_.Range(-200.f, 200.f), whims_.Range(-900.f, 900.f)});
        } else {
            Tap(*button);
            if (Chance(0.1f)) Tap(*button);
        }
    }
    Wait(Chance(0.2f) ? 0 : whims_.Range(0.f, Chance(0.1f) ? 8.f : 0.8f));
}

void Monkey::Tap(const Button& button)
{
    Note("tap " + button.path);
    game_.Touch(button.pixel, 1, {});
}

/// Taps at its place, also when something else covers it.
void Monkey::TapNamed(std::string_view name)
{
    if (game_.IsVisible(name)) Tap({game_.Object(name).path(), RectOnScreen(game_.Object(name)).center()});
}

/// The finger rests there until the next tap.
void Monkey::PressNamed(std::string_view name)
{
    if (game_.IsVisible(name)) host::input().PointerDown(game_.PlaceOf(name));
}

void Monkey::TapTwiceInAFrame(const Button& first)
{
    const Button second = Chance(0.5f) ? first : ChooseButton().value_or(first);
    Note("tap " + first.path + " and in the same frame " + second.path);
    game_.TapBoth(first.pixel, second.pixel);
}

/// Taps as fast as a person can, whatever appears under the finger. The taps of one slow frame follow one per frame, or
/// there is time to look. Gems may only be spent on the button that was there at the first tap, or at the first one
/// after such a pause.
void Monkey::TapOnAndOn(const Button& button)
{
    constexpr double kLook = 0.6;
    const int taps = whims_.Range(5, 61);
    const float pause = 1 / whims_.Range(2.f, 12.f);
    const auto placeOfTouched = [&] {
        const host::Object* touched = host::input().ButtonAt(button.pixel);
        return touched ? std::optional(RectOnScreen(*touched).center()) : std::nullopt;
    };
    const std::optional<host::Vec2> place = placeOfTouched();
    game_.Step();
    if (placeOfTouched() != place) return; // the screen changes, or a list moves that a tap only stops
    host::ObjectRef first = host::input().ButtonAt(button.pixel);
    Note(host::Format("tap {0} {1} times, every {2} s", button.path, taps, pause));
    const auto gems = [this] { return GetCurrencyAmountOwned(game_.game(), CurrencyType::Gems); };
    const double start = host::clock().unscaledTime();
    double last = start;
    for (int tap = 1; tap <= taps && !game_.engine().isQuitting(); ++tap) {
        host::Object* touched = host::input().ButtonAt(button.pixel);
        const double now = host::clock().unscaledTime();
        if (now - std::exchange(last, now) >= kLook) first = touched;
        const std::string path = touched ? touched->path() : "";
        const double least = touched == first.get() ? 0 : gems();
        game_.Touch(button.pixel, 0, {});
        game_.Run(float(start + tap * pause - host::clock().unscaledTime()));
        if (gems() < least) Complain("a player who taps on and on pays gems for " + path);
        sightings_.Look();
    }
}

void Monkey::Wait(float seconds)
{
    constexpr float kGlance = 0.1f;
    const double end = host::clock().unscaledTime() + seconds;
    while (host::clock().unscaledTime() < end && !game_.engine().isQuitting()) {
        game_.Run(kGlance);
        sightings_.Look();
    }
    if (game_.engine().isQuitting()) Restart(false, {});
}

/// Makes the servers answer late, wrongly or not at all.
void Monkey::ChangeServers()
{
    using Trouble = host::Connection::Trouble;
    host::Connection& connection = host::outside().connection;
    connection.trouble = Chance(0.5f) ? Trouble::None : Trouble(whims_.Range(1, 4));
    connection.secondsToAnswer = Chance(0.5f) ? 0 : whims_.Range(0.f, Chance(0.5f) ? 3.f : 40.f);
    Note(host::Format("servers {0} {1}", int(connection.trouble), connection.secondsToAnswer));
}

/// Sets the device's clock wrong by minutes to weeks, or to the real time.
void Monkey::SetClock()
{
    constexpr float kMostMinutes = 40 * 24 * 60;
    const float minutes = DrawBetween(1, kMostMinutes);
    const host::TimeSpan error = host::TimeSpan::Minutes(Chance(0.5f) ? 0 : Chance(0.5f) ? minutes : -minutes);
    host::clock().SetUtcNow(host::clock().utcNow() + error - std::exchange(clockError_, error));
    Note(host::Format("sets the clock, wrong by {0} hours", error.totalHours()));
    TellServersTheTime();
}

/// From one end of the calendar to the other.
void Monkey::ChangeTimeZone()
{
    constexpr const char* kZones[]{"UTC", "Europe/Berlin", "Asia/Kathmandu", "Pacific/Kiritimati", "Pacific/Pago_Pago"};
    const std::string zone = kZones[whims_.Range(0, int32_t(std::size(kZones)))];
    Note("zone " + zone);
    host::SetTimeZone(zone);
}

/// Sets a height for the window, between its narrowest and its widest shape.
void Monkey::Resize()
{
    const int32_t height = whims_.Range(720, 1261);
    Note(host::Format("window 540 x {0}", height));
    game_.engine().SetScreenSize(540, height);
}

void Monkey::TellServersTheTime() const
{
    host::outside().deviceClockError = doServersKnow_ ? clockError_ : host::TimeSpan();
}

void Monkey::AwaitHomeScreen()
{
    TellServersTheTime();
    if (Chance(0.3f)) ChangeServers();
    game_.Step();
    sightings_.Look(); // the loading screen
    game_.RunToHomeScreen();
    mainGame_ = MainGameOf(game_.contexts());
}

void Monkey::Type()
{
    const std::string_view text = kTypings[whims_.Range(0, int32_t(std::size(kTypings)))];
    Note("type " + std::string(text));
    host::input().Text(text);
    if (Chance(0.6f)) host::input().KeyDown({"Return"});
    game_.Step();
}

host::TimeSpan Monkey::absence()
{
    return host::TimeSpan::Hours(Chance(0.4f) ? 0 : whims_.Range(0.f, Chance(0.2f) ? 20 * 24.f : 30.f));
}

/// A device that sleeps tells the game only when it wakes up.
void Monkey::Pause(bool isAsleep, host::TimeSpan away)
{
    Note(host::Format("{0} for {1} hours", isAsleep ? "sleep" : "pause", away.totalHours()));
    const auto pass = [&] { host::clock().SetUtcNow(host::clock().utcNow() + away); };
    if (isAsleep) pass();
    game_.engine().Pause(true);
    if (!isAsleep) pass();
    game_.engine().Pause(false);
}

void Monkey::Restart(bool isKilled, host::TimeSpan away)
{
    Note(host::Format("{0} {1}", isKilled ? "kill" : "restart", away.totalHours()));
    secondsBeforeThisRun_ += host::clock().unscaledTime();
    if (isKilled)
        game_.Kill(away);
    else
        game_.Restart(away);
    AwaitHomeScreen();
}

void Monkey::UseShortCut()
{
    if (game_.game().isActiveBattle()) return Take(DrawShortCut(Place::Battle, whims_));
    GoHome();
    Take(DrawShortCut(game_.game().gameMode() == GameMode::Normal ? Place::Home : Place::Event, whims_));
}

void Monkey::Take(const ShortCut& commands)
{
    for (const std::string& command : commands) {
        Note(command);
        const Arguments words(command);
        if (words.command() == "run")
            Wait(float(words.Number(0)));
        else if (words.command() == "restart")
            Restart(false, host::TimeSpan::Hours(words.Number(0)));
        else if (words.command() == "check")
            CheckRestart();
        else if (words.command() == "pause")
            Pause(false, host::TimeSpan::Hours(words.Number(0)));
        else if (words.command() == "allow")
            faults_.Allow(words.Rest(0));
        else if (words.command() == "home")
            GoHome();
        else if (words.command() == "tap")
            TapNamed(words.Rest(0));
        else if (words.command() == "press")
            PressNamed(words.Rest(0));
        else if (words.command() == "fight")
            Fight(words);
        else if (words.command() == "spoil")
            Tamper(SpoilSavegame);
        else if (words.command() == "move")
            Tamper(RemoveUnlessInCloud);
        else
            Do(command);
    }
}

void Monkey::Do(const std::string& command)
{
    CheckMainGame(); // an event may have ended: then the command changes the main game
    try {
        game_.Do(command);
    } catch (const ecs::EcsError&) {
        throw;
    } catch (const std::exception& refusal) {
        Note(std::string("refused: ") + refusal.what());
    }
    if (!mainGame_.isLeft) mainGame_ = MainGameOf(game_.contexts()); // the command may have led back
}

/// Plays a short battle that `loser` loses, or begins one that the next actions play to the end.
void Monkey::Fight(const Arguments& loser)
{
    GoHome();
    TapNamed("StartMatchButton");
    Wait(2);
    if (!game_.game().isActiveBattle()) return;
    if (loser.size() == 0)
        siege_ = {host::clock().unscaledTime(), strongholdsHp()};
    else
        Take({"units enemy 0 1", "hurt player", "hurt enemy", "run 1", "slay", "run 1", "fell " + loser.Text(0),
              "run 3"});
}

double Monkey::strongholdsHp()
{
    double sum = 0;
    for (const bool isPlayer : {true, false})
        if (const GameEntity* base = TryGetBase(game_.game(), isPlayer)) sum += base->hp();
    return sum;
}

/// Taps on units that can be bought. Such a battle may take an hour, but something must change.
void Monkey::FightOn()
{
    constexpr double kPatience = 650; // seconds
    if (const double now = host::clock().unscaledTime(); now > siege_->since + kPatience) {
        const Siege before = std::exchange(*siege_, {now, strongholdsHp()});
        if (siege_->hp >= before.hp) Complain("the battle doesn't end");
    }
    std::vector<Button> units = buttons();
    std::erase_if(units, [](const Button& button) { return button.path.find("UnitBuyUiView") == button.path.npos; });
    if (units.empty()) units = buttons(); // a late answer of the shop covers them
    if (!units.empty()) Tap(units[size_t(whims_.Range(0, int32_t(units.size())))]);
    Wait(whims_.Range(0.f, 0.4f));
}

/// Each order of magnitude is equally likely.
float Monkey::DrawBetween(float least, float most) { return least * std::pow(most / least, whims_.Uniform01()); }

/// Calls `change` for each entry of the data folder while the game is closed.
void Monkey::Tamper(const std::function<void(const std::filesystem::path&)>& change)
{
    secondsBeforeThisRun_ += host::clock().unscaledTime();
    game_.Quit();
    for (const auto& entry : std::filesystem::directory_iterator(game_.dataFolder())) change(entry.path());
    game_.Restart();
    AwaitHomeScreen();
}

// ---- What it checks

/// True only when nothing covers the bottom bar.
bool Monkey::isAtHome()
{
    if (!IsMainScreenTypeOpen(game_.ui(), MainScreenType::Home) || game_.game().isBattleSession()) return false;
    if (!game_.ui().GetGroup(UiMatcher::TryStartBattle()).isEmpty()) return false;
    const host::Object* bar = game_.Find("BottomUiView/Home");
    const host::Object* touched = bar ? host::input().ButtonAt(RectOnScreen(*bar).center()) : nullptr;
    return touched && (touched == bar || touched->IsChildOf(*bar));
}

void Monkey::GoHome()
{
    constexpr int kMostTaps = 600; // long enough for a first battle, which can't be given up
    Note("looks for the way home");
    for (int taps = 0; !isAtHome(); ++taps) {
        if (taps == kMostTaps) Complain("no tap leads to the home screen");
        if (const std::optional<Button> button = ChooseButton(true)) Tap(*button);
        Wait(0.7f);
        CheckAllIsWell();
    }
}

/// A new run needs only what the player has, so everything else that the old run holds is a leak.
void Monkey::CheckRestart()
{
    constexpr int kSpareEntities = 400, kSpareObjects = 4000; // pools, and effects that still fly
    constexpr double kRounding = 0.002;                       // the stat tree skips smaller steps
    const auto entities = [&] { return game_.game().entityCount() + game_.ui().entityCount(); };
    GoHome();
    game_.game().autoBattleEntity()->isActive(false); // the next battle would bring coins meanwhile
    Wait(0.5f);
    if (game_.game().gameMode() != GameMode::Normal) return;
    // The next start may restore purchases, or bring those that wait for the servers' time.
    if (!game_.game().isIapServiceInitialized() || !host::outside().store.pending().empty()) return;
    const Amounts before = StandingOf(game_.game(), host::TimeSpan::Hours(1));
    const int oldEntities = entities(), oldObjects = CountObjects(host::scene().root());
    if (doServersKnow_) { // then a wrong clock must not lose anything, either
        SetClock();
        Wait(whims_.Range(0.f, 4.f));
    }
    if (game_.game().cloudSaveFeatureEntity()->isPending()) return; // the next start has other progress
    Restart(false, {});
    Wait(0.5f);
    if (game_.game().gameMode() != GameMode::Normal) return;
    Amounts after = StandingOf(game_.game(), {});
    for (const auto& [name, amount] : before)
        if (std::abs(after[name] - amount) > kRounding * std::max(1., amount))
            Complain(host::Format("a restart changes {0} from {1} to {2}", name, amount, after[name]));
    if (oldEntities > entities() + kSpareEntities || oldObjects > CountObjects(host::scene().root()) + kSpareObjects)
        Complain(host::Format("{0} entities and {1} objects were left over", oldEntities, oldObjects));
}

/// A story or a race must take nothing from the main game.
void Monkey::CheckMainGame()
{
    const MainGame before = std::exchange(mainGame_, MainGameOf(game_.contexts()));
    if ((!before.isLeft && !mainGame_.isLeft) || before.savegame != mainGame_.savegame) return;
    for (const auto& [name, amount] : before.amounts)
        if (mainGame_.amounts[name] < amount)
            Complain(host::Format("a story or a race changes the main game's {0} from {1} to {2}", name, amount,
                                  mainGame_.amounts[name]));
}

void Monkey::CheckFrame()
{
#ifndef __SANITIZE_ADDRESS__
    constexpr double kMostSeconds = 0.5; // of processor time, for up to 18 steps of a battle
    if (game_.processorSeconds() > kMostSeconds)
        Complain(host::Format("a frame took {0} s of processor time", game_.processorSeconds()));
#endif
}

void Monkey::CheckAllIsWell()
{
    CheckMainGame();
    ForActiveObjects(host::scene().root(), [](host::Object& object) {
        host::Text* label = object.get<host::Text>();
        if (!label) return;
        for (const std::string_view word : {"nan", "NaN", "inf", "Infinity"})
            if (HasWord(label->text(), word)) Complain(object.path() + " shows " + label->text());
    });
    if (!host::texts().missing().empty()) Complain("there is no text " + *host::texts().missing().begin());
    if (const std::string logged = faults_.Take(); !logged.empty()) Complain("the game logged: " + logged);
}
