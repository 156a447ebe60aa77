/*
 * Keeps the carryables that stand in this area as entities, and remembers their marks: maker,
 * label and colour. Saved rows and those the director sends later both pass through _take, which
 * checks them, notes the marks and calls stand. The entity id is the carryable id behind a fixed
 * prefix, so each can be derived from the other. Marks are stored by carryable id, apart from the
 * entities, so they still apply while a thing is held.
 */
#include "server/things/carryables.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/log.h"
#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/things/thing_ids.h"
#include "server/area_server.h"
#include "server/homes/land_portals.h"
#include "server/realm/control_link.h"
#include "server/things/arms.h"
#include "server/things/floats.h"
#include "server/things/held_creatures.h"
#include "server/view/wire_row.h"

namespace {

bool is_colour(std::string_view text) {
    constexpr std::string_view DIGITS = "0123456789abcdefABCDEF";
    // A hash and six hex digits: #12ab9F passes, #fff is too short.
    return text.size() == 7 && text[0] == '#' && text.find_first_not_of(DIGITS, 1) == text.npos;
}

Cell cell_of(const Value& row) { return {int_of<int>(row, "x"), int_of<int>(row, "y"), int_of<int>(row, "layer")}; }

}  // namespace

Carryables::Carryables(AreaServer& area) : _area(area) {
    area.director->on_answer("carry_destroy_result", "carry_destroy",
                             [this](const Question* question, const Value& answer) {
                                 // Only an explicit refusal is asked anew; an answer without ok
                                 // counts as done.
                                 if (question && !flag_of(answer, "ok", true)) _area.director->ask_anew(*question);
                             });
    area.from_director.on("carry_remove",
                          [this](const Value& payload) { _call_back(text_of(payload, "carryableId")); });
    area.from_director.on("carry_stand", [this](const Value& row) {
        // A repeated row is skipped when the thing is known. Otherwise something picked up or
        // burned, with the director's answer still due, would stand here again. A row that isn't a
        // repeat is taken in any case.
        if (!flag_of(row, "again") || !_is_known(text_of(row, "id"))) _take(row);
    });
}

bool Carryables::is_standing(const ComplexItem& thing) { return thing.id.starts_with(ThingIds::CARRIED); }

const ComplexItem* Carryables::standing(const EntityId& id) const {
    // The prefix keeps bodies and floats from passing as standing things, though find would return
    // them as well.
    return id.starts_with(ThingIds::CARRIED) ? _area.find(id) : nullptr;
}

// The id must carry the prefix, as nothing is checked here: the first characters are cut off
// whatever they are, and substr throws on a shorter id.
std::string Carryables::carryable_of(const EntityId& thing) { return thing.substr(ThingIds::CARRIED.size()); }
EntityId Carryables::thing_of(std::string_view carryable) { return std::string(ThingIds::CARRIED) += carryable; }

void Carryables::stand(std::string_view carryable, std::string_view kind, const Cell& cell, Way facing) {
    ComplexItem thing = ComplexItem::thing(thing_of(carryable), cell, std::string(kind));
    thing.facing = PlacementRules::facing_of(kind, facing);
    // The same carryable may stand here already; taking it out first makes this a move and not a
    // second copy under one id.
    _area.remove(thing.id);
    _area.land_portals->note(_area.add(std::move(thing)));
}

// It is here, or the director has yet to answer to what became of it.
bool Carryables::_is_known(const std::string& carryable) const {
    // A question still open about this carryable, such as one to burn it, makes it known even when
    // no entity is left.
    for (const auto& [id, question] : std::as_const(*_area.director).asked())
        if (text_of(question.payload, "carryableId") == carryable) return true;
    return _area.find(thing_of(carryable)) || !_area.floats->float_of(carryable).empty();
}

void Carryables::_call_back(const std::string& carryable) {
    const EntityId afloat = _area.floats->float_of(carryable);
    // A float has an entity id of its own that can't be derived from the carryable, so it has to
    // be looked up.
    const EntityId id = afloat.empty() ? thing_of(carryable) : afloat;
    if (!_area.find(id)) return;
    Log::line("[world %s] %s was called back to its owner", _area.settings.area_id, id);
    // For a standing thing afloat is empty and lift does nothing; for a float it also tells the
    // clients.
    _area.floats->lift(afloat);
    _area.remove(id);
}

void Carryables::destroy(const std::string& carryable, std::string_view how) {
    _area.director->ask("carry_destroy", Value::object({{"carryableId", carryable}, {"how", how}}));
}

