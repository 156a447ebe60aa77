// The player's own cauldron: what has gone into it, what comes of it, and how it is looked at.
#pragma once

#include <functional>
#include <string>

#include "client/client_feature.h"
#include "client/control/camera_pose.h"
#include "core/lifetime.h"
#include "core/signal.h"
#include "core/value.h"
#include "rules/spells/brew_rules.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"
#include "ui/rect.h"

class ClientMain;
class EntityNode;

class Brewing final : public ClientFeature {
public:
    explicit Brewing(ClientMain& client);

    // Each says whether it was sent.
    bool open_cauldron();
    bool cauldron_drop(int kw);
    bool close_cauldron();
    bool keep_brewed_spell(const std::string& spell);
    bool decline_brewed_spell(const std::string& spell);

    bool is_out() const { return !_id.empty(); }
    const EntityNode* pot() const;  // while it is out and seen
    const BrewRules::Tosses& cauldron_seq() const { return _tosses; }
    bool cauldron_done() const { return BrewRules::read(_tosses).is_done(); }  // it takes nothing more
    Rect cauldron_rim_on_screen() const;                                       // empty while none is seen

    Signal<const EntityId&, int> cauldron_opened;                               // how many are in it
    Signal<const std::string&, const std::string&> cauldron_open_refused;       // reason, message
    Signal<int, const std::string&, const std::string&> cauldron_drop_refused;  // kw, reason, message
    Signal<const Value&, bool> cauldron_dropped;                                // into anybody's; whether into this one
    Signal<const Value&, bool> brew_resulted;                                   // the same
    Signal<const Value&> brew_offered;                                          // told again: they may still keep it
    Signal<const std::string&, int> cauldron_closed;                            // reason, how many were lost
    Signal<const std::string&, const std::string&> cauldron_keep_refused;       // reason, message

    void area_forgotten() override { _leave(); }

    // From the south, with the pair in the right part of the screen: the left one is for what goes in.
    static CameraPose cauldron_frame(const glm::vec3& me, const glm::vec3& pot, float aspect, float tilt = 0);
    // How much more steeply it looks down, so that nothing stands before the two: a roof, a tree, a cliff, or who
    // brews.
    using Skyline = std::function<float(const Cell&)>;  // how high up all that ends which stands in a cell
    static float clear_tilt(const glm::vec3& me, const glm::vec3& pot, const Skyline& skyline);

private:
    void _hear_opened(const Value& told);
    void _hear_dropped(const Value& told);
    void _hear_result(const Value& told);
    void _forget();
    void _leave();
    void _find_pot();
    void _find_tilt();
    std::optional<CameraPose> _view();

    ClientMain& _client;
    EntityId _id;  // empty: none is out
    Cell _cell;
    BrewRules::Tosses _tosses;
    glm::vec3 _pot{0};
    float _tilt = 0;
    Lifetime _life;
};
