#include "local_realm/realm_folder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>

#include "core/clock.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "core/text.h"

namespace {

const std::string FOLDER = "realm";
const std::string REPORTS = FOLDER + "/reports";
const std::string RECORDS = FOLDER + "/realm.json";

std::string state_file(const std::string& area_id) { return FOLDER + "/areas/" + area_id + ".json"; }
std::string start_file(const std::string& area_id) { return FOLDER + "/areas/" + area_id + ".start.json"; }

// An empty object when there is no such file yet.
std::optional<Value> read_object(const std::string& path) {
    const PlayerFiles::Found file = PlayerFiles::read(path);
    if (file.failure == PlayerFiles::Failure::ABSENT) return Value::object();
    std::optional<Value> value = file ? Json::read(file.content) : std::nullopt;
    if (value && value->is_object()) return value;
    Log::error("[realm] %s can't be read. It is left as it is: mend it, or move it away to begin anew",
               PlayerFiles::native_path(path));
    return std::nullopt;
}

}  // namespace

RealmFolder::~RealmFolder() {
    if (_lock >= 0) ::close(_lock);
}

std::optional<Records> RealmFolder::open() {
    if (!PlayerFiles::exists(RECORDS) && !keep({.born_ms = Clock::wall_ms()})) return std::nullopt;
    _lock = ::open(PlayerFiles::native_path(FOLDER).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (_lock < 0 || ::flock(_lock, LOCK_EX | LOCK_NB) != 0) {
        if (errno == EWOULDBLOCK)
            Log::error("The game is open already. Close all its windows first; `./play --players=2` opens two.");
        else
            Log::error("[realm] %s can't be locked: %s", PlayerFiles::native_path(FOLDER),
                       std::generic_category().message(errno));
        return std::nullopt;
    }
    const std::optional<Value> file = read_object(RECORDS);
    if (!file) return std::nullopt;
    Records records = Records::read(*file);
    if (!keep(records)) return std::nullopt;
    return records;
}

bool RealmFolder::keep(const Records& records) {
    std::string text = Json::write(records.wire());
    if (text == _kept) return true;
    const bool failed = !PlayerFiles::write(RECORDS, text);
    const int why = errno;
    if (failed && !std::exchange(_is_stuck, true))
        Log::error("[realm] %s can't be written: %s%s", PlayerFiles::native_path(RECORDS),
                   std::generic_category().message(why), _kept.empty() ? "" : ". The realm waits until it can");
    if (failed) return false;
    _is_stuck = false;
    _kept = std::move(text);
    return true;
}

std::optional<Value> RealmFolder::area_state(const std::string& area_id) const {
    return read_object(state_file(area_id));
}

bool RealmFolder::keep_area_state(const std::string& area_id, const Value& state) {
    return PlayerFiles::write(state_file(area_id), Json::write(state));
}

void RealmFolder::forget_area(const std::string& area_id) {
    PlayerFiles::remove(state_file(area_id));
    PlayerFiles::remove(start_file(area_id));
}

std::string RealmFolder::keep_report(std::int64_t now_ms, const Value& report) {
    constexpr std::size_t MOST_REPORTS = 100;
    const std::vector<PlayerFiles::Entry> known = PlayerFiles::list(REPORTS);  // by name, and so by time
    for (std::size_t i = 0; i + MOST_REPORTS <= known.size(); ++i) PlayerFiles::remove(REPORTS + "/" + known[i].name);
    const std::string path = Text::format("%s/%d.json", REPORTS, now_ms);
    return PlayerFiles::write(path, Json::write(report)) ? PlayerFiles::native_path(path) : "";
}

std::string RealmFolder::write_start_of_area(const std::string& area_id, const Value& start) {
    const std::string path = start_file(area_id);
    return PlayerFiles::write(path, Json::write(start)) ? PlayerFiles::native_path(path) : "";
}
