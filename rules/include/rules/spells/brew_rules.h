// Brewing: what the elements tossed into a cauldron have come to, and what happens when they go astray.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/spells/spells.h"

namespace BrewRules {

using Tosses = std::vector<int>;  // elements, in their order

inline constexpr std::size_t PUFF_AT = 3;  // tosses

enum class State {
    EMPTY,
    BREWING,  // on the way to some spell
    OFF,      // on the way to none, and about to go off
    COMPLETE,
    ACCIDENT
};

struct Reading {
    State state = State::EMPTY;
    int need = 0;          // tosses, until some spell is done or the brew goes off
    std::string spell_id;  // of a complete brew
    WildFills fills;
    int blast_kw = 0, look_kw = 0;  // of an accident: what sets it off, and what colours it
    Delivery who = Delivery::NONE;  // whom it colours

    bool is_done() const { return state == State::COMPLETE || state == State::ACCIDENT; }
};

struct Accident {
    int reach = 1;  // cells
    bool hurts = false;
    int damage = 0;
    std::string colour;
    std::string shape;
    int tint = 0;  // the element whose colour bodies take
    std::string pattern;
    double seconds = 0;
};

// What rises from a cauldron at that toss, in the colours of the last two.
struct Puff {
    std::string category;
    std::string puff;
    int a = 0, b = 0;
};

Reading read(const Tosses& tosses);
Delivery who_of(const Tosses& tosses);
std::string colour_of(int kw);
std::string_view opener_category(int kw);  // of the first spell that begins with it

int accident_length();
Accident accident_of(int blast_kw, int look_kw);
std::optional<Puff> puff_of(const Tosses& tosses);

}  // namespace BrewRules
