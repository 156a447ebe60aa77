// What players carry in their arms of the things that are the director's.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/value.h"
#include "server/feature.h"

class AreaServer;
struct ComplexItem;

struct Carried {
    std::string id;
    std::string kind;

    static std::optional<Carried> read(const Value& value);  // nothing when it is no record with an id
};

class Arms final : public Feature {
public:
    explicit Arms(AreaServer& area);

    const Carried* held_by(const AccountId& account) const;
    // What fills them, be it a creature; nothing while they are free.
    std::optional<std::string_view> kind_in(const ComplexItem& body) const;
    bool are_full(const ComplexItem& body) const { return kind_in(body).has_value(); }

    void hear(const Value& news);                              // the director's, of what somebody has been given
    void fill(const AccountId& account, const Value& record);  // what is no record empties them
    void fill(const AccountId& account, Carried thing) { _held[account] = std::move(thing); }
    std::optional<Carried> empty(const AccountId& account);

    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;

private:
    AreaServer& _area;
    std::unordered_map<AccountId, Carried> _held;
};
