#include "config/effects.h"

std::span<const host::Variant<IEffect>> IEffect::Variants()
{
    using V = host::Variant<IEffect>;
    static constexpr V kVariants[] = {V::Of<ExplodeEffect>("ExplodeComponent"), V::Of<FreezeEffect>("FreezeComponent"),
                                      V::Of<BurnEffect>("BurnComponent")};
    return kVariants;
}
