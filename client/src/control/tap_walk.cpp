#include "client/control/tap_walk.h"

#include <utility>

#include "client/area/footing.h"
#include "client/area/ground_under.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/approach.h"
#include "client/control/controls.h"
#include "client/control/gestures.h"
#include "client/control/go_marks.h"

namespace {

constexpr double STALL_SEC = 1.5;  // without a confirmed step the way is blocked

}  // namespace

TapWalk::TapWalk(ClientMain& client, Approach& approach) : _client(client), _approach(approach) {
    client.body->way_blocked.connect([this] { _try_another_way(); });
}

GoMarks* TapWalk::_marks() const {
    AreaView* const view = _client.scene->view();
    if (!view) return nullptr;
    GoMarks* const marks = view->first<GoMarks>();
    return marks ? marks : &view->make<GoMarks>(_client.area.grid);
}

void TapWalk::tap(const glm::vec2& at) {
    if (!_client.body->is_here() || _client.me.is_dead) return;
    const auto cell = _client.ground_under->cell(at);
    if (!cell) return;
    const std::int64_t now_ms = Clock::now_ms();
    const bool again =
        Gestures::is_double_tap(now_ms, _tap_ms, at, _tap_at, Gestures::DOUBLE_TAP_GAP_MS + Gestures::TAP_MS);
    _tap_ms = now_ms;
    _tap_at = at;
    if (again && _goal == cell)
        _run(true);
    else
        go_to(*cell, again);
}

bool TapWalk::may_end_on(const AreaGrid& grid, const Cell& cell, const CellSet& big) {
    return grid.is_walkable(cell) && !grid.is_lava(cell) && !big.contains(cell);
}

bool TapWalk::go_to(const Cell& cell, bool runs) {
    if (!_client.body->is_here() || _client.me.is_dead) return false;
    _approach.give_up();
    if (cell.same_spot(_client.body->record.grid_position)) return true;
    if (!_lay_road(cell)) {
        _refuse(cell, "tap_go_refused");
        return false;
    }
    _goal = cell;
    _tried_again = false;
    _since_confirmed = 0;
    _last_confirmed = _client.me.cell;
    _run(runs);
    if (GoMarks* marks = _marks()) marks->show_goal(cell);
    _client.log("CLIENT_EVENT type=tap_go x=%d y=%d run=%s", cell.x, cell.y, runs);
    return true;
}

// Dry first: nobody wants to swim who could walk.
bool TapWalk::_lay_road(const Cell& cell) {
    const AreaGrid& grid = *_client.area.grid;
    if (!may_end_on(grid, cell, _approach.cells_of_things())) return false;
    const bool must_swim = _client.footing->swims || grid.is_swim(cell);
    for (const bool swims : {false, true}) {
        if (must_swim && !swims) continue;
        _approach.begin(cell, {.onto = true, .swims = swims}, [this] { _forget(); });
        if (_approach.can_reach()) return true;
    }
    _approach.give_up();
    return false;
}

void TapWalk::_run(bool on) { _client.body->gait.wish(Gait::FINGER, on); }

void TapWalk::_forget() {
    if (!_goal) return;
    _goal.reset();
    _run(false);
    if (GoMarks* marks = _marks()) marks->hide_goal();
}

void TapWalk::cancel() {
    if (!_goal) return;
    _approach.give_up();
    _forget();
}

void TapWalk::frame(double seconds) {
    if (!_goal) return;
    if (_client.me.is_dead || !_client.body->is_here()) return cancel();
    switch (_approach.step(seconds)) {
        case Approach::Progress::NONE:
        case Approach::Progress::ARRIVED:
            _client.log("CLIENT_EVENT type=tap_go_arrived x=%d y=%d", _goal->x, _goal->y);
            return cancel();
        case Approach::Progress::STUCK:
            return _try_another_way();
        case Approach::Progress::WALKING:
            break;
    }
    const Cell confirmed = _client.me.cell;
    if (std::exchange(_last_confirmed, confirmed) != confirmed) {
        _since_confirmed = 0;
        _tried_again = false;
    } else if ((_since_confirmed += seconds) > STALL_SEC) {
        _try_another_way();
    }
}

// Once for each confirmed step; then the player is shown that it doesn't go on.
void TapWalk::_try_another_way() {
    if (!_goal) return;
    const Cell goal = *_goal;
    if (!std::exchange(_tried_again, true)) {
        _goal.reset();  // the walk takes itself over without a word
        const bool laid = _lay_road(goal);
        _goal = goal;
        if (laid) {
            _since_confirmed = 0;
            return _client.log("CLIENT_EVENT type=tap_go_repath x=%d y=%d", goal.x, goal.y);
        }
    }
    cancel();
    _refuse(goal, "tap_go_gave_up");
}

void TapWalk::_refuse(const Cell& cell, std::string_view what) {
    if (GoMarks* marks = _marks()) marks->refuse(cell);
    _client.controls->help_out.pushed_in_vain(HelpOut::PATIENCE_SEC);
    _client.log("CLIENT_EVENT type=%s x=%d y=%d", what, cell.x, cell.y);
}
