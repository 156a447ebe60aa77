// While the title shows, the first area is made ready: the realm wakes it, and its floor is built beside the frames.
#pragma once

#include <cstdint>
#include <string>

#include "core/task.h"
#include "core/value.h"

class AccountSession;

class TitleWarmup {
public:
    TitleWarmup(AccountSession& session, std::string area_id) : _session(session), _area_id(std::move(area_id)) {}

    void signed_in();  // asks the realm once in a run
    void frame();

    // The hour and the weather, as the realm last told them; null when it hasn't.
    Value sky_now() const;
    void keep_sky(const Value& sky);  // of the area that the player leaves

private:
    Task<> _warm_realm();

    AccountSession& _session;
    const std::string _area_id;
    bool _asked = false;
    bool _builds_floor = false;
    Value _sky;
    std::int64_t _sky_at_ms = 0;
    TaskOwner _tasks;
};
