/*
 * Finds out which character model sets the game needs and gets a pack that holds them laid over
 * the game files. mount_if_cached works with what the device has, while download asks for a
 * manifest, checks it, fetches the pack if the kept one won't do, and mounts it. Both end in
 * _mount, which notes the version in _mounted, and the later decisions rest on that field. A
 * failed download still counts as a success when some pack is already mounted.
 */
#include "client/site/character_pack.h"

#include <algorithm>
#include <filesystem>

#include "client/models/face_catalogue.h"
#include "client/session/director_link.h"
#include "client/site/file_fetch.h"
#include "client/site/game_site.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/lists.h"
#include "core/log.h"
#include "rules/things/kinds.h"
#include "rules/wire/build_id.h"

namespace {

constexpr std::string_view VERSION_FILE = "characters-pack.version";
constexpr const char* OWN = "local";  // the version of a developer's pack

std::string pack_file(std::string_view version) { return Text::format("characters-pack-%s.pack", version); }
// Has to match the names that pack_file makes, because the clean-up in _fetch_new deletes by it.
// The version note and the unfinished download have a dot after "pack" where this wants a hyphen,
// so they are left alone.
bool is_pack(std::string_view file) { return file.starts_with("characters-pack-") && file.ends_with(".pack"); }

}  // namespace

std::vector<std::string> CharacterPack::required_sets() {
    std::vector<std::string> sets;
    for (const FaceCatalogue::Entry& character : FaceCatalogue::entries(FaceCatalogue::CHARACTER_KEY))
        if (!character.set.empty()) add_once(sets, character.set);
    for (const std::string& set : Kinds::body_sets()) add_once(sets, set);
    return sets;
}

// One missing model is enough for false.
bool CharacterPack::bodies_available() {
    const std::vector<std::string> sets = required_sets();
    return std::all_of(sets.begin(), sets.end(),
                       [](const std::string& set) { return GameFiles::exists(model_of(set)); });
}

// --- What this device has ---

std::string CharacterPack::cached_version() {
    // The note is plain text on the device, so it is checked as a file name before it becomes part
    // of one. The result is "" as well when the note names a pack that is no longer there.
    const std::string version = Text::trim(PlayerFiles::read(VERSION_FILE).content);
    return GameSite::is_file_name(version) && PlayerFiles::exists(pack_file(version)) ? version : "";
}

// True without any pack when the game files already hold every model. Otherwise a mounted pack
// must also be the developer's own or the pinned version: with "7" pinned and "6" kept, the models
// are there but the answer is false, so that the newer pack gets fetched.
bool CharacterPack::mount_if_cached() {
    if (!is_mounted()) {
        if (bodies_available()) return true;
        _mount_kept();
    }
    // Only a release knows its pack; any other build has to ask.
    return bodies_available() && (_mounted == OWN || _mounted == pinned_manifest().version);
}

void CharacterPack::_mount_kept() {
    // A developer's pack that exists ends the search, even if it fails to mount; the kept pack is
    // not tried after it.
    const std::string own = environment("TEV_CHARACTER_PACK");
    if (!own.empty() && std::filesystem::exists(own)) {
        _mount(own, OWN);
        return;
    }
    const std::string version = cached_version();
    // One that doesn't open is fetched anew.
    if (!version.empty() && !_mount(PlayerFiles::native_path(pack_file(version)), version))
        PlayerFiles::remove(pack_file(version));
}

bool CharacterPack::_mount(const std::string& native_path, const std::string& version) {
    if (!GameFiles::lay_over(native_path, FOLDER)) {
        Log::warning("character_pack: could not mount %s", native_path);
        return false;
    }
    // Set only once the files are laid over, so a failed attempt leaves the earlier version on
    // record.
    _mounted = version;
    return true;
}

// --- What the site has ---

CharacterPack::Manifest CharacterPack::pin(std::string_view version, std::string_view file, std::int64_t bytes) {
    // A negative size becomes 0, which _fetch_new reads as "size not known".
    Manifest manifest{Text::trim(version), Text::trim(file), std::max<std::int64_t>(bytes, 0)};
    return manifest.empty() ? Manifest() : manifest;
}

CharacterPack::Manifest CharacterPack::pinned_manifest() {
    return pin(BuildId::PACK_VERSION, BuildId::PACK_FILE, BuildId::PACK_BYTES);
}

std::string CharacterPack::manifest_url() const {
    // The first address that isn't empty wins: environment, page parameter, the build's own, then
    // the usual place on the site.
    if (const std::string told = environment("TEV_CHARACTER_PACK_URL"); !told.empty()) return told;
    if (const std::string told = GameSite::page_address("pack"); !told.empty()) return told;
    if (!BuildId::PACK_URL.empty()) return std::string(BuildId::PACK_URL);
    return GameSite::address_of("/download/packs/characters.json", _director.url);
}

