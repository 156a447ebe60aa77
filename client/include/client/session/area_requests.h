// What the client asks the director about areas. The answers come as they are.
#pragma once

#include <cstdint>
#include <string>

#include "client/session/director_answer.h"
#include "client/session/director_link.h"
#include "core/task.h"
#include "rules/wire/ids.h"

class AccountSession;

class AreaRequests {
public:
    static constexpr std::int64_t JOIN_TIMEOUT_MS = 45'000;  // an area may have to be started first

    explicit AreaRequests(AccountSession& session) : _session(session) {}

    // Answered by `area_state`: the area, its port, and the grant that lets the player in.
    Task<DirectorAnswer> join_area(std::string area_id);
    Task<DirectorAnswer> join_start_area();  // where this account starts
    Task<DirectorAnswer> join_home_area();
    Task<DirectorAnswer> join_public_area();
    Task<DirectorAnswer> resume_portal(std::string area_id, EntityId entity_id);  // where the body went
    Task<DirectorAnswer> leave_area(std::string area_id);

    // With the floor digests that this device has already: their ground needs no sending.
    Task<DirectorAnswer> get_neighbours(std::string area_id, Value have_digests = Value::object());
    Task<DirectorAnswer> warm_area(std::string area_id = {}, Value have_digests = Value::array());

    Task<DirectorAnswer> create_area(std::string name);
    Task<DirectorAnswer> add_member(std::string area_id, AccountId account_id);
    Task<DirectorAnswer> set_area_note(std::string area_id, std::string note);
    Task<DirectorAnswer> set_area_portals(std::string area_id, Value portals);

private:
    Task<DirectorAnswer> _ask_the_way(std::string type, Value payload,
                                      std::int64_t timeout_ms = DirectorLink::ANSWER_MS);

    AccountSession& _session;
};
