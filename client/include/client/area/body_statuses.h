// What lies on the bodies of the area, such as a freeze. Their rows tell it again and again: whoever draws it hears all
// of them, the player only what is new.
#pragma once

#include "core/signal.h"
#include "rules/spells/statuses.h"

class ClientMain;
class EntityNode;
struct Entity;

class BodyStatuses {
public:
    explicit BodyStatuses(ClientMain& client) : _client(client) {}

    struct Wearer {
        EntityNode& body;  // its pace is right already
        const Statuses& statuses;
        bool is_own = false;  // the player's
        float fade = 0;       // of its row, from 0, solid, to 1, gone
    };
    // With each row of a body on which anything lies, and once more when the last has ended.
    Signal<const Wearer&> shown;
    Signal<const Statuses&> local_statuses_changed;  // the player's own: gained, lost, or given again

    void take(Entity& entity, const Value& row);
    void end(Entity& entity);  // it dies, and is seen as it is
    void take_own(const Value& row);
    void forget_own();

    // Each row says how long they still last, and is never quite right.
    static bool differ(const Statuses& before, const Statuses& now);

private:
    void _put_own(Statuses statuses);

    ClientMain& _client;
};
