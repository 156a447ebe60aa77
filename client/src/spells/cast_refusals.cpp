#include "client/spells/cast_refusals.h"

#include <cmath>

#include "core/text.h"
#include "rules/spells/spells.h"

namespace {

struct Words {
    std::string_view reason;
    std::string_view sentence;
    bool area_knows_better = false;  // its own words come first
    std::string_view detail = {};
};

constexpr Words WORDS[] = {
    {"TOO_SOON", "Not yet"},
    {"HANDS_FULL", "Your arms are full", false, "Put down what you are carrying first"},
    {"FROZEN", "You're frozen", false, "Wait for the ice to melt"},
    {"GONE", "The spell came to nothing"},
    {"OWN_LAND", CastRefusals::OWN_LAND_MESSAGE, true},
    {"SPAWN_POINTS_FULL", "Your land has four Spawn Points already", true},
    {"ON_WATER", "That only goes on water", true},
    {"NO_DEEP_WATER", "There's no deep water near enough", true},
    {"FULL_HEALTH", CastRefusals::UNKNOWN_MESSAGE, true, "Save it for when you're hurt"},
};

constexpr Words OTHERS{"", CastRefusals::UNKNOWN_MESSAGE, true};

constexpr Words NO_DISGUISE{"NO_ONE", "There is nobody near enough", false, "Walk closer to someone"};
constexpr Words NO_FRIEND{"NO_ONE", "No friend near enough", false, "Walk closer to a friend to send it"};
constexpr Words NO_FOE{"NO_ONE", "No one near enough", false, "Walk closer to someone to aim"};

const Words& words_for(std::string_view reason, const std::string& cast_key) {
    if (reason == "NO_ONE") return cast_key == "disguise" ? NO_DISGUISE : cast_key == "defence" ? NO_FRIEND : NO_FOE;
    for (const Words& words : WORDS)
        if (words.reason == reason) return words;
    return OTHERS;
}

std::string not_here_detail(const std::string& cast_key) {
    if (cast_key == "attack") return "Fighting spells cannot be used here";
    if (cast_key != "terraforming") return "";
    std::string where(Spells::cast_key_where(cast_key));
    if (where.ends_with('.')) where.pop_back();
    return where;
}

}  // namespace

std::string CastRefusals::refusal_sentence(std::string_view reason, std::string_view message, std::string_view spell) {
    const Words& words = words_for(reason, Spells::spell_of(spell).category);
    return std::string(words.area_knows_better && !message.empty() ? message : words.sentence);
}

std::string CastRefusals::refusal_detail(std::string_view reason, std::string_view spell) {
    const std::string& cast_key = Spells::spell_of(spell).category;
    if (reason == "TOO_SOON") return too_soon_detail(spell.empty() ? 1 : Spells::cast_every_sec_of(spell));
    if (reason == "NOT_HERE") return not_here_detail(cast_key);
    return std::string(words_for(reason, cast_key).detail);
}

std::string CastRefusals::too_soon_detail(double every_sec) {
    if (std::abs(every_sec - 1) < 1e-6) return "One spell a second";
    if (every_sec > 1) return Text::format("One spell every %d seconds", static_cast<int>(std::ceil(every_sec)));
    return "Give the last spell a moment";
}
