/*
 * Reads the rig's JSON into clips, units, projectiles and effects, and samples clips into poses.
 * The constructor reads clips before units, because clips give the parts their numbers and units
 * keep pointers to clips. Signs and scales are converted while reading, so the sampling code needs
 * no conversion. To pose a puppet, TimeAt brings a time into the clip, then Apply or Add writes
 * the value of each channel into the pose.
 */
#include "host/world/rig.h"

#include "host/data/files.h"
#include "host/data/json.h"
#include "host/errors.h"

namespace host {
namespace {

constexpr std::string_view kFile = "art/world/rig.json";

using Ease = PuppetClip::Ease;
using Key = PuppetClip::Key;
using Range = Emitter::Range;

// Every ease gives 0 at 0 and 1 at 1, so a channel meets its keys exactly. At 0.5, Smooth and
// Linear give 0.5, In 0.25 and Out 0.75; Hold stays at 0 until the key's own time.
float Eased(Ease ease, float t)
{
    switch (ease) {
    case Ease::Smooth:
        return t * t * (3 - 2 * t);
    case Ease::Linear:
        return t;
    case Ease::In:
        return t * t;
    case Ease::Out:
        return 1 - (1 - t) * (1 - t);
    case Ease::Hold:
        return t < 1 ? 0 : 1;
    }
    return t;
}

Ease EaseNamed(const std::string& name)
{
    if (name == "smooth") return Ease::Smooth;
    if (name == "lin") return Ease::Linear;
    if (name == "in") return Ease::In;
    if (name == "out") return Ease::Out;
    if (name == "hold") return Ease::Hold;
    throw DataError("unknown ease \"" + name + "\"");
}

struct Measure {
    std::string_view name;
    float PartPose::*value;
    float factor; // converts the file's directions to ours
};
// An "r" of 30 becomes a turn of -30 and a "y" of 5 becomes -5. Scales and alpha have no direction
// to flip.
constexpr Measure kMeasures[] = {
    {"r", &PartPose::turn, -1},   {"x", &PartPose::x, 1},       {"y", &PartPose::y, -1},
    {"sx", &PartPose::scaleX, 1}, {"sy", &PartPose::scaleY, 1}, {"a", &PartPose::alpha, 1},
};

const Measure& MeasureNamed(const std::string& name)
{
    for (const Measure& measure : kMeasures)
        if (measure.name == name) return measure;
    throw DataError("unknown channel \"" + name + "\"");
}

std::vector<Key> ReadKeys(const Json& json, float factor)
{
    std::vector<Key> keys;
    for (const Json& key : json) {
        const float time = key.at(0);
        // Times must rise strictly, because Channel::At divides by the gap between two
        // neighbouring keys.
        if (!keys.empty() && time <= keys.back().time) throw DataError("keys out of order");
        keys.push_back({time, float(key.at(1)) * factor, key.size() > 2 ? EaseNamed(key[2]) : Ease::Smooth});
    }
    // Channel::At reads the first and the last key without checking that there are any.
    if (keys.empty()) throw DataError("a channel without keys");
    return keys;
}

// [50, -80] becomes {0.5, 0.8}.
Vec2 ReadPoint(const Json& json) { return Vec2{json.at(0), -float(json.at(1))} / kUnitsPerWorld; }
// A factor of -1 keeps the order of the ends: [30, 60] becomes -30 to -60, so `from` may be the
// greater one.
Range ReadRange(const Json& json, float factor = 1) { return {float(json.at(0)) * factor, float(json.at(1)) * factor}; }

Emitter ReadEmitter(const Json& json)
{
    Emitter emitter;
    emitter.sprite = "world/effects/" + json.at("s").get<std::string>();
    emitter.count = json.at("n");
    emitter.life = json.at("life");
    emitter.delay = json.value("delay", 0.f);
    emitter.direction = ReadRange(json.at("dir"), -1);
    emitter.speed = ReadRange(json.at("v"));
    emitter.gravity = json.at("g");
    emitter.size = ReadRange(json.at("size"));
    emitter.spin = json.value("spin", 0.f);
    // A width and a height rather than a point, so y keeps its sign here, unlike in ReadPoint.
    if (json.contains("area")) emitter.area = Vec2{json["area"].at(0), json["area"].at(1)} / kUnitsPerWorld;
    return emitter;
}

// std::less<> lets find take a string_view without building a string. The reference stays good for
// as long as the entry is in its map.
template <class T>
const T& Found(const std::map<std::string, T, std::less<>>& entries, std::string_view name, const char* kind)
{
    const auto entry = entries.find(name);
    if (entry == entries.end()) throw DataError(std::string(kFile) + ": no " + kind + " \"" + std::string(name) + '"');
    return entry->second;
}

} // namespace

// Holds the first value before the first key and the last one after the last. Between them it
// takes the first key that isn't earlier than `time` and comes from the one before: from 0 at 0 s
// to 10 at 1 s with In, 0.5 s gives 2.5.
float PuppetClip::Channel::At(float time) const
{
    if (time <= keys.front().time) return keys.front().value;
    for (size_t i = 1; i < keys.size(); ++i) {
        if (time > keys[i].time) continue;
        const Key &a = keys[i - 1], &b = keys[i];
        return Lerp(a.value, b.value, Eased(b.ease, (time - a.time) / (b.time - a.time)));
    }
    return keys.back().value;
}

// At 2.5 s, a clip of 1 s gives 0.5 when it loops and 1 when it doesn't. Expects a time that isn't
// negative: fmod keeps the sign.
float PuppetClip::TimeAt(float time) const { return loops ? std::fmod(time, length) : std::min(time, length); }

// Overwrites, so of two clips that move the same value the later call wins. The time isn't wrapped
// here: past the last key a channel just holds its value.
void PuppetClip::Apply(float time, Pose& pose) const
{
    for (const Channel& channel : channels) pose[channel.part].*channel.value = channel.At(time);
}

void PuppetClip::Add(float time, Pose& pose) const
{
    const PartPose rest;
    for (const Channel& channel : channels) {
        float& value = pose[channel.part].*channel.value;
        const float change = channel.At(time);
        // What rests at 1, scales and alpha, is multiplied; what rests at 0 is added. A scale of
        // 1.2 with a change of 0.5 gives 0.6, a turn of 10 with a change of 5 gives 15. A clip at
        // rest thus changes nothing.
        value = rest.*channel.value == 1 ? value * change : value + change;
    }
}

// Roles come first, so a unit can put its own clip behind a common name. The fallback asks the
// shared rig, so this mustn't be called while that rig is being constructed: rig() would enter its
// own initialisation again.
const PuppetClip& UnitRig::GetClip(std::string_view name) const
{
    for (const auto& [role, clip] : clips)
        if (role == name) return *clip;
    return rig().GetClip(name);
}

float UnitRig::pace() const
{
    const PuppetClip& walk = GetClip("walk");
    // The unit's stride already includes its scale, the clip's doesn't. With no stride of its own,
    // a clip stride of 0.8, a scale of 1.5 and a length of 0.6 s, the pace is 1.2 / 0.6 = 2.
    return (stride > 0 ? stride : walk.stride * scale) / walk.length;
}

Rect UnitRig::box() const { return {shadowCenter - shadowRadius, 0, 2 * shadowRadius, height}; }

Rig::Rig(std::string_view text)
{
    const Json json = ParseJson(text, kFile);
    std::string place; // for the error text
    // Notes the entry before reading it, so that the error text can name it, as in "clips.walk".
    const auto each = [&](const char* table, const auto& read) {
        for (const auto& [name, entry] : json.at(table).items()) {
            place = std::string(table) + "." + name;
            read(name, entry);
        }
    };
    try {
        each("clips", [&](const std::string& name, const Json& entry) {
            PuppetClip& clip = clips_[name];
            clip.name = name;
            clip.length = entry.at("len");
            clip.loops = entry.at("loop");
            if (entry.contains("hit")) clip.hit = float(entry["hit"]);
            // Without a stride, the clip's pace at scale 1 is length / length, one world unit a
            // second.
            clip.stride = entry.value("stride", clip.length);
            // The length must be above 0 because TimeAt and pace() divide by it.
            if (!(clip.length > 0) || clip.hit.value_or(0) > clip.length) throw DataError("impossible times");
            for (const auto& [partName, track] : entry.at("tracks").items()) {
                const auto known = std::find(parts_.begin(), parts_.end(), partName);
                // A new name gets the old size of the list as its number. It is worked out before
                // push_back, which may invalidate `known`.
                const auto part = uint8_t(known - parts_.begin());
                if (known == parts_.end()) parts_.push_back(partName);
                // Numbers 0 to 38 are for moved parts; 39 is kept for kStillPart, the last entry
                // of a pose.
                if (parts_.size() > kStillPart) throw DataError("too many kinds of parts");
                for (const auto& [channel, keys] : track.items()) {
                    const Measure& measure = MeasureNamed(channel);
                    clip.channels.push_back({part, measure.value, ReadKeys(keys, measure.factor)});
                }
            }
        });
        each("units", [&](const std::string& id, const Json& entry) {
            UnitRig& unit = units_[id];
            unit.id = id;
            unit.scale = entry.value("scale", 1.f);
            const float toWorld = unit.scale / kUnitsPerWorld;
            // Height and shadow must be set before the attack point, whose default comes from
            // box().
            unit.height = float(entry.at("height")) * toWorld;
            // Takes only the scale: unlike the height, it isn't divided by kUnitsPerWorld.
            unit.stride = entry.value("stride", 0.f) * unit.scale;
            unit.shadowCenter = float(entry.at("shadow").at(0)) * toWorld;
            unit.shadowRadius = float(entry["shadow"].at(1)) * toWorld;
            unit.projectile = entry.value("projectile", "");
            // Units that fight hand to hand strike at half their height, just in front of their feet.
            unit.attackPoint = entry.contains("attackPoint") ? ReadPoint(entry["attackPoint"]) * unit.scale
                                                             : Vec2{unit.box().right(), unit.height / 2};
            unit.throwPoint =
                entry.contains("throwPoint") ? ReadPoint(entry["throwPoint"]) * unit.scale : unit.attackPoint;
            if (entry.contains("aim")) {
                unit.aimPart = uint8_t(Part(entry["aim"].at(0).get<std::string>()));
                // Parts without a clip share one entry of the pose, so aiming one would turn them
                // all.
                if (unit.aimPart == kStillPart) throw DataError("no clip moves the part that aims");
                unit.aimAngle = entry["aim"].at(1);
            }
            // Map entries keep their address and clips_ is complete by now, so the pointers hold.
            // They point into this very Rig, which a copy of it would therefore still depend on.
            for (const auto& [role, name] : entry.at("clips").items())
                unit.clips.emplace_back(role, &GetClip(name.get<std::string>()));
        });
        each("projectiles", [&](const std::string& name, const Json& entry) {
            const std::string flight = entry.at("flight");
            // Only a bool is kept, so without this check a misspelt "arc" would fly straight.
            if (flight != "arc" && flight != "straight") throw DataError("unknown flight \"" + flight + '"');
            projectiles_[name] = {flight == "arc",          entry.at("speed"),
                                  entry.value("spin", 0.f), entry.value("glow", false),
                                  entry.at("hit"),          entry.value("muzzle", "")};
        });
        each("effects", [&](const std::string& name, const Json& entry) {
            // An empty list makes no entry, so Effect() throws for it as for an unknown name.
            for (const Json& emitter : entry) effects_[name].push_back(ReadEmitter(emitter));
        });
    } catch (const std::exception& error) {
        throw DataError(std::string(kFile) + ": " + place + ": " + error.what());
    }
}

const PuppetClip& Rig::GetClip(std::string_view name) const { return Found(clips_, name, "clip"); }
const UnitRig& Rig::Unit(std::string_view id) const { return Found(units_, id, "unit"); }
const ProjectileRig& Rig::Projectile(std::string_view name) const { return Found(projectiles_, name, "projectile"); }
const Recipe& Rig::Effect(std::string_view name) const { return Found(effects_, name, "effect"); }

// An unknown name isn't an error here: it gets the entry that no channel writes to.
size_t Rig::Part(std::string_view name) const
{
    const auto known = std::find(parts_.begin(), parts_.end(), name);
    return known == parts_.end() ? kStillPart : size_t(known - parts_.begin());
}

const Rig& rig()
{
    // Built once, at the first call. If reading throws, nothing is kept and the next call tries
    // again.
    static const Rig shared = [] {
        const std::optional<std::string> text = ReadFile(AssetPath(kFile));
        if (!text) throw DataError(std::string(kFile) + " is missing");
        return Rig(*text);
    }();
    return shared;
}

} // namespace host
