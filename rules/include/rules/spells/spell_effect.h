// What spells do: to a body, and as a tower that stands. What a spell doesn't say is absent.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct SpellEffect {
    std::optional<double> damage, heal;
    std::string status;
    std::optional<double> seconds, amount;  // how long the status lasts, and how strong it is
    std::string kind;                       // whose look a disguise gives
    std::string creature;                   // thrown where the spell lands
    std::optional<int> count;               // of them
    std::optional<int> range, radius;       // cells
    std::optional<double> speed;            // of its shots, cells a second
    std::string look;

    bool empty() const { return *this == SpellEffect(); }
    bool only_heals() const { return heal.value_or(0) > 0 && damage.value_or(0) == 0 && status.empty(); }
    std::optional<double> number(std::string_view key) const;  // by its key in the table
    void set_number(std::string_view key, double value);
    friend bool operator==(const SpellEffect&, const SpellEffect&) = default;
};

struct SpellTower {
    std::string material = "stone";
    bool blocks = false;  // it never strikes
    std::optional<int> reach;
    std::optional<double> every_sec, life_sec;  // from strike to strike; 0 or absent: it stands for ever
    std::optional<int> hp;
    bool attack = true;  // else it serves its owner's side
    std::optional<SpellEffect> strike;

    std::optional<double> number(std::string_view key) const;
    void set_number(std::string_view key, double value);
    friend bool operator==(const SpellTower&, const SpellTower&) = default;
};
