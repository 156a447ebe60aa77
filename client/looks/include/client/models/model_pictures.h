// Pictures that models, rooms and effects are covered with: each is read once, and ahead where that can be.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "scene/texture.h"

namespace ModelPictures {

std::vector<std::string> wanted();  // by effects, and by all that the kinds' table knows
bool exists(const std::string& path);
std::shared_ptr<Texture> get(const std::string& path);  // nothing when there is none
void keep(const std::string& path, std::shared_ptr<Texture> read);

std::string of_rug(std::string_view model);      // empty for what is no rug
std::string around_room(std::string_view kind);  // empty without one

}  // namespace ModelPictures
