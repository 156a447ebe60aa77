// The story films that the site offers and those that this device holds. A browser holds none: its page plays them from
// the site.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/signal.h"
#include "core/task.h"
#include "core/value.h"
#include "rules/wire/build_id.h"

class DirectorLink;

class FilmStore {
public:
    struct Film {
        std::string slug;
        std::string title;
        double seconds = 0;
        std::string mp4;  // for a page, beside the manifest like all its files
        std::int64_t mp4_bytes = 0;
        std::string ogv;  // for all others
        std::int64_t ogv_bytes = 0;
        std::string poster;
    };
    using Films = std::vector<Film>;

    explicit FilmStore(const DirectorLink& director) : _director(director) {}

    std::string manifest_url(std::string_view realm = BuildId::REALM) const;
    static Films parse_manifest(const Value& manifest);
    Task<Films> fetch_manifest(bool again = false);  // empty when it can't be had
    const Film* film(std::string_view slug) const;   // nothing while no manifest has told of it
    std::string url_of(std::string_view file_name) const;

    // Whether it can be played now, and from which file.
    bool on_device(std::string_view slug) const;
    static std::string held_path(std::string_view slug);  // a native path, or ""

    struct Fetched {
        bool ok = false;
        std::string error;  // a sentence for the player
        std::string path;   // "" on a page
    };
    // Goes on when nobody waits any more; whoever asks meanwhile gets the same film.
    Task<Fetched> fetch(std::string slug);

    // Bytes that have come and that will come, which is 0 or less when unknown.
    using Progress = std::pair<std::int64_t, std::int64_t>;
    const Progress* progress_of(std::string_view slug) const;  // nothing when it isn't on its way
    Signal<const std::string&, const Progress&> progressed;

private:
    struct Coming {
        Progress progress{0, 0};
        Task<Fetched> task;
    };

    Task<Fetched> _fetch(std::string slug);

    const DirectorLink& _director;
    Films _films;
    std::map<std::string, Coming, std::less<>> _coming;
};
