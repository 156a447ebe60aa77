// One process, several areas: starts them as the director asks, and ends with the last one.
#pragma once

#include <cstdint>
#include <list>
#include <memory>
#include <optional>
#include <string_view>

#include "core/signal.h"
#include "server/area_server.h"
#include "server/lines.h"
#include "server/settings.h"

class PoolHost {
public:
    static constexpr std::int64_t FLUSH_MS = 250;     // for what an ended area still has to say
    static constexpr std::int64_t GIVE_UP_MS = 3000;  // on a line that doesn't close

    explicit PoolHost(Lines lines = Lines::of_sockets());

    // It can have finished already when this returns; then the next tick lets it go.
    AreaServer& start(const AreaSettings& settings);
    void shut_down();  // every area saves and ends, and no other comes in
    void tick(std::int64_t elapsed_us);
    int size() const;

    Signal<int> ended;         // with the exit code
    Signal<int> rate_changed;  // ticks a second for the whole process

private:
    struct ClosingLine {
        std::unique_ptr<DirectorLine> line;
        std::int64_t close_ms, drop_ms;
        bool is_closing = false;
    };

    void _handle_spawn(const Value& payload, AreaServer& through);
    void _handle_drop(const Value& payload, AreaServer& through);
    void _area_finished(AreaServer& area, int code);
    static void _tell_gone(AreaServer* through, std::string_view area_id, std::string_view token, int code,
                           std::string_view reason);
    AreaServer* _registered_area();
    void _let_go_of_finished();
    void _close_lines();
    void _set_rate();

    const Lines _lines;
    std::list<std::unique_ptr<AreaServer>> _areas;
    std::list<ClosingLine> _closing;
    bool _all_frozen = false;
    bool _is_closing = false;
    int _last_code = 0;
    std::optional<std::int64_t> _end_ms;
};
