#include "client/area/signs.h"

#include <algorithm>
#include <utility>

#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/rounds/arena_rules.h"

namespace {

constexpr Cell NOWHERE{-1, -1};

// Its own words, or those of the arena that it stands for.
SignWords words_in(const Value& row, const std::vector<Region>& regions) {
    const std::string &title = text_of(row, "title"), &text = text_of(row, "text");
    if (!title.empty()) return {title, ArenaRules::board_line(text), text, text_of(row, "spellId")};
    const std::string& id = text_of(row, "region");
    const auto region = std::find_if(regions.begin(), regions.end(), [&id](const Region& one) { return one.id == id; });
    if (id.empty() || region == regions.end()) return {};
    return {ArenaRules::name_of(*region), std::string(ArenaRules::words_of(*region).short_line),
            ArenaRules::prompt_parts(*region).body, ""};
}

}  // namespace

void Signs::take_row(const EntityId& id, const Value& row) {
    if (!row.has("title") && !row.has("region")) return;
    SignWords words = words_in(row, _client.area.regions);
    const SignWords* const known = _signs.find(id);
    if (words.title.empty() || (known && *known == words)) return;
    _signs.set(id, std::move(words));
    if (_near == id) _near.clear();  // what it says now is news
    _cell = NOWHERE;
}

EntityId Signs::_beside(const Cell& cell) const {
    for (const auto& [id, words] : _signs)
        if (const Entity* const sign = _client.entities->all.find(id); sign && chebyshev(sign->cell, cell) <= 1)
            return id;
    return {};
}

void Signs::frame() {
    if (_signs.empty() || !_client.body->is_here()) return;
    const Cell& cell = _client.body->record.grid_position;
    if (cell == std::exchange(_cell, cell)) return;
    const EntityId near = _beside(cell);
    if (near == std::exchange(_near, near)) return;
    near.empty() ? sign_left() : sign_said(*_signs.find(near));
}

void Signs::area_forgotten() {
    _signs.clear();
    _cell = NOWHERE;
    if (!std::exchange(_near, {}).empty()) sign_left();
}
