/*
 * Decides which films a player is owed, offered or should have fetched ahead, and words the
 * progress of a download. Nothing is stored here: each answer follows from the arguments, so
 * callers pass what was seen every time. While known is false, no film is owed.
 */
#include "client/site/film_rules.h"

#include <algorithm>

#include "core/lists.h"
#include "core/text.h"

namespace {

struct Row {
    FilmRules::CardButton button;
    bool always;  // else only once it was seen
};

// The order here is the order of the buttons.
constexpr Row CARD[] = {
    {{"Watch intro video", FilmRules::OPENING}, true},
    {{"Watch Oba portal video", FilmRules::DOOR}, false},
    {{"Meet Oba again", FilmRules::STUDIO}, false},
};

int percent(std::int64_t done, std::int64_t total) {
    // The total must be above 0, which both callers check first. 1 of 3 gives 33, and 12 of 10 is
    // held at 100.
    return static_cast<int>(std::clamp(100.0 * static_cast<double>(done) / static_cast<double>(total), 0.0, 100.0));
}

}  // namespace

bool FilmRules::opening_owed(bool known, const Seen& seen) { return known && !holds(seen, OPENING); }

bool FilmRules::door_owed(bool known, const Seen& seen, std::string_view quest_state) {
    // A finished quest counts too, so a player who missed the film then is still owed it.
    return known && (quest_state == "active" || quest_state == "done") && !holds(seen, DOOR);
}

bool FilmRules::studio_owed(bool known, const Seen& seen, std::string_view area_slug) {
    return known && area_slug == STUDIO_AREA && !holds(seen, STUDIO);
}

bool FilmRules::skip_offered(std::string_view slug, bool closable) { return slug == OPENING && !closable; }

bool FilmRules::prefetch_wanted(std::string_view main_id, const std::vector<std::string>& order,
                                bool holds_door_quest) {
    if (holds_door_quest) return true;
    const auto from = std::find(order.begin(), order.end(), PREFETCH_FROM);
    const auto here = std::find(order.begin(), order.end(), main_id);
    // With the start at b in a, b, c, the quests b and c want it. If the start isn't in the order,
    // from is the end and nothing does.
    return here != order.end() && from <= here;
}

std::vector<FilmRules::CardButton> FilmRules::card_buttons(const Seen& seen) {
    std::vector<CardButton> buttons;
    for (const Row& row : CARD)
        if (row.always || holds(seen, row.button.slug)) buttons.push_back(row.button);
    return buttons;
}

std::string FilmRules::progress_words(std::int64_t done, std::int64_t total) {
    return total <= 0 ? "The story is on its way…"
                      : Text::format("The story is on its way — %d%%", percent(done, total));
}

std::string FilmRules::button_progress(std::int64_t done, std::int64_t total) {
    return total <= 0 ? "Fetching…" : Text::format("Fetching… %d%%", percent(done, total));
}
