/*
 * Looks for a letter in a fixed list of font files, each with the ranges it is asked for. A file
 * is opened when the first letter of its ranges turns up, from the game's files or else from afar.
 * Until a far file arrives its letters count as missing; then the version rises.
 */
#include "helping_faces.h"

#include <cstdint>
#include <string>
#include <vector>

#include "core/far_file.h"
#include "core/files.h"
#include "core/log.h"
#include "face.h"

namespace {

struct Range {
    char32_t from, to;
};

struct Helper {
    const char* path;
    std::vector<Range> letters;
    bool asked = false;
    std::shared_ptr<const Face> face{};
};

std::vector<Helper>& helpers() {
    // The list must keep its length, as a pending fetch holds a reference to its entry.
    static std::vector<Helper> all = {
        {"fonts/signs.ttf", {{0x530, 0x6ff}, {0x10a0, 0x10ff}, {0x2000, 0x2bff}, {0xfb13, 0xfeff}}},
        {"fonts/far/scripts.ttf", {{0x900, 0x1fff}}},
        {"fonts/far/hangul.ttf", {{0xac00, 0xd7a3}}},
        {"fonts/far/east.ttf", {{0x2e80, 0xa4cf}, {0xf900, 0xfaff}, {0xff00, 0xffef}}},
    };
    return all;
}

std::uint32_t late_files = 0;

void take(Helper& helper, std::optional<std::string> file) {
    helper.face = file ? Face::open(std::move(*file)) : nullptr;
    if (!helper.face) Log::warning("no letters in %s", helper.path);
}

void ask_for(Helper& helper) {
    // Set before the reading, so a missing file is asked for only once.
    helper.asked = true;
    if (auto file = GameFiles::read(helper.path)) return take(helper, std::move(file));
    fetch_far_file(helper.path, [&helper](std::optional<std::string> late) {
        take(helper, std::move(late));
        ++late_files;
    });
}

}  // namespace

namespace HelpingFaces {

const Face* with(char32_t letter) {
    for (Helper& helper : helpers()) {
        for (const Range& range : helper.letters) {
            if (letter < range.from || letter > range.to) continue;
            if (!helper.asked) ask_for(helper);
            // Ranges overlap and files have holes: 0x10d0 is tried in the first file, then in the
            // second.
            if (helper.face && helper.face->index_of(letter) != 0) return helper.face.get();
        }
    }
    return nullptr;
}

std::uint32_t version() { return late_files; }

}  // namespace HelpingFaces
