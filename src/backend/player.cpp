/*
 * Carries the player's name between the savegame, the game state and the input field, and decides
 * which names are acceptable. At the start the saved name goes into the game state; from then on,
 * a change there is written back by a reaction. The input view shortens the text while it is typed
 * and checks it at the end, then changes only the game state and leaves saving to that reaction.
 * The first online state is set here too.
 */
#include "backend/player.h"

#include "app/strings.h"
#include "ecs/bases.h"
#include "host/device.h"
#include "host/widgets/input_field.h"
#include "savegame/changes.h"
#include "savegame/records/savegame.h"
#include "ui/button.h"
#include "ui/view.h"

struct NameFilterConfig {
    std::vector<std::string> BadParts; ///< wherever they stand
    std::vector<std::string> BadWords; ///< only on their own: harmless names contain them
    std::vector<std::string> DomainEndings;
    // The highest number of punctuation signs that still passes: with 0, a single one is refused.
    int32_t MostPunctuation = 0;

    void Describe(host::Fields& f)
    {
        f("BadParts", BadParts)("BadWords", BadWords)("DomainEndings", DomainEndings);
        f("MostPunctuation", MostPunctuation);
    }
};

const NameFilterConfig& nameFilter() { return *host::LoadConfig<NameFilterConfig>("NameFilterConfig"); }

namespace {

// In UTF-16 units, not in characters or bytes; see CutPlayerName.
constexpr size_t kLongestPlayerName = 9;

/// In lower case, with digits and signs read as the letters that they imitate, and a blank for any other sign.
std::string SpelledOut(std::string_view name)
{
    // The two strings pair up by position, so they must stay equally long: 4 and @ both become a.
    constexpr std::string_view kSigns = "013457@$!", kLetters = "oieastasi";
    std::string text = ToLower(name);
    for (char& c : text) {
        if (const size_t sign = kSigns.find(c); sign != kSigns.npos) c = kLetters[sign];
        // Bytes from 0x80 up belong to longer UTF-8 characters and are kept. Testing this first
        // also keeps negative values away from islower. So "B4d_1" becomes "bad i".
        if (uint8_t(c) < 0x80 && !std::islower(c)) c = ' ';
    }
    return text;
}

bool IsOffensive(std::string_view name)
{
    const NameFilterConfig& filter = nameFilter();
    const auto holdsAny = [](const std::string& text, const auto& parts, const char* before, const char* after) {
        return std::ranges::any_of(parts,
                                   [&](const auto& part) { return text.find(before + part + after) != text.npos; });
    };
    // The blanks at both ends let the first and last word match like any other, since BadWords are
    // searched with a blank on each side.
    const std::string words = " " + SpelledOut(name) + " ";
    // Without blanks, a part is found even when spread out: "b.a.d" becomes "bad". The address
    // keeps its digits and signs, because spelling it out would turn the dot before a domain
    // ending into a blank.
    std::string letters = words, address = ToLower(name) + " ";
    std::erase(letters, ' ');
    // A slash ends the domain as the end of the name does, so an ending is also found in front of
    // a path.
    std::ranges::replace(address, '/', ' ');
    return holdsAny(letters, filter.BadParts, "", "") || holdsAny(words, filter.BadWords, " ", " ") ||
           holdsAny(address, filter.DomainEndings, ".", " ") ||
           std::ranges::count_if(name, [](uint8_t c) { return std::ispunct(c); }) > filter.MostPunctuation;
}

/// The part of the text that was typed into this name, at any place; the whole text if the name is no longer in it.
std::string_view WrittenInto(std::string_view name, std::string_view text)
{
    // Text that isn't longer than the name can't be the name with something inserted. Past this
    // line, the name's length is a valid index into the text.
    if (text.size() <= name.size()) return text;
    // The first difference is where typing began. For the name "Player" and the text "PlaXyer"
    // this is 3; the text ends with the remaining "yer", so the one extra byte "X" is returned.
    auto at = size_t(std::ranges::mismatch(name, text).in1 - name.begin());
    while (at > 0 && (text[at] & 0xC0) == 0x80) --at; // inside a character
    return text.ends_with(name.substr(at)) ? text.substr(at, text.size() - name.size()) : text;
}

struct PlayerNameSystem final : GameReaction, ecs::InitializeSystem {
    explicit PlayerNameSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::PlayerName())) {}
    void Initialize() override { game.ReplacePlayerName(game.gameSavegame()->PlayerSavegame.PlayerName); }
    void Execute(GameEntities) override
    {
        std::string& saved = game.gameSavegame()->PlayerSavegame.PlayerName;
        // Stores the name and compares the one it replaces. The name just loaded by Initialize is
        // equal, so it doesn't count as a change to the savegame.
        if (std::exchange(saved, game.playerName()) != game.playerName()) NoteChange(*app.savegame());
    }
};

