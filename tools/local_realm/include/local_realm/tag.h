// The game of tag: the realm says who is it. Whoever takes part and is out in the tag lands can be caught.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "core/random.h"
#include "core/value.h"
#include "local_realm/records.h"

class LocalRealm;

class Tag {
public:
    explicit Tag(LocalRealm& realm);

    void look_after();
    Value state() const;  // as areas are told
    int playing_now() const { return static_cast<int>(_players.size()); }

private:
    enum class Phase : std::uint8_t { PLAYING, CHOOSING, IT_GONE };

    std::set<AccountId> _who_plays();
    bool _go_on();  // whether anything changed
    void _turn(Phase phase, std::int64_t lasts_ms);
    void _touch(const AccountId& tagger, const AccountId& tagged);
    void _tell();
    std::string _name_of(const AccountId& account) const;

    LocalRealm& _realm;
    Random _random = Random::from_entropy();
    std::int64_t _looks_ms = 0;  // when it next does
    std::map<AccountId, std::int64_t> _seen_ms;
    std::set<AccountId> _players;

    std::int64_t _seq;
    Phase _phase = Phase::PLAYING;
    std::int64_t _phase_ends_ms = 0;
    AccountId _it, _selected, _butcher;
    std::string _it_name, _gone_reason;
    std::int64_t _it_runs_from_ms = 0, _butcher_until_unix_ms = 0;
};
