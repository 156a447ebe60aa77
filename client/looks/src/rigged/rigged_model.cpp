/*
 * Builds one body from a shared BodySet and drives its clips, pose, held things and looks.
 * Two-legged bodies are cut into pieces that can be hidden and dyed one by one; four-legged ones
 * keep a single mesh in the place of the torso. The materials of the set serve all its bodies, so
 * whatever differs for one body goes into its nodes or into a copy. Veils and outlines are copies
 * of the meshes and are made anew when fading changes. Much of what is set is also remembered, so
 * that go_on_as can bring a new model into the state of an old one.
 */
#include "client/rigged/rigged_model.h"

#include <algorithm>

#include "../bodies/tint_coat.h"
#include "client/models/kit.h"
#include "core/log.h"
#include "scene/linear.h"
#include "scene/platform.h"

namespace {

constexpr float FOUR_LEGGED = 0.6f;  // as large, for the marks of a tint
constexpr float OVER_BONES = 1.12f;  // from the highest to the top of the head
constexpr float HANDS_UP = 1.2f, MOUTH_AHEAD = 0.3f;
constexpr Colour PALE{1, 0.92f, 0.85f, 0.65f};

std::size_t corners_of(const Mesh& mesh) {
    std::size_t count = 0;
    for (const Surface& surface : mesh.surfaces()) count += surface.positions.size();
    return count;
}

// The mesh that hangs on the bones, beside what these hold.
MeshNode& skin_on(const Skeleton& skeleton) {
    // Takes the first mesh among the children, so it must be called before a fire shell or pieces
    // are added. There has to be one, as the result isn't tested.
    const auto& all = skeleton.children();
    return static_cast<MeshNode&>(**std::find_if(
        all.begin(), all.end(), [](const auto& node) { return dynamic_cast<MeshNode*>(node.get()) != nullptr; }));
}

}  // namespace

RiggedModel::RiggedModel(std::shared_ptr<const BodySet> set, float size, const Posture::Bends& bends)
    : Node3D("Model"), _set(std::move(set)), _size(size), _scaled(add(_set->model->make())) {
    // Brings bodies of any modelled height to TALL * size: one modelled 3.6 high gets half the
    // scale of one of 1.8.
    _scaled.set_scale(size * TALL / _set->measures.height);
    _skeleton = _scaled.first<Skeleton>();
    if (!_set->shared_clips.empty()) _skeleton->clips.add_library(std::string(BodyClips::SHARED), _set->shared_clips);
    MeshNode& whole = skin_on(*_skeleton);
    // Has to come before _cut, which frees the whole mesh whose pose and bounds the fire takes
    // over.
    if (_set->fire_skin) _light(whole);
    if (!_set->is_four_legged)
        _cut(whole);
    else
        _pieces[BodyParts::TORSO] = &whole;
    if (_set->dyes) {
        whole.set_material(Kit::material());
        dress(_set->dyes->coat, _set->dyes->markings);
    }
    auto posture = std::make_shared<Posture>(_skeleton->rig(), bends);
    if (!posture->is_plain()) _skeleton->add_modifier(std::move(posture));
    play({BodyClip::IDLE, 1, 0});
}

// The clip goes over by its share and not by its seconds: 40 percent through the old one becomes
// 40 percent of the new one, even if the lengths differ. Holding still comes after that, since
// play does nothing on a held body, and before the wings, which ask for it.
void RiggedModel::go_on_as(const RiggedModel& before) {
    const ClipPlayer& clips = before._skeleton->clips;
    if (before._plays) {
        play({*before._plays, clips.speed(), 0});
        const float whole = before.length(*before._plays);
        if (whole > 0) _skeleton->clips.seek(clips.at() / whole * length(*before._plays));
    }
    hold_still(before._is_held);
    set_lying(before._lying != nullptr);
    set_on_wing(before._wings != nullptr);
    dress(before._shirt, before._pants);
    set_mud(before._mud);
    set_tint(before._tint);
    set_fade(before._fade);
    set_outlined(!before._outline.empty());
}

void RiggedModel::_cut(MeshNode& whole) {
    for (std::size_t i = 0; i < _pieces.size(); ++i) {
        _pieces[i] = &_skeleton->make<MeshNode>(_set->pieces[i], _set->paint);
        _pieces[i]->set_name(std::string(BodyParts::PIECES[i]));
        _pieces[i]->pose = whole.pose;
        _pieces[i]->set_bounds(whole.own_bounds());  // they are seen or not seen together
    }
    // Pose and bounds had to be taken over first; after this the reference must not be used again.
    whole.free_now();
    _tell_colours();
}

