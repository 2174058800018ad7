// SummonStage: what happens around a result of the reveal. The rarer it is, the darker the screen before it, and the
// more light, sparks and shaking after it.
#pragma once

#include "ecs/enums.h"
#include "host/widgets/image.h"
#include "ui/confetti.h"
#include "ui/motion.h"

class SummonEntryAnimationView;

class SummonStage final : public host::Behaviour, public host::ILateFrame {
public:
    /// Darkens the screen before the entry appears.
    void Await(const SummonEntryAnimationView& entry);
    /// The entry has reached its place. `size`: of its card, as a part of the normal size.
    void Celebrate(const SummonEntryAnimationView& entry, float size, bool muted);
    /// The lights stay where their cards are.
    void OnLateFrame() override;

private:
    void Light(const SummonEntryAnimationView& entry, float size);

    host::Child<host::Object> table_{*this, "Table"};
    host::Child<host::Object> lights_{*this, "Lights"};
    host::Child<host::Image> darkness_{*this, "Darkness"};
    host::Child<host::Image> flash_{*this, "Flash"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
    std::vector<std::pair<host::Object*, const host::Object*>> lit_; // a light and its entry
    Rarity celebrated_ = Rarity::Common;                             // with the last flash
    Motion darkening_;
    Motion flashing_;
    Motion trembling_;
};