Task<CharacterPack::Manifest> CharacterPack::fetch_manifest() const {
    // A pinned version settles the matter without asking the site.
    if (Manifest own = pinned_manifest(); !own.empty()) co_return own;
    constexpr std::int64_t PATIENCE_MS = 3000;  // of whoever could play already
    // The wait is limited when a pack is mounted, because _fetch can then fall back on that one.
    const Value told = co_await FileFetch::json(manifest_url(), is_mounted() ? PATIENCE_MS : 0);
    // FileFetch::json gives an empty object on failure, so a size of 0 means that nothing came. An
    // object that lacks a field has come, and is refused later as incomplete.
    co_return Manifest{text_of(told, "version"), text_of(told, "file"), int_of(told, "bytes"), told.size() > 0};
}

Task<CharacterPack::Fetched> CharacterPack::download() {
    // A call made during a fetch waits for the same task, so two downloads don't write to one
    // unfinished file.
    if (!is_coming()) _coming = _fetch();
    co_return co_await _coming;
}

Task<CharacterPack::Fetched> CharacterPack::_fetch() {
    Fetched fetched = co_await _fetch_new();
    // So ok means that there is a pack to play with, not that it is the newest; the version tells
    // which one it is.
    if (!fetched.ok && is_mounted()) {
        Log::warning("character_pack: %s Playing on with version %s", fetched.error, _mounted);
        fetched = {true, "", _mounted, 0};
    }
    co_return fetched;
}

Task<CharacterPack::Fetched> CharacterPack::_fetch_new() {
    const Manifest manifest = co_await fetch_manifest();
    const std::string& version = manifest.version;
    const auto refused = [&](const std::string& why) { return Fetched{false, why, version, manifest.bytes}; };
    if (!manifest.has_come) co_return refused("The character pack's details could not be fetched.");
    if (manifest.empty()) co_return refused("The character pack's details are incomplete.");
    // The version becomes part of a path on the device and the file part of an address. A slash or
    // ".." in either would lead out of the folder it belongs in.
    if (!GameSite::is_file_name(version) || !GameSite::is_file_name(manifest.file) ||
        manifest.bytes > FileFetch::LARGEST)
        co_return refused("The character pack's details are not right.");

    const std::string file = pack_file(version), place = PlayerFiles::native_path(file);
    const std::int64_t kept = PlayerFiles::size_of(file);
    // Without a known size any file that isn't empty counts as whole. With 5000000 told, a kept
    // file of 4999999 bytes is fetched again.
    const bool is_whole = kept > 0 && (manifest.bytes <= 0 || kept == manifest.bytes);
    // Mounting is tried only on a whole file, and not again for the version that is mounted
    // already. If it fails, the pack is downloaded anew.
    if (!is_whole || !(_mounted == version || _mount(place, version))) {
        const FileFetch::Result come = co_await FileFetch::to_file(
            {.url = GameSite::address_beside(manifest_url(), manifest.file),
             .path = file,
             .grows_at = "characters-pack.unfinished",
             .bytes = manifest.bytes,
             .what = "The character pack",
             .progress = [this](std::int64_t done, std::int64_t total) { progressed(done, total); }});
        if (!come.ok) co_return refused(come.error);
        if (!_mount(place, version)) {
            PlayerFiles::remove(file);
            co_return refused("The character pack could not be opened.");
        }
    }

    // Noted only after the pack has opened and before the others go. Stopped earlier, the old note
    // still names a pack that is still there.
    PlayerFiles::write(VERSION_FILE, version);
    for (const PlayerFiles::Entry& other : PlayerFiles::list(""))
        if (is_pack(other.name) && other.name != file) PlayerFiles::remove(other.name);
    co_return Fetched{true, "", version, manifest.bytes};
}

// Doubles from 5 and stops at 30: attempts 1, 2, 3 and 4 give 5, 10, 20 and 30, the last cut down
// from 40. The clamp keeps the shift between 0 and 3 for any later attempt.
int CharacterPack::retry_delay(int attempt) {
    constexpr int LONGEST = 30;
    return std::min(5 << std::clamp(attempt - 1, 0, 3), LONGEST);
}

// Rounds up, so 1 byte is "1 MB" and 1000001 bytes are "2 MB".
std::string CharacterPack::megabytes(std::int64_t bytes) {
    return Text::format("%d MB", (bytes + 999'999) / 1'000'000);
}