void RiggedModel::_light(const MeshNode& whole) {
    // A copy, because the values below depend on the scale and turn of this one body.
    const auto fire = std::static_pointer_cast<ShaderMaterial>(_set->fire->copy());
    // The columns of the inverse are the directions of the world as the mesh sees them, so back[1]
    // is the way up in its own space.
    const glm::mat3 to_world(whole.world_transform()), back = glm::inverse(to_world);
    const float scale = glm::length(to_world[1]);
    const glm::vec3 up = glm::normalize(back[1]);
    const Box& box = whole.mesh()->bounds();
    float low = 0, high = 0;
    // The three bits of the number choose low or high on x, y and z: 5 is high x, low y, high z.
    // All eight are needed, as up may lie aslant in the box.
    for (int corner = 0; corner < 8; ++corner) {
        const glm::vec3 at(corner & 1 ? box.high.x : box.low.x, corner & 2 ? box.high.y : box.low.y,
                           corner & 4 ? box.high.z : box.low.z);
        const float y = glm::dot(at, up) * scale;
        low = corner == 0 ? y : std::min(low, y);
        high = corner == 0 ? y : std::max(high, y);
    }
    fire->values.set("up", up);
    fire->values.set("side_a", glm::normalize(back[0]));
    fire->values.set("side_b", glm::normalize(back[2]));
    fire->values.set("mesh_scale", scale);
    fire->values.set("body_base", low);
    fire->values.set("body_height", std::max(high - low, 0.1f));
    if (Platform::current().debug_build())
        Log::line("fire shell: body %d vertices, shell %d", corners_of(*whole.mesh()), corners_of(*_set->fire_skin));
    MeshNode& shell = _skeleton->make<MeshNode>(_set->fire_skin, fire);
    shell.set_name("fire");
    shell.pose = whole.pose;
    shell.set_bounds(whole.own_bounds());
}

// --- Clips ---

void RiggedModel::play(const ClipChoice& choice) {
    const std::string& name = _set->clips.name(choice.clip);
    // An empty name means that the set lacks this clip, so what is playing goes on.
    if (name.empty() || _is_held) return;
    ClipPlayer& clips = _skeleton->clips;
    // A clip that already runs only gets its new speed, so callers may ask for it in each frame.
    // One that has ended starts again.
    if (_plays == choice.clip && clips.playing()) return clips.set_speed(choice.speed);
    _plays = choice.clip;
    clips.play(name, {choice.blend, choice.speed, BodyClips::loops(choice.clip)});
}

void RiggedModel::play_within(BodyClip clip, double seconds) {
    const float whole = length(clip);
    // Asked before play, which changes _plays. A second blow during the first must start over,
    // while play alone would only adapt the speed. A clip of 1.5 seconds in 0.5 runs at 3.
    const bool goes_on = _plays == clip && _skeleton->clips.playing();
    play({clip, whole > 0 ? whole / static_cast<float>(seconds) : 1});
    if (goes_on && !_is_held) _skeleton->clips.seek(0);
}

double RiggedModel::play_once(std::string_view shared_clip) {
    const std::string name = std::string(BodyClips::SHARED) + "/" + std::string(shared_clip);
    if (_is_held || !_skeleton->clips.play(name, {ClipChoice::BLEND, 1, false})) return 0;
    _skeleton->clips.seek(0);
    // What runs now is no BodyClip, so the next play has to start its clip and not take it for one
    // still going. The returned length is 0 if nothing was played.
    _plays.reset();
    return _skeleton->clips.length(name);
}

void RiggedModel::skip_to_end() { _skeleton->clips.seek(_plays ? length(*_plays) : 0); }

void RiggedModel::hold_still(bool on) {
    _is_held = on;
    on ? _skeleton->clips.pause() : _skeleton->clips.resume();
    // The wings beat by a modifier and not by a clip, so pausing the clips doesn't stop them.
    if (_wings) _wings->is_held = on;
}

// --- What changes its pose ---

template <class Modifier>
void RiggedModel::_change(std::shared_ptr<Modifier>& now, std::shared_ptr<Modifier> to) {
    // The old one has to leave the skeleton while its pointer is still there. With null as the new
    // one it is simply taken off.
    if (now) _skeleton->remove_modifier(*now);
    now = std::move(to);
    if (now) _skeleton->add_modifier(now);
}

