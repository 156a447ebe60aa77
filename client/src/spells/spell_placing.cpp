#include "client/spells/spell_placing.h"

#include <utility>

#include "client/area/deaths.h"
#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/ground_under.h"
#include "client/area/houses.h"
#include "client/area/local_body.h"
#include "client/area/place_rules.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/control/place_marks.h"
#include "client/control/water_spot_rules.h"
#include "client/spells/casting.h"
#include "client/spells/spell_news.h"
#include "client/things/handling.h"
#include "client/things/own_land.h"
#include "core/clock.h"
#include "rules/spells/made_things.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_place.h"

namespace {

constexpr const char* ANOTHER_SPOT = " — tap another spot";

// Of several, nobody knows which it will be.
std::string thing_name(const std::string& spell) {
    const SpellRow& row = Spells::spell_of(spell);
    const bool may_be_another = row.makes && !row.makes->any_of.empty();
    if (row.category == "tower" || may_be_another) return std::string(Spells::name_of(spell));
    return Kinds::row(Spells::makes_kind_of(spell)).name;
}

ComplexItem as_item(const EntityId& id, const Entity& entity) {
    ComplexItem item = entity.kind->family == Family::CREATURE
                           ? ComplexItem::creature(id, entity.cell, entity.look.kind)
                           : ComplexItem::thing(id, entity.cell, entity.look.kind);
    item.facing = entity.look.facing;
    return item;
}

}  // namespace

SpellPlacing::SpellPlacing(ClientMain& client) : _client(client) {
    client.controls->taps.set(TapTargets::SPOT,
                              {.is_under =
                                   [this](const glm::vec2& at) {
                                       return !_spell.empty() && !_sent && _client.ground_under->cell(at).has_value();
                                   },
                               .take =
                                   [this](const glm::vec2& at) {
                                       if (_spell.empty()) return false;
                                       constexpr Cell NOWHERE{-1, -1};
                                       pick_placing_cell(_client.ground_under->cell(at).value_or(NOWHERE));
                                       return true;
                                   }});
    client.spells->cast_resolved.connect(_life, [this](bool ok, const std::string& spell, const std::string& reason,
                                                       const std::string&) { _take_answer(ok, spell, reason); });
    client.footing->swimming_changed.connect(_life, [this](bool swims) {
        if (swims) cancel_placing();
    });
    client.deaths->local_died.connect(_life, [this](bool) { cancel_placing(); });
}

PlaceMarks* SpellPlacing::_marks() const {
    AreaView* const view = _client.scene->view();
    if (!view) return nullptr;
    PlaceMarks* const marks = view->first<PlaceMarks>();
    return marks ? marks : &view->make<PlaceMarks>(_client.area.grid);
}

bool SpellPlacing::is_ground_spell(std::string_view spell) { return Spells::spell_of(spell).ground.has_value(); }

// --- From the spell to the spot ---

void SpellPlacing::begin_placing(const std::string& spell, std::vector<int> recipe) {
    if (spell.empty() || !_client.body->is_here() || _client.footing->swims) return;
    cancel_placing();
    _client.controls->approach.give_up();
    _client.controls->let_go();
    _client.handling->dismiss_carryable();
    _spell = spell;
    _recipe = std::move(recipe);
    _say(_prompt());
}

std::string SpellPlacing::_prompt() const {
    if (is_ground_spell(_spell)) return "Tap the ground you want to change";
    const std::string& on = MadeThings::on_of(_spell);
    if (MadeThings::wants_water(on)) return WaterSpotRules::prompt(on, thing_name(_spell));
    return Text::format("Tap where you want the %s", thing_name(_spell));
}

void SpellPlacing::pick_placing_cell(const Cell& cell) {
    if (_spell.empty() || _sent) return;
    if (is_ground_spell(_spell)) return _pick_ground(cell);
    if (const std::string why = _why_not_there(cell); !why.empty()) return _say(why);
    _go_to(cell);
    if (PlaceMarks* const marks = _marks()) marks->show_place_marker(cell);
    _say("Walking over to it…");
    frame(0);
}

bool SpellPlacing::_may_cast_at(const Cell& cell) const {
    return PlaceRules::may_cast(RegionRules::rules_at(_client.area.regions, _client.area.rules, cell),
                                Spells::spell_of(_spell).category);
}

// All but scrolls and where people arrive, which only the area knows.
MakingRules::Place SpellPlacing::_place() const {
    Occupancy taken = _client.footing->taken_by_others();
    taken.take(_client.body->record.grid_position);
    MakingRules::Place place(*_client.area.grid, std::move(taken));
    for (const auto& [corner, house] : _client.houses->all) MakingRules::add_house(place, corner);
    if (Kinds::row(Spells::makes_kind_of(_spell)).blocks)
        for (Cell cell{0, 0, place.layer}; cell.y < place.grid.height; ++cell.y)
            for (cell.x = 0; cell.x < place.grid.width; ++cell.x)
                if (!_may_cast_at(cell)) place.kept_free.insert(cell);
    place.is_makers_land = _client.own_land->in_own_land();
    for (const auto& [id, entity] : _client.entities->all)
        MakingRules::add_thing(place, as_item(id, entity), entity.is_afloat);
    return place;
}

