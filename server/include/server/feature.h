// A feature of an area: one class with its own tables. It registers the messages that it handles, its turn in the
// tick stands in the area's list, and what it must hear of the rest comes through these hooks.
#pragma once

#include "server/names.h"

class Value;
class WireRow;
struct ComplexItem;
struct Peer;

class Feature {
public:
    Feature() = default;
    Feature(const Feature&) = delete;
    Feature& operator=(const Feature&) = delete;
    virtual ~Feature() = default;

    // The world as it was saved. Grid, portals and saved entities stand already.
    virtual void hydrate(const Value& /*saved*/) {}
    // Its keys in the area's snapshot.
    virtual void save(Value& /*state*/) const {}
    // Its keys in the row that players get of an entity.
    virtual void add_to_row(const ComplexItem& /*thing*/, WireRow& /*row*/) const {}
    // The director knows this area (again). What the control link keeps asking goes out by itself.
    virtual void registered_again() {}
    // It has left the area, for whatever reason. Whoever drives it is still bound to it.
    virtual void entity_gone(const ComplexItem& /*thing*/) {}
    // The connection has ended or lost its account. `body` names the one that it leaves alone here, if any.
    virtual void peer_gone(const Peer& /*peer*/) {}
    virtual bool keeps_awake() const { return false; }
};
