/*
 * Finds out which lookdev round is being shown, lists its options and keeps the choice between day
 * and night. The round's name is settled once and leads to the manifest that options reads. The
 * light is settled on first use, from the environment or else from the kept text, and set_daylight
 * changes it both for this run and for later ones. apply_daylight only sets colours and strengths,
 * so the caller decides when it is wanted.
 */
#include "client/stage/lookdev.h"

#include <algorithm>
#include <cctype>
#include <optional>

#include "client/session/device_text.h"
#include "client/sky/sky_backdrop.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/json.h"
#include "core/page.h"
#include "core/text.h"
#include "rules/wire/build_id.h"

namespace {

std::optional<bool> chosen_daylight;

DeviceText kept_daylight() { return {"lookdev_day.txt", "tev_lookdev_day"}; }

// It names a file, and anybody can write it into the page's address.
bool may_be_a_name(const std::string& text) {
    // The letter is taken as unsigned because isalnum is undefined for negative values.
    return std::all_of(text.begin(), text.end(),
                       [](unsigned char letter) { return std::isalnum(letter) || letter == '-'; });
}

std::string find_round() {
    // The first source that is not empty decides. If its name is not allowed, there is no round at
    // all, and later sources are not tried.
    for (const std::string& told : {std::string(BuildId::LOOKDEV), environment("TEV_LOOKDEV"), Page::query("lookdev")})
        if (!told.empty()) return may_be_a_name(told) ? told : std::string();
    return {};
}

}  // namespace

const std::string& Lookdev::round_name() {
    static const std::string name = find_round();
    return name;
}

std::vector<Lookdev::Option> Lookdev::options() {
    if (!active()) return {};
    const auto file = GameFiles::read(Text::format("bodies/lookdev-%s.json", round_name()));
    // A manifest that is absent or unreadable becomes an empty Value, and the list stays empty.
    const Value manifest = Json::read(file.value_or("")).value_or(Value());
    std::vector<Option> all;
    for (const Value& row : manifest["options"].items())
        all.push_back({text_of(row, "slug"), text_of(row, "letter"), flag_of(row, "mask"), text_of(row, "holds")});
    return all;
}

bool Lookdev::daylight() {
    if (!chosen_daylight) {
        const std::string told = environment("TEV_LOOKDEV_LIGHT");
        // Only "day" means daylight; anything else, nothing kept included, is night.
        chosen_daylight = Text::trim(told.empty() ? kept_daylight().read() : told) == "day";
    }
    return *chosen_daylight;
}

void Lookdev::set_daylight(bool on) {
    chosen_daylight = on;
    kept_daylight().write(on ? "day" : "night");
}

void Lookdev::apply_daylight(Surroundings& around, DirectionalLight& sun, SkyBackdrop* sky) {
    if (sky) sky->set_visible(false);
    around.background = Surroundings::Background::COLOUR;
    around.colour = DAY_SKY;
    around.ambient = DAY_AMBIENT;
    around.ambient_strength = DAY_AMBIENT_ENERGY;
    sun.colour = DAY_SUN;
    sun.strength = DAY_SUN_ENERGY;
    sun.set_turn(glm::radians(DAY_SUN_ANGLE));
}
