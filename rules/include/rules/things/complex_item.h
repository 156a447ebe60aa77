// Every body and thing of an area: players, creatures, furniture, towers, signs.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/spells/tower_spec.h"
#include "rules/wire/ids.h"
#include "rules/wire/row_writer.h"
#include "rules/world/cell.h"

// What a player picked for the looks of the body: ids of faces and clothes, empty where nothing is picked.
class Appearance {
public:
    static constexpr std::array<std::string_view, 7> FIELDS = {"eyes",  "nose",  "mouth",    "hair",
                                                               "shirt", "pants", "character"};

    bool empty() const;
    const std::string& of(std::string_view field) const;
    void read(const Value& picks);  // replaces all; what is no object changes nothing
    void write(JsonWriter& json) const;
    Value wire() const;  // all seven, null where nothing is picked

    friend bool operator==(const Appearance&, const Appearance&) = default;

private:
    std::array<std::string, 7> _picks;
};

// A plain record: copies are whole, whatever it is.
struct ComplexItem {
    enum class Sort : std::uint8_t { THING, CREATURE, PLAYER };

    // Each is as strong as its kind.
    static ComplexItem player(EntityId id, AccountId account, const Cell& at, std::string seed = {},
                              std::string name = {});
    static ComplexItem creature(EntityId id, const Cell& at, std::string kind = "creature");
    static ComplexItem thing(EntityId id, const Cell& at, std::string kind);

    Sort sort = Sort::THING;
    EntityId id;
    AccountId account_id;  // whose body it is; empty for all that the world runs
    Cell grid_position;    // with its layer
    int cell_slot = 0;     // its place among the nine of the cell
    std::string kind;
    std::string character_seed;
    std::string display_name;
    Appearance appearance;
    std::int64_t away_at_unix_ms = 0;  // 0 while the player is there
    AccountId owner_account_id;        // who made it
    bool is_pet = false;               // follows its maker
    Way facing = Way::NONE;            // of a thing that turns
    int sheds = 0;                     // an element
    std::string says_region, says_title, says_text, says_spell;
    std::optional<TowerSpec> tower_spec;
    std::vector<int> loot;  // elements
    int hp = 0;
    int hp_max = 0;    // 0: it can't be hurt
    double speed = 0;  // steps a second
    std::string nature;
    int attack = 0, defence = 0;
    double attack_speed_sec = 0;
    bool blocks = false;
    std::string form;  // the kind whose shape the body has taken

    bool is_player() const { return sort == Sort::PLAYER; }
    bool is_creature() const { return sort == Sort::CREATURE; }
    bool is_living() const { return sort != Sort::THING; }
    bool is_alive() const { return hp_max <= 0 || hp > 0; }
    bool is_whole() const { return hp >= hp_max; }

    void apply_kind_stats(bool made = false);
    void becomes_made();  // a creature that somebody made is as strong as its familiar block says
    void set_form(std::string_view new_form);
    int take_hit(int attackers_attack);  // the damage done
    static int damage_of(int attack, int defence);

    // What every client may see of it. The area's features add theirs.
    void write_row(RowWriter& row) const;
    // All of it, as EntityFactory reads it.
    void write_dict(RowWriter& row) const;
    Value to_dict() const;

private:
    static ComplexItem _make(Sort sort, EntityId id, const Cell& at, std::string kind);
};

namespace EntityFactory {

// Never fails: what is missing or out of range takes its default.
ComplexItem from_dict(const Value& dict);

}  // namespace EntityFactory
