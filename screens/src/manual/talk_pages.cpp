// Talks: with a short and a long line, with one reply, nine and thirty, and while something is given.
#include "screens/manual/page.h"
#include "screens/player_state.h"
#include "screens/talk/dialogue_view.h"

namespace {

DialogueView& say(Panel& ground, const char* kind, const std::string& text, const std::vector<Value>& choices,
                  const PlayerState* state = nullptr) {
    DialogueView& view = ground.make<DialogueView>(state);
    view.show_line(Value::object({{"kind", kind},
                                  {"entityId", kind},
                                  {"text", text},
                                  {"choices", Value::array(choices)},
                                  {"playerColour", "#3ba7d6"}}));
    if (!Manual::is_played_with()) view.finish_typewriter();
    return view;
}

std::vector<Value> replies(std::size_t count) {
    constexpr const char* WORDS[] = {"What are you brewing?",
                                     "Why did the cauldrons go quiet?",
                                     "I'm only looking around.",
                                     ("My grandmother says that mushrooms grow where nobody looks, so I have been "
                                      "looking there, and now I don't know where I am."),
                                     "A chest",
                                     "A bed"};
    constexpr const char* THINGS[] = {"", "", "", "", "chest", "bed"};
    std::vector<Value> made;
    for (std::size_t i = 0; i < count; ++i)
        made.push_back(Value::object({{"text", WORDS[i % 6]}, {"kind", THINGS[i % 6]}}));
    return made;
}

void talk_page(Panel& ground, const std::string&) {
    say(ground, "witch", "Oh good, hands! Hold this ladle. No, the other end.", replies(3));
}

void talk_long_page(Panel& ground, const std::string& player) {
    say(ground, "wizard",
        "Have you brought them, " + player +
            "? One Life Seed, one Sharp Stick, one Smooth Pebble, and five Mud. Not the mud from the square, mind you: "
            "the good mud, from below the reeds, where the frogs hold their meetings and nobody has ever won a vote.",
        replies(1));
}

void talk_list_page(Panel& ground, const std::string&) {
    say(ground, "oba", "Careful, that mountain is still drying.", replies(6));
}

void talk_nine_page(Panel& ground, const std::string&) { say(ground, "oba", "Ask me anything.", replies(9)); }

void talk_thirty_page(Panel& ground, const std::string&) {
    say(ground, "wizard", "Ah! A new face. Or an old one with a new hat.", replies(30));
}

void give_page(Panel& ground, const std::string&) {
    static PlayerState state;
    state.set_inventory({{4, 2}, {44, 1}, {2, 12}});
    DialogueView& view =
        say(ground, "oba", "I can make you a bed, but nothing is for nothing.",
            {Value::object({{"text", "Bed"}, {"kind", "bed"}, {"pick", Value::array({4, 44, 55})}})}, &state);
    view.walk([](Node& node) {
        auto* const button = dynamic_cast<Button*>(&node);
        if (button && button->marks["census"].as_text() == "talk:0") button->press();
        return true;
    });
}

}  // namespace

std::vector<ScreenPage> talk_pages() {
    return {{"talk", talk_page},           {"talk_long", talk_long_page},     {"talk_list", talk_list_page},
            {"talk_nine", talk_nine_page}, {"talk_thirty", talk_thirty_page}, {"give", give_page}};
}
