// A pigeon keeps to a height of its own in the air. When it has been still for a while it comes down: on the ledge of a
// roost, or else on the ground.
#pragma once

#include "animal.h"

class Pigeon final : public Animal, public ModelParts::Hovers {
public:
    static constexpr const char* FILE = "models/pigeon.glb";

    Pigeon(ModelFile file, const Colour& coat);

    float height() const override;
    void set_aloft(float height) override;

protected:
    void on_enter() override;
    void on_step(double seconds) override;

private:
    struct Perch {
        glm::vec3 at{0};
        float yaw = 0;  // in the world
        bool on_roost = false;
    };

    void _settle();
    void _hover(float seconds);
    void _go_to(const glm::vec3& place, float seconds);
    void _turn_to(float yaw, float share);
    void _show(bool sits);

    std::optional<Perch> _perch;
    std::optional<float> _held_at;  // as somebody's pet, or wings
    float _flies_at;
    float _rests = 0;  // for so many seconds
    bool _is_new = true;
};
