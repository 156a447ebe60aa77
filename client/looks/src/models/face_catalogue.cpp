#include "client/models/face_catalogue.h"

#include <algorithm>
#include <cstdint>
#include <map>

#include "core/files.h"
#include "core/json.h"
#include "core/text.h"
#include "rules/wire/content_table.h"
#include "rules/wire/table_reader.h"
#include "scene/platform.h"

namespace {

constexpr std::string_view TABLE = "ui/data/faces.json", PICTURES = "faces/", BALD = "none";
constexpr std::array<std::string_view, 7> GROUPS = {"eyes",   "noses", "mouths",    "hairs",
                                                    "shirts", "pants", "characters"};
constexpr Colour NO_COLOUR{0.5f, 0.5f, 0.5f};

FaceCatalogue::Entry read_entry(TableReader row) {
    const auto number = [&](std::string_view key, double otherwise) {
        return static_cast<float>(row.real(key).value_or(otherwise));
    };
    return {row.text("id"),        row.flag("given"), row.text("label"),
            row.text("file"),      row.colour("hex"), {number("cx", 0), number("cy", 0)},
            number("w", 0),        row.text("set"),   number("height", 1),
            number("falls", 0.46), row.flag("curls")};
}

// A game that was delivered without its table still shows people, if plain ones.
Value read_table() {
    if (Platform::current().debug_build()) return ContentFiles::read(TABLE);
    const auto file = GameFiles::read(TABLE);
    return file ? Json::read(*file).value_or(Value()) : Value();
}

}  // namespace

struct FaceCatalogue::Catalogue {
    explicit Catalogue(const Value& table) {
        std::string fault;
        read(table, fault);
        if (!fault.empty()) ContentFiles::refuse(TABLE, fault);
    }
    void read(const Value& table, std::string& fault) {
        TableReader reader(fault, "the table", table);
        for (std::size_t i = 0; i < GROUPS.size(); ++i)
            for (const Value& row : reader.rows(GROUPS[i]))
                groups[i].push_back(
                    read_entry(reader.of(row, Text::format("the %s %s", wire_key(GROUPS[i]), text_of(row, "id")))));
    }
    std::array<std::vector<Entry>, GROUPS.size()> groups;
    std::map<std::string, std::shared_ptr<Texture>> pictures;  // what isn't there too
};

namespace {

FaceCatalogue::Catalogue* instead = nullptr;

FaceCatalogue::Catalogue& catalogue() {
    if (instead) return *instead;
    static FaceCatalogue::Catalogue own(read_table());
    return own;
}

}  // namespace

std::string_view FaceCatalogue::table_group(std::string_view name) {
    const auto* const key = std::find(KEYS.begin(), KEYS.end(), name);
    return key == KEYS.end() ? name : GROUPS[static_cast<std::size_t>(key - KEYS.begin())];
}

std::string_view FaceCatalogue::wire_key(std::string_view name) {
    const auto* const group = std::find(GROUPS.begin(), GROUPS.end(), name);
    return group == GROUPS.end() ? name : KEYS[static_cast<std::size_t>(group - GROUPS.begin())];
}

const std::vector<FaceCatalogue::Entry>& FaceCatalogue::entries(std::string_view group) {
    static const std::vector<Entry> NONE;
    const auto* const known = std::find(GROUPS.begin(), GROUPS.end(), table_group(group));
    return known == GROUPS.end() ? NONE : catalogue().groups[static_cast<std::size_t>(known - GROUPS.begin())];
}

std::vector<std::string> FaceCatalogue::ids(std::string_view group) {
    std::vector<std::string> all;
    for (const Entry& one : entries(group)) all.push_back(one.id);
    return all;
}

std::vector<std::string> FaceCatalogue::offered(std::string_view group) {
    std::vector<std::string> all;
    for (const Entry& one : entries(group))
        if (!one.given) all.push_back(one.id);
    return all;
}

const FaceCatalogue::Entry* FaceCatalogue::entry(std::string_view group, std::string_view id) {
    const std::vector<Entry>& all = entries(group);
    const auto found = std::find_if(all.begin(), all.end(), [&](const Entry& one) { return one.id == id; });
    return found == all.end() ? nullptr : &*found;
}

bool FaceCatalogue::is_given(std::string_view group, std::string_view id) {
    const Entry* const known = entry(group, id);
    return known && known->given;
}

std::string FaceCatalogue::default_id(std::string_view group, std::string_view seed) {
    std::vector<std::string> pool = offered(group);
    if (const auto bald = std::find(pool.begin(), pool.end(), BALD); bald != pool.end()) pool.erase(bald);
    if (pool.empty()) return {};
    if (seed.empty()) return pool.front();
    // Other clients deal alike: the hash runs over the code points of the seed and the key.
    std::uint64_t hash = 5381;
    for (const char32_t point : Text::to_code_points(std::string(seed) + ":" + std::string(wire_key(group))))
        hash = (hash * 33 + point) & 0x7fffffff;
    return pool[hash % pool.size()];
}

Appearance FaceCatalogue::resolve(const Appearance& appearance, std::string_view seed) {
    Value all = Value::object();
    for (const std::string_view key : KEYS) {
        const std::string& pick = appearance.of(key);
        all.set(key, !pick.empty() && has_id(key, pick) ? pick : default_id(key, seed));
    }
    Appearance whole;
    whole.read(all);
    return whole;
}

std::shared_ptr<Texture> FaceCatalogue::texture_for(std::string_view group, std::string_view id) {
    const auto [place, is_new] =
        catalogue().pictures.try_emplace(std::string(table_group(group)) + "/" + std::string(id));
    const Entry* const known = is_new ? entry(group, id) : nullptr;
    if (known && !known->file.empty() && GameFiles::exists(picture_path(*known)))
        place->second = Texture::load(picture_path(*known));
    return place->second;
}

std::string FaceCatalogue::picture_path(const Entry& entry) { return std::string(PICTURES) + entry.file; }

void FaceCatalogue::keep_texture(std::string_view group, std::string_view id, std::shared_ptr<Texture> ahead) {
    catalogue().pictures.try_emplace(std::string(table_group(group)) + "/" + std::string(id), std::move(ahead));
}

Colour FaceCatalogue::colour_of(std::string_view group, std::string_view id) {
    const Entry* const known = entry(group, id);
    return known ? Colour::from_hex(known->hex).value_or(NO_COLOUR) : NO_COLOUR;
}

glm::vec4 FaceCatalogue::rect_of(std::string_view group, std::string_view id) {
    const std::shared_ptr<Texture> picture = texture_for(group, id);
    if (!picture || picture->width() <= 0) return glm::vec4(0);
    const Entry& known = *entry(group, id);
    return {known.centre, known.width,
            known.width * static_cast<float>(picture->height()) / static_cast<float>(picture->width())};
}

FaceCatalogue::Instead::Instead(const Value& table) : _catalogue(std::make_unique<Catalogue>(table)), _outer(instead) {
    instead = _catalogue.get();
}
FaceCatalogue::Instead::~Instead() { instead = _outer; }
