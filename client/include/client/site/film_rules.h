// The story films: when the player is owed one, what is offered beside it, and the words while it comes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace FilmRules {

inline constexpr std::string_view OPENING = "opening-film";
inline constexpr std::string_view DOOR = "find-oba-door";
inline constexpr std::string_view STUDIO = "find-oba-studio";
inline constexpr std::string_view SLUGS[] = {OPENING, DOOR, STUDIO};

// How long the game waits for a film that isn't here yet.
inline constexpr double WAIT_SEC = 20.0;  // the opening film, at Start
inline constexpr double STUDIO_WAIT_SEC = 8.0;

inline constexpr std::string_view SKIP_WORDS = "Skip intro video";
inline constexpr std::string_view DOOR_QUEST = "find-oba";
inline constexpr std::string_view STUDIO_AREA = "obas-studio";
inline constexpr std::string_view PREFETCH_FROM = "sage-crystal";  // of the main line

// `known`: the realm keeps what the player has seen. One that doesn't could never take a film for seen, and owes none.
using Seen = std::vector<std::string>;
bool opening_owed(bool known, const Seen& seen);
bool door_owed(bool known, const Seen& seen, std::string_view quest_state);
bool studio_owed(bool known, const Seen& seen, std::string_view area_slug);

bool skip_offered(std::string_view slug, bool closable);
// Whether the door and studio films are to be fetched already.
bool prefetch_wanted(std::string_view main_id, const std::vector<std::string>& order, bool holds_door_quest);

struct CardButton {
    std::string_view label;
    std::string_view slug;
    friend bool operator==(const CardButton&, const CardButton&) = default;
};
std::vector<CardButton> card_buttons(const Seen& seen);  // of the account screen

std::string progress_words(std::int64_t done, std::int64_t total);
std::string button_progress(std::int64_t done, std::int64_t total);

}  // namespace FilmRules
