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
    Matcher result = *this;
    Ids& ids = result.*list;
    for (const Matcher& single : singles) {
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
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
}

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

Entity* GroupBase::first() const
{
    for (Entity* member : members_)
        if (member) return member;
    return nullptr;
}

Entity* GroupBase::GetSingle(const Context& context) const
{
    if (size() > 1) throw EcsError("More than one " + context.name() + " entity is " + matcher_.Text(context));
    return first();
}

bool GroupBase::Join(Entity& entity)
{
    if (contains(entity)) return false;
    if (entity.slot() >= place_.size()) place_.resize(entity.slot() * 3 / 2 + 1);
    members_.push_back(&entity);
    place_[entity.slot()] = uint32_t(members_.size());
    return true;
}

bool GroupBase::Leave(Entity& entity)
{
    if (!contains(entity)) return false;
    members_[place_[entity.slot()] - 1] = nullptr;
    place_[entity.slot()] = 0;
    ++holes_;
    CloseHoles();
    return true;
}

void GroupBase::CloseHoles()
{
    if (visits_ > 0 || holes_ == 0 || holes_ <= 16 + size_t(size())) {
        if (holes_ == members_.size() && visits_ == 0) {
            members_.clear();
            holes_ = 0;
        }
        return;
    }
    size_t n = 0;
    for (Entity* member : members_) {
        if (!member) continue;
        members_[n++] = member;
        place_[member->slot()] = uint32_t(n);
    }
    members_.resize(n);
    holes_ = 0;
}

} // namespace ecs
