// The models of the detailed look, for builds that come without them: fetched once as one pack, kept on this device and
// laid over the game's files. Whoever wears a body that it lacks gets the simple one.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/signal.h"
#include "core/task.h"
#include "core/text.h"

class DirectorLink;

class CharacterPack {
public:
    static constexpr std::string_view FOLDER = "bodies/";  // in a pack there is nothing else

    explicit CharacterPack(const DirectorLink& director) : _director(director) {}

    static std::vector<std::string> required_sets();  // that the tables name
    static std::string model_of(std::string_view set) { return Text::format("%s%s/%s.glb", FOLDER, set, set); }
    static bool bodies_available();

    // Whether all bodies of this build are there now. If not, `download` sees to it; until then, and when nothing can
    // be had, those of an earlier pack will do.
    bool mount_if_cached();
    bool is_mounted() const { return !_mounted.empty(); }
    static std::string cached_version();

    struct Manifest {
        std::string version;
        std::string file;        // beside the manifest
        std::int64_t bytes = 0;  // 0: any size
        bool has_come = true;    // whatever it lacks

        bool empty() const { return version.empty() || file.empty(); }
        friend bool operator==(const Manifest&, const Manifest&) = default;
    };
    static Manifest pin(std::string_view version, std::string_view file, std::int64_t bytes);
    static Manifest pinned_manifest();  // of a release, which has its own pack
    std::string manifest_url() const;
    Task<Manifest> fetch_manifest() const;

    struct Fetched {
        bool ok = false;    // there is a pack to play with
        std::string error;  // else why not, as a sentence for the player
        std::string version;
        std::int64_t bytes = 0;
    };
    // Goes on when nobody waits any more; whoever asks meanwhile gets the same pack.
    Task<Fetched> download();
    bool is_coming() const { return _coming.busy(); }
    Signal<std::int64_t, std::int64_t> progressed;  // bytes that have come and that will come, 0 or less when unknown

    static int retry_delay(int attempt);  // in seconds, after so many failures
    static std::string megabytes(std::int64_t bytes);

private:
    Task<Fetched> _fetch();
    Task<Fetched> _fetch_new();
    void _mount_kept();
    bool _mount(const std::string& native_path, const std::string& version);

    const DirectorLink& _director;
    std::string _mounted;  // its version
    Task<Fetched> _coming;
};
