#include "client/session/device_choices.h"

#include <initializer_list>
#include <optional>

#include "client/bodies/entity_models.h"
#include "client/session/device_text.h"
#include "client/site/character_pack.h"
#include "core/arguments.h"
#include "core/lists.h"
#include "core/page.h"
#include "core/text.h"

namespace {

class Choice {
public:
    Choice(std::string file, std::string web_key) : _place{std::move(file), std::move(web_key)} {}

    const std::string& word() {
        if (!_word) _word = Text::trim(_place.read());
        return *_word;
    }
    void set(std::string_view word) {
        _word = word;
        _place.write(word);
    }
    void forget() { _word.reset(); }

private:
    DeviceText _place;
    std::optional<std::string> _word;
};

Choice dev_mode("dev_mode.txt", "tev_dev_mode");
Choice graphics_tier("graphics_tier.txt", "tev_graphics_tier");
Choice sky_look("sky_look_3.txt", "tev_sky_look_3");
Choice control_mode("control_mode.txt", "tev_control_mode");

std::string tier_in_force;  // empty: not resolved yet

// The word itself when it is one of them, else the first.
std::string one_of(std::initializer_list<std::string_view> words, std::string_view word) {
    return std::string(holds(words, word) ? word : *words.begin());
}

}  // namespace

bool DevMode::on() { return dev_mode.word() == "on"; }
void DevMode::set_on(bool value) { dev_mode.set(value ? "on" : "off"); }

std::string GraphicsTier::normalise(std::string_view word) {
    return one_of({DETAILED, SIMPLE}, Text::lower(Text::trim(word)));
}

std::string GraphicsTier::resolve(std::string_view override_word, std::string_view stored, bool dev_mode_on) {
    if (!Text::trim(override_word).empty()) return normalise(override_word);
    return normalise(dev_mode_on ? stored : DETAILED);
}

std::string GraphicsTier::current() {
    if (tier_in_force.empty()) {
        const std::string told = environment("TEV_GRAPHICS_TIER");
        set_current(resolve(told.empty() ? Page::query("tier") : told, graphics_tier.word(), DevMode::on()));
    }
    return tier_in_force;
}

bool GraphicsTier::available() { return CharacterPack::bodies_available(); }

void GraphicsTier::set_current(std::string_view tier) {
    tier_in_force = normalise(tier);
    EntityModels::use_bones(tier_in_force == DETAILED);
}
void GraphicsTier::save(std::string_view tier) {
    set_current(tier);
    graphics_tier.set(tier_in_force);
}
void GraphicsTier::reset() {
    tier_in_force.clear();
    EntityModels::use_bones(true);
}

std::string SkyPref::normalise(std::string_view word) {
    return one_of({"land-below", "witching-hour", "cloud-sea", "open-sea", "day-clouds", "night", "on"}, word);
}
std::string SkyPref::look() { return normalise(sky_look.word()); }
void SkyPref::set_look(std::string_view word) { sky_look.set(normalise(word)); }

const ControlMode& ControlPref::stored() { return ControlMode::named(control_mode.word()); }
const ControlMode& ControlPref::current() { return DevMode::on() ? stored() : ControlMode::named(""); }

DeviceChoices::DeviceChoices() { GraphicsTier::current(); }  // bodies are drawn by it

void DeviceChoices::set_control_mode(std::string_view word) {
    const ControlMode &before = ControlPref::current(), &mode = ControlMode::named(word);
    if (mode != ControlPref::stored()) control_mode.set(mode.word);
    if (ControlPref::current() != before) control_mode_changed(ControlPref::current());
}

void DeviceChoices::set_graphics_tier(std::string_view word) {
    if (GraphicsTier::normalise(word) == GraphicsTier::current()) return;
    GraphicsTier::save(word);
    graphics_tier_changed(GraphicsTier::current());
}

void DeviceChoices::set_dev_mode(bool on) {
    const ControlMode& mode = ControlPref::current();
    const std::string tier = GraphicsTier::current();
    DevMode::set_on(on);
    GraphicsTier::reset();
    if (ControlPref::current() != mode) control_mode_changed(ControlPref::current());
    if (GraphicsTier::current() != tier) graphics_tier_changed(GraphicsTier::current());
}

void DeviceChoices::read_again() {
    for (Choice* choice : {&dev_mode, &graphics_tier, &sky_look, &control_mode}) choice->forget();
    GraphicsTier::reset();
}
