// The death of players: a body falls, lets go of all that it has, and a few moments later it wakes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/things/complex_item.h"
#include "rules/wire/row_writer.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class Dying final : public Feature {
public:
    explicit Dying(AreaServer& area) : _area(area) {}

    void die(ComplexItem& body, std::string_view cause);
    void advance();
    void bag_is_spilled(const EntityId& body, const std::string& death, bool left_things);

    // What its player has not heard goes wherever the body goes, and is saved with it.
    void keep_news_of(const ComplexItem& body, RowWriter record) const;
    void pack(const ComplexItem& thing, Value& record) override { keep_news_of(thing, RowWriter(record)); }
    void unpack(ComplexItem& thing, const Value& record) override;
    void welcomed(Peer& peer, ComplexItem& body) override;
    void peer_gone(const Peer& peer) override;
    bool keeps_awake() const override { return !_deaths.empty(); }

private:
    struct Death {
        std::int64_t at_ms = 0;
        std::string id;
        bool spilled = false;
    };
    // The last death of a body whose player may not have heard of it: his line can have been silent all the while.
    struct Fall {
        std::int64_t at_unix_ms = 0;
        std::string place;
        bool in_lava = false;
        bool left_things = false;  // that still lie there
    };
    Value _notice(const ComplexItem& body, std::string_view cause) const;
    static bool _has_heard(const Peer& peer, const Fall& fall);

    AreaServer& _area;
    EntityTable<Death> _deaths{_area};
    EntityTable<Fall> _falls{_area};
};
