/*
 * Reads pictures from the sky folder and holds them by name until the program ends, so that keep
 * can put in beforehand what get would otherwise read on demand.
 */
#include "sky_pictures.h"

#include <map>
#include <string>
#include <utility>

#include "core/log.h"

static auto& read_pictures() {
    static std::map<std::string, std::shared_ptr<Texture>, std::less<>> pictures;
    return pictures;
}

std::shared_ptr<Texture> SkyPictures::read(std::string_view name) {
    return Texture::load(std::string("sky/").append(name), Texture::Sampling::LINEAR, Texture::Edge::REPEAT);
}

void SkyPictures::keep(std::string_view name, std::shared_ptr<Texture> picture) {
    // emplace leaves a name that is already there as it is.
    read_pictures().emplace(name, std::move(picture));
}

std::shared_ptr<Texture> SkyPictures::get(std::string_view name) {
    const auto known = read_pictures().find(name);
    if (known != read_pictures().end()) return known->second;
    auto picture = read(name);
    if (!picture) Log::warning("the sky lacks %s", name);
    // A null is kept too, so a lacking picture is sought and logged once.
    return read_pictures().emplace(name, std::move(picture)).first->second;
}
