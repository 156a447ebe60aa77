// Things that can be carried, where they stand. The director owns them all, and names them when the area starts.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "rules/things/complex_item.h"
#include "server/feature.h"

class AreaServer;

class Carryables final : public Feature {
public:
    explicit Carryables(AreaServer& area);

    static bool is_standing(const ComplexItem& thing);
    const ComplexItem* standing(const EntityId& id) const;  // nothing for what can't be carried
    static std::string carryable_of(const EntityId& thing);
    static EntityId thing_of(std::string_view carryable);

    void hydrate(const Value& saved);
    void stand(std::string_view carryable, std::string_view kind, const Cell& cell, Way facing);
    // The director's record goes as well. It is told until it has answered.
    void destroy(const std::string& carryable, std::string_view how);

    // What the director tells of a thing: who made it, and the words and paint of a portal.
    void note(const Value& row);
    void note_put_down(const std::string& carryable, const AccountId& by);  // the maker, when there is none yet
    const AccountId& maker_of(const std::string& carryable) const;

    static int reach_to(const Cell& cell, const ComplexItem& thing);  // to the nearest cell that it covers
    static bool is_beside(const ComplexItem& body, const ComplexItem& thing);

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;

private:
    bool _take(const Value& row);
    bool _is_known(const std::string& carryable) const;
    void _call_back(const std::string& carryable);
    struct Marks {
        AccountId made_by;
        std::string label, colour;
    };
    const Marks& _marks_of(const std::string& carryable) const;

    AreaServer& _area;
    std::unordered_map<std::string, Marks> _marks;
};
