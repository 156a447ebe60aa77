/*
 * In a debug build, fetches and shows the film named in a player file, logging its position each
 * second until the player is gone. Without a name it does nothing.
 */
#include "screens/shell/film_check.h"

#include "client/build_settings.h"
#include "core/files.h"
#include "core/log.h"
#include "screens/shell/film_player.h"
#include "screens/shell/story_films.h"

Task<> check_film(StoryFilms& films) {
    constexpr std::int64_t A_SECOND = 1000;
    const std::string slug = BuildSettings::DEBUG ? Text::trim(PlayerFiles::read("film_check.txt").content) : "";
    if (slug.empty()) co_return;
    co_await Wait::ms(A_SECOND);
    Log::line("[film-check] fetching %s", slug);
    const FilmStore::Fetched fetched = co_await films.store.fetch(slug);
    Log::line("[film-check] %s", fetched.ok ? "it is here" : fetched.error);
    if (fetched.ok) films.show_again(slug);
    // After a failed fetch with no player up, this ends at once.
    for (; films.player(); co_await Wait::ms(A_SECOND))
        Log::line("[film-check] at %.1f s", films.player()->position_sec());
    Log::line("[film-check] over");
}
