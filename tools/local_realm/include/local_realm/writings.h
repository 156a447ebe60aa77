// What the makers of the world have written of its people: their quests, their talks, and who lives there.
#pragma once

#include <optional>
#include <string>

#include "core/value.h"
#include "local_realm/world.h"
#include "rules/wire/content.h"

struct Writings {
    Value quests;  // by id
    Value talks;   // by who holds them
    Value people;

    // A file that is missing is empty. One that can't be meant ends the program with a sentence, as the game's own
    // tables do.
    static Writings read(const std::string& folder, const World& world);

    std::optional<Content::LooseEnd> loose_end(const World& world) const;
};
