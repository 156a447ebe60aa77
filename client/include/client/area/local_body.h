// The player's own body. It moves at once, by the same rules as the area's, and the area's answers put it right.
#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string_view>

#include "client/area/footing.h"
#include "client/area/move_checks.h"
#include "client/bodies/person_node.h"
#include "client/client_feature.h"
#include "client/control/gait.h"
#include "core/lifetime.h"
#include "rules/things/complex_item.h"

class ClientMain;

class LocalBody final : public ClientFeature {
public:
    explicit LocalBody(ClientMain& client);

    // A move that was asked for, and that the area hasn't answered yet.
    struct Intent {
        std::int64_t seq = 0;
        Way way = Way::NONE;
        bool running = false;
        bool jump = false;
        std::optional<int> flight_level = {};  // on the wing
        bool held = false;                     // it moves something else, not the body
    };

    // What is predicted.
    ComplexItem record;          // where the body is for the player
    std::deque<Intent> pending;  // oldest first
    std::int64_t last_seq = 0;
    Way facing = Way::SOUTH;  // the way of the last move
    Gait gait;
    Statuses statuses;  // that lie on it
    MoveChecks checks;  // who may forbid it a move

    bool is_here() const { return !record.id.empty(); }  // the area has let it in
    PersonNode* node() const { return _node.get(); }
    Tread tread;

    int corrections = 0;  // how often the area knew better, in this area

    // Each moves the body at once and asks the area, unless it is plain that nothing would come of it.
    void step(Way way);
    void jump(Way way);
    void push_ahead(Way way);        // moves what is carried, not the body
    void pretend_step(Way way);      // asks nobody: the next answer puts it right
    bool could_step(Way way) const;  // by the rules of walking
    bool affords_step(Way way);      // already: its pace may let it a moment later
    bool may_ask() const;            // the line is well, and the area keeps one more that waits

    void arena_admitted(const Cell& cell);  // at an arena's edge, where the area has put it

    // What the area said of a move; the rest of it is in the payload.
    Signal<std::int64_t, bool, const Value&> answered;  // its number, whether it was taken
    Signal<> way_blocked;                               // whoever walks somewhere looks for another way
    Signal<int, int> local_health_changed;              // of how much
    Signal<Way> moved;                                  // a way, as soon as the body is seen to take it

    void arrive(const Value& hello_ack);
    void take_row(const Value& row);  // of an update: only what the area alone decides
    void frame();                     // the node goes where the record is

    void predictions_dropped() override;
    void passage_refused() override { last_seq = 0; }  // as the area counts from there
    void area_forgotten() override;

private:
    void _set_checks();
    bool _is_cut_off(bool jumps);
    bool _affords(double cost);
    bool _is_frozen();
    MoveRules::Mover _mover(const Cell& from) const;
    MoveRules::Around _around() const;
    Intent _take(const MoveRules::Move& move, const Movement::Verdict& end);
    bool _send(std::string_view type, const Intent& intent);
    void _log_step(const Intent& intent, std::string_view how) const;
    void _handle_ack(const Value& payload);
    void _handle_rejection(const Value& payload);
    bool _reconcile(std::int64_t seq);  // whether the body was elsewhere
    void _repeat(const Intent& intent);
    void _stand_where_confirmed();

    ClientMain& _client;
    Handle<PersonNode> _node;
    bool _said_dead_line = false;  // the log knows that moves wait for the channel
    bool _said_out_of_pace = false;
    bool _said_frozen = false;
    Lifetime _life;
};
