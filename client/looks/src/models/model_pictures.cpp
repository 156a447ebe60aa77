/*
 * Finds the picture paths that models need and keeps one shared texture for each path. Both get
 * and keep fill the same map, so a texture read ahead is found by later calls to get. The map has
 * no lock, so calls from different threads must not overlap.
 */
#include "client/models/model_pictures.h"

#include <map>

#include "core/far_file.h"
#include "core/files.h"
#include "core/lists.h"
#include "core/text.h"
#include "rules/things/kinds.h"

namespace {

std::map<std::string, std::shared_ptr<Texture>>& pictures() {
    static std::map<std::string, std::shared_ptr<Texture>> kept;
    return kept;
}

// One that has to be fetched shows as soon as it is there.
std::shared_ptr<Texture> load(const std::string& path) {
    if (!is_far_file(path)) return Texture::load(path);
    const auto late = std::make_shared<Texture>();
    late->sampling = Texture::Sampling::MIPMAPPED;
    bring_far_file(path, [late, path] {
        // The callback shares ownership of the texture already handed out and fills that same
        // object, so its holders see the picture arrive. If loading fails, it stays as it was.
        if (const auto come = Texture::load(path)) late->set_picture(come->picture());
    });
    return late;
}

}  // namespace

std::string ModelPictures::of_rug(std::string_view model) {
    constexpr std::string_view FOLDER = "objects/", RUGS = "objects/rugs/";
    // Only the first folder is cut off: "objects/rugs/red" gives "rugs/red.png".
    return model.starts_with(RUGS) ? Text::format("%s.png", model.substr(FOLDER.size())) : "";
}

std::string ModelPictures::around_room(std::string_view kind) {
    const std::string& name = text_of(Kinds::row(kind).enclosure["backdrop"], "surround");
    return name.empty() ? "" : Text::format("ground/%s.jpg", name);
}

std::vector<std::string> ModelPictures::wanted() {
    std::vector<std::string> all = {"effects/cards.png"};
    for (const std::string& kind : Kinds::all_kinds())
        for (const std::string& path : {of_rug(Kinds::row(kind).model), around_room(kind)})
            if (!path.empty() && GameFiles::exists(path)) add_once(all, path);
    return all;
}

bool ModelPictures::exists(const std::string& path) {
    return !path.empty() && (pictures().contains(path) || GameFiles::exists(path) || is_far_file(path));
}

std::shared_ptr<Texture> ModelPictures::get(const std::string& path) {
    const auto known = pictures().find(path);
    if (known != pictures().end()) return known->second;
    // A null result is kept too, so a path that failed to load is not tried again.
    return pictures()[path] = path.empty() ? nullptr : load(path);
}

void ModelPictures::keep(const std::string& path, std::shared_ptr<Texture> read) {
    // An entry already there wins, so a texture that get has handed out is not replaced by a
    // second one.
    pictures().try_emplace(path, std::move(read));
}
