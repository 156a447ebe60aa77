/*
 * Finds out which animation clips a body has and chooses the one that fits what the body is doing.
 * BodyClips::read fills a name for each BodyClip it can find in the library, comparing names by
 * the loose form that matching makes. clip_for then takes these names and speeds with the present
 * state and returns a clip, its speed and sometimes a crossing time. It tests the states in order
 * of rank, so moving a test changes who wins.
 */
#include "client/rigged/body_clips.h"

#include <algorithm>
#include <utility>

#include "client/swim_look.h"

namespace {

// These must stand in the order of BodyClip, as the same index is used for a key here and for a
// clip in names.
constexpr std::array<std::string_view, BodyClips::COUNT> KEYS = {"idle", "walk", "run",      "jump", "attack", "crawl",
                                                                 "fall", "sit",  "sit_talk", "talk", "swim",   "tread"};

// What a shared library has for every set that names nothing else.
constexpr struct {
    BodyClip clip;
    std::string_view name;
} COMMON[] = {{BodyClip::SIT, "Sitting_Idle"}, {BodyClip::SWIM, "Swim_Fwd"}, {BodyClip::TREAD, "Swim_Idle"}};

constexpr float STILL_STROKE = 0.6f;  // of who treads water

}  // namespace

// Lists the clips that play once; a clip added to the enum repeats unless it is named here.
bool BodyClips::loops(BodyClip clip) {
    return clip != BodyClip::JUMP && clip != BodyClip::ATTACK && clip != BodyClip::FALL;
}

// Makes names comparable across spellings: small letters, one underscore for a run of other signs,
// and no leading zeros. "Walk.001" and "walk_1" both become "walk_1", but "Walk01" becomes
// "walk1". A zero that stands alone vanishes, so "Take 0" is "take".
std::string BodyClips::matching(std::string_view name) {
    std::string made;
    bool is_apart = false;
    for (const char raw : name) {
        const char letter = raw >= 'A' && raw <= 'Z' ? static_cast<char>(raw - 'A' + 'a') : raw;
        const bool is_digit = letter >= '0' && letter <= '9';
        if (!is_digit && !(letter >= 'a' && letter <= 'z')) {
            // A separator is just noted here and written before the next kept letter, so none
            // appears at the start or the end.
            is_apart = !made.empty();
            continue;
        }
        // A zero counts when it directly follows a digit that was kept: "10" stays whole, while
        // "1_05" becomes "1_5".
        const bool goes_on = !is_apart && !made.empty() && made.back() >= '0' && made.back() <= '9';
        if (letter == '0' && !goes_on) continue;
        if (std::exchange(is_apart, false)) made += '_';
        made += letter;
    }
    return made;
}

BodyClips BodyClips::read(const Value& about, const ClipLibrary& clips, bool are_shared) {
    BodyClips made;
    const Value& speeds = about["clipSpeed"];
    made.walk_speed = static_cast<float>(real_of(speeds, "walk", made.walk_speed));
    made.run_speed = static_cast<float>(real_of(speeds, "run", made.run_speed));

    // Names from the shared library carry its prefix; a body's own clips go by their bare names.
    const auto full = [&](const std::string& name) { return are_shared ? std::string(SHARED) + "/" + name : name; };
    const Value& told = about["clips"];
    for (std::size_t i = 0; i < COUNT; ++i) {
        const Value* const entry = told.find(KEYS[i]);
        if (!entry) continue;
        // An entry without a name looks for its own key, so an empty "walk" entry still finds a
        // clip called "Walk".
        const std::string wanted = matching((*entry)["name"].as_text(KEYS[i]));
        const auto clip =
            std::find_if(clips.begin(), clips.end(), [&](const auto& one) { return matching(one->name) == wanted; });
        // Keeps the clip's real spelling, not the loose form. When nothing matches, the name stays
        // empty.
        if (clip != clips.end()) made.names[i] = full((*clip)->name);
    }
    for (const auto& common : COMMON) {
        if (!are_shared || made.has(common.clip)) continue;
        if (std::any_of(clips.begin(), clips.end(), [&](const auto& one) { return one->name == common.name; }))
            made.names[static_cast<std::size_t>(common.clip)] = full(std::string(common.name));
    }
    return made;
}

// Nothing is chosen while the body acts, which leaves the clip to whoever runs the action.
std::optional<ClipChoice> clip_for(const Doing& doing, const BodyClips& clips) {
    if (doing.acts) return std::nullopt;
    // A swimmer without the clip, or not yet deep enough, falls through to the tests for dry land;
    // the next test leaves swimmers out.
    if (doing.swims && clips.has(BodyClip::SWIM) && doing.in_water >= SwimLook::TIP_FROM) {
        const float effort = doing.treads ? STILL_STROKE : 1;
        return ClipChoice{BodyClip::SWIM, SwimLook::STROKE_SPEED * effort * doing.cadence,
                          doing.in_water < 1 ? SwimLook::CROSS_IN : 1 / SwimLook::STILL_RATE};
    }
    // Wading out of the water ignores the cadence and running, and brings the slower or faster
    // crossing of CROSS_OUT with it.
    if (doing.in_water > 0 && !doing.swims)
        return doing.moves ? ClipChoice{BodyClip::WALK, clips.walk_speed, SwimLook::CROSS_OUT}
                           : ClipChoice{BodyClip::IDLE, 1, SwimLook::CROSS_OUT};
    if (doing.sits)
        return ClipChoice{doing.talks && clips.has(BodyClip::SIT_TALK) ? BodyClip::SIT_TALK : BodyClip::SIT};
    // Sitting has been dealt with above, so it wins over moving. A flier skips this test and ends
    // with talking or idling.
    if (doing.moves && !doing.flies)
        return doing.runs ? ClipChoice{BodyClip::RUN, clips.run_speed * doing.cadence}
                          : ClipChoice{BodyClip::WALK, clips.walk_speed * doing.cadence};
    if (doing.talks && clips.has(BodyClip::TALK)) return ClipChoice{BodyClip::TALK};
    return ClipChoice{BodyClip::IDLE};
}