struct PlayerOnlineCheckSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        constexpr double kRoundSeconds = 10;
        // Only asks whether the device has a connection, so at first a player counts as online
        // even if the server doesn't answer.
        game.ReplacePlayerOnline(host::device().reachability() != host::Reachability::None);
        game.playerOnlineEntity()->ReplaceTimer(kRoundSeconds);
        game.playerOnlineEntity()->isEndless(true);
    }
};

/// Has no OK button: the name counts when the player stops typing. After a refused name, the old one comes back.
class PlayerNameChangeUiView final : public UiPrismView {
    void Setup() override
    {
        field_->SetText(contexts().game.playerName());
        pen_->AddClickListener([this] { field_->Activate(); });
        field_->changed().Listen(object(), [this] { LimitLength(); });
        field_->ended().Listen(object(), [this] { Submit(); });
    }
    void OnStart() override { field_->Activate(); }

    /// A new game's name is longer than a player may type: the letters typed into it replace it.
    void LimitLength()
    {
        const std::string& name = contexts().game.playerName();
        std::string_view text = field_->text();
        // Only a name over the limit is replaced in this way; a shorter one can be edited as
        // usual.
        if (name != CutPlayerName(name)) text = WrittenInto(name, text);
        // Sets the text only if something was cut. A change reported for the shortened text then
        // finds nothing more to cut, so this can't go on endlessly.
        if (std::string cut = CutPlayerName(text); cut != field_->text()) field_->SetText(std::move(cut));
    }

    void Submit()
    {
        // The context is only used while the view is linked.
        if (!isLinked()) return;
        GameContext& game = contexts().game;
        const std::optional<std::string> name = AcceptedPlayerName(field_->text());
        // A new name is stored and answered with a punch, a refused one with a shake. The
        // unchanged name gets neither.
        if (name && *name != game.playerName()) {
            game.ReplacePlayerName(*name);
            // The previous motion is finished first, so that two don't work on the same field at
            // once.
            answer_.Complete();
            answer_ = host::PunchScale(field_->object(), 0.08f, 0.25f);
        } else if (!name) {
            answer_.Complete();
            answer_ = host::ShakeRotation(field_->object(), 0.3f, {.strength = 3, .vibrato = 20});
        }
        // Also shows an accepted name as it was stored, without outer or doubled blanks.
        field_->SetText(game.playerName());
    }

    host::Child<host::InputField> field_{*this, "NameField"};
    host::Child<PrismButton> pen_{*this, "PenButton"};
    Motion answer_;
};

class PlayerOnlineUiToggleView final : public UiPrismView {
    void Setup() override
    {
        Watch<IAnyPlayerOnlineListener>([this] { loading_->SetActive(!contexts().game.playerOnline()); });
    }
    host::Child<host::Object> loading_{*this, "Loading"};
};

HOST_BEHAVIOUR(PlayerNameChangeUiView);
HOST_BEHAVIOUR(PlayerOnlineUiToggleView);

} // namespace

std::string CutPlayerName(std::string_view typed)
{
    // Truncate counts characters but the limit is in UTF-16 units, and an emoji can take two. Nine
    // of those make 18 units, so the loop goes down to four, which make 8. It ends at the latest
    // with the empty text.
    size_t characters = kLongestPlayerName;
    while (Utf16Length(Truncate(typed, characters)) > kLongestPlayerName) --characters;
    return Truncate(typed, characters);
}

std::optional<std::string> AcceptedPlayerName(std::string_view typed)
{
    std::string name(Trim(typed));
    // Runs of blanks shrink to one: "a   b" becomes "a b".
    name.erase(std::unique(name.begin(), name.end(), [](char a, char b) { return a == ' ' && b == ' '; }), name.end());
    // Checked after trimming, so a name of blanks alone is refused as empty. The length isn't
    // checked here; the input view limits it while the player types.
    if (name.empty() || IsOffensive(name)) return {};
    return name;
}

PlayerFeature::PlayerFeature(Contexts& contexts)
{
    Add<PlayerNameSystem>(contexts);
    Add<PlayerOnlineCheckSystem>(contexts);
}
