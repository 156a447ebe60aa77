/*
 * Reads the settings of a picture run from text and writes the finished pictures. Bad input ends
 * the run through give_up(), and the code after such a call relies on it not returning. real() and
 * whole() fall back to a default on empty text, while the list readers check how many numbers they
 * got.
 */
#include "client/stage/shot_run.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>

#include "core/files.h"

namespace {

double real_in(std::string_view name, std::string_view text) {
    const auto number = Text::to_real(Text::trim(text));
    // Infinity and NaN are refused along with text that is no number.
    if (!number || !std::isfinite(*number)) ShotRun::give_up("%s: \"%s\" is not a number", name, text);
    return *number;
}

int whole_in(std::string_view name, std::string_view text) {
    const auto number = Text::to_int(Text::trim(text));
    // The cast and comparison catch what an int can't hold: 5000000000 would come back as
    // 705032704.
    if (!number || *number != static_cast<int>(*number))
        ShotRun::give_up("%s: \"%s\" is not a whole number", name, text);
    return static_cast<int>(*number);
}

template <class T>
std::vector<T> all_in(std::string_view name, std::string_view text, std::size_t least, std::size_t most,
                      T (*read)(std::string_view, std::string_view)) {
    std::vector<T> numbers;
    // Empty parts are skipped before counting, so "3,,4," is two numbers.
    for (const std::string& part : Text::split(text, ","))
        if (!Text::trim(part).empty()) numbers.push_back(read(name, part));
    if (numbers.size() < least || numbers.size() > most)
        ShotRun::give_up("%s: \"%s\" doesn't have the right number of numbers", name, text);
    return numbers;
}

}  // namespace

void ShotRun::end() { std::exit(1); }

double ShotRun::real(std::string_view name, std::string_view text, double otherwise) {
    return text.empty() ? otherwise : real_in(name, text);
}

int ShotRun::whole(std::string_view name, std::string_view text, int otherwise) {
    return text.empty() ? otherwise : whole_in(name, text);
}

std::vector<double> ShotRun::reals(std::string_view name, std::string_view text, std::size_t least, std::size_t most) {
    return all_in(name, text, least, most, real_in);
}

std::vector<int> ShotRun::wholes(std::string_view name, std::string_view text, std::size_t least, std::size_t most) {
    return all_in(name, text, least, most, whole_in);
}

std::string ShotRun::folder(std::string_view name, const std::string& path) {
    if (path.empty()) give_up("%s is not set: it is the folder for the pictures", name);
    // With an error code nothing is thrown; whether the folder exists afterwards is what decides,
    // so one that was there before is fine.
    std::error_code fault;
    std::filesystem::create_directories(path, fault);
    if (!std::filesystem::is_directory(path, fault)) give_up("%s: %s can't be a folder for pictures", name, path);
    return path;
}

void ShotRun::save(const std::string& file, const Picture& picture, float quality) {
    if (picture.empty()) give_up("%s: nothing was drawn", file);
    // Only names ending in .jpg use the quality; all others are written as PNG.
    if (!NativeFiles::write(file, file.ends_with(".jpg") ? picture.to_jpeg(quality) : picture.to_png()))
        give_up("can't write %s", file);
}