void RiggedModel::set_lying(bool on) {
    if (on == (_lying != nullptr) || _set->lying_legs.turns.empty()) return;
    // The top is measured on the mesh as modelled, without the scale of this body, since RestPose
    // works in the space of the skeleton.
    _change(_lying, on ? std::make_shared<RestPose>(_skeleton->rig(), _set->lying_legs, _set->sleeping_arms,
                                                    _set->model->skinned().mesh->bounds().high.y)
                       : nullptr);
}

void RiggedModel::set_carrying(bool on) {
    if (on == (_carrying != nullptr) || _set->carrying_arms.turns.empty()) return;
    _change(_carrying, on ? std::make_shared<CarryPose>(_set->carrying_arms) : nullptr);
}

void RiggedModel::set_on_wing(bool on) {
    if (on == (_wings != nullptr) || _set->measures.wings.empty()) return;
    _change(_wings, on ? std::make_shared<WingBeat>(_skeleton->rig(), _set->measures.wings) : nullptr);
    // New wings have to be told of a hold that began before they were made.
    if (_wings) _wings->is_held = _is_held;
}

// --- What it holds ---

glm::mat4 RiggedModel::_rest_of(int bone) const {
    // Gathers the rest transforms from the bone to its root, then those of the nodes up to _scaled
    // but not its own. The result is in the units of the model, whatever the clips are doing.
    glm::mat4 at(1);
    for (; bone >= 0; bone = _skeleton->rig().bones()[static_cast<std::size_t>(bone)].parent)
        at = _skeleton->rig().bones()[static_cast<std::size_t>(bone)].rest.matrix() * at;
    for (const Node* node = _skeleton; node != &_scaled; node = node->parent())
        at = static_cast<const Node3D*>(node)->transform() * at;
    return at;
}

Node3D* RiggedModel::fasten(std::unique_ptr<Node3D> thing, std::string_view name, const glm::vec3& at, float yaw) {
    const int bone = _skeleton->bone(name);
    if (!thing || bone < 0) return nullptr;
    // The place is given in the space of the model at rest. Taking the bone's rest out of it makes
    // the thing sit there in the rest pose and follow the bone from then on.
    thing->set_transform(glm::inverse(_rest_of(bone)) * placement(at, {0, yaw, 0}, thing->scale()));
    auto* const follows = _skeleton->child<BoneNode>(name);
    Node3D& held = (follows ? *follows : *_skeleton->hold(bone)).add(std::move(thing));
    // A body that is partly clear needs its veil made anew, so that the new thing fades with it.
    if (_fade > 0) _renew_shells();
    return &held;
}

void RiggedModel::stand_beside(std::unique_ptr<Node3D> thing, const glm::vec3& at) {
    if (thing) _scaled.add(std::move(thing)).set_position(at);
}

std::optional<glm::vec3> RiggedModel::place_of(std::string_view name) const {
    const int bone = _skeleton->bone(name);
    return bone < 0 ? std::nullopt : std::optional(glm::vec3(_rest_of(bone)[3]));
}

// Gives the present place in the world with clips and modifiers, where place_of gives that of the
// rest pose inside the model.
std::optional<glm::vec3> RiggedModel::now_at(std::string_view name) const {
    const int bone = _skeleton->bone(name);
    return bone < 0 ? std::nullopt : std::optional(_skeleton->to_world(glm::vec3(_skeleton->place(bone)[3])));
}

float RiggedModel::crown() const {
    const glm::mat4 here =
        parent() ? glm::inverse(static_cast<const Node3D*>(parent())->world_transform()) : glm::mat4(1);
    // Leads into the space of the parent, so the model's own height and scale count and those of
    // the world don't.
    const glm::mat4 to_feet = here * _skeleton->world_transform();
    float top = 0;
    for (int bone = 0; bone < static_cast<int>(_skeleton->rig().bones().size()); ++bone)
        top = std::max(top, (to_feet * _skeleton->place(bone)[3]).y);
    return top * OVER_BONES;
}

glm::vec3 RiggedModel::bolt_origin(const Node3D& body) const {
    const glm::vec3 ahead = glm::normalize(glm::vec3(body.world_transform()[2]));
    // The shot leaves a little ahead of the mouth. A body whose mouth bone isn't found shoots from
    // HANDS_UP above its feet.
    if (const auto mouth = now_at(_set->measures.mouth_bone)) return *mouth + ahead * MOUTH_AHEAD * _size;
    return body.world_position() + glm::vec3(0, HANDS_UP * _size, 0);
}

