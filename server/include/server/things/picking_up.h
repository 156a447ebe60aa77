// Players take things into their arms: from the ground, or out of the water before they sink. They save creatures that
// lie stranded, too.
#pragma once

#include <string>

#include "core/value.h"
#include "rules/wire/ids.h"

class AreaServer;
struct ComplexItem;
struct Peer;
struct Question;

class PickingUp {
public:
    explicit PickingUp(AreaServer& area);

private:
    void _handle_pick_up(Peer& peer, const EntityId& thing_id);
    void _rescue(const ComplexItem& body, const ComplexItem& afloat);
    void _catch(const ComplexItem& body, const ComplexItem& creature);
    bool _arms_are_free(const ComplexItem& body, const std::string& afloat = {}) const;
    bool _may_lift(const ComplexItem& body, const std::string& kind, const std::string& carryable) const;
    void _finish(const Question* question, const Value& payload);

    AreaServer& _area;
};
