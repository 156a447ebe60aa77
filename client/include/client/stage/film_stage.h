// The stage on which films are played: an area from its content files, people, creatures, things and lights, and what
// they do when. There is no area server behind it. Bodies are known by the names that a board gives them; what is done
// with one that isn't there does nothing.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "client/bodies/entity_node.h"
#include "client/spells/spell_effects.h"
#include "client/stage/film_script.h"
#include "rules/homes/house_rules.h"
#include "rules/world/area_grid.h"
#include "scene/camera.h"
#include "scene/handle.h"

class AreaView;
class LightBall;

namespace Film {

struct Scenery {
    std::string sky = {};                // a painted one, or "night"
    std::string enclosure = {};          // the kind of room
    std::vector<std::string> skip = {};  // kinds of things that are left out
    bool items = true;                   // what lies on the ground
    bool houses = false;                 // on the sites for them
};

struct Place {
    Cell cell;
    float yaw_deg = 0;
};

struct Health {
    int hp = -1, hp_max = 0;  // below 0 it isn't shown
};

struct Hit {
    std::string id = {};  // empty: nobody
    int damage = 0, healed = 0;
    std::string matchup = {};
};

}  // namespace Film

class FilmStage final : public FilmScript {
public:
    explicit FilmStage(View& picture) : _picture(picture) {}
    ~FilmStage();

    // What stands there now.
    std::string slug;
    std::shared_ptr<AreaGrid> grid;
    AreaView* view = nullptr;
    Node3D* root = nullptr;
    Camera* cam = nullptr;
    std::unique_ptr<SpellEffects> fx;

    // --- The scene ---
    void stage(const std::string& area_slug, const Film::Scenery& scenery = {});
    void stage_room(const std::string& enclosure = "player-home", int width = 16, int height = 10);
    void stage_made(AreaGrid made,
                    const Film::Scenery& scenery = {});  // none of 10 × 10 cells: that has walls of its own
    void drop_stage();                                   // all of it, and all that was planned

    void ground(const std::vector<std::pair<Cell, int>>& cells);  // and what lies there from now on
    // Breaks the ground apart, each cell into its own piece.
    std::vector<Node3D*> split(int pieces, const std::function<int(const Cell& cell)>& piece_of);
    void miniature(const std::string& area_slug, const glm::vec3& at, float size);      // of its ground alone
    Node3D& island(const std::string& area_slug, const glm::vec3& at, float size = 1);  // and all that stands on it
    void moon(float x, float y, float across);  // in widths of the picture; none without a size
    float ground_y(const Cell& cell) const;
    glm::vec3 at(float x, float z, float lift = 0) const;

    // --- Who and what stands there ---
    EntityNode& person(const std::string& id, const Film::Place& place, const std::string& display_name = {},
                       const Value& look = {}, bool is_local = false);
    // In the body of a set, where that is here.
    EntityNode& wearing(const std::string& id, const std::string& set_name, const Film::Place& place, float height = 1);
    EntityNode& being(const std::string& id, const std::string& kind, const Film::Place& place,
                      const Film::Health& health = {});
    EntityNode& tower(const std::string& id, const Cell& cell, const std::string& type_id,
                      const std::string& material = "stone");
    EntityNode& furnish(const std::string& id, const std::string& kind, const Cell& cell, Way facing = Way::SOUTH,
                        float size = 1);
    void great_door(const std::string& id, const Cell& cell, const std::string& door_name = {}, float size = 1,
                    float yaw_deg = 0);
    LightBall& light(const std::string& id, const glm::vec3& at, bool beats = false);
    void burst(const std::string& id, double seconds = 0.18);
    Node3D* body(std::string_view id) const;

    // --- What they do ---
    void go(const std::string& id, float x, float z, bool run = false);
    void halt(const std::string& id);
    void pace(const std::string& id, float cells_per_sec);
    void face(const std::string& id, const glm::vec3& toward);
    void fly(const std::string& id, double t0, double t1, const glm::vec3& to, float rise = 0);
    void swim(const std::string& id);
    void rest(const std::string& id, const std::string& on_id, const std::string& pose);
    // Plays one of the clips that people share, as it would a blow.
    void react(const std::string& id, const std::string& clip = "Hit_Chest", const glm::vec3& toward = glm::vec3(0));
    void health(const std::string& id, int hp, int hp_max);

    static std::vector<Cell> path(const Cell& from, const Step& step, int count);
    static std::vector<Cell> path_between(const Cell& from, const Cell& to);  // without the first
    void cast(const std::string& caster, const std::string& spell_id, const Cell& to, const Film::Hit& hit = {},
              double speed = 10);
    void bolt(const std::string& from_id, const std::string& to_id, const std::string& type_id, int damage = 5,
              float scale = 1, const std::string& matchup = {});

    // --- For whoever films it ---
    void step(double time);  // before the frame of that time
    void place_camera();     // once everybody is where they will be seen

private:
    struct Furniture {
        std::string kind;
        Cell cell;
        Way facing;
        float size;
    };
    void _raise(const Film::Scenery& scenery, const HouseRules::Houses* houses = nullptr);
    HouseRules::Houses _houses_on(const Value& placed) const;
    void _lay_items(const Value& placed);
    EntityNode& _stand(const std::string& id, EntityLook look, const Film::Place& place);
    EntityNode& _place(const std::string& id, EntityNode& node, const Film::Place& place);
    template <class T>
    T* _offers(std::string_view id) const {
        Node3D* const node = body(id);
        return node ? node->offers<T>() : nullptr;
    }
    void _steer();

    View& _picture;
    std::map<std::string, Handle<Node3D>, std::less<>> _bodies;
    std::map<std::string, Furniture, std::less<>> _furniture;
    std::map<std::string, glm::vec3, std::less<>> _routes;
    int _casts = 0;
};
