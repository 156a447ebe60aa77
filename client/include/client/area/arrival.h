// The area's answer to the hello, applied in one pass: what the area is, who is in it, and what is left for later
// frames.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "client/area/arrival_queue.h"
#include "client/client_feature.h"
#include "core/signal.h"
#include "core/value.h"

class AreaGrid;
class ClientMain;

class Arrival final : public ClientFeature {
public:
    explicit Arrival(ClientMain& client);

    ArrivalQueue jobs;

    Signal<bool> tag_here_changed;

    const std::string& area_id_shown() const { return _shown.area_id; }  // empty while there is none
    Value current_area_info() const;                                     // for the map

    void frame(double seconds, std::int64_t began_us);
    void area_forgotten() override;

private:
    // The same again is the area that is shown already.
    struct Shown {
        std::string area_id;
        int width = 0, height = 0;
        std::size_t doors = 0;
        bool live = false;
        std::vector<int> ground;
        friend bool operator==(const Shown&, const Shown&) = default;
    };

    void _handle_hello_ack(const Value& payload);
    void _apply_area(const Value& payload);
    void _read_facts(const Value& payload);
    std::shared_ptr<AreaGrid> _make_grid(const Value& payload) const;
    void _replace_doors(const Value& doors);

    ClientMain& _client;
    Shown _shown;
    Value _doors;
    bool _seen = false;
};
