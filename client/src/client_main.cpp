/*
 * Ties the client's features together: it starts the joining of an area, gives the features their
 * turns in each frame, and passes on to them that an area is left or that predictions are void.
 * The turns in frame are written out in a fixed order, while forget_area and drop_predictions go
 * through the features list. An account must be signed in before start.
 */
#include "client/client_main.h"

#include <utility>

#include "client/area/arrival.h"
#include "client/area/belongings.h"
#include "client/area/body_statuses.h"
#include "client/area/deaths.h"
#include "client/area/entities.h"
#include "client/area/fires.h"
#include "client/area/footing.h"
#include "client/area/ground_edits.h"
#include "client/area/ground_effects.h"
#include "client/area/ground_items.h"
#include "client/area/ground_under.h"
#include "client/area/houses.h"
#include "client/area/local_body.h"
#include "client/area/place_rules.h"
#include "client/area/quest_news.h"
#include "client/area/rafts.h"
#include "client/area/signs.h"
#include "client/area/talks.h"
#include "client/area/world_scene.h"
#include "client/client_feature.h"
#include "client/control/controls.h"
#include "client/control/covers.h"
#include "client/control/seen_through.h"
#include "client/link/arrival_words.h"
#include "client/link/connection_health.h"
#include "client/link/performance_log.h"
#include "client/link/state_lines.h"
#include "client/link/way_in.h"
#include "client/opening/opening.h"
#include "client/rounds/arena_client.h"
#include "client/rounds/rounds.h"
#include "client/rounds/tag_game.h"
#include "client/session/account_session.h"
#include "client/sky/sky_look.h"
#include "client/spells/battle.h"
#include "client/spells/casting.h"
#include "client/spells/spell_effects.h"
#include "client/spells/spell_news.h"
#include "client/spells/spell_placing.h"
#include "client/things/brewing.h"
#include "client/things/carrying.h"
#include "client/things/chests.h"
#include "client/things/handling.h"
#include "client/things/knocking.h"
#include "client/things/own_land.h"
#include "client/things/resting.h"
#include "client/things/wings.h"
#include "client/travel/travel.h"
#include "core/clock.h"
#include "core/owned_making.h"

// Nobody calls these by name.
struct ClientMain::Unnamed : OwnedUnnamed<ClientMain, SpellEffects> {
    using OwnedUnnamed::OwnedUnnamed;
};

ClientMain::ClientMain(AccountSession& with, ClientSettings given, OpenLine open_line)
    : session(with), settings(std::move(given)), game(*this, std::move(open_line)) {}

// Defined here, where Unnamed and the features are complete types, so that whatever owns them can
// delete them.
ClientMain::~ClientMain() = default;

// False means that nobody is signed in and that first_join was not called.
bool ClientMain::start() {
    if (!session.account().is_signed_in()) {
        error("nobody is signed in: an area can't be joined");
        return false;
    }
    log("authenticated accountId=%s", session.account().id);
    way_in->first_join();
    return true;
}

void ClientMain::frame(double seconds) {
    // Taken before any work, so that the time spent in poll counts towards the frame when arrival
    // gets this moment.
    const std::int64_t began_us = Clock::now_us();
    performance->count(seconds);
    health->note_alive();
    // Polled ahead of the features' turns, so that they work on its results in this frame and not
    // in the next.
    game.poll();
    arrival->frame(seconds, began_us);
    entities->frame();
    rafts->frame();
    ground_items->frame();
    place->frame();
    controls->frame(seconds);
    body->frame();  // a step is seen at once
    placing->frame(seconds);
    handling->frame();
    carrying->frame();
    chests->frame();
    knocking->frame();
    talks->frame();
    tag->frame(seconds);
    arenas->frame(seconds);
    signs->frame();
    opening->frame(seconds);
    scene->frame(seconds);
    travel->frame(seconds);
    seen_through->frame(seconds);
    words->say_opening();
    state_lines->frame(seconds);
}

void ClientMain::close_for_exit() { way_in->leave(); }

// Whoever came later builds on those before, and lets go of them first.
void ClientMain::forget_area() {
    // Cleared first: when the features hear that the area is forgotten, there is no own id any
    // more.
    me.id.clear();
    // With features A, B and C the calls go C, B, A, so C can still use A while it lets go.
    for (auto feature = features.rbegin(); feature != features.rend(); ++feature) (*feature)->area_forgotten();
}

void ClientMain::drop_predictions() {
    for (ClientFeature* feature : features) feature->predictions_dropped();
}
