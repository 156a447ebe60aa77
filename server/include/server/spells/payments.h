// What spells and brews cost, and what is given back. The director is asked once for each price: he could take it
// twice. Whatever he has taken is owed to its payer until it has become something.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/ordered_map.h"
#include "core/value.h"
#include "server/feature.h"
#include "server/spells/refusal.h"

class AreaServer;
struct Question;

struct Price {
    std::vector<int> elements;
    std::vector<int> catalysts = {};  // must be at hand, and stay there
    std::string_view reason;          // the spell, or what else they go into
    std::string_view too_dear = "You don't have the ingredients";
};

class Payments final : public Feature {
public:
    static constexpr std::int64_t LONGEST_WAIT_MS = 8000;  // for the director's answer

    explicit Payments(AreaServer& area);

    using Receipt = Value;  // for what was taken
    // Called once for each price. Without a refusal it is paid.
    using Then = std::function<void(const Receipt& receipt, const std::optional<Refusal>& refusal)>;
    void ask(const ComplexItem& payer, const Price& price, Then then);
    // The director notes the cast, and takes nothing.
    void note_free(const ComplexItem& payer, std::string_view spell);
    void give_back(const Receipt& receipt);

    bool is_waiting(const AccountId& payer) const { return _waiting.contains(payer); }
    void sweep();

    void hydrate(const Value& saved);
    void save(Value& state) const override;
    bool keeps_awake() const override { return !_waiting.empty(); }

private:
    struct Waiting {
        std::string question;
        std::int64_t asked_ms = 0;
        std::string too_dear;
        Then then;
    };
    void _hear_spent(const Question* question, const Value& answer);
    void _tell_counts(const AccountId& payer, const Value& items);  // of what is left of each element

    AreaServer& _area;
    OrderedMap<AccountId, Waiting> _waiting;
};
