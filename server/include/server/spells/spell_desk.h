// Where spells are asked for: each cast is judged, paid for through the director, and then done.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>

#include "core/ordered_map.h"
#include "core/value.h"
#include "server/feature.h"
#include "server/spells/battle_casts.h"
#include "server/spells/refusal.h"

class AreaServer;
struct Question;

class SpellDesk final : public Feature {
public:
    static constexpr std::int64_t LONGEST_WAIT_MS = 8000;  // for the director's answer

    explicit SpellDesk(AreaServer& area);

    void cast(ComplexItem& caster, const std::string& spell);  // for a player, or for who casts by itself
    void tell(const AccountId& caster, const Value& cast_result);
    bool is_waiting(const AccountId& caster) const { return _waiting.contains(caster); }
    void sweep();

    bool keeps_awake() const override { return !_waiting.empty(); }

private:
    // What is done once it is paid for.
    using Cast = std::variant<BattleCast>;
    struct Waiting {
        std::string spell, question;
        std::int64_t asked_ms = 0;
        Cast cast;
    };
    std::optional<Refusal> _refusal(ComplexItem& caster, const std::string& spell) const;
    bool _knows(const ComplexItem& caster, const std::string& spell) const;
    void _pay_for(ComplexItem& caster, const std::string& spell, const std::vector<int>& recipe, Cast cast);
    void _hear_spent(const Question* question, const Value& answer);
    void _tell_counts(const AccountId& caster, const Value& items);  // of what is left of each element
    void _finish(const AccountId& caster, const Waiting& paid, const Value& price, const Value& answer);
    void _do(const AccountId& caster, const std::string& spell, const Cast& cast);
    void _give_back(const Value& price);

    AreaServer& _area;
    OrderedMap<AccountId, Waiting> _waiting;
};
