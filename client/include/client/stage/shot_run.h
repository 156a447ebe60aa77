// A run of a program that makes pictures. Whatever it can't read, write or understand ends it with a sentence and exit
// code 1: nobody is there to be asked.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/log.h"
#include "scene/picture.h"

namespace ShotRun {

[[noreturn]] void end();
template <class... Args>
[[noreturn]] void give_up(std::string_view pattern, const Args&... args) {
    Log::error(pattern, args...);
    end();
}

// Of a setting that was given; an empty text leaves it as it is otherwise.
double real(std::string_view name, std::string_view text, double otherwise);
int whole(std::string_view name, std::string_view text, int otherwise);
// "25,8,41": so many of them, or at least that many.
std::vector<double> reals(std::string_view name, std::string_view text, std::size_t least, std::size_t most);
std::vector<int> wholes(std::string_view name, std::string_view text, std::size_t least, std::size_t most);

// Where its pictures go: without one, a run doesn't begin. It is made with all that is missing above it.
std::string folder(std::string_view name, const std::string& path);
// As a JPEG when the file is called so, else as a PNG.
void save(const std::string& file, const Picture& picture, float quality = 0.95f);

}  // namespace ShotRun
