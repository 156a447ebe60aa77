/*
 * Loads what the bodies of one set have in common, which is the model, clips, paint, cut pieces
 * and measures, and keeps it by name. The loading is cut into steps: get runs them in one go,
 * prepare spreads them over frames, and both leave their result in the same map. The first step
 * reads the model and meta.json, on which the later ones build, so their order is fixed. A set
 * that can't be read is kept as null and isn't tried again until read_again empties the map.
 */
#include "client/rigged/body_set.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "scene/work.h"

namespace {

// Shared clips, of which the first moment counts.
constexpr std::string_view LYING = "A_TPose", FOLDED = "Idle_Calm", CARRYING = "Driving";

float number(const Value& from, std::string_view key, float otherwise) {
    return static_cast<float>(real_of(from, key, otherwise));
}

// Kept for the whole run, also what isn't there.
ClipLibrary shared_clips(const std::string& library) {
    // Held while the file is read too, so that a second caller for the same library waits and then
    // finds it instead of reading it again.
    static std::mutex mutex;
    static std::map<std::string, ClipLibrary> known;
    const std::lock_guard only(mutex);
    // This puts an empty library in place before the file is read. If the reading fails, the empty
    // one stays, so the warning comes once and later calls return at once.
    const auto [place, is_new] = known.try_emplace(library);
    if (!is_new) return place->second;
    const std::string path = Text::format("client/bodies/clips/%s.glb", library);
    const auto file = GameFiles::read(path);
    const auto model = file ? Model::read(*file, path) : nullptr;
    if (model)
        place->second = model->clips();
    else
        Log::warning("no shared clips at %s", path);
    return place->second;
}

std::shared_ptr<Texture> noise() {
    static const auto made =
        Texture::make(seamless_noise(128, 4, 1, 7), Texture::Sampling::LINEAR, Texture::Edge::REPEAT);
    return made;
}

// One file or one heavy piece of work in each step, so that it fits between frames where nothing can run beside them.
class Reading {
public:
    explicit Reading(std::string_view set) : _set(std::make_shared<BodySet>()) { _set->name = set; }

    bool step() {  // whether there is more
        // The order matters: _read_model fills _about and _body for all the others, and _paint
        // makes the material into which _paint_mask puts its picture.
        constexpr void (Reading::* STEPS[])() = {&Reading::_read_model, &Reading::_read_clips, &Reading::_paint,
                                                 &Reading::_paint_mask, &Reading::_split,      &Reading::_set_on_fire};
        (this->*STEPS[_done++])();
        // A failed first step has reset _set, and this ends the run there, since the later steps
        // use _set without a test. Otherwise the sixth call is the last, as 6 < 6 is false.
        return _set && _done < std::size(STEPS);
    }
    std::shared_ptr<const BodySet> result() const { return _set; }

private:
    std::string _path(std::string_view file) const { return BodySets::folder_of(_set->name) + std::string(file); }

    void _read_model() {
        const std::string path = _path(_set->name + ".glb");
        const auto file = GameFiles::read(path);
        _set->model = file ? Model::read(*file, path) : nullptr;
        _body = _set->model ? _set->model->skinned() : Model::Skinned();
        // Without a skinned mesh there is nothing to pose or cut. The reset makes result() null,
        // which the callers keep as the mark of a failed set.
        if (!_body.mesh) {
            Log::error("body_set: %s has no body with bones", path);
            _set.reset();
            return;
        }
        // Without a readable meta.json _about stays an empty Value, and what is read from it below
        // falls back to the defaults.
        if (const auto text = GameFiles::read(_path("meta.json"))) _about = Json::read(*text).value_or(Value());
        _set->is_four_legged = text_of(_about, "profile") == "quadruped";
        _set->measures = BodyMeasures::read(_about["rig"]);
        _set->bends = Posture::resolve(_about["posture"]);
        // Has to come after resolve, since it replaces the bend that the posture gave to the head.
        // 0 counts as not told and leaves that bend alone.
        if (const float lift = number(_about, "headLift", 0); lift != 0) _set->bends["Head"] = lift;
        // The floor of 0.1 keeps the speed finite when RiggedModel::play_within divides the length
        // of the clip by these seconds.
        _set->attack_seconds = std::max(number(_about, "attackSeconds", _set->attack_seconds), 0.1f);
        _set->lies_for = std::max(number(_about, "lieSec", 0), 0.0f);
        const Value& dyes = _about["dyes"];
        const auto coat = Colour::from_hex(text_of(dyes, "coat")),
                   markings = Colour::from_hex(text_of(dyes, "markings"));
        // Both colours must be readable, or the animal keeps the material of its model.
        if (_set->is_four_legged && coat && markings) _set->dyes = {*coat, *markings};
    }

    void _read_clips() {
        const std::string& library = text_of(_about, "clipsFrom");
        if (!library.empty()) _set->shared_clips = shared_clips(library);
        _set->clips =
            BodyClips::read(_about, library.empty() ? _set->model->clips() : _set->shared_clips, !library.empty());
        // Takes the turns of the given bones at time 0 of a shared clip. If the set names no
        // library, or that has no such clip, the result is empty, and RiggedModel then leaves the
        // pose out.
        const auto sample = [this](std::string_view name, std::span<const std::string_view> bones) {
            for (const auto& clip : _set->shared_clips)
                if (clip->name == name) return HeldBones::sample(*_body.rig, *clip, 0, bones);
            return HeldBones();
        };
        _set->lying_legs = sample(LYING, HeldBones::LEGS);
        _set->sleeping_arms = sample(FOLDED, HeldBones::ARMS);
        _set->carrying_arms = sample(CARRYING, HeldBones::ARMS);
    }

