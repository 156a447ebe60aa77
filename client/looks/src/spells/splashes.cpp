/*
 * Shows the short bursts that a hit leaves on a body: drops in a tint's colours, or a puff of
 * leaves. Both are sized by the body's height, start at its middle and can add a word above the
 * pieces' own display.
 */
#include "client/spells/splashes.h"

#include <algorithm>

#include "client/spells/tint_looks.h"

SpellPieces::Colours Splashes::colours_of(int kw) {
    const TintLook look = TintLooks::look_of(kw);
    // The plain colour fills two of the four places, and the last is 35% of the way to white.
    return {look.colour, look.tone, look.colour, look.colour.mixed({1, 1, 1}, 0.35f)};
}

// A body top of 1 gives 0.9. The limits take hold below a top of 0.3 and above 1.9.
float Splashes::size_on(const EntityNode& body) { return std::clamp(0.4f + 0.5f * body.body_top(), 0.55f, 1.35f); }

void Splashes::splash(SpellAir& air, EntityNode& body, int kw, bool with_word) {
    if (kw <= 0) return;
    const SpellPieces::Colours colours = colours_of(kw);
    air.show(SpellPieces::puff(colours, size_on(body), Piece::DROP), SpellAir::middle(body));
    if (with_word)
        air.say(body, {HitMark::STATUS, std::string(SpellLooks::status_look(Statuses::TINTED)->mark)},
                colours[0].mixed({1, 1, 1}, 0.25f));
}

void Splashes::poof(SpellAir& air, EntityNode& body, const Value& hit, bool with_word) {
    air.show(SpellPieces::puff(SpellPieces::leafy(), size_on(body), Piece::LEAF), SpellAir::middle(body));
    const HitMark mark = SpellLooks::hit_mark(hit);
    if (with_word) air.say(body, mark, SpellLooks::mark_colour(mark, SpellLooks::look_named({})));
}
