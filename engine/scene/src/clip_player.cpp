#include "scene/clip_player.h"

#include <algorithm>
#include <cmath>

void ClipPlayer::add_library(std::string name, ClipLibrary clips) {
    _libraries.emplace_back(std::move(name), std::move(clips));
}

std::vector<std::string> ClipPlayer::names() const {
    std::vector<std::string> names;
    for (const auto& [library, clips] : _libraries)
        for (const auto& clip : clips) names.push_back(library.empty() ? clip->name : library + "/" + clip->name);
    return names;
}

std::shared_ptr<const Clip> ClipPlayer::_find(std::string_view name) const {
    for (const auto& [library, clips] : _libraries) {
        std::string_view rest = name;
        if (!library.empty()) {
            if (rest.size() <= library.size() || !rest.starts_with(library) || rest[library.size()] != '/') continue;
            rest.remove_prefix(library.size() + 1);
        }
        for (const auto& clip : clips)
            if (clip->name == rest) return clip;
    }
    return nullptr;
}

const Clip* ClipPlayer::find(std::string_view name) const { return _find(name).get(); }

float ClipPlayer::length(std::string_view name) const {
    const Clip* const clip = find(name);
    return clip ? clip->length : 0;
}

bool ClipPlayer::playing() const { return !_layers.empty() && !_layers.back().done; }

bool ClipPlayer::play(std::string_view name, const How& how) {
    const std::shared_ptr<const Clip> clip = _find(name);
    if (!clip) return false;
    if (playing() && _layers.back().clip == clip) {
        _layers.back().speed = how.speed;
        _layers.back().loops = how.loops;
        return true;
    }
    constexpr std::size_t MOST_LAYERS = 4;
    if (how.blend <= 0) _layers.clear();
    if (_layers.size() == MOST_LAYERS) _layers.erase(_layers.begin());
    Layer& layer = _layers.emplace_back();
    for (const Clip::Track& track : clip->tracks) layer.bones.push_back(_rig->find(track.bone));
    layer.near.resize(layer.bones.size());
    layer.time = how.speed < 0 ? clip->length : 0;
    layer.speed = how.speed;
    layer.blend = _layers.size() > 1 ? how.blend : 0;
    layer.loops = how.loops;
    layer.clip = clip;
    _current = name;
    return true;
}

void ClipPlayer::seek(float seconds) {
    if (_layers.empty()) return;
    Layer& layer = _layers.back();
    layer.time = std::clamp(seconds, 0.0f, layer.clip->length);
    layer.done = false;
}

void ClipPlayer::set_speed(float speed) {
    if (!_layers.empty()) _layers.back().speed = speed;
}

void ClipPlayer::advance(double seconds) {
    if (_paused || _layers.empty()) return;
    const auto passed = static_cast<float>(seconds);
    bool just_ended = false;
    for (Layer& layer : _layers) {
        layer.shown += passed;
        if (layer.done) continue;
        layer.time += passed * layer.speed;
        const float length = layer.clip->length;
        if (layer.time >= 0 && layer.time < length) continue;
        if (layer.loops && length > 0) {
            layer.time -= std::floor(layer.time / length) * length;
        } else if (layer.speed != 0) {
            layer.time = std::clamp(layer.time, 0.0f, length);
            layer.done = true;
            just_ended = &layer == &_layers.back();
        }
    }
    // What lies below one that has come in whole is no longer seen.
    std::size_t whole = _layers.size() - 1;
    while (whole > 0 && _layers[whole].shown < _layers[whole].blend) --whole;
    _layers.erase(_layers.begin(), _layers.begin() + static_cast<std::ptrdiff_t>(whole));
    if (just_ended) ended(std::string(_current));
}

void ClipPlayer::pose(std::vector<BonePlace>& places) const {
    const auto& bones = _rig->bones();
    places.resize(bones.size());
    for (std::size_t i = 0; i < bones.size(); ++i) places[i] = bones[i].rest;
    for (std::size_t i = 0; i < _layers.size(); ++i) {
        const Layer& layer = _layers[i];
        const float share = layer.shown < layer.blend ? layer.shown / layer.blend : 1;
        _apply(layer, places, share);
    }
}

void ClipPlayer::_apply(const Layer& layer, std::vector<BonePlace>& places, float share) const {
    const bool whole = share >= 1;
    std::vector<BonePlace>& own = whole ? places : _own;
    if (!whole) own.resize(places.size());
    if (!whole || &layer != &_layers.front())
        for (std::size_t i = 0; i < own.size(); ++i) own[i] = _rig->bones()[i].rest;
    for (std::size_t i = 0; i < layer.bones.size(); ++i) {
        if (layer.bones[i] < 0) continue;
        BonePlace& place = own[static_cast<std::size_t>(layer.bones[i])];
        const Clip::Track& track = layer.clip->tracks[i];
        const glm::vec4 value = track.at(layer.time, layer.near[i]);
        switch (track.what) {
            case Clip::Track::POSITION:
                place.position = glm::vec3(value);
                break;
            case Clip::Track::TURN:
                place.turn = glm::quat(value.w, value.x, value.y, value.z);
                break;
            case Clip::Track::SCALE:
                place.scale = glm::vec3(value);
                break;
        }
    }
    if (whole) return;
    for (std::size_t i = 0; i < places.size(); ++i) {
        places[i].position = glm::mix(places[i].position, own[i].position, share);
        places[i].scale = glm::mix(places[i].scale, own[i].scale, share);
        const glm::quat to = glm::dot(places[i].turn, own[i].turn) < 0 ? -own[i].turn : own[i].turn;
        places[i].turn = glm::normalize(places[i].turn * (1 - share) + to * share);
    }
}
