// Ten times a second, everybody hears where everybody is.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "rules/world/spatial_hash.h"
#include "server/cadence.h"
#include "server/names.h"
#include "server/view/area_payload.h"
#include "server/view/placed_book.h"

class AreaServer;
struct ComplexItem;

class Broadcaster {
public:
    explicit Broadcaster(AreaServer& area) : placed(area), payload(area), _area(area) {}

    bool can_welcome();  // false, and a line in the log: the area is larger than what players' programs take
    void tick(std::int64_t elapsed_us);
    void broadcast();
    void report_peers(std::int64_t elapsed_us);

    PlacedBook placed;
    AreaPayload payload;

private:
    bool _hears_updates(const Peer& peer) const;
    void _tell_all();
    void _tell_each_what_is_near();
    void _send_update(const std::vector<Peer*>& peers, std::string_view rows, std::string_view more_rows = {});

    AreaServer& _area;
    Cadence _cadence{100'000};
    Cadence _peer_report{30'000'000};
    SpatialHash _near;
    std::string _rows, _placed_rows;  // joined by commas; kept for their room
};
