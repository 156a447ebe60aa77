// The hours of a realm: two lamps go round through eight phases at their own pace, and all that the sky shows
// follows from the time since the realm's clock began. Client and server reckon the same hour.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "rules/sky/hour_table.h"

// A place on the lamps' way is a number from 0 to below 8: its whole part is the phase.
namespace SkyClock {

inline constexpr double BIG_STEP = 0.08;

enum class Lamp : std::uint8_t { WARM, COLD };
enum class EclipseKind : std::uint8_t { NONE, DARK, FLARE };

struct Eclipse {
    double weight = 0;  // 1 when the lamps meet
    EclipseKind kind = EclipseKind::NONE;
    double at = 0;  // where they meet
};

struct Hour {
    double warm = 0, cold = 0;
    int warm_phase = 0, cold_phase = 0;
    int hexagram = 0;  // an element, -1 for none
    HourFrame frame;   // before the area's zone
    Eclipse eclipse;
};

// What can be seen of a frame.
struct ShownLook {
    HourFrame::Colour tint{1, 1, 1, 1};
    double vignette = 0, haze = 0;
};

inline const HourTable& table() { return ContentTable<HourTable>::get(); }

// A realm's own cycle holds when it is above 0.
double cycle_sec(const HourTable& table, std::optional<double> wire_cycle = {});
double period_sec(const HourTable& table, Lamp lamp, double cycle);
double lamp_at(const HourTable& table, Lamp lamp, double elapsed_sec, double cycle);

int phase_of(double position);
int hexagram(const HourTable& table, int warm_phase, int cold_phase);
double light_at(const HourTable& table, double position);
Offset position_at(const HourTable& table, double position);

HourFrame lerp_frame(const HourFrame& a, const HourFrame& b, double share);  // what only one has, it keeps
HourFrame corner_blend(const HourTable& table, double warm_light, double cold_light);
HourFrame frame_at(const HourTable& table, double warm, double cold);

Eclipse eclipse_at(const HourTable& table, double warm, double cold, double cycle);
double seconds_to_eclipse(const HourTable& table, double warm, double cold, double cycle);  // infinite for never
double seconds_to_eclipse_start(const HourTable& table, double warm, double cold, double cycle);

Hour hour(const HourTable& table, double elapsed_sec, double cycle);
Hour hour_of(const HourTable& table, double warm, double cold, double cycle);  // with the lamps held there

const HourFrame* zone_for(const HourTable& table, std::string_view area_slug);  // none: the hour as it is
HourFrame with_zone(HourFrame frame, const HourFrame& zone);

bool is_plain_day(const HourFrame& frame);  // which needs no grade
ShownLook shown_look(const HourFrame& frame, bool grading, bool indoor);
bool big_step(const ShownLook& a, const ShownLook& b);

// By the server's clock: a device's own may be hours wrong.
double elapsed_sec(std::int64_t epoch_ms, std::int64_t server_now_ms, std::int64_t local_at_receipt_ms,
                   std::int64_t local_now_ms);

}  // namespace SkyClock
