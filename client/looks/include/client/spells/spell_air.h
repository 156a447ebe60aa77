// The air of the area, in which spells are seen: where their pieces hang, and the words that rise over bodies. It all
// leaves with the area.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "client/effects/pieces.h"
#include "client/spells/spell_looks.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"
#include "scene/handle.h"

class AreaView;
class EntityNode;
class WorldText;

class SpellAir {
public:
    // Where spells are seen, and who is there.
    struct Place {
        std::function<AreaView*()> view;
        std::function<EntityNode*(const EntityId& id)> body;
        std::function<glm::vec3(const Cell& cell)> ground;
    };
    explicit SpellAir(Place place) : _place(std::move(place)) {}

    AreaView* view() const { return _place.view(); }  // none while no area is drawn: then nothing may be shown
    EntityNode* body(const EntityId& id) const { return id.empty() ? nullptr : _place.body(id); }  // or who just died
    glm::vec3 ground(const Cell& cell) const { return _place.ground(cell); }
    static glm::vec3 chest(const Node3D& body);
    static glm::vec3 middle(const EntityNode& body);

    Pieces& show(PieceList pieces, const glm::vec3& at, float scale = 1);
    // What is to follow does so only while the area is still there.
    std::function<void()> if_still_here(std::function<void()> what) const;
    void later(double seconds, std::function<void()> what);
    // A shot that goes straight where it is sent; then what it does there.
    struct Straight {
        const SpellLook& look;
        std::string spell;
        glm::vec3 from, to;
        float seconds = 0.3f;
        Curve curve = Curve::LINEAR;
        float size = 1;
    };
    void send(const Straight& shot, std::function<void()> then);

    // Words stand over each other, as long as they are seen.
    void say(const EntityNode& body, const HitMark& mark, const Colour& colour);
    void say_at(const glm::vec3& at, const std::string& text, const Colour& colour);

    // What one hit does to a body, as it is seen: it flinches, and a word tells how hard it was. `burst` is the size of
    // what flies off it; 0: that is seen already.
    void touch(EntityNode& body, const Value& hit, const SpellLook& look, float burst);

private:
    struct Said {
        std::int64_t at_ms = 0;
        int count = 0;
        float top = 0;  // in pixels
        Handle<WorldText> word;
    };
    WorldText& _word(const std::string& text, const Colour& colour, const glm::vec3& at, float size, float lift,
                     int over);

    const Place _place;
    std::map<Node::Id, Said> _said;  // by body
};
