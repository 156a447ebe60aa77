// The round signs by which spells are known, the marks that ride on them, and the colours of their kinds. Every picture
// is one texture for all who show it.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/colour.h"

class Node;
class Texture;

namespace SpellSigns {

Colour key_colour(std::string_view cast_key);
Colour colour_of(std::string_view spell);  // of its cast key

using Icon = std::shared_ptr<Texture>;
Icon sign_of(std::string_view spell);        // never nothing
Icon small_sign_of(std::string_view spell);  // up to the size of a card's: it comes to the screen in no time
Icon mark_of(std::string_view spell);        // how it is sent; nothing for the plain form of a spell
Icon sign_of_status(std::string_view status);
Icon sign_of_disguise(std::string_view kind);  // of who looks like that
Icon placeholder();
Icon nature_mark(std::string_view nature);
Icon catalyst_mark();
Icon book();

// Puts all of them together beside the frames of that node's scene. Until then they are empty; whatever shows them
// follows. Without it each is made when it is first asked for.
void make_ahead(Node& owner);

// What a sign is made of: a picture of its own, and what is laid on it.
struct Parts {
    enum class Lies : unsigned char {
        CORNER,  // at the bottom left
        OVER,    // a little above the middle
        FORM,    // large, in the middle
        WHOLE,
        WITH_EYES  // and somebody looks out of it
    };

    std::string sign;    // by its name among the pictures
    std::string mark{};  // "": nothing
    Lies lies = Lies::CORNER;
    Colour ring{0, 0, 0, 0};  // in place of its own
    friend bool operator==(const Parts&, const Parts&) = default;
};
Parts parts_of(std::string_view spell);

// Kinds whose pictures are taken of their models, and those of the shapes that casters take.
struct Stills {
    std::vector<std::string> things, forms;
};
Stills stills_wanted();

}  // namespace SpellSigns
