// The kinds of body and thing: one row for each, the same for client and server.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/value.h"
#include "rules/wire/content_table.h"
#include "rules/world/cell.h"
#include "rules/world/generates.h"

enum class Family : std::uint8_t { NONE, CREATURE, OBJECT, TOWER };

// Every member has the name of its key, and its default when the row has no such key.
struct KindRow {
    struct Guards {
        int aggro = 0, leash = 0;
        double heal_per_sec = 0, heal_after_sec = 0;
    };
    struct Breath {
        std::string type;
        int range = 0, damage = 0;
        double size_times = 1;
    };
    struct Heals {
        int amount = 0;
        double every_sec = 0;
        int cells = 0;
    };
    struct Brewer {
        std::vector<int> gathers;
        int reach = 0;
    };
    struct Boss {
        double loot_sec = 120;
    };

    std::string id;

    // What it is, and how it looks.
    std::string name;  // the id when it has none
    Family family = Family::NONE;
    std::string nature;  // a trigram
    std::string dialogue;
    bool mute = false;  // nobody talks to it, whatever a place says: its dialogue is there, but empty
    std::string model, carried_model, body_set;
    std::string stand_in;          // the shape that it has without a model
    std::optional<double> height;  // in persons; 1 when it isn't told
    std::string hat, holds, prop;
    std::string colour, name_colour;
    double stoop = 0;
    std::string attack_hand;
    std::optional<double> talk_head;
    double form_scale = 1;
    Value form_colours;
    Value enclosure;  // an object for a kind that is a tent or a room

    // Strength.
    int hp_max = 0;  // 0: it can't be hurt
    double speed = 0;
    int attack = 0, defence = 0;
    double attack_speed_sec = 0;
    int range = 0;
    std::string targets;  // the kind that it walks to and attacks
    bool hostile = false;
    int duel_attack = 0;
    double duel_attack_speed_sec = 0;

    // The room that it takes, and what can be done with it.
    bool big = false;  // needs a cell for itself
    bool flat = false;
    bool blocks = false;
    bool jump_over = false;
    bool placeable = false, carryable = false, container = false;
    std::string door;
    bool turns = false;
    bool faces_holder = false;
    Footprint footprint;
    std::vector<Step> open;  // cells of the footprint that stay free
    std::string rest;        // "seated" or "asleep"
    std::array<double, 3> seat{0, 0, 0};
    bool seated = false, standing = false;
    std::string on;

    // Its ways.
    int wander_radius = 0;
    double wander_pause_sec = 0;
    bool follows = false;
    int follow_gap = 2;
    std::string pet;
    bool hops = false, flies = false, swims = false, aquatic = false;
    double out_of_water_sec = 0;
    bool fireproof = false;
    bool floats = false, muddy = false;
    std::optional<Guards> guards;
    std::optional<Breath> breath;
    std::optional<Heals> heals;
    std::optional<Brewer> brewer;
    std::optional<Boss> boss;
    int taunts = 0, fights = 0;  // cells

    // For their features to read: null when absent or of another type.
    Value potters;
    Value prowl;
    Value roams;
    std::vector<std::string> ranges;  // areas
    std::optional<Generates> generates;
    std::vector<Generates> also_generates;
    Value spills;
    std::vector<int> drops;
    double drop_chance = 1;
    bool drops_each = false;
    std::vector<int> rewards;
    std::string spawns;
    double every_sec = 0, first_sec = 0;
    int max_alive = 0, stop_to_win = 0;
    Value waves;

    // What a player makes of it. Its row is `Kinds::made_row`.
    bool has_familiar = false;
    double familiar_scale = 1;

    bool is_hostile() const { return hostile || !targets.empty(); }
    bool stays_put() const { return seated || standing; }
    int cross_one_in(std::string_view area) const;  // one chance in so many; 0: never

    // The fault is what can't be meant; without it the row takes the defaults for that.
    static KindRow read(std::string id, const Value& row, std::string& fault);
    static KindRow read(std::string id, const Value& row);
};

struct KindTable {
    static constexpr std::string_view FILE = "ui/data/kinds.json";
    static KindTable read(const Value& file, std::string& fault);

    KindTable() = default;
    KindTable(KindTable&&) = default;  // no copy: the ids stay where the rows are

    struct Both {
        KindRow plain, made;  // as it is, and as a player makes it
    };
    std::vector<Both> rows;
    std::vector<std::string> ids;
    std::unordered_map<std::string_view, std::size_t> by_id;
    Value stand_ins = Value::object();
    std::string stand_ins_hash;
    bool is_tidy = false;  // the placeholder rows say what the kinds do
};

namespace Kinds {

// Never fails: a kind that nobody knows has an empty row. The row stays where it is.
const KindRow& row(std::string_view kind);
// As a player makes it: the `familiar` block laid over the row.
const KindRow& made_row(std::string_view kind);
std::string_view name_of(std::string_view kind);  // the kind itself when nobody knows it
bool has_kind(std::string_view kind);
const std::vector<std::string>& all_kinds();  // of the table, in its order
std::vector<std::string> body_sets();
// Whoever wears a form is kin to all who look like it.
bool is_kin(std::string_view form, std::string_view kind);

// Placeholder rows: how an older client draws and judges the kinds that it lacks.
inline constexpr std::array<std::string_view, 6> STAND_IN_SHAPES = {"person", "ball",    "box",
                                                                    "pillar", "pyramid", "slab"};
const std::string& stand_in_hash();
inline const std::string& hello_fingerprint() { return stand_in_hash(); }
const Value& stand_in_rows();
// What a server answers to the `kinds` of a hello; null: nothing.
const Value& stand_ins_for_hello(const Value& told);
int learn(const Value& rows);  // how many kinds are new
bool is_learned(std::string_view kind);
std::string stand_in_of(std::string_view kind);  // its shape
std::string stand_in_colour_of(std::string_view kind);

// What an older client has learned.
struct Learned {
    KindRow row;
    Value stand_in;
};
using LearnedKinds = std::map<std::string, Learned, std::less<>>;

// While it lives, the game has the kinds of this table, and has learned none: for tests.
class Instead {
public:
    explicit Instead(const Value& file);
    ~Instead();
    Instead(const Instead&) = delete;
    Instead& operator=(const Instead&) = delete;

private:
    ContentTable<KindTable>::Instead _table;
    LearnedKinds _outer;
};

}  // namespace Kinds
