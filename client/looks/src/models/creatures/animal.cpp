/*
 * Wraps a model from a file as a creature: open finds its skeleton, the constructor takes over the
 * nodes and colours the meshes, and the helpers steer the skeleton's clips for the kinds built on
 * it. The constructor needs a skeleton, which make checks beforehand.
 */
#include "animal.h"

#include "client/models/item_jitter.h"
#include "client/models/kit.h"
#include "scene/model.h"

Animal::ModelFile Animal::ModelFile::open(const char* path) {
    ModelFile file{ModelShelf::make(path)};
    if (file.root)
        file.root->walk([&](Node& node) {
            if (!file.skeleton) file.skeleton = dynamic_cast<Skeleton*>(&node);
            // Returning false ends the walk, so the first skeleton found is the one used.
            return !file.skeleton;
        });
    return file;
}

Animal::Animal(ModelFile file, const Colour& coat)
    : Node3D("Creature"), _body(add(std::move(file.root))), _clips(file.skeleton->clips) {
    _body.set_name("Body");
    _paint(Kit::material());
    _body.walk([&](Node& node) {
        if (auto* const mesh = dynamic_cast<MeshNode*>(&node)) mesh->tint = coat;
        return true;
    });
}

void Animal::_paint(const std::shared_ptr<Material>& material) {
    _body.walk([&](Node& node) {
        if (auto* const mesh = dynamic_cast<MeshNode*>(&node)) mesh->set_material(material);
        return true;
    });
}

Random& Animal::_chance() {
    static Random chance(1);  // the same in each run, or films couldn't be made in parts
    return chance;
}

void Animal::_play(std::string_view clip, float blend, float speed) {
    if (!_plays(clip) || _clips.speed() != speed) _clips.play(clip, {blend, speed, true});
}

bool Animal::_die_by(std::string_view clip, bool at_once) {
    constexpr float BLEND = 0.05f;
    if (!_clips.play(clip, {.blend = at_once ? 0 : BLEND})) return false;
    // Jumps to the last frame, so that the body lies there already and isn't seen to fall.
    if (at_once) _clips.seek(_clips.length(clip));
    return true;
}

// Plays the clip backwards, stretched to the time given: 1.5 seconds of clip in 3 seconds is a
// speed of -0.5. _rises knows it by that sign.
void Animal::_rise_by(std::string_view clip, double seconds) {
    _clips.play(clip, {.speed = -_clips.length(clip) / static_cast<float>(seconds)});
}

void Animal::_play_from_anywhere(std::string_view clip) {
    _play(clip, 0);
    // The lower bound keeps the range from being empty when the clip has no length.
    _clips.seek(static_cast<float>(_chance().real(0, std::max(_clips.length(clip), 0.1f))));
}

glm::vec3 Animal::_moved() {
    // The first call has nothing to compare with and gives zero.
    const glm::vec3 at = world_position(), way = at - _was_at.value_or(at);
    _was_at = at;
    return way;
}

bool Animal::_holds_still() const { return marks[ItemJitter::HOLDS_STILL].as_bool(); }

void Animal::lie_in_arms() {
    _body.set_position(_body.position() - glm::vec3(0, bounds().low.y, 0));
    set_stepping(false);
}

void Animal::_pose(float degrees) {
    _body.set_yaw(glm::radians(degrees));
    _clips.seek(0);
    _clips.pause();
    set_stepping(false);
}
