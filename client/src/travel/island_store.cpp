#include "client/travel/island_store.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "core/digest.h"
#include "core/files.h"
#include "core/json.h"
#include "core/lists.h"
#include "core/text.h"
#include "scene/platform.h"

namespace {

constexpr const char *FOLDER = "islands", *BUILT = "islands/built";

}  // namespace

void IslandStore::use_realm(const std::string& director_url) {
    const std::string realm = Digest::sha256(director_url).substr(0, 16);
    if (realm == _realm) return;
    _realm = realm;
    _entries.clear();
    _seen = 0;
    _unsaved = false;
    _read();
}

std::string IslandStore::_path() const { return Text::format("%s/%s.json", FOLDER, _realm); }

void IslandStore::_read() {
    const auto file = PlayerFiles::read(_path());
    if (!file) return;
    const Value kept = Json::read(file.content).value_or(Value());
    for (const auto& [digest, row] : kept["entries"].entries()) {
        GroundPlan ground{int_of<int>(row, "w"), int_of<int>(row, "h"), int_of<int>(row, "layers", 1), {}};
        for (const Value& kw : row["ground"].items()) ground.ground.push_back(kw.as_int<int>(-1));
        if (!ground.fits()) continue;
        const std::int64_t seen = int_of(row, "seen");
        _seen = std::max(_seen, seen);
        _entries[digest] = {text_of(row, "area"), seen, std::make_shared<const GroundPlan>(std::move(ground))};
    }
    _drop_oldest();
}

void IslandStore::_drop_oldest() {
    while (_entries.size() > KEEP)
        _entries.erase(std::min_element(_entries.begin(), _entries.end(),
                                        [](const auto& a, const auto& b) { return a.second.seen < b.second.seen; }));
}

void IslandStore::remember(const std::string& digest, const std::string& area_id, GroundPlan ground) {
    if (digest.empty() || !ground.fits()) return;
    std::erase_if(_entries, [&](const auto& held) { return held.first != digest && held.second.area == area_id; });
    Entry& entry = _entries[digest];
    if (!entry.ground || *entry.ground != ground)
        entry = {{}, 0, std::make_shared<const GroundPlan>(std::move(ground))};
    entry.area = area_id;
    entry.seen = ++_seen;
    _unsaved = true;
    _drop_oldest();
}

std::shared_ptr<const GroundPlan> IslandStore::ground(const std::string& digest) {
    const auto held = _entries.find(digest);
    if (held == _entries.end()) return nullptr;
    held->second.seen = ++_seen;
    return held->second.ground;
}

Value IslandStore::claims() const {
    Value claims = Value::object();
    for (const auto& [digest, entry] : _entries) claims.set(entry.area, digest);
    return claims;
}

std::shared_ptr<const BuiltIsland> IslandStore::built(const std::string& digest) const {
    const auto held = _entries.find(digest);
    return held == _entries.end() ? nullptr : held->second.built;
}

void IslandStore::keep(const std::string& digest, std::shared_ptr<const BuiltIsland> island) {
    if (const auto held = _entries.find(digest); held != _entries.end()) held->second.built = std::move(island);
}

std::string IslandStore::file_of(const std::string& digest) const {
    if (_realm.empty() || digest.empty() || Platform::current().has_feature("web")) return {};
    std::string name = digest;
    for (char& letter : name)
        if (!std::isalnum(static_cast<unsigned char>(letter))) letter = '_';
    return Text::format("%s/%s-%s-%s.bin", BUILT, _realm, name, Digest::md5(FloorCache::stamp()).substr(0, 8));
}

// --- On the device ---

IslandStore::Saving IslandStore::save() {
    Saving saving;
    saving._path = _path();
    saving._realm = _realm;
    for (const auto& [digest, entry] : _entries) {
        Value told = Value::object({{"w", entry.ground->width},
                                    {"h", entry.ground->height},
                                    {"layers", entry.ground->layers},
                                    {"seen", entry.seen},
                                    {"area", entry.area}});
        saving._rows.push_back({digest, std::move(told), entry.ground});
        saving._islands.push_back(file_of(digest));
    }
    _unsaved = false;
    return saving;
}

bool IslandStore::Saving::step() {
    if (_written < _rows.size()) {
        Row& row = _rows[_written];
        row.told.set("ground", Value::array(row.ground->ground));
        _text += _written++ > 0 ? "," : "{\"version\":1,\"entries\":{";
        _text += Json::write(row.digest) + ":" + Json::write(std::exchange(row.told, {}));
        return true;
    }
    _text += _written > 0 ? "}}" : "{}";
    _failed = !PlayerFiles::write(_path, _text);
    if (_failed) return false;
    for (const PlayerFiles::Entry& file : PlayerFiles::list(BUILT)) {
        const std::string path = Text::format("%s/%s", BUILT, file.name);
        if (file.name.starts_with(_realm + "-") && !holds(_islands, path)) PlayerFiles::remove(path);
    }
    return false;
}
