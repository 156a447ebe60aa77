#include "local_realm/local_realm.h"

#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "core/task.h"
#include "local_realm/accounts.h"
#include "local_realm/area_desk.h"
#include "local_realm/area_states.h"
#include "local_realm/areas.h"
#include "local_realm/atlas.h"
#include "local_realm/bags.h"
#include "local_realm/carrying.h"
#include "local_realm/herd.h"
#include "local_realm/homes.h"
#include "local_realm/knocks.h"
#include "local_realm/lands.h"
#include "local_realm/notices.h"
#include "local_realm/pages.h"
#include "local_realm/player_desk.h"
#include "local_realm/quest_log.h"
#include "local_realm/reports.h"
#include "local_realm/spell_books.h"
#include "local_realm/tag.h"
#include "local_realm/travel.h"
#include "local_realm/unsaved.h"
#include "local_realm/villagers.h"
#include "local_realm/written_talks.h"

LocalRealm::LocalRealm(Settings with, World of)
    : settings(std::move(with)),
      world(std::move(of)),
      writings(Writings::read(settings.content, world)),
      from_players(std::make_unique<PlayerDesk>(*this)),
      from_areas(std::make_unique<AreaDesk>(*this)),
      areas(std::make_unique<Areas>(*this)),
      unsaved(std::make_unique<Unsaved>(*this)),
      carrying(std::make_unique<Carrying>(*this)),
      herd(std::make_unique<Herd>(*this)),
      homes(std::make_unique<Homes>(*this)),
      knocks(std::make_unique<Knocks>(*this)),
      lands(std::make_unique<Lands>(*this)),
      notices(std::make_unique<Notices>(*this)),
      villagers(std::make_unique<Villagers>(*this)),
      tag(std::make_unique<Tag>(*this)),
      area_states(std::make_unique<AreaStates>(*this)),
      accounts(std::make_unique<Accounts>(*this)),
      bags(std::make_unique<Bags>(*this)),
      spell_books(std::make_unique<SpellBooks>(*this)),
      quests(std::make_unique<QuestLog>(*this)),
      talks(std::make_unique<WrittenTalks>(*this)),
      atlas(std::make_unique<Atlas>(*this)),
      travel(std::make_unique<Travel>(*this)),
      reports(std::make_unique<Reports>(*this)),
      pages(std::make_unique<Pages>(*this)) {
    gate.heard.connect([this](PeerId peer, const std::string& frame) {
        if (frame.size() > Protocol::MAX_FRAME_BYTES && !from_areas->is_area(peer)) return gate.hang_up(peer);
        const Protocol::Message message = Protocol::decode(frame);
        if (from_areas->is_area(peer) || message.type == "area_register")
            from_areas->hear(peer, message);
        else
            from_players->hear(peer, message);
    });
}

LocalRealm::~LocalRealm() = default;

bool LocalRealm::open(int port, int ports) {
    std::optional<Records> kept = folder.open();
    if (!kept) return false;
    records = std::move(*kept);
    // Whoever was in as the last one ended was saved like somebody who still is.
    for (auto& [id, account] : records.accounts)
        if (account.body.is_object() && !account.body.has("awayAt")) account.body.set("awayAt", Clock::wall_ms());
    herd->gather();
    villagers->gather();
    quests->catch_up();
    for (int i = 0; i < ports; ++i)
        if (gate.listen(port + i) == Net::Error::NONE) return true;
    Log::error("[realm] Port %d is taken. Does another realm run? Another port can be had with --port=", port);
    return false;
}

void LocalRealm::turn() {
    const bool was_asked = gate.poll();
    areas->look_after();
    area_states->look_after();
    tag->look_after();
    homes->look_after();
    knocks->look_after();
    villagers->look_after();
    notices->look_after();
    Tasks::run_frame();
    if (was_asked || gate.is_waiting()) _save();
}

void LocalRealm::_save() {
    const bool was_stuck = std::exchange(_is_stuck, !folder.keep(records));
    if (!_is_stuck) return gate.let_out();
    if (!was_stuck)
        from_players->warn_all("The game can't be saved. Is this computer's disk full? It waits until there is room.");
}

Value LocalRealm::sky() const { return Value::object({{"epochMs", records.born_ms}, {"mode", "cycle"}}); }
