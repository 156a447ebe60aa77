#include "client/world_names.h"

void WorldNames::show_on(Camera* camera, bool on) {
    if (camera) camera->layers = on ? camera->layers | LAYER : camera->layers & ~LAYER;
}

bool WorldNames::shown_on(const Camera* camera) { return camera && (camera->layers & LAYER) != 0; }
