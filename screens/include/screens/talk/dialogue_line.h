// What somebody says, and what the player may answer, as the area brings it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "client/bodies/entity_node.h"
#include "core/colour.h"
#include "core/value.h"

struct DialogueReply {
    std::string text;
    std::string kind{};       // of the thing that it names, whose picture stands beside it
    std::vector<int> pick{};  // elements, one of which pays for it; empty: it costs nothing, or nothing to choose

    static DialogueReply read(const Value& told);
};

struct DialogueLine {
    static constexpr const char* DEFAULT_BYE_LABEL = "Bye";

    EntityLook speaker;  // without a kind, nobody new speaks
    std::string name;    // "": it has no title
    Colour name_colour;
    std::string text;
    std::vector<DialogueReply> replies;
    std::string bye;
    Colour player_colour;  // of the replies' borders

    static DialogueLine read(const Value& told);

    // The kind's own colour goes before the one that is told.
    static Colour speaker_colour_of(std::string_view told, std::string_view kind);
    static Colour legible(Colour colour);  // on dark boxes
};
