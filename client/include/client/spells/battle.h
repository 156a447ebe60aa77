// Who strikes whom, and what is cast, as it is seen. Bodies lunge and flinch here; what flies between them is told to
// whoever draws it. Where spells land, `SpellNews` tells.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/colour.h"
#include "core/signal.h"
#include "core/value.h"
#include "scene/space.h"

class ClientMain;
class EntityNode;

class Battle {
public:
    explicit Battle(ClientMain& client);

    // The blow of a tower or a creature, from afar.
    struct Bolt {
        const std::string& type;
        glm::vec3 from;
        EntityNode& target;  // it may be playing its end
        const Value& told;   // `damage`, `healed`, `status`, `matchup`, `scale`
    };
    // A spell has changed the ground around a cell.
    struct Reshaping {
        EntityNode* caster;  // none: it is out of sight
        glm::vec3 at;
        int reach;  // of the dust, in cells
        std::optional<Colour> ground;
    };

    static constexpr std::string_view LIGHTNING = "lightning";
    Signal<const Bolt&> struck;          // lightning flashes its target here, all others do when they get there
    Signal<const Value&> cast;           // the message, of all but those that change the ground
    Signal<const Reshaping&> reshaping;  // the caster has lunged by then

    static int dust_reach(int cells);

private:
    void _strike_from_afar(const Value& payload);
    void _hit(const Value& payload);
    void _swing(const Value& payload);
    void _show_cast(const Value& payload);
    void _reshape(const Value& payload);

    ClientMain& _client;
};
