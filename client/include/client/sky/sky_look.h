// The sky that the player has chosen, in the running game: it hears the realm's clock and what comes out of the sky,
// and tells the area whether the player sees night.
#pragma once

#include <string>

#include "client/client_feature.h"
#include "client/sky/atmosphere.h"
#include "client/sky/sky_things_node.h"
#include "core/lifetime.h"
#include "core/value.h"

class ClientMain;

class SkyLook final : public ClientFeature {
public:
    explicit SkyLook(ClientMain& client);
    ~SkyLook() override;

    void show_in(View& view);  // with the world
    void place();              // once the new area's ground is planned
    void show_place();         // now that it is seen

    std::string next_sky_look();   // steps on, for this run and later ones
    std::string sky_word() const;  // for developers; "" when there is nothing to say
    bool sees_night() const;

    Atmosphere& atmosphere() const { return *_atmosphere; }

private:
    void _handle_hello_ack(const Value& payload);
    void _say_sky_seen();
    bool _is_room() const;
    SkyThingsNode* _sky_things();

    ClientMain& _client;
    Handle<Atmosphere> _atmosphere;
    Handle<View> _view;
    Handle<SkyBackdrop> _backdrop;
    Handle<SkyThingsNode> _things;  // of the present area
    bool _sky_seen_wanted = false;
    bool _sky_seen_said = false;
    Lifetime _life;
};