    void _paint() {
        if (_set->is_four_legged) return;
        static const auto shader = Shader::load("shaders/tint_overlay.glsl", Shader::Kind::LIT, {"DRESSED"});
        // One black pixel stands in the mask's slot until _paint_mask has loaded a picture, and
        // for good if the set has none.
        static const auto undyed = Texture::make(Picture(1, 1, {0, 0, 0}));
        _set->paint = std::make_shared<ShaderMaterial>(shader);
        _set->paint->values.set("mask_tex", undyed);
        _set->paint->values.set("mud_top_y", _set->measures.hips);
        _set->paint->values.set("tint_unit", 1);
        _set->paint->values.set("tint_size", 1);
        _take_picture("albedo_tex", "albedo.png");
    }
    void _paint_mask() {
        if (_set->paint) _take_picture("mask_tex", "mask.png");
    }
    // A file that is missing or can't be loaded is passed over, so the value that was set before
    // stays. It needs _set->paint, hence the test in _paint_mask.
    void _take_picture(std::string_view name, std::string_view file) {
        if (!GameFiles::exists(_path(file))) return;
        if (auto picture = Texture::load(_path(file))) _set->paint->values.set(name, std::move(picture));
    }

    void _split() {
        if (!_set->is_four_legged) _set->pieces = BodyParts::split(*_body.mesh, *_body.rig);
    }

    void _set_on_fire() {
        if (text_of(_about, "effect") != "fire") return;
        static const auto shader = Shader::load("shaders/fire_shell.glsl", Shader::Kind::UNLIT);
        _set->fire_skin = BodyParts::closed(*_body.mesh);
        _set->fire = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
        _set->fire->values.set("noise_tex", noise());
        // The keys go to the shader as they are, so they must be the names of its values. Numbers
        // are passed on as numbers and texts as colours; a text that is no colour is dropped.
        for (const auto& [key, value] : _about["fire"].entries())
            if (value.is_number())
                _set->fire->values.set(key, value.as_real());
            else if (const auto colour = Colour::from_hex(value.as_text()))
                _set->fire->values.set(key, *colour);
    }

    std::shared_ptr<BodySet> _set;
    Value _about;
    Model::Skinned _body;
    std::size_t _done = 0;
};

using Known = std::map<std::string, std::shared_ptr<const BodySet>, std::less<>>;
Known& known() {
    static Known sets;
    return sets;
}

}  // namespace

BodyMeasures BodyMeasures::read(const Value& rig) {
    BodyMeasures made;
    // What is already in the field serves as the default, so a missing key leaves it as it was.
    const auto take = [](const Value& from, std::string_view key, float& to) { to = number(from, key, to); };
    take(rig, "height", made.height);
    take(rig, "hipsYMesh", made.hips);
    take(rig, "wade", made.wade);
    take(rig, "bar", made.bar);
    take(rig, "headY", made.head);
    take(rig["talk"], "top", made.top);
    take(rig["talk"], "bottom", made.bottom);
    take(rig["talk"], "face", made.face);
    // RiggedModel divides by this height to find its scale, so it must not be near zero.
    if (made.height <= 0.01f) made.height = 1.8f;
    if (made.bar <= 0) made.bar = 1;
    // Two numbers are enough, and the third is then 0. With fewer the shadow stays unset, and
    // RiggedCreature goes by the bounds of the model.
    if (const auto& sides = rig["shadow"].items(); sides.size() >= 2)
        made.shadow = {static_cast<float>(sides[0].as_real()), static_cast<float>(sides[1].as_real()),
                       sides.size() > 2 ? static_cast<float>(sides[2].as_real()) : 0};
    for (const Value& bone : rig["wings"].items()) made.wings.push_back(bone.as_text());
    made.head_bone = rig["headBone"].as_text(made.head_bone);
    made.hand_bone = rig["handBone"].as_text(made.hand_bone);
    made.mouth_bone = text_of(rig, "mouthBone");
    return made;
}

std::string BodySets::folder_of(std::string_view set) { return Text::format("client/bodies/%s/", set); }

// A set that was tried answers from the map, any other by whether its model file exists. So the
// answer can turn from true to false once the loading has failed.
bool BodySets::available(std::string_view set) {
    if (const auto found = known().find(set); found != known().end()) return found->second != nullptr;
    return !set.empty() && GameFiles::exists(folder_of(set) + Text::format("%s.glb", set));
}

std::shared_ptr<const BodySet> BodySets::get(std::string_view set) {
    if (!available(set)) return nullptr;
    // A null here can only be a new entry, as available has turned away the failed ones. The
    // reference stays good while other sets are added, since a map doesn't move its entries.
    auto& place = known()[std::string(set)];
    if (place) return place;
    Reading reading(set);
    while (reading.step()) {
    }
    return place = reading.result();
}

std::function<bool()> BodySets::prepare(std::string_view set, Node& owner, std::function<void()> done) {
    // An empty function tells the caller that there is nothing to wait for, be the set loaded,
    // failed or absent.
    if (!available(set) || known().contains(set)) return {};
    constexpr double ONE_STEP_MS = 0;
    const std::string name(set);
    work_in_steps<Reading>(
        owner, Reading(set), [](Reading& reading) { return reading.step(); },
        [name, done = std::move(done)](Reading& reading) {
            // If get has loaded the set in the meantime, its result stays and this one is dropped,
            // so that all bodies go on sharing one set.
            known().try_emplace(name, reading.result());
            if (done) done();
        },
        ONE_STEP_MS);
    return [name] { return known().contains(name); };
}

void BodySets::read_again() { known().clear(); }
