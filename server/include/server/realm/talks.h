// Players who talk with characters. What is said is the director's; here each stands still and is heard alone.
#pragma once

#include <string>
#include <string_view>
#include <unordered_set>

#include "core/value.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class Talks final : public Feature {
public:
    static constexpr int REACH = 8;

    explicit Talks(AreaServer& area);

    // One thing speaks as another character than its kind does.
    void give_character(const EntityId& thing, const std::string& character) { _characters[thing] = character; }
    std::unordered_set<EntityId> engaged() const;  // somebody talks with them: they take no step

    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;
    void peer_gone(const Peer& peer) override;

private:
    struct Talk {
        EntityId with;
        std::string character;
    };
    const std::string& _character_of(const ComplexItem& thing) const;
    void _handle_talk(Peer& peer, const EntityId& asked_id);
    void _handle_choice(Peer& peer, const Value& payload);
    void _forward(Peer& peer, std::string_view type, Value more = Value::object());
    void _relay_line(const Value& payload);
    void _relay_end(const Value& payload);

    AreaServer& _area;
    EntityTable<std::string> _characters{_area};
    EntityTable<Talk> _talks{_area};  // by who talks
};
