// For development: the film that `film_check.txt` names among the player's files is fetched and shown right after the
// start, and the log tells how it goes.
#pragma once

#include "core/task.h"

class StoryFilms;

Task<> check_film(StoryFilms& films);
