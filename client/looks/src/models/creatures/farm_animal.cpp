/*
 * Chooses an animal's clip on each step from how far its body has moved since the last one.
 * Movement leads to walking or running, rest to standing with a graze now and then. An attack or
 * death sets _is_busy, which holds these choices back until the ended signal clears it.
 */
#include "farm_animal.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float PACE_FOLLOWS = 8, MOVES = 0.0005f;
constexpr float STOPS_AFTER = 0.2f;  // pauses between two steps are shorter
constexpr double FIRST_GRAZE[] = {4, 12}, NEXT_GRAZE[] = {8, 18};

}  // namespace

FarmAnimal::FarmAnimal(ModelFile file, const Colour& coat, const Settings& settings)
    : Animal(std::move(file), coat),
      _settings(settings),
      _grazes_in(static_cast<float>(_chance().real(FIRST_GRAZE[0], FIRST_GRAZE[1]))) {
    _play_from_anywhere(_settings.idle);
    _clips.ended.connect([this](const std::string& clip) {
        // A death that ran forwards leaves the animal busy, so it stays down; only the end of an
        // attack or of getting up frees it.
        if (clip != _settings.attack && !_rises()) return;
        _is_busy = false;
        _play(_settings.idle, 0.15f);
    });
    set_stepping(true);
}

void FarmAnimal::on_enter() {
    if (_holds_still()) _pose(-40);
}

void FarmAnimal::on_step(double frame) {
    const auto seconds = static_cast<float>(frame);
    const glm::vec3 way = _moved();
    const float moved = std::hypot(way.x, way.z);
    // Smooths the pace, so that uneven steps don't make the clips jerk. At 60 steps a second it
    // closes about 0.13 of the gap each time; the cap of 1 keeps a long step from overshooting.
    if (seconds > 0) _pace += (moved / seconds - _pace) * std::min(PACE_FOLLOWS * seconds, 1.0f);
    if (_is_busy) return;

    if (moved > MOVES) {
        _rests = 0;
        if (_pace > _settings.run_above && _has(_settings.run))
            return _play(_settings.run, 0.15f, _in_step(_settings.run_pace));
        return _play(_settings.walk, 0.15f, _settings.walk_rate * _in_step(_settings.walk_pace));
    }
    _rests += seconds;
    if (_rests < STOPS_AFTER) return;
    _grazes_in -= seconds;
    const bool grazes = _plays(_settings.idle_eating);
    if (_grazes_in <= 0 && _has(_settings.idle_eating)) {
        _grazes_in = static_cast<float>(_chance().real(NEXT_GRAZE[0], NEXT_GRAZE[1]));
        _play(grazes ? _settings.idle : _settings.idle_eating, 0.3f);
    } else if (!grazes) {
        _play(_settings.idle, 0.25f);
    }
}

// Larger animals cover more ground with the same clip, so the pace is divided by the size: at a
// pace of 1.5, a clip made for 1.5 plays at 2 on an animal of half size.
float FarmAnimal::_in_step(float own_pace) const {
    constexpr float SLOWEST = 0.4f, QUICKEST = 3;
    const float size = glm::length(glm::vec3(world_transform()[1]));
    return std::clamp(_pace / (own_pace * std::max(size, 0.01f)), SLOWEST, QUICKEST);
}

void FarmAnimal::play_attack() {
    if (!_has(_settings.attack)) return;
    _is_busy = true;
    _play_once(_settings.attack, 0.1f);
}

bool FarmAnimal::lie_down(bool at_once) {
    const bool dies = _die_by(_settings.death, at_once);
    // Only ever sets the flag: without a death clip, an attack under way stays busy.
    _is_busy |= dies;
    return dies;
}
void FarmAnimal::get_up(double seconds) { _rise_by(_settings.death, seconds); }