void Carryables::note(const Value& row) {
    const std::string& id = text_of(row, "id");
    const std::string &made_by = text_of(row, "madeBy"), &label = text_of(row, "label"),
                      &colour = text_of(row, "colour");
    // A row without a usable mark returns before _marks[id], which would create an empty entry.
    if (id.empty() || (made_by.empty() && label.empty() && !is_colour(colour))) return;
    Marks& marks = _marks[id];
    // Each mark is overwritten only by one that is filled, so a later row with just a label leaves
    // maker and colour alone.
    if (!made_by.empty()) marks.made_by = made_by;
    if (!label.empty()) marks.label = label;
    if (is_colour(colour)) marks.colour = colour;
}

void Carryables::note_put_down(const std::string& carryable, const AccountId& by) {
    Marks& marks = _marks[carryable];
    // The first account noted stays the maker, whoever puts the thing down afterwards.
    if (marks.made_by.empty()) marks.made_by = by;
}

const Carryables::Marks& Carryables::_marks_of(const std::string& carryable) const {
    // Static, because a reference to it is returned.
    static const Marks NOTHING;
    const auto marks = _marks.find(carryable);
    return marks == _marks.end() ? NOTHING : marks->second;
}

const AccountId& Carryables::maker_of(const std::string& carryable) const { return _marks_of(carryable).made_by; }

int Carryables::reach_to(const Cell& cell, const ComplexItem& thing) {
    // Counts steps to the nearest covered cell, diagonals included. For a thing on 4,4 and 5,4, a
    // body at 7,5 is 3 and 2 away, which gives 2. With no covered cell the maximum stays, and
    // nothing is beside it.
    int nearest = std::numeric_limits<int>::max();
    for (const Cell& covered : PlacementRules::cells_under(thing))
        nearest = std::min(nearest, chebyshev(cell, covered));
    return nearest;
}

bool Carryables::is_beside(const ComplexItem& body, const ComplexItem& thing) {
    // Standing on the thing, at distance 0, counts as beside it.
    return body.grid_position.layer == thing.grid_position.layer && reach_to(body.grid_position, thing) <= 1;
}

void Carryables::hydrate(const Value& saved) {
    // The count also does the work: _take runs for each row and returns whether the thing now
    // stands.
    const auto stood = std::ranges::count_if(saved["carryables"].items(), [&](const Value& row) { return _take(row); });
    _area.land_portals->find_ground();
    if (stood > 0) Log::line("[world %s] %d carried thing(s) standing here", _area.settings.area_id, stood);
}

// Whether it stands here now.
bool Carryables::_take(const Value& row) {
    const std::string &id = text_of(row, "id"), &kind = text_of(row, "kind");
    const Way facing = way_named(text_of(row, "facing"));
    const Cell cell = cell_of(row);
    if (id.empty() || !Kinds::row(kind).carryable) return false;
    // Checked before the grid is asked about the covered cells further down.
    if (!_area.grid.in_bounds(cell)) {
        Log::warning("[world %s] %s (%s) stands at %d,%d, outside this area — left out", _area.settings.area_id, id,
                     kind, cell.x, cell.y);
        return false;
    }
    note(row);
    const std::vector<Cell> covered = PlacementRules::cells_facing(kind, cell, facing);
    // One swimmable cell under the thing is enough. A portal kind is exempt and stands even there,
    // as Floats never gives one to the water.
    const bool is_afloat = std::ranges::any_of(covered, [&](const Cell& each) { return _area.grid.is_swim(each); });
    if (is_afloat && !LandRules::is_portal_kind(kind)) {
        Log::line("[world %s] %s was afloat when this Area stopped: it sank", _area.settings.area_id, id);
        destroy(id, "sink");
        return false;
    }
    stand(id, kind, cell, facing);
    return true;
}

void Carryables::add_to_row(const ComplexItem& thing, WireRow& row) const {
    // A row with an account is a body and shows what it holds, a creature before a thing. A row
    // without one shows the marks of the thing itself.
    if (!thing.account_id.empty()) {
        if (const ComplexItem* creature = _area.held_creatures->held_by(thing.account_id))
            return void(row.add("carrying", creature->kind));
        const Carried* carried = _area.arms->held_by(thing.account_id);
        if (!carried) return;
        row.add("carrying", carried->kind);
        const std::string& colour = _marks_of(carried->id).colour;
        if (LandRules::is_portal_kind(carried->kind) && !colour.empty()) row.add("carryingColour", colour);
        return;
    }
    if (!is_standing(thing)) return;
    row.add("carry", true);
    if (!LandRules::is_portal_kind(thing.kind)) return;
    const Marks& marks = _marks_of(carryable_of(thing.id));
    if (!marks.label.empty()) row.add("label", marks.label);
    if (!marks.made_by.empty()) row.add("madeBy", marks.made_by);
    if (!marks.colour.empty()) row.add("colour", marks.colour);
}
