// Arenas: the question at their edge, and the cards of a fight.
#include "screens/arena/arena_question.h"
#include "screens/arena/result_card.h"
#include "screens/arena/versus_card.h"
#include "screens/manual/page.h"

namespace {

void lay_meadow(Panel& ground) {
    ground.make<Gradient>(std::vector<ColourStop>{{0, TevUI::rgb(0x7fae5c)}, {1, TevUI::rgb(0x4f8546)}}).fill();
}

Fighter fighter_named(const std::string& name) {
    EntityLook look;
    look.display_name = look.seed = name;
    return ArenaCards::fighter(name, &look);
}

Fighter hound() {
    EntityLook look;
    look.kind = "fire-hound";
    return ArenaCards::fighter("hound", &look);
}

void show(Panel& ground, std::unique_ptr<FightCard> card) {
    lay_meadow(ground);
    FightCard& shown = ground.add(std::move(card));
    if (!Manual::is_played_with()) shown.freeze_at(1.2);
}

void arena_question_page(Panel& ground, const std::string& /*player*/) {
    Region ring;
    ring.name = "The Ring";
    lay_meadow(ground);
    ArenaQuestion::ask(ground, ring, [](bool) {});
}

void versus_page(Panel& ground, const std::string& player) {
    show(ground,
         std::make_unique<VersusCard>(VersusFight{fighter_named(player), fighter_named("Esmeralda Thistlewaite")}));
}

void versus_unknown_page(Panel& ground, const std::string& player) {
    show(ground, std::make_unique<VersusCard>(VersusFight{fighter_named(player), ArenaCards::fighter("x", nullptr)}));
}

void result_page(Panel& ground, const std::string& player) {
    show(ground, std::make_unique<ResultCard>(FightResult{.winner = fighter_named(player), .is_left = true}));
}

void result_beast_page(Panel& ground, const std::string& /*player*/) {
    show(ground, std::make_unique<ResultCard>(FightResult{.winner = hound()}));
}

void result_tie_page(Panel& ground, const std::string& /*player*/) {
    show(ground, std::make_unique<ResultCard>(FightResult{}));
}

}  // namespace

std::vector<ScreenPage> arena_pages() {
    return {{"arena_question", arena_question_page}, {"versus", versus_page},
            {"versus_unknown", versus_unknown_page}, {"result", result_page},
            {"result_beast", result_beast_page},     {"result_tie", result_tie_page}};
}
