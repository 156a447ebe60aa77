// The area's state, kept with the director in numbered snapshots: each is held until it is acknowledged.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/signal.h"
#include "server/feature.h"

class AreaServer;

class Snapshots final : public Feature {
public:
    explicit Snapshots(AreaServer& area);

    void tick(std::int64_t elapsed_us);
    void take_now();                   // changed or not
    void take_soon() { _due_us = 0; }  // with this tick
    void take_within_a_second();       // and with it whatever else changes by then
    // The area's end: its players are told, and it goes once the director holds its last state.
    void shut_down(std::string_view why = {});
    // A late answer can still change the area after its last state was taken: nothing of that is lost.
    void keep_final_true();
    bool is_final_waiting() const { return _unacknowledged && _unacknowledged->final; }

    Signal<> held;  // by the director: all that was so when the newest one was taken

    void registered_again() override;

private:
    struct Snapshot {
        std::int64_t seq;
        std::string state;  // JSON with its keys in order
        bool final;
    };

    void _answer_request(const std::string& id);
    struct State {
        std::string text, digest;
    };
    State _state_now();
    void _take(State state, const std::string& id = {});
    void _transmit(const std::string& id = {});
    void _refuse_to_wait(std::size_t bytes);
    void _acknowledge(std::int64_t seq);

    AreaServer& _area;
    std::int64_t _seq = 0;
    std::optional<Snapshot> _unacknowledged;
    std::string _room;          // of a state that is not needed any more
    std::string _taken_digest;  // of the last state taken
    std::string _held_digest;   // of the state that the director is known to hold
    std::int64_t _since_us = 0;
    std::optional<std::int64_t> _due_us;  // until one must be taken, changed or not
};
