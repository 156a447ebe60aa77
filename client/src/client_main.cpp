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
#include "client/area/spell_news.h"
#include "client/area/talks.h"
#include "client/area/world_scene.h"
#include "client/client_feature.h"
#include "client/control/controls.h"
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

ClientMain::ClientMain(AccountSession& with, ClientSettings given, OpenLine open_line)
    : session(with),
      settings(std::move(given)),
      game(*this, std::move(open_line)),
      performance(std::make_unique<PerformanceLog>(*this)),
      state_lines(std::make_unique<StateLines>(*this)),
      health(std::make_unique<ConnectionHealth>(*this)),
      words(std::make_unique<ArrivalWords>(*this)),
      way_in(std::make_unique<WayIn>(*this)),
      scene(std::make_unique<WorldScene>(*this)),
      arrival(std::make_unique<Arrival>(*this)),
      ground_edits(std::make_unique<GroundEdits>(*this)),
      entities(std::make_unique<Entities>(*this)),
      body(std::make_unique<LocalBody>(*this)),
      statuses(std::make_unique<BodyStatuses>(*this)),
      rafts(std::make_unique<Rafts>(*this)),
      ground_items(std::make_unique<GroundItems>(*this)),
      footing(std::make_unique<Footing>(*this)),
      ground_effects(std::make_unique<GroundEffects>(*this)),
      fires(std::make_unique<Fires>(*this)),
      deaths(std::make_unique<Deaths>(*this)),
      ground_under(std::make_unique<GroundUnder>(*this)),
      place(std::make_unique<PlaceRules>(*this)),
      controls(std::make_unique<Controls>(*this)),
      sky(std::make_unique<SkyLook>(*this)),
      travel(std::make_unique<Travel>(*this)),
      opening(std::make_unique<Opening>(*this)),
      belongings(std::make_unique<Belongings>(*this)),
      spells(std::make_unique<SpellNews>(*this)),
      battle(std::make_unique<Battle>(*this)),
      casting(std::make_unique<Casting>(*this)),
      placing(std::make_unique<SpellPlacing>(*this)),
      spell_effects(std::make_unique<SpellEffects>(*this)),
      houses(std::make_unique<Houses>(*this)),
      wings(std::make_unique<Wings>(*this)),
      resting(std::make_unique<Resting>(*this)),
      handling(std::make_unique<Handling>(*this)),
      carrying(std::make_unique<Carrying>(*this)),
      chests(std::make_unique<Chests>(*this)),
      brewing(std::make_unique<Brewing>(*this)),
      knocking(std::make_unique<Knocking>(*this)),
      own_land(std::make_unique<OwnLand>(*this)),
      talks(std::make_unique<Talks>(*this)),
      quests(std::make_unique<QuestNews>(*this)),
      rounds(std::make_unique<Rounds>(*this)),
      tag(std::make_unique<TagGame>(*this)),
      arenas(std::make_unique<ArenaClient>(*this)),
      signs(std::make_unique<Signs>(*this)),
      features{controls.get(), travel.get(),   opening.get(),      scene.get(),   arrival.get(),  entities.get(),
               body.get(),     rafts.get(),    ground_items.get(), deaths.get(),  place.get(),    placing.get(),
               houses.get(),   handling.get(), chests.get(),       brewing.get(), knocking.get(), talks.get(),
               tag.get(),      arenas.get(),   signs.get()} {}

ClientMain::~ClientMain() = default;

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
    const std::int64_t began_us = Clock::now_us();
    performance->count(seconds);
    health->note_alive();
    game.poll();
    arrival->frame(seconds, began_us);
    entities->frame();
    body->frame();
    rafts->frame();
    ground_items->frame();
    place->frame();
    controls->frame(seconds);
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
    words->say_opening();
    state_lines->frame(seconds);
}

void ClientMain::close_for_exit() { way_in->leave(); }

void ClientMain::forget_area() {
    me.id.clear();
    for (ClientFeature* feature : features) feature->area_forgotten();
}

void ClientMain::drop_predictions() {
    for (ClientFeature* feature : features) feature->predictions_dropped();
}
