// What the player chose for this device, whoever is signed in: each is read once a run, and written when it changes.
#pragma once

#include <string>
#include <string_view>

#include "client/control/control_mode.h"
#include "core/signal.h"

// Development choices in the screens. Only with them do a chosen graphics tier and control mode count.
namespace DevMode {
bool on();
void set_on(bool value);
}  // namespace DevMode

// The simple look needs no downloaded bodies; the detailed one is what players see.
namespace GraphicsTier {
inline constexpr std::string_view SIMPLE = "simple";
inline constexpr std::string_view DETAILED = "detailed";

std::string current();
bool available();  // whether the bodies of the detailed look are here
inline bool detailed() { return current() == DETAILED; }
std::string resolve(std::string_view override_word, std::string_view stored, bool dev_mode);
std::string normalise(std::string_view word);

void set_current(std::string_view tier);  // for this run alone
void save(std::string_view tier);
void reset();  // resolves it again when next asked
}  // namespace GraphicsTier

// The sky behind the world: one of the painted ones, "night", or "on" for the sky of the hours.
namespace SkyPref {
std::string look();
inline bool on() { return look() == "on"; }
void set_look(std::string_view word);
std::string normalise(std::string_view word);
}  // namespace SkyPref

namespace ControlPref {
const ControlMode& current();  // the stored one, but only in developer mode
const ControlMode& stored();
}  // namespace ControlPref

// The same as the screens change them, and as others hear of it.
class DeviceChoices {
public:
    Signal<const ControlMode&> control_mode_changed;
    Signal<const std::string&> graphics_tier_changed;

    DeviceChoices();

    void set_control_mode(std::string_view word);
    void set_graphics_tier(std::string_view word);
    // The stored mode and tier count only in developer mode, so they can come and go with it.
    void set_dev_mode(bool on);

    static void read_again();  // as if the program had just begun
};
