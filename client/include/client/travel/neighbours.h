// What lies around the area that the player is in: the realm is asked at each arrival, and again when ground there has
// changed.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "client/travel/neighbour_islands.h"
#include "core/task.h"

class ClientMain;
struct DirectorAnswer;

class Neighbours {
public:
    // The node does the work that comes with it.
    Neighbours(ClientMain& client, Node& worker);

    struct Sight {
        std::string area_id;           // as seen from there
        std::optional<glm::vec2> map;  // its place on the world map; without one, nothing is in sight
        std::vector<NeighbourIslands::Neighbour> all;
    };
    std::optional<Sight> news;  // for whoever shows it

private:
    void _arrive();
    Task<> _look_around();
    Task<> _look_again();
    Sight _read(const std::string& area_id, const DirectorAnswer& answer);
    void _save();

    ClientMain& _client;
    Node& _worker;
    bool _is_off = false;                         // this realm doesn't tell
    bool _looks_again = false;                    // soon
    std::map<std::string, std::string> _digests;  // of the grounds in sight, by area
    Lifetime _life;
    TaskOwner _asking;
};
