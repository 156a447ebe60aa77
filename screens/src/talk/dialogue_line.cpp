/*
 * Turns what was told about a line of talk into a DialogueLine with its speaker, words, replies
 * and colours. Missing or odd values are mostly replaced by something showable, such as the name
 * of the speaker's kind, a default label or a gold colour. Name colours also pass through legible,
 * which lifts dark ones.
 */
#include "screens/talk/dialogue_line.h"

#include <algorithm>

#include "client/theme/tev_ui.h"
#include "core/json.h"
#include "core/lists.h"
#include "core/text.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"

namespace {

// Numbers, lists and objects are written out as JSON, so a value of the wrong type still shows as
// words.
std::string words_of(const Value& value) {
    return value.is_text() || value.is_null() ? value.as_text() : Json::write(value);
}

// Green weighs most and blue least; the weights add up to 1, so white gives 1 and pure blue only
// 0.0722.
float luminance(const Colour& colour) { return 0.2126f * colour.r + 0.7152f * colour.g + 0.0722f * colour.b; }

}  // namespace

DialogueReply DialogueReply::read(const Value& told) {
    // A bare value is a reply with words alone: no kind and nothing to pick.
    if (!told.is_object()) return {.text = words_of(told)};
    DialogueReply reply{.text = words_of(told["text"]), .kind = text_of(told, "kind")};
    for (const Value& kw : told["pick"].items())
        if (const auto whole = kw.whole<int>(); whole && GroundTypes::is_kw(*whole)) add_once(reply.pick, *whole);
    // One thing leaves no choice, so the reply then counts as a plain one. Duplicates are already
    // gone: 5 told twice is a single entry and is cleared.
    if (reply.pick.size() < 2) reply.pick.clear();
    return reply;
}

DialogueLine DialogueLine::read(const Value& told) {
    const Value& who = told["speaker"];
    DialogueLine line;
    line.speaker.id = text_of(told, "entityId");
    line.speaker.kind = text_of(told, "kind");
    line.speaker.seed = text_of(told, "seed");
    line.speaker.appearance.read(told["appearance"]);
    // A name that was told wins even if it is empty; the kind's name stands in only when the key
    // is missing and a kind is known.
    const bool is_named = who.has("name") || line.speaker.kind.empty();
    line.name = is_named ? words_of(who["name"]) : std::string(Kinds::name_of(line.speaker.kind));
    line.name_colour = speaker_colour_of(text_of(who, "colour"), line.speaker.kind);
    line.text = words_of(told["text"]);
    for (const Value& choice : told["choices"].items()) line.replies.push_back(DialogueReply::read(choice));
    line.bye = Text::trim(words_of(told["byeLabel"]));
    if (line.bye.empty()) line.bye = DEFAULT_BYE_LABEL;
    line.player_colour = Colour::from_hex(text_of(told, "playerColour")).value_or(TevUI::GOLD);
    return line;
}

Colour DialogueLine::speaker_colour_of(std::string_view told, std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    // The first readable colour wins. A kind's own name colour therefore beats the told one, and
    // its general colour is the last resort before gold.
    for (const std::string_view hex : {std::string_view(row.name_colour), told, std::string_view(row.colour)})
        if (const auto colour = Colour::from_hex(hex)) return legible(*colour);
    return TevUI::GOLD_LABEL;
}

// Brighter as long as that goes, then paler; the hue stays.
Colour DialogueLine::legible(Colour colour) {
    constexpr float LEAST_LUMINANCE = 0.62f, STEP = 0.12f;
    constexpr int MOST_STEPS = 16;
    for (int i = 0; i < MOST_STEPS && luminance(colour) < LEAST_LUMINANCE; ++i) {
        const float value = std::max({colour.r, colour.g, colour.b});
        const float saturation = value > 0 ? 1 - std::min({colour.r, colour.g, colour.b}) / value : 0;
        if (value < 1) {
            const float next = std::min(value + STEP, 1.0f);
            // One factor for all three channels keeps their ratios and so the hue. Black has no
            // ratios to keep and becomes a grey of 0.12.
            const float times = value > 0 ? next / value : 0;
            colour = value > 0 ? Colour{colour.r * times, colour.g * times, colour.b * times, colour.a}
                               : Colour{next, next, next, colour.a};
        } else if (saturation > 0) {
            // The share of the old colour is the new saturation over the old, so full saturation
            // falls to 0.88 in one step. Pure blue begins here at once, as its value is already 1.
            colour = Colour{1, 1, 1, colour.a}.mixed(colour, std::max(saturation - STEP, 0.0f) / saturation);
        } else {
            break;
        }
    }
    return colour;
}
