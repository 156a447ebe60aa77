// The 64 elements and the grounds that they make. One number, the `kw`, names both.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"
#include "rules/wire/content_table.h"
#include "rules/world/generates.h"
#include "rules/world/trigram.h"

// The ground of a cell.
struct Ground {
    enum class Kind : std::uint8_t { FLAT, LIQUID, MOUNTAIN, NONE };

    Kind kind = Kind::FLAT;
    bool passable = true;
    bool ramp = false;  // rises toward a neighbour one level higher
    bool swim = false;  // deep water
    bool lava = false;  // a liquid over fire
    bool mud = false;   // a liquid over ground that is none
    int level = 0;      // -1 low, 1 high
    double sink = 0.0;  // how far its surface lies below the level, in cells
    double wade = 0.5;  // how deep a body stands below that surface, in cells
    std::string tile;   // the picture it is drawn with; none: its flat colour
    std::string shape;  // what stands on it, such as "cone" or "volcano"
    std::string colour;
    std::optional<Generates> generates;  // what grows here, or is thrown from here
};

struct Element {
    int kw = 0;
    std::string name;
    Trigram upper = Trigram::NONE, lower = Trigram::NONE;
    std::string rarity;
    std::string colour;
    std::string model;
    std::string desc;
    std::string collect_text;
    bool placeholder = false;  // its content is not finished
    Ground ground;
};

struct TrigramRow {
    std::string name;
    std::string colour;
    std::array<int, 3> lines{1, 1, 1};  // from the bottom up; 1 is a whole line
    std::string ground_name;            // what people call its ground: "Grass"
    Trigram plain = Trigram::EARTH;     // over it: its plainest ground
};

struct ElementTable {
    static constexpr std::string_view FILE = "ui/data/elements.json";
    static ElementTable read(const Value& file, std::string& fault);

    std::array<TrigramRow, 8> trigrams;
    std::array<Element, 65> by_kw;     // 0 is a hole
    std::array<int, 64> kw_by_pair{};  // upper * 8 + lower
};

namespace GroundTypes {

inline constexpr int NO_GROUND = 0;   // a hole
inline constexpr int DEFAULT_KW = 2;  // plain grass

inline constexpr std::array<std::string_view, 6> RARITIES = {"abundant", "common",    "uncommon",
                                                             "rare",     "legendary", "mythical"};

constexpr bool has_ground(int kw) { return kw != NO_GROUND; }
constexpr bool is_kw(std::int64_t value) { return value >= 1 && value <= 64; }

int kw_of(Trigram upper, Trigram lower);  // -1 for none
int plain_kw_for(Trigram lower);

// Nothing for a number that is no element.
const Element* element_of(std::int64_t kw);

// From here on `kw` is 0 or an element; any other number is reported and answers as a hole.
const Ground& ground_of(int kw);

Trigram lower_of(int kw);
Trigram upper_of(int kw);
inline int type_index(int kw) { return static_cast<int>(lower_of(kw)); }  // in TRIGRAMS
inline int variant_index(int kw) { return static_cast<int>(upper_of(kw)); }

inline bool is_passable(int kw) { return ground_of(kw).passable; }
inline bool is_liquid(int kw) { return ground_of(kw).kind == Ground::Kind::LIQUID; }
inline bool is_mountain(int kw) { return ground_of(kw).kind == Ground::Kind::MOUNTAIN; }
inline bool is_swim(int kw) { return ground_of(kw).swim; }
inline bool is_lava(int kw) { return ground_of(kw).lava; }
inline bool is_mud(int kw) { return ground_of(kw).mud; }
inline bool is_ramp(int kw) { return ground_of(kw).ramp; }
inline int level_of(int kw) { return ground_of(kw).level; }
inline double sink_of(int kw) { return ground_of(kw).sink; }
inline double wade_of(int kw) { return ground_of(kw).wade; }
inline const std::string& tile_of(int kw) { return ground_of(kw).tile; }
inline const std::string& shape_of(int kw) { return ground_of(kw).shape; }
inline bool is_volcano(int kw) { return shape_of(kw) == "volcano"; }
inline const std::optional<Generates>& generates_of(int kw) { return ground_of(kw).generates; }

}  // namespace GroundTypes
