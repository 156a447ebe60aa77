// What lies about in the area: elements for whoever comes by, and the scrolls of spells that the player doesn't know.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "client/client_feature.h"
#include "client/ground/lying_things.h"

class AreaGrid;
class AreaView;
class ClientMain;

class GroundItems final : public ClientFeature {
public:
    explicit GroundItems(ClientMain& client);

    // All that lies there as the player comes in. What lay there already stays as it is.
    void arrive(const Value& items, const Value& scrolls);
    void drop_scroll(const std::string& spell);  // the player knows it now
    void lie_in(AreaView& view);                 // as soon as that one is drawn

    // On the water: where, how large, and whether it is the last.
    Signal<const glm::vec3&, float, bool> ringing;
    Signal<const glm::vec3&> dropped_in;  // what was carried and went under at once

    // Through the air, in an arc, to wherever it is to rest by then.
    static constexpr double ARC_SECONDS = 0.75;
    static Tween& fly(Node3D& thing, const glm::vec3& from, std::function<glm::vec3()> rest);
    // Where on its cell a thing of that name lies, the same for everybody.
    static glm::vec3 resting_place(const AreaGrid& grid, const std::string& id, const Cell& cell);
    // Falling from above: how high it still is after that share of its time.
    static float fall_lift(float share);

    void frame();
    void area_forgotten() override;

private:
    struct Item {
        int kw = 0;
        Cell cell;
        Handle<Node3D> node{};  // none until its turn comes
        bool in_flight = false;
        bool on_water = false;  // afloat, or on what floats there

        bool lies_as(const Item& told) const { return kw == told.kw && cell == told.cell; }
    };
    // What lies on one cell. Nobody can tell a dozen from a hundred.
    struct Pile {
        int seen = 0;
        std::vector<std::string> covered;  // come into sight when others are taken
    };
    struct Scroll {
        Cell cell;
        Handle<Node3D> node{};

        bool lies_as(const Scroll& told) const { return cell == told.cell; }
    };
    struct Lifted {
        Handle<Node3D> node;
        int kw = 0;
        Cell cell;
        std::int64_t since_ms = 0;
    };

    void _take_items(const Value& rows);
    void _take_scrolls(const Value& rows);
    void _forget_piles();
    bool _shows_more_of(const Pile& pile) const;
    void _show_waiting();
    void _show(const std::string& id, Item& item);
    void _uncover();
    void _settle(const std::string& id, Item& item);
    void _settle_all();
    void _throw_in(const std::string& id, Item& item, const Value& payload);
    void _remove(const std::string& id);
    void _sink(const Value& payload);
    void _sink_thing(const Value& payload);
    void _sink_at(const glm::vec3& place, float yaw, std::unique_ptr<Node3D> model);
    void _slip_under(Node3D& thing, const Cell& cell);

    ClientMain& _client;
    std::unordered_map<std::string, Item> _items;
    std::unordered_map<Cell, Pile> _piles;
    int _seen_beside = 0;                              // the first of each pile
    bool _any_taken = false;                           // in this frame
    std::unordered_map<std::string, Scroll> _scrolls;  // by spell
    Handle<LyingThings> _ground;
    std::vector<std::string> _waiting;  // for a frame that has time to draw them
    std::vector<Lifted> _lifted;        // off the water: whether they sank is told after they are gone
    int _rafts = -1;                    // as they were when all was laid
};
