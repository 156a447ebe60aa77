// How an area ends: its players are told once, and the words reach them before the lines close.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"

class AreaServer;
struct Peer;

class Closing {
public:
    static constexpr std::int64_t GRACE_MS = 600;

    explicit Closing(AreaServer& area) : _area(area) {}

    void announce(std::string_view reason, std::string_view why = {});
    bool is_announced() const { return !_notice.is_null(); }
    void tell(Peer& peer);                                    // who comes in after that
    void end_after_grace(int code, std::string_view reason);  // the first call sets the time, the last one the reason
    void tick();

private:
    AreaServer& _area;
    Value _notice;  // null until it is announced
    std::optional<std::int64_t> _end_ms;
    int _code = 0;
    std::string _reason;
};