std::string SpellPlacing::_why_not_there(const Cell& cell) const {
    if (Kinds::row(Spells::makes_kind_of(_spell)).blocks && _client.area.grid->in_bounds(cell) && !_may_cast_at(cell))
        return std::string("That kind of spell cannot be cast there") + ANOTHER_SPOT;
    const MakingRules::Place place = _place();
    const std::string& on = MadeThings::on_of(_spell);
    const bool can_be_reached = !MadeThings::wants_water(on) || WaterSpotRules::has_shore(place.grid, cell);
    const MakingRules::Verdict verdict = can_be_reached && MakingRules::will_do(place, on, cell)
                                             ? MakingRules::judge(place, _spell, Spells::makes_kind_of(_spell), cell)
                                             : MakingRules::no_room(on);
    if (verdict.cell) return "";
    return verdict.reason == "TOO_CLOSE" ? verdict.words : verdict.words + ANOTHER_SPOT;
}

// --- Ground ---

GroundEditRules::Found SpellPlacing::ground_patch_preview(const Cell& centre) const {
    const std::optional<SpellGround> ground = Spells::ground_of(_spell, _recipe);
    if (!ground || !_client.area.grid->in_bounds(centre)) return {};
    GroundEditRules::Context place = GroundEditRules::place_in(*_client.area.grid);
    for (const auto& [id, entity] : _client.entities->all) GroundEditRules::add_thing(place, as_item(id, entity));
    place.allowed = [this](const Cell& cell) { return _may_cast_at(cell); };
    const auto caster = _is_in_reach(centre) ? std::optional(_client.body->record.grid_position) : std::nullopt;
    return GroundEditRules::cells_for(place, {centre, *ground, caster});
}

bool SpellPlacing::_is_in_reach(const Cell& cell) const {
    return chebyshev(_client.body->record.grid_position, cell) <= Spells::ground_reach();
}

void SpellPlacing::_pick_ground(const Cell& cell) {
    const GroundEditRules::Found found = ground_patch_preview(cell);
    std::vector<Cell> lit;
    for (const GroundEditRules::Change& change : found.cells) lit.push_back(change.cell);
    if (PlaceMarks* const marks = _marks()) marks->show_place_patch(lit, found.refused);
    if (lit.empty()) {
        const std::string_view why = found.skipped_protected > 0     ? "PROTECTED"
                                     : found.skipped_not_allowed > 0 ? "NOT_HERE"
                                                                     : "NOTHING";
        return _say(std::string(GroundEditRules::refusal_message(why)) + ANOTHER_SPOT);
    }
    if (_is_in_reach(cell)) {
        _lose_way();
        _target = cell;
    } else {
        _go_to(cell);
        _say("Walking closer…");
    }
    frame(0);
}

// --- From the spot to the cast ---

// The area judges by where the caster stands, too. Nothing where any cell beside the spot will do.
std::optional<Cell> SpellPlacing::_side_to_cast_from(const Cell& spot) const {
    const AreaGrid& grid = *_client.area.grid;
    const Cell& from = _client.body->record.grid_position;
    std::optional<Cell> nearest;
    bool is_any = true;
    for (const Way way : WAYS) {
        const Cell side = spot + step_of(way);
        const bool is_allowed = _may_cast_at(side);
        is_any &= is_allowed;
        if (is_allowed && grid.is_walkable(side) && !grid.is_swim(side) &&
            (!nearest || chebyshev(side, from) < chebyshev(*nearest, from)))
            nearest = side;
    }
    return is_any ? std::nullopt : nearest;
}

void SpellPlacing::_go_to(const Cell& cell) {
    _lose_way();
    const auto side = is_ground_spell(_spell) ? std::nullopt : _side_to_cast_from(cell);
    _client.controls->approach.begin(side.value_or(cell), {.onto = side.has_value()}, [this] {
        if (!std::exchange(_walks, false)) return;
        _target.reset();  // the player walks elsewhere
        if (PlaceMarks* const marks = _marks()) marks->hide_place_marker();
        _say(_prompt());
    });
    _walks = true;
    _target = cell;
}

void SpellPlacing::_lose_way() {
    if (std::exchange(_walks, false)) _client.controls->approach.give_up();
}

void SpellPlacing::frame(double seconds) {
    if (!_target || _sent) return;
    if (is_ground_spell(_spell) && _is_in_reach(*_target)) {
        if (_client.casting->cast_may_go(Clock::now_ms())) _cast();
        return;
    }
    switch (_client.controls->approach.step(seconds)) {
        case Approach::Progress::ARRIVED:
            return _cast();
        case Approach::Progress::STUCK:
            return _end("Can't get to that spot");
        case Approach::Progress::NONE:
        case Approach::Progress::WALKING:
            return;
    }
}

// What can't be sent is tried again in the next frame.
void SpellPlacing::_cast() {
    if (!_client.casting->cast_spell(std::string(_spell), _target)) return;
    _sent = true;
    _lose_way();
    _say("Casting…");
}

void SpellPlacing::_take_answer(bool ok, const std::string& spell, const std::string& reason) {
    const bool is_meant = spell == _spell && (_sent || (!ok && reason == "FROZEN"));
    if (is_meant) cancel_placing();
}

// Whoever waits for an answer on a line that is lost waits for nothing.
void SpellPlacing::predictions_dropped() {
    if (_sent) cancel_placing();
}

void SpellPlacing::_end(const std::string& why) {
    if (_spell.empty()) return;
    _spell.clear();
    _target.reset();
    _sent = false;
    _lose_way();
    if (PlaceMarks* const marks = _marks()) marks->hide_place_marker();
    placing_changed("", why);
}
