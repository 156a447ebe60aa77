#include "client/session/device_records.h"

#include <algorithm>
#include <utility>

#include "client/session/device_text.h"
#include "core/clock.h"
#include "core/text.h"

namespace {

const DeviceText SERVER_CHOICE{"server_choice.txt", "tev_server"};
const DeviceText REALM_INDEX{"realms/index.json", "tev_realm_index"};
const DeviceText PROFILE{"profile.json", "tev_profile"};
const DeviceText AGE_BAND{"age_band.txt", ""};

}  // namespace

std::string DeviceRecords::load_server_choice() { return Text::trim(SERVER_CHOICE.read()); }
void DeviceRecords::save_server_choice(const std::string& director_url) {
    SERVER_CHOICE.write(Text::trim(director_url));
}

Value::Array DeviceRecords::load_realm_index() {
    Value::Array rows = REALM_INDEX.read_json().items();
    std::erase_if(rows, [](const Value& row) { return !row["director"].is_text(); });
    return rows;
}

void DeviceRecords::note_realm_used(const std::string& director_url) {
    Value::Array rows = load_realm_index();
    std::erase_if(rows, [&](const Value& row) { return text_of(row, "director") == director_url; });
    rows.insert(rows.begin(), Value::object({{"director", director_url}, {"lastUsed", Clock::wall_ms() / 1000}}));
    rows.resize(std::min(rows.size(), REALM_INDEX_MAX));
    REALM_INDEX.write_json(std::move(rows));
}

Value DeviceRecords::load_profile() {
    Value profile = PROFILE.read_json();
    return profile.is_object() ? profile : Value::object();
}

void DeviceRecords::save_profile(const PlayerAccount& account, const std::string& director_url) {
    if (account.id.empty() || account.character_seed.empty()) return;
    const Value profile = Value::object({
        {"accountId", account.id},
        {"realm", director_url},
        {"seed", account.character_seed},
        {"appearance", account.appearance},
        {"name", account.display_name},
        {"under13", account.under_13 ? Value(*account.under_13) : Value()},
    });
    if (profile != load_profile()) PROFILE.write_json(profile);
}

void DeviceRecords::forget_profile_of(const AccountId& account, bool whole) {
    Value profile = load_profile();
    if (profile.size() == 0 || text_of(profile, "accountId") != account) return;
    if (whole) {
        PROFILE.write("");
    } else {
        profile.set("under13", nullptr);
        PROFILE.write_json(profile);
    }
}

void DeviceRecords::clear_age_band() { AGE_BAND.write(""); }
