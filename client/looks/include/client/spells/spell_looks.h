// How spells and statuses look and read: the vocabulary of all that shows them.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "client/effects/pieces.h"
#include "core/colour.h"
#include "core/value.h"
#include "rules/spells/statuses.h"

class Particles;
struct Element;

// No member has a default: a row that says too little doesn't compile.
struct SpellLook {
    enum Flight : std::uint8_t { STRAIGHT, THROWN, IN_AN_ARC };
    using Head = PieceList(const SpellLook& look, Node3D& shot);  // the shot can get a body, too
    using Trail = std::unique_ptr<Particles>(const SpellLook& look);
    enum Cloud : std::uint8_t { NO_CLOUD, SOOT, DUST, FROST };
    // What it scatters, so that one sees what it does.
    struct Token {
        Piece::Shape shape;
        Colour colour;
        float size;
        float weight;  // above 0 it falls, below it rises
    };

    std::string_view name;
    bool attacks;
    Colour glow, core;

    Flight flight;
    Head& head;    // what flies,
    Trail& trail;  // and what it leaves behind
    Colour ring;   // over the ground; of what helps, its rim
    Token token;
    Cloud cloud;  // where it hits

    bool arcs() const { return flight == IN_AN_ARC; }
    bool is_thrown() const { return flight != STRAIGHT; }  // also by towers, which else strike at once
};

struct StatusLook {
    std::string_view id;
    std::string_view word;  // of its chip; none: it has no chip
    std::string_view mark;  // that rises over a body which gets it
    std::string_view does;  // as spells say it, of "{amount}" and "{time}"
    Colour colour, word_colour;
    int kw = 0;        // the element on its badge; 0: it has none
    bool bad = false;  // done to the body, not for it

    bool is_used_up() const { return does.find("{time}") == does.npos; }  // it ends with its amount
    std::string says(std::string_view amount, std::string_view time) const;
};

// What rises over a body that a spell has reached.
struct HitMark {
    enum Kind : std::uint8_t { NONE, BOUNCED, HURT, SOAKED, HEALED, STATUS };
    enum Size : std::uint8_t { PLAIN, STRONG, WEAK };
    Kind kind = NONE;
    std::string text;
    Size size = PLAIN;
    const StatusLook* status = nullptr;  // that it gets
};

struct StatusChip {
    std::string id;
    std::string_view word;
    int seconds = 0;
    Colour colour;
    int kw = 0;
    bool bad = false;
    Value data;
    friend bool operator==(const StatusChip&, const StatusChip&) = default;
};

namespace SpellLooks {

inline constexpr float SELF_UNSEEN_FADE = 0.62f;
inline constexpr std::string_view DISGUISE_FALLBACK = "round-bush";

const SpellLook& look_named(std::string_view name);  // one that nobody knows is a pale one that helps
const SpellLook& look_of(std::string_view spell);
const Element* mote_of(std::string_view spell);  // what the shot of a spell that helps carries; nothing for others

HitMark hit_mark(const Value& hit);
Colour mark_colour(const HitMark& mark, const SpellLook& look);

const StatusLook* status_look(std::string_view id);
// What was done to the body comes first, then what protects, strengthens or hides it.
std::span<const StatusLook> status_looks();
std::vector<StatusChip> chips(const Statuses& statuses, std::int64_t now_ms);
int seconds_left(std::int64_t ends_ms, std::int64_t now_ms);

std::string names_of(const Statuses& statuses);  // sorted
// Changes when the marks on a body do, and not with their times and amounts.
std::string marks_key(const Statuses& statuses);
bool drawn(const Statuses& statuses, bool is_local);
float fade_for(const Statuses& statuses, bool is_local, float row_fade);
std::string disguise_of(const Statuses& statuses);  // the kind that it looks like; empty without one

}  // namespace SpellLooks
