#include "client/area/houses.h"

#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/sky/sky_look.h"

Houses::Houses(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("hello_ack", [this](const Value& payload) {
        const Value& told = payload["area"]["houses"];
        _arrive(told.is_array() ? told : payload["houses"]);
    });
    messages.on("houses", [this](const Value& payload) { _take_rows(payload["houses"]); });
    messages.on("home_owner", [this](const Value& payload) {
        _client.area.home_owner = payload["homeOwner"].is_object() ? payload["homeOwner"] : Value::object();
        if (_room) _room->recolour(_room_colours());
    });
    client.sky->atmosphere().look_changed.connect(_life, [this](const HourFrame&, bool) { _show_hour(); });
}

void Houses::area_forgotten() {
    all.clear();
    _closed.clear();
    _view = nullptr;
    _room = nullptr;
}

// --- The table ---

void Houses::_arrive(const Value& rows) {
    if (_closed_on == _client.area.grid)
        for (const auto& [house, cells] : _closed) _client.area.closed.open(*_client.area.grid, cells);
    _closed_on = _client.area.grid;
    _closed.clear();
    all.clear();
    _close_sites(HouseRules::merge(all, rows));
    if (_view) _view->setup(all);
    if (_room) _room->recolour(_room_colours());
}

void Houses::_take_rows(const Value& rows) {
    const HouseRules::Changes changes = HouseRules::merge(all, rows);
    _close_sites(changes);
    if (_view) return _view->apply_rows(changes.houses);
    AreaView* const area = _client.scene->view();
    if (area && !all.empty()) _build_view(*area).build();
}

// So that neither prediction nor a walk leads through a house.
void Houses::_close_sites(const HouseRules::Changes& changes) {
    CurrentArea& area = _client.area;
    for (const Cell& house : changes.gone) {
        if (const auto* const cells = _closed.find(house)) area.closed.open(*area.grid, *cells);
        _closed.erase(house);
    }
    for (const Cell& house : changes.built) {
        _closed.set(house, HouseRules::closed_cells(*area.grid, house));
        area.closed.close(*area.grid, *_closed.find(house));
    }
    _client.scene->cover_changed();
}

// --- What is seen of it ---

void Houses::stand_in(AreaView& view) {
    const CurrentArea& area = _client.area;
    if (Enclosures::is_room_kind(area.enclosure)) _room = view.make<Room>(area.grid, area.enclosure, _room_colours());
    if (!all.empty()) _build_view(view);
}

HousesView& Houses::_build_view(AreaView& area) {
    HousesView& houses = area.make<HousesView>(_client.area.grid, all);
    _view = houses;
    _show_hour();
    return houses;
}

void Houses::_show_hour() const {
    const auto& hour = _client.sky->atmosphere().last;
    if (_view && hour) _view->set_glow(hour->look.halos.value_or(0), hour->grading);
}

std::optional<WornColours> Houses::_room_colours() const {
    const Value& owner = _client.area.home_owner;
    if (owner.size() == 0) return std::nullopt;
    return WornColours::of(owner);
}
