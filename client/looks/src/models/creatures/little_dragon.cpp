/*
 * Keeps a dragon in the air, flying over and over. Attack and death interrupt the flight, and the
 * ended signal takes it up again after an attack or after getting up, but not after a death.
 */
#include "little_dragon.h"

#include "client/models/kit.h"

namespace {

constexpr Colour EMBER{1, 0.36f, 0.08f};
constexpr float EMBER_ENERGY = 0.55f;

const std::shared_ptr<Material>& glowing() {
    static const std::shared_ptr<Material> made = [] {
        // A copy, since the ember values would otherwise show on everything that uses the kit's
        // material. All little dragons share it.
        const auto glows = std::static_pointer_cast<ShaderMaterial>(Kit::material()->copy());
        glows->values.set("ember", EMBER);
        glows->values.set("ember_energy", EMBER_ENERGY);
        return glows;
    }();
    return made;
}

}  // namespace

LittleDragon::LittleDragon(ModelFile file, const Colour& coat) : Animal(std::move(file), coat) {
    _body.set_scale(SCALE);
    // Measured after scaling, so that the shift centres the body as shown and puts its lowest
    // point at ALOFT_Y.
    const Box box = _body.bounds().moved(_body.transform());
    const glm::vec3 middle = box.centre();
    _body.set_position({-middle.x, ALOFT_Y - box.low.y, -middle.z});
    _height = ALOFT_Y + box.size().y;
    _paint(glowing());
    _play_from_anywhere(FLY);
    _clips.ended.connect([this](const std::string& clip) {
        if (clip == ATTACK || _rises()) _play(FLY, 0.15f);
    });
}

void LittleDragon::on_enter() {
    if (_holds_still()) _pose(0);
}

void LittleDragon::play_attack() { _play_once(ATTACK, 0.1f); }
bool LittleDragon::lie_down(bool at_once) { return _die_by(DEATH, at_once); }
void LittleDragon::get_up(double seconds) { _rise_by(DEATH, seconds); }
