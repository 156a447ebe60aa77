// Creatures with bones and clips of their own, from files. They see for themselves how their body moves along, and play
// what goes with it.
#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "client/models/model_parts.h"
#include "core/random.h"
#include "scene/skeleton.h"

class Animal : public Node3D, public ModelParts::Tall, public ModelParts::Carried {
public:
    // Nothing when the file isn't there.
    template <class Kind>
    static std::unique_ptr<Node3D> make(const Colour& coat) {
        auto body = ModelFile::open(Kind::FILE);
        return body.skeleton ? std::make_unique<Kind>(std::move(body), coat) : nullptr;
    }

    void lie_in_arms() override;

protected:
    struct ModelFile {
        std::unique_ptr<Node3D> root;
        Skeleton* skeleton = nullptr;
        static ModelFile open(const char* path);
    };

    Animal(ModelFile file, const Colour& coat);

    // What it has, over and over. One that plays already goes on.
    void _play(std::string_view clip, float blend, float speed = 1);
    void _play_from_anywhere(std::string_view clip);  // so that a flock doesn't move in step
    void _play_once(std::string_view clip, float blend) { _clips.play(clip, {.blend = blend}); }
    bool _die_by(std::string_view clip, bool at_once);
    void _rise_by(std::string_view clip, double seconds);
    bool _rises() const { return _clips.speed() < 0; }
    bool _plays(std::string_view clip) const { return _clips.current() == clip; }
    bool _has(std::string_view clip) const { return _clips.find(clip); }

    void _paint(const std::shared_ptr<Material>& material);

    glm::vec3 _moved();         // in the world, since it was last asked
    bool _holds_still() const;  // for a picture
    void _pose(float degrees);  // turned about the vertical, for one

    Node3D& _body;
    ClipPlayer& _clips;
    static Random& _chance();

private:
    std::optional<glm::vec3> _was_at;
};
