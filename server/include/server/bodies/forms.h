// The shapes that players wear: each lasts, in every area, until a spell gives them another.
#pragma once

#include <string>
#include <unordered_map>

#include "server/feature.h"

class AreaServer;

class Forms final : public Feature {
public:
    explicit Forms(AreaServer& area);

    // Empty: themselves. The director hears of it.
    void change(ComplexItem& body, const std::string& form);

    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;
    void add_to_welcome(const ComplexItem& body, RowWriter& welcome) const override;

private:
    AreaServer& _area;
    std::unordered_map<AccountId, std::string> _asked;  // the newest question about each
};
