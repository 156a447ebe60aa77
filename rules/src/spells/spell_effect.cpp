#include "rules/spells/spell_effect.h"

#include "core/numbers.h"
#include "spells/spell_numbers.h"

namespace {

template <class Block, std::size_t SIZE>
std::optional<double> get(const std::array<SpellNumbers::Entry<Block>, SIZE>& entries, const Block& block,
                          std::string_view key) {
    for (const auto& entry : entries)
        if (entry.key == key)
            return std::visit(
                [&](auto member) { return block.*member ? std::optional<double>(*(block.*member)) : std::nullopt; },
                entry.member);
    return std::nullopt;
}

template <class Block, std::size_t SIZE>
void set(const std::array<SpellNumbers::Entry<Block>, SIZE>& entries, Block& block, std::string_view key,
         double value) {
    for (const auto& entry : entries) {
        if (entry.key != key) continue;
        value = Numbers::hold_between(value, -entry.most, entry.most);
        std::visit(
            [&](auto member) {
                using Number = typename std::decay_t<decltype(block.*member)>::value_type;
                block.*member = static_cast<Number>(value);
            },
            entry.member);
    }
}

}  // namespace

std::optional<double> SpellEffect::number(std::string_view key) const { return get(SpellNumbers::EFFECT, *this, key); }
void SpellEffect::set_number(std::string_view key, double value) { set(SpellNumbers::EFFECT, *this, key, value); }

std::optional<double> SpellTower::number(std::string_view key) const { return get(SpellNumbers::TOWER, *this, key); }
void SpellTower::set_number(std::string_view key, double value) { set(SpellNumbers::TOWER, *this, key, value); }