// --- Looks ---

void RiggedModel::show(BodyParts::Piece piece, bool on) {
    // Four-legged bodies have only the torso, so the other pieces are null and the call does
    // nothing.
    if (_pieces[piece]) _pieces[piece]->set_visible(on);
}

int RiggedModel::triangles(BodyParts::Piece piece) const {
    std::size_t corners = 0;
    if (_pieces[piece])
        for (const Surface& surface : _pieces[piece]->mesh()->surfaces()) corners += surface.corner_count();
    return static_cast<int>(corners / 3);
}

void RiggedModel::dress(const Colour& shirt, const Colour& pants) {
    _shirt = shirt;
    _pants = pants;
    _tell_colours();
}

void RiggedModel::set_mud(float amount) {
    _mud = std::clamp(amount, 0.0f, 1.0f);
    _tell_colours();
}

void RiggedModel::_tell_colours() {
    // Animals without dyes keep the colours of their model.
    if (_set->is_four_legged && !_set->dyes) return;
    for (MeshNode* const piece : _pieces) {
        if (!piece) continue;
        // The tint carries the shirt and also the fade, so new clothes must not make a faded body
        // solid again. The trousers travel in custom, with the mud as its fourth number unless the
        // set is dyed.
        piece->tint = _shirt.with_alpha(1 - _fade);
        piece->custom =
            _set->dyes ? glm::vec4(_pants.r, _pants.g, _pants.b, 1) : glm::vec4(glm::vec3(to_linear(_pants)), _mud);
    }
}

void RiggedModel::set_fade(float fade) {
    fade = std::clamp(fade, 0.0f, 1.0f);
    if (fade == _fade) return;
    _fade = fade;
    _renew_shells();
}

// What copies the meshes follows them. All that is clear hides what lies behind it, so that no arm shows through.
void RiggedModel::_renew_shells() {
    const bool was_outlined = !_outline.empty();
    // Outline and veil go before the walk and the new cover, so that these meet only the real
    // meshes and don't copy copies.
    Outline3D::clear(_outline);
    Outline3D::clear(_veils);
    _scaled.walk([this](Node& node) {
        if (auto* const visual = dynamic_cast<Visual*>(&node)) visual->tint.a = 1 - _fade;
        return true;
    });
    // Only a partly clear body needs a veil: at 0 it is solid, at 1 there is nothing to see.
    if (_fade > 0 && _fade < 1) _veils = Outline3D::cover(_scaled, Outline3D::veil());
    if (was_outlined) set_outlined(true);
}

void RiggedModel::set_pale(bool on) {
    for (MeshNode* const piece : _pieces)
        if (piece) piece->flash = on ? PALE : PALE.with_alpha(0);
}

void RiggedModel::set_outlined(bool on, float grow, const Colour& colour) {
    // An outline that is already on stays as it is, so it has to be taken off before it can get
    // another width or colour.
    if (on == !_outline.empty()) return;
    if (on)
        _outline = Outline3D::apply(*_skeleton, grow, colour);
    else
        Outline3D::clear(_outline);
}

void RiggedModel::set_tint(const std::optional<TintLook>& look) {
    _tint = look;
    if (_set->is_four_legged) {
        TintCoat coat;
        coat.wear(look, FOUR_LEGGED);
        return coat.cover(*_pieces[BodyParts::TORSO]);
    }
    // Without a look the pieces go back to the paint that the set shares, which also ends an
    // earlier tint.
    auto paint = _set->paint;
    if (look) {
        const MeshNode& torso = *_pieces[BodyParts::TORSO];
        // How much larger the node's bounds are than the mesh as modelled: 1.8 against 180 gives
        // 0.01. Together with the scale this tells the shader the size of one unit of the mesh,
        // and the floors keep it above zero for flat meshes.
        const float unit =
            torso.own_bounds().size().y / std::max(_set->model->skinned().mesh->bounds().size().y, 1e-4f);
        // Copied before anything is set, or every body of the set would take on the tint.
        paint = std::static_pointer_cast<ShaderMaterial>(_set->paint->copy());
        TintCoat::tell(paint->values, *look);
        paint->values.set("tint_size", _size);
        paint->values.set("tint_on", 1);
        paint->values.set("tint_unit", std::max(unit * _scaled.scale().y, 1e-4f));
    }
    for (MeshNode* const piece : _pieces) piece->set_material(paint);
}
