// All that a player's program needs to build the area. What is the same for everybody is written once for all who come
// in together.
#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"

class AreaServer;
class JsonWriter;
struct Peer;

class AreaPayload {
public:
    explicit AreaPayload(const AreaServer& area) : _area(area) {}

    void write(const Peer& peer, JsonWriter& json);
    static Value portals_for(const AreaServer& area, const Peer& peer);  // without those hidden from it

private:
    const std::string& _same_for_all();

    const AreaServer& _area;
    std::string _text;                   // entries of an object
    std::int64_t _tick = -1, _news = 0;  // when it was written
};
