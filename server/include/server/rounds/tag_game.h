// The game of tag, as the director has it: its players hear of it, and he of their touches.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <unordered_map>

#include "core/value.h"
#include "server/cadence.h"
#include "server/feature.h"

class AreaServer;

class TagGame final : public Feature {
public:
    explicit TagGame(AreaServer& area);

    void hear(const Value& told);  // one older than what is known changes nothing
    void tick(std::int64_t elapsed_us);

    bool plays(const AccountId& account) const { return is_it(account) || _game.players.contains(account); }
    bool is_it(const AccountId& account) const { return !account.empty() && account == _game.it; }
    int others(const AccountId& account) const;  // who play now, anywhere

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;
    void welcomed(Peer& peer, ComplexItem& body) override;

private:
    static constexpr std::int64_t TOUCH_RESEND_MS = 1000;

    struct Game {
        AccountId it, selected;
        std::string it_name, phase = "playing", gone_reason;
        AccountId butcher;  // who has passed it on, and can't be caught back yet
        std::int64_t butcher_until_unix_ms = 0;
        int playing_now = 0;
        std::set<AccountId> players;
    };
    static Game _read(const Value& told);
    AccountId _safe() const;  // the butcher, while it lasts
    Value _wire_for(const AccountId& account) const;
    void _report(const ComplexItem& it, const AccountId& touched);

    AreaServer& _area;
    Cadence _beat{100'000};
    std::int64_t _seq = -1;
    Game _game;
    std::unordered_map<AccountId, std::int64_t> _reported_ms;
};
