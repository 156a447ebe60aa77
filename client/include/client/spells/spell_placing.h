// Spells that make something at a spot: the player points at it, the body walks there, and only then it is cast.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include <glm/vec2.hpp>

#include "client/client_feature.h"
#include "core/lifetime.h"
#include "core/signal.h"
#include "rules/spells/making_rules.h"
#include "rules/world/ground_edit_rules.h"

class ClientMain;
class PlaceMarks;

class SpellPlacing final : public ClientFeature {
public:
    explicit SpellPlacing(ClientMain& client);

    // With the recipe that the player uses: of a spell that shapes ground, it decides how much.
    void begin_placing(const std::string& spell, std::vector<int> recipe = {});
    void cancel_placing() { _end(""); }
    void pick_placing_cell(const Cell& cell);
    const std::string& placing_spell() const { return _spell; }  // "" while there is none
    const std::optional<Cell>& target() const { return _target; }

    // What the player reads of the spell that is being placed; without one it is over, and the words say why.
    Signal<const std::string&, const std::string&> placing_changed;

    static bool is_ground_spell(std::string_view spell);
    GroundEditRules::Found ground_patch_preview(const Cell& centre) const;

    void frame(double seconds);
    void area_forgotten() override { cancel_placing(); }
    void predictions_dropped() override;

private:
    void _say(const std::string& words) { placing_changed(_spell, words); }
    std::string _prompt() const;
    bool _may_cast_at(const Cell& cell) const;
    MakingRules::Place _place() const;
    std::string _why_not_there(const Cell& cell) const;  // "" when the thing may stand there
    void _pick_ground(const Cell& cell);
    std::optional<Cell> _side_to_cast_from(const Cell& spot) const;
    void _go_to(const Cell& cell);
    void _lose_way();
    void _cast();
    void _end(const std::string& why);
    void _take_answer(bool ok, const std::string& spell, const std::string& reason);
    bool _is_in_reach(const Cell& cell) const;
    PlaceMarks* _marks() const;

    ClientMain& _client;
    std::string _spell;
    std::vector<int> _recipe;
    std::optional<Cell> _target;  // that was accepted
    bool _walks = false;          // the body, for this
    bool _sent = false;
    Lifetime _life;
};
