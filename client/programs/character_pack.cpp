// Writes the pack of all bodies that there are, for builds that are delivered without them, and the manifest beside it.
//   character_pack --to=build/dev/site/download/packs
#include <algorithm>
#include <filesystem>

#include "client/site/character_pack.h"
#include "core/arguments.h"
#include "core/digest.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "rules/wire/content.h"

namespace fs = std::filesystem;

int main(int count, char** texts) {
    Content::load();
    // A build that names a body which no pack brings would never let anybody in.
    for (const std::string& set : CharacterPack::required_sets())
        if (const std::string model = CharacterPack::model_of(set); !GameFiles::exists(model)) {
            Log::error("The tables name the body \"%s\", but there is no %s", set, GameFiles::native_path(model));
            return 1;
        }

    const fs::path assets = GameFiles::native_path(""), bodies = assets / CharacterPack::FOLDER;
    std::vector<std::pair<std::string, std::string>> files;
    if (fs::exists(bodies))
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(bodies))
            if (entry.is_regular_file())
                files.emplace_back(entry.path().lexically_relative(assets), NativeFiles::read(entry.path()).content);
    std::sort(files.begin(), files.end());
    std::string content;
    for (const auto& [path, file] : files) content += Digest::sha256(path) + Digest::sha256(file);

    const fs::path folder = Arguments(count, texts).get("to", ".");
    const std::string version = Digest::sha256(content).substr(0, 10), name = "characters-" + version + ".pack";
    fs::create_directories(folder);
    for (const fs::directory_entry& entry : fs::directory_iterator(folder))
        if (entry.path().filename().string().starts_with("characters-")) fs::remove(entry);  // of earlier builds
    if (GameFiles::write_pack(folder / name, files) &&
        NativeFiles::write(
            folder / "characters.json",
            Json::write(Value::object({{"version", version},
                                       {"file", name},
                                       {"bytes", static_cast<std::int64_t>(fs::file_size(folder / name))}}))))
        return 0;
    Log::error("The character pack can't be written to %s", folder.string());
    return 1;
}
