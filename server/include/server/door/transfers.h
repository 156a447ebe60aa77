// Bodies on their way through a portal: gone from here at once, and put back when the other side doesn't open.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>

#include "core/value.h"
#include "rules/world/area_grid.h"
#include "server/feature.h"
#include "server/things/arms.h"

class AreaServer;

class Transfers final : public Feature {
public:
    static constexpr std::int64_t TIMEOUT_MS = 15'000;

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
    void sweep() { give_up(TIMEOUT_MS); }
    // Who has waited that long stands here again, unless the other side takes them after all.
    void give_up(std::int64_t waited_ms);
    bool is_waiting(PeerId peer) const;
    void forget(const AccountId& account);  // it comes back no more
    // Every body of the account leaves but the one to keep. How many did.
    int drop_others(const AccountId& account, const EntityId& keep);

    void entity_gone(const ComplexItem& thing) override;
    bool keeps_awake() const override { return !_pending.empty(); }

private:
    struct Transfer {
        Value request;
        PeerId peer = 0;  // 0: nobody drove it
        Trip trip;
        std::int64_t started_ms = 0;
        std::optional<Carried> carried = {};  // in its arms
    };

    void _confirm(const Value& payload);
    void _take_out_again(const Transfer& transfer);
    void _send_on(const Transfer& transfer, const Value& payload);
    void _reject(const EntityId& id, const std::string& reason, const std::string& said);
    void _put_back(const Transfer& transfer, const std::string& reason, const std::string& said);
    void _tell_refused(const Transfer& transfer, ComplexItem& body, const std::string& reason, const std::string& said);
    void _arrive(const Value& payload);

    AreaServer& _area;
    std::unordered_map<EntityId, Transfer> _pending;
    std::unordered_map<EntityId, Transfer> _given_up;  // they stand here again, but the other side may still take them
};
