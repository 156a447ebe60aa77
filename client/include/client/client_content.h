// The game's tables for a program that shows them: they name models, faces and looks, which only the client knows.
#pragma once

#include <optional>

#include "rules/wire/content.h"

namespace ClientContent {

void load();  // as `Content::load`
std::optional<Content::LooseEnd> loose_end();

}  // namespace ClientContent
