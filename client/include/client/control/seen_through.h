// The player is always seen, his cauldron while it is out, and who attacks what he guards: what stands between the
// camera and them thins out, and comes back as softly.
#pragma once

#include <vector>

#include "scene/handle.h"
#include "scene/node_3d.h"

class ClientMain;
class EntityNode;
class PersonNode;

class SeenThrough {
public:
    explicit SeenThrough(ClientMain& client) : _client(client) {}

    void frame(double seconds);

    // Whether a line meets what is solid there, as it is drawn from afar.
    static bool hides(const Node3D& thing, const glm::vec3& from, const glm::vec3& to);
    static void set_density(Node& thing, float density);

private:
    struct Thin {
        Handle<Node3D> node;
        float density = 1, least = 0;
        double held = 0;  // for so many seconds more
    };
    void _thin_out(Node3D& node, float least);
    void _look();
    bool _is_in_the_way(const Node3D& thing, const EntityNode& seen) const;
    void _clear_way_to(const EntityNode& seen, bool also_bodies);
    void _clear_way_to_foes();
    void _look_at_names(const PersonNode& body);

    ClientMain& _client;
    std::vector<Thin> _thin;
};
