#include "client/area/ground_edits.h"

#include <algorithm>
#include <utility>

#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/ground/chunk_work.h"
#include "core/numbers.h"
#include "rules/world/ground_types.h"

namespace {

bool has_lava(const AreaGrid& grid) {
    bool looked_at[65] = {};
    return std::any_of(grid.ground.begin(), grid.ground.end(), [&](std::uint8_t kw) {
        return !std::exchange(looked_at[kw], true) && GroundTypes::is_lava(kw);
    });
}

}  // namespace

GroundEdits::GroundEdits(ClientMain& client) : _client(client) {
    client.game.messages.on("ground_changed", [this](const Value& payload) {
        if (_authored.empty()) return;
        if (flag_of(payload, "reset")) return _turn_into({});
        _apply(flat_cells(payload["cells"]));
    });
}

std::vector<int> GroundEdits::flat_cells(const Value& raw) {
    std::vector<int> cells;
    for (const Value& number : raw.items()) {
        const auto whole = number.is_number() ? Numbers::to_whole<int>(number.as_real()) : std::nullopt;
        if (!whole) return {};
        cells.push_back(*whole);
    }
    cells.resize(cells.size() / 4 * 4);
    return cells;
}

void GroundEdits::begin(const Value& edits) {
    _held.clear();
    _authored.clear();
    _client.area.has_lava = has_lava(*_client.area.grid);
    if (!_client.area.ground_live) return;
    _authored = _client.area.grid->ground;
    _apply(flat_cells(edits));
}

void GroundEdits::turn_into(const Value& edits) {
    if (_authored.empty()) return;
    const std::vector<int> flat = flat_cells(edits);
    std::unordered_map<Cell, int> wanted;
    for (std::size_t i = 0; i < flat.size(); i += 4)
        if (flat[i] == 0) wanted[{flat[i + 1], flat[i + 2]}] = flat[i + 3];
    _turn_into(wanted);
}

void GroundEdits::_turn_into(const std::unordered_map<Cell, int>& wanted) {
    std::vector<int> cells;
    for (const auto& [cell, kw] : _held)
        if (!wanted.contains(cell)) cells.insert(cells.end(), {0, cell.x, cell.y, _laid(cell)});
    for (const auto& [cell, kw] : wanted) {
        const auto held = _held.find(cell);
        if (held == _held.end() || held->second != kw) cells.insert(cells.end(), {0, cell.x, cell.y, kw});
    }
    _apply(cells);
}

int GroundEdits::_laid(const Cell& cell) const { return _authored[_client.area.grid->index_of(cell)]; }

void GroundEdits::_apply(const std::vector<int>& cells) {
    AreaGrid& grid = *_client.area.grid;
    AreaView* const view = _client.scene->view();
    const bool is_drawn = view && view->grid() == _client.area.grid;
    const std::size_t changed =
        is_drawn ? view->apply_ground_changes(cells).size() : ChunkWork::apply_cells(grid, cells).size();
    for (std::size_t i = 0; i < cells.size(); i += 4) {
        const Cell cell(cells[i + 1], cells[i + 2]);
        if (cells[i] != 0 || !grid.in_bounds(cell)) continue;
        if (const int kw = grid.ground_at(cell); kw == _laid(cell))
            _held.erase(cell);
        else
            _held[cell] = kw;  // which the grid may have refused to change
    }
    if (changed == 0) return;
    _client.area.has_lava = has_lava(grid);
    _client.log("CLIENT_EVENT type=ground_changed cells=%d held=%d", changed, _held.size());
}
