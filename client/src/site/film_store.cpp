/*
 * Keeps track of the films that the site lists and of those held on this device. Outside a page,
 * fetch reads the manifest, downloads the ogv file if no whole copy is there, notes it in
 * held.json and gives its path; in a page it only checks that an mp4 is listed. _films remembers
 * the last manifest that held anything, and _coming has one task and its progress for each slug.
 */
#include "client/site/film_store.h"

#include <algorithm>

#include "client/session/director_link.h"
#include "client/site/file_fetch.h"
#include "client/site/film_rules.h"
#include "client/site/game_site.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/json.h"
#include "core/lists.h"
#include "core/page.h"

namespace {

const std::string DIR = "films/";
// Built from DIR at start-up, so DIR has to stay declared above it.
const std::string HELD_FILE = DIR + "held.json";
constexpr const char* NO_DETAILS = "The film's details could not be fetched.";

// A missing or broken note reads as no films held.
Value held_films() {
    Value held = Json::read(PlayerFiles::read(HELD_FILE).content).value_or(nullptr);
    return held.is_object() ? held : Value::object();
}

// The pointer leads into the list that was passed in and is good only while that list stays
// unchanged.
const FilmStore::Film* find_film(const FilmStore::Films& films, std::string_view slug) {
    const auto found = std::find_if(films.begin(), films.end(), [&](const auto& film) { return film.slug == slug; });
    return found == films.end() ? nullptr : &*found;
}

// The file that the film had before goes, unless it is another film's, too. False when that can't be noted down.
bool hold(const std::string& slug, const FilmStore::Film& film) {
    Value held = held_films();
    // Copied before the entry is replaced, as it is needed for the removal below.
    const std::string before = text_of(held[slug], "file");
    held.set(slug, Value::object({{"file", film.ogv}, {"bytes", std::max<std::int64_t>(film.ogv_bytes, 0)}}));
    // The note is written before the old file goes. The other way round, a failed write would
    // leave a note that names a deleted file.
    if (!PlayerFiles::write(HELD_FILE, Json::write(held))) return false;
    if (!GameSite::is_file_name(before)) return true;
    const auto& films = held.entries();
    // The new entry is already in the list, so a film whose file name stayed the same counts as a
    // user of that file, and it is kept.
    if (std::none_of(films.begin(), films.end(),
                     [&](const auto& one) { return text_of(one.second, "file") == before; }))
        PlayerFiles::remove(DIR + before);
    return true;
}

bool is_whole(const std::string& file, std::int64_t bytes) {
    // A name that can't be a file here gets -1 and so never counts as whole. With no size known,
    // any file that isn't empty does.
    const std::int64_t size = GameSite::is_file_name(file) ? PlayerFiles::size_of(DIR + file) : -1;
    return size > 0 && (bytes <= 0 || size == bytes);
}

}  // namespace

std::string FilmStore::manifest_url(std::string_view realm) const {
    // The environment comes before the page's parameter, and both before the usual place, where
    // the realm picks the list.
    if (const std::string told = environment("TEV_FILMS_URL"); !told.empty()) return told;
    if (const std::string told = GameSite::page_address("films"); !told.empty()) return told;
    return GameSite::address_of(
        realm == "Staging" ? "/download/films-staging/films.json" : "/download/films/films.json", _director.url);
}

FilmStore::Films FilmStore::parse_manifest(const Value& manifest) {
    Films films;
    for (const Value& row : manifest["films"].items()) {
        const auto file = [&](std::string_view key) {
            const std::string& name = text_of(row, key);
            // Films share their folder with the note, so a film named held.json would overwrite
            // it. Such a name counts as none.
            return GameSite::is_file_name(name) && DIR + name != HELD_FILE ? name : std::string();
        };
        Film film{text_of(row, "slug"),    text_of(row, "title"), real_of(row, "seconds"), file("mp4"),
                  int_of(row, "mp4Bytes"), file("ogv"),           int_of(row, "ogvBytes"), file("poster")};
        // Of several usable rows with one slug the first stays. A row without any usable video
        // file is dropped and doesn't block a later one.
        const bool is_new = holds(FilmRules::SLUGS, film.slug) && !find_film(films, film.slug);
        if (is_new && !(film.mp4.empty() && film.ogv.empty())) films.push_back(std::move(film));
    }
    return films;
}

