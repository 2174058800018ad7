// Matcher: which entities a group or a system looks at.
#pragma once

#include "ecs/entity.h"

#include <initializer_list>

namespace ecs {

/// Entities with all of some components, any of others and none of a third kind.
class Matcher {
public:
    Matcher() = default;
    static Matcher AllOf(std::initializer_list<Matcher> singles) { return Matcher().WithAll(singles); }
    static Matcher AnyOf(std::initializer_list<Matcher> singles) { return Matcher().WithAny(singles); }
    static Matcher One(ComponentId id);

    Matcher WithAll(std::initializer_list<Matcher> singles) const { return With(&Matcher::all_, singles); }
    Matcher WithAny(std::initializer_list<Matcher> singles) const { return With(&Matcher::any_, singles); }
    Matcher NoneOf(std::initializer_list<Matcher> singles) const { return With(&Matcher::none_, singles); }
    template <class... M>
    Matcher NoneOf(const M&... singles) const
    {
        return NoneOf({singles...});
    }

    bool Matches(const Entity& entity) const;
    bool operator==(const Matcher&) const = default;

    std::vector<ComponentId> mentioned() const;
    std::string Text(const Context& context) const; ///< "AllOf(Unit, Player).NoneOf(Dead)"

private:
    using Ids = std::vector<ComponentId>; // sorted, each once
    Matcher With(Ids Matcher::*list, std::initializer_list<Matcher> singles) const;

    Ids all_;
    Ids any_;
    Ids none_;
};

/// What the generated `GameMatcher::Dead` is: calling it gives the matcher of that component.
struct Single {
    ComponentId id;
    Matcher operator()() const { return Matcher::One(id); }
};

template <class... M>
Matcher AllOf(const M&... singles)
{
    return Matcher::AllOf({singles...});
}
template <class... M>
Matcher AnyOf(const M&... singles)
{
    return Matcher::AnyOf({singles...});
}

} // namespace ecs
