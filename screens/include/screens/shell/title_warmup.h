// While the title shows, the first area is made ready: the realm wakes it, its floor is built beside the frames, and
// what it may hold is drawn ahead.
#pragma once

#include <cstdint>
#include <string>

#include "client/stage/material_warmup.h"
#include "core/task.h"
#include "core/value.h"

class AccountSession;

class TitleWarmup {
public:
    TitleWarmup(AccountSession& session, std::string area_id, Node& root)
        : _session(session), _area_id(std::move(area_id)), _root(root) {}

    void signed_in();  // asks the realm once in a run
    void frame();
    void start_pressed();  // from here on the frames belong to the area
    void release_body();   // the area has a body of its own

    // The hour and the weather, as the realm last told them; null when it hasn't.
    Value sky_now() const;
    void keep_sky(const Value& sky);  // of the area that the player leaves

private:
    Task<> _warm_realm();
    Task<> _draw_ahead();

    AccountSession& _session;
    const std::string _area_id;
    Node& _root;
    Handle<MaterialWarmup> _materials;
    bool _has_drawn = false;
    bool _asked = false;
    bool _builds_floor = false;
    Value _sky;
    std::int64_t _sky_at_ms = 0;
    TaskOwner _tasks, _drawing;
    Lifetime _life;
};
