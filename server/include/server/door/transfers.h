// Bodies on their way through a portal: gone from here at once, and put back when the other side doesn't open.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "rules/world/area_grid.h"
#include "server/entity_table.h"
#include "server/feature.h"
#include "server/things/arms.h"

class AreaServer;
class JsonWriter;

class Transfers final : public Feature {
public:
    static constexpr std::int64_t TIMEOUT_MS = 15'000;
    static constexpr std::int64_t LAST_MOMENT_MS = 1000;  // for an answer on its way

    // Where a door leads. Those in the grid say it themselves; houses, land portals and the way home bring their own.
    struct Door {
        Portal to;
        std::optional<Cell> house_site;
        std::string land_portal;
    };
    struct Trip {
        std::optional<Cell> from;  // where it stood before it stepped on the door
        std::optional<Door> door;  // none: the portal that it stands on
        std::string reason;        // "death" or "moved" for a trip home, "house"; empty for an ordinary door
    };

    explicit Transfers(AreaServer& area);

    void begin(EntityId body, const Trip& trip = {});
    // Who has waited for too long stands here again, unless the other side takes them after all.
    void sweep();
    bool is_waiting(PeerId peer) const;
    // Its body comes back no more. A pet does, unless the other side has taken it.
    void forget(const AccountId& account);
    // Every body of the account leaves but the one to keep. How many did.
    int drop_others(const AccountId& account, const EntityId& keep);

    // Until the other side has taken them, those on their way belong to this area, and are saved with it.
    void save_waiting(JsonWriter& entities) const;
    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;
    bool keeps_awake() const override;

private:
    struct Transfer {
        // Back: they stand here again, but the other side may still take them.
        enum Stage { WAITING, BACK };

        Value request;
        PeerId peer = 0;  // 0: nobody drove it
        Trip trip;
        std::int64_t started_ms = 0;
        std::optional<Carried> carried = {};  // in its arms, unless a newer grant has told what is in them
        Stage stage = WAITING;
        bool is_given_up = false;         // by its body, which plays elsewhere: the question is about the pet alone
        std::vector<EntityId> back = {};  // who is
    };

    void _confirm(const std::string& question, const Value& payload);
    void _reject(const std::string& question, const std::string& reason, const std::string& said);
    void _end_others(const EntityId& id);
    void _take_out_again(Transfer& transfer);
    void _send_on(const Transfer& transfer, const Value& payload);
    Value _state_here(const Transfer& transfer) const;
    void _bring_back(Transfer& transfer);
    void _bring_body_back(Transfer& transfer);
    void _tell_refused(const Transfer& transfer, const std::string& reason, const std::string& said);
    bool _was_sent_twice(const Value& entity) const;
    void _arrive(const Value& payload);
    void _step_aside(ComplexItem& thing) const;
    void _acknowledge(const Value& entity);

    AreaServer& _area;
    OrderedMap<std::string, Transfer> _transfers;  // by the question to the director
    EntityTable<Value> _companions{_area};         // as they were sent in
    EntityTable<bool> _awaited{_area};             // bodies that are here before their players
};