Task<FilmStore::Films> FilmStore::fetch_manifest(bool again) {
    if (!_films.empty() && !again) co_return _films;
    Films films = parse_manifest(co_await FileFetch::json(manifest_url()));
    // An empty answer doesn't replace a list that is known, though this call still returns it
    // empty. With no list yet, the next call asks again.
    if (!films.empty()) _films = films;
    co_return films;
}

// Don't keep the pointer across fetch_manifest, which may replace the list it leads into.
const FilmStore::Film* FilmStore::film(std::string_view slug) const { return find_film(_films, slug); }

std::string FilmStore::url_of(std::string_view file_name) const {
    return GameSite::address_beside(manifest_url(), file_name);
}

bool FilmStore::on_device(std::string_view slug) const {
    // In a page no file is stored, so a film counts as there once the fetched manifest lists its
    // mp4. Before that the answer is false.
    if (!Page::exists()) return !held_path(slug).empty();
    const Film* known = film(slug);
    return known && !known->mp4.empty();
}

std::string FilmStore::held_path(std::string_view slug) {
    const Value held = held_films();
    const std::string& file = text_of(held[slug], "file");
    return is_whole(file, int_of(held[slug], "bytes")) ? PlayerFiles::native_path(DIR + file) : "";
}

const FilmStore::Progress* FilmStore::progress_of(std::string_view slug) const {
    const auto coming = _coming.find(slug);
    // The entry stays after the task has ended, so being busy decides, not being listed.
    return coming != _coming.end() && coming->second.task.busy() ? &coming->second.progress : nullptr;
}

// A second call for a film on its way waits for the same task instead of starting another
// download.
Task<FilmStore::Fetched> FilmStore::fetch(std::string slug) {
    Coming& coming = _coming[slug];
    if (!coming.task.busy()) {
        coming.progress = {0, 0};
        coming.task = _fetch(std::move(slug));
    }
    co_return co_await coming.task;
}

Task<FilmStore::Fetched> FilmStore::_fetch(std::string slug) {
    const Films films = co_await fetch_manifest();
    const Film* const listed = find_film(films, slug);
    // A slug that isn't listed becomes an empty film, and the checks for empty file names below
    // deal with it.
    const Film film = listed ? *listed : Film();
    // Success in a page has no path, as nothing was stored.
    if (Page::exists()) co_return film.mp4.empty() ? Fetched{false, NO_DETAILS, ""} : Fetched{true, "", ""};
    if (film.ogv.empty()) {
        // Without a manifest, or without an ogv in it, a whole copy from earlier will still do.
        const std::string held = held_path(slug);
        co_return held.empty() ? Fetched{false, NO_DETAILS, ""} : Fetched{true, "", held};
    }

    // Only name and size are compared, so a changed film needs a new name or another size to be
    // fetched again.
    if (!is_whole(film.ogv, film.ogv_bytes)) {
        const auto note = [this, slug](std::int64_t done, std::int64_t total) {
            // Stored first, so that progress_of already gives the new numbers to whoever hears the
            // report.
            progressed(slug, _coming[slug].progress = {done, total});
        };
        // The unfinished file is named by slug, which keeps films that come at the same time
        // apart.
        const FileFetch::Result come = co_await FileFetch::to_file({.url = url_of(film.ogv),
                                                                    .path = DIR + film.ogv,
                                                                    .grows_at = DIR + slug + ".unfinished",
                                                                    .bytes = film.ogv_bytes,
                                                                    .what = "The film",
                                                                    .progress = note});
        if (!come.ok) co_return Fetched{false, come.error, ""};
    }
    // Done even when nothing was downloaded, because held_path finds a film only through the note.
    if (!hold(slug, film)) co_return Fetched{false, "The film could not be kept on this device.", ""};
    co_return Fetched{true, "", PlayerFiles::native_path(DIR + film.ogv)};
}
