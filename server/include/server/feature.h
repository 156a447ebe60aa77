// A feature of an area: one class with its own tables. It registers the messages that it handles, its turns in the
// tick and in the start stand in the area's lists, and what it must hear of the rest comes through these hooks.
#pragma once

#include "server/names.h"

class RowWriter;
class Value;
class WireRow;
struct ComplexItem;
struct JoinGrant;
struct Peer;

class Feature {
public:
    Feature() = default;
    Feature(const Feature&) = delete;
    Feature& operator=(const Feature&) = delete;
    virtual ~Feature() = default;

    // Its keys in the area's snapshot.
    virtual void save(Value& /*state*/) const {}
    // Its keys in the row that players get of an entity.
    virtual void add_to_row(const ComplexItem& /*thing*/, WireRow& /*row*/) const {}
    // Its keys in what players' programs are told of the area: the same for all of them.
    virtual void add_to_area(RowWriter& /*area*/) const {}

    // Somebody drives that body from now on. Who says hello again does it without a grant.
    virtual void came_in(const Peer& /*peer*/, ComplexItem& /*body*/, const JoinGrant* /*grant*/) {}
    // Its keys in that player's welcome.
    virtual void add_to_welcome(const ComplexItem& /*body*/, RowWriter& /*welcome*/) const {}
    // The player has been welcomed, and can be told the rest.
    virtual void welcomed(Peer& /*peer*/, ComplexItem& /*body*/) {}

    // A body or its pet leaves through a door: the feature's keys in the record that goes along. Refused, it comes back
    // with the same record, and arrives with it elsewhere.
    virtual void pack(const ComplexItem& /*thing*/, Value& /*record*/) {}
    virtual void unpack(ComplexItem& /*thing*/, const Value& /*record*/) {}

    // The director knows this area (again). What the control link keeps asking goes out by itself.
    virtual void registered_again() {}
    // Somebody strikes at it, whatever comes off its health. `by` is empty for lava and the like.
    virtual void struck(const ComplexItem& /*victim*/, const EntityId& /*by*/) {}
    // It has left the area, for whatever reason. Whoever drives it is still bound to it.
    virtual void entity_gone(const ComplexItem& /*thing*/) {}
    // The connection has ended or lost its account. `body` names the one that it leaves alone here, if any.
    virtual void peer_gone(const Peer& /*peer*/) {}
    virtual bool keeps_awake() const { return false; }
};
