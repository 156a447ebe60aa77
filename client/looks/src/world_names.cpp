/*
 * Keeps name tags on a drawing layer of their own, which each camera can show or hide.
 */
#include "client/world_names.h"

bool WorldNames::is_name(const Node& node) {
    const auto* const visual = dynamic_cast<const Visual*>(&node);
    // Only a visual on this layer and no other counts.
    return visual && visual->layers == LAYER;
}

void WorldNames::show_on(Camera* camera, bool on) {
    // The camera's other layers stay as they are, and a null camera is ignored.
    if (camera) camera->layers = on ? camera->layers | LAYER : camera->layers & ~LAYER;
}

bool WorldNames::shown_on(const Camera* camera) { return camera && (camera->layers & LAYER) != 0; }
