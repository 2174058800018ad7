/*
 * Builds matchers from three lists of component ids and tests entities against them. With keeps
 * each list sorted and free of repeats, so matchers that name the same components in another order
 * compare equal.
 */
#include "ecs/matcher.h"

#include "ecs/context.h"

namespace ecs {

Matcher Matcher::One(ComponentId id)
{
    Matcher matcher;
    matcher.all_ = {id};
    return matcher;
}

Matcher Matcher::With(Ids Matcher::*list, std::initializer_list<Matcher> singles) const
{
    // Works on a copy: the matcher that it is called on stays as it was.
    Matcher result = *this;
    Ids& ids = result.*list;
    for (const Matcher& single : singles) {
        // Only what One returns passes here. An empty or already combined matcher throws, as its
        // lists can't be merged into a single one without changing their meaning.
        if (single.all_.size() != 1 || !single.any_.empty() || !single.none_.empty())
            throw EcsError("A matcher is built from matchers of one component each");
        ids.push_back(single.all_.front());
    }
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return result;
}

bool Matcher::Matches(const Entity& entity) const
{
    for (ComponentId id : all_)
        if (!entity.Has(id)) return false;
    for (ComponentId id : none_)
        if (entity.Has(id)) return false;
    // An empty any_ demands nothing, so a default matcher fits every entity.
    if (any_.empty()) return true;
    for (ComponentId id : any_)
        if (entity.Has(id)) return true;
    return false;
}

std::vector<ComponentId> Matcher::mentioned() const
{
    Ids ids = all_;
    ids.insert(ids.end(), any_.begin(), any_.end());
    ids.insert(ids.end(), none_.begin(), none_.end());
    std::sort(ids.begin(), ids.end());
    // An id that stands in several lists is returned once.
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
}

// Names come in the order of their ids, not as the caller wrote them. A matcher without components
// gives an empty text.
std::string Matcher::Text(const Context& context) const
{
    std::string text;
    const auto append = [&](const char* kind, const Ids& ids) {
        if (ids.empty()) return;
        if (!text.empty()) text += '.';
        text += kind;
        for (size_t i = 0; i < ids.size(); ++i) {
            text += i ? ", " : "(";
            text += context.components()[ids[i]].name;
        }
        text += ')';
    };
    append("AllOf", all_);
    append("AnyOf", any_);
    append("NoneOf", none_);
    return text;
}

} // namespace ecs
