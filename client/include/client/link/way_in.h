// The way into an area: the first join, back in after a loss, and through a door. There is one at a time: a new one
// ends the one before, and each ends in the area or with a sentence for the player. Silence is no answer: the area
// behind has the player back only when the realm says that the body is still there.
#pragma once

#include <cstdint>
#include <string>

#include "client/link/game_link.h"
#include "client/session/director_answer.h"
#include "core/task.h"
#include "rules/world/cell.h"

class ClientMain;
struct Passage;

class WayIn {
public:
    static constexpr std::int64_t OPEN_MS = 10'000;      // for the socket to open
    static constexpr std::int64_t HELLO_MS = 10'000;     // for the area to answer the hello
    static constexpr std::int64_t PATIENCE_MS = 25'000;  // of a rejoin, where the channel sets no limit
    static constexpr std::int64_t RETRY_MS = 1500;
    static constexpr std::int64_t PORTAL_RESULT_TIMEOUT_MS = 2000;
    static constexpr int PORTAL_RESUME_MAX_ATTEMPTS = 6;

    explicit WayIn(ClientMain& client);

    void first_join();
    void leave();  // the player goes

    // The body stands on a door, and the area hasn't said yet where it leads.
    bool awaits_portal_result() const { return _at_door; }

private:
    struct Place {
        std::string area_id;
        int port = 0;
        std::string join_grant;
    };

    void _go(Task<> way);
    bool _is_under_way() const { return _way.busy(); }

    // The ways. None does anything before its turn among the tasks: whoever let go of the client in the midst of a
    // frame would leave the rest of it without one.
    Task<> _join_first();
    Task<> _go_in(Place place);
    Task<> _rejoin();
    Task<> _find_body(std::int64_t after_ms);
    Task<> _lose(std::string message);
    Task<> _give_up(std::string message);

    // Their steps.
    Task<DirectorAnswer> _ask_for(std::string area_id);
    Task<DirectorAnswer> _ask_where_to_start();
    Task<DirectorAnswer> _ask_where_the_body_went();
    Task<> _wait_to_ask_again(DirectorAnswer last);
    Task<bool> _enter(Place place, std::int64_t within_ms);
    Task<> _keep_trying();
    static Place _place_of(const DirectorAnswer& granted);
    std::int64_t _ms_left() const;
    bool _may_have_left() const;
    void _begin_passage(const Passage& passage);
    void _leave_area();
    void _abandon_passage();
    void _refuse(const DirectorAnswer& answer);
    void _say_goodbye(const std::string& message);

    void _handle_loss(GameLink::Loss loss);
    void _handle_step(const Cell& cell);
    void _handle_portal_result(const Value& payload);
    void _handle_portal_blocked(const Value& payload);
    void _handle_error(const Value& payload);
    void _say_hello_again();

    ClientMain& _client;
    bool _at_door = false;
    bool _taken_over = false;    // the account plays on another device now
    bool _is_over = false;       // the player has heard the last word
    std::int64_t _since_ms = 0;  // of the tries to get back in
    Task<> _way;
};
