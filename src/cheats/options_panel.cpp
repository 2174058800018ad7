// Options panel: the cheats as a list, over everything else.
#include "cheats/cheats.h"
#include "cheats/time_cheat.h"
#include "host/engine.h"
#include "host/scene/template.h"
#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/toggle.h"

namespace {

class CheatRowView final : public host::Behaviour {
public:
    // To be called once for each row, since every call adds another listener to the button. The
    // contexts are kept by reference and have to outlive the row.
    void Show(Contexts& contexts, const Cheat& cheat, std::function<void()> closePanel)
    {
        object().SetName(cheat.title);
        title_->SetText(cheat.title);
        note_->SetText(cheat.note);
        note_->object().SetActive(!cheat.note.empty());
        opens_->SetActive(cheat.kind == Cheat::Kind::Opens);
        acts_->SetActive(cheat.kind == Cheat::Kind::Acts);
        toggle_->object().SetActive(cheat.kind == Cheat::Kind::Switches);
        // Keeps a copy of the cheat, so the row doesn't depend on the list it was made from. It is
        // stored because other rows call it too, after their own click.
        showState_ = [this, &contexts, cheat](bool animated) {
            // Cheats that aren't switches have no `isOn`, and their hidden toggle is left alone.
            if (cheat.isOn) toggle_->SetState(cheat.isOn(contexts), animated);
        };
        showState_(false);
        button_->AddClickListener([this, &contexts, cheat, closePanel] {
            // The order matters: the cheat runs, then the rows are read again, and closing comes
            // last because it destroys the panel that this row is part of.
            cheat.run(contexts);
            // The cheat may have changed other switches.
            for (const CheatRowView* row : object().parent()->findAll<CheatRowView>()) row->showState_(true);
            if (cheat.kind == Cheat::Kind::Opens) closePanel();
        });
    }

private:
    std::function<void(bool animated)> showState_;
    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Text> title_{*this, "Title"};
    host::Child<host::Text> note_{*this, "Note"};
    host::Child<host::Object> opens_{*this, "Opens"};
    host::Child<host::Object> acts_{*this, "Acts"};
    host::Child<ColoredToggle> toggle_{*this, "Toggle"};
};

class DeveloperOptionsView final : public host::Behaviour {
public:
    void Show(Contexts& contexts, const std::vector<CheatSection>& sections)
    {
        // Each row gets a copy of this too, to close the panel after a cheat that opens something.
        const auto close = [this] { object().Destroy(); };
        closeButton_->AddClickListener(close);
        for (const CheatSection& section : sections) {
            Add("kit/heading").find<host::Text>()->SetText(section.title);
            for (const Cheat& cheat : section.cheats)
                Add("cheats/cheat_row").get<CheatRowView>()->Show(contexts, cheat, close);
        }
    }

private:
    host::Object& Add(std::string_view id) { return host::Instantiate(*host::FindTemplate(id), rows_.get()); }

    host::Child<PrismButton> closeButton_{*this, "CloseButton"};
    host::Child<host::Object> rows_{*this, "List/Content"};
};

HOST_BEHAVIOUR(CheatRowView);
HOST_BEHAVIOUR(DeveloperOptionsView);

class CheatKeys final : public host::Behaviour, public host::IShortcuts {
public:
    CheatKeys(Contexts& contexts, std::vector<CheatSection> cheats) : contexts_(contexts), cheats_(std::move(cheats)) {}

private:
    void OnShortcut(const host::Key& key) override
    {
        // The panel may also have been closed by its button or by a cheat, so the reference is
        // asked each time and no flag is kept.
        host::Object* open = panel_.get();
        if (open && (key.name == "F1" || key.name == "F2")) return open->Destroy(); // what F2 opens lies below
        // Until the app's systems are initialized, F1 does nothing, since the cheats work on what
        // those set up.
        if (key.name != "F1" || !contexts_.app.isAppSystemsInitialized()) return;
        host::Object& panel = host::Instantiate(*host::FindTemplate("DeveloperOptionsView"), nullptr);
        panel.get<DeveloperOptionsView>()->Show(contexts_, cheats_);
        panel_ = panel;
    }

    Contexts& contexts_;
    // Made once at the start; each opening builds new rows from it.
    const std::vector<CheatSection> cheats_;
    host::ObjectRef panel_;
};

} // namespace

void CheatInitSystem::Initialize()
{
    if (!host::engine().options().debugBuild) return;
    // Behind the check above: a game started without the debug option ignores a saved offset.
    ApplyTimeCheat();
    host::Object::Create("CheatKeys").Add<CheatKeys>(contexts, allCheats());
}
