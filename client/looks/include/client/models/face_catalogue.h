// The catalogue of faces and clothes: what a player may pick for the looks of the body, and what it looks like.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/colour.h"
#include "core/value.h"
#include "rules/things/complex_item.h"
#include "scene/space.h"
#include "scene/texture.h"

// A group has the name of the pick ("hair") or that of its list in the table ("hairs"): either will do.
namespace FaceCatalogue {

inline constexpr std::array<std::string_view, 7> KEYS = Appearance::FIELDS;
inline constexpr std::string_view CHARACTER_KEY = "character";
inline constexpr std::array<std::string_view, 4> PART_KEYS = {"eyes", "nose", "mouth", "hair"};  // pictures on the head
inline constexpr std::array<std::string_view, 2> COLOUR_KEYS = {"shirt", "pants"};

struct Entry {
    std::string id;
    bool given = false;  // to some accounts; nobody else can pick it, and no seed deals it
    std::string label;
    std::string file;     // its picture
    std::string hex;      // or its colour
    glm::vec2 centre{0};  // of the picture, in head diameters from the middle of the head
    float width = 0;
    std::string set;  // the body that a character has
    float height = 1;
    float falls = 0;     // hair, down the back, from the middle of the head
    bool curls = false;  // so does the back
};

const std::vector<Entry>& entries(std::string_view group);  // in the order in which they are offered
std::vector<std::string> ids(std::string_view group);
std::vector<std::string> offered(std::string_view group);
const Entry* entry(std::string_view group, std::string_view id);
inline bool has_id(std::string_view group, std::string_view id) { return entry(group, id) != nullptr; }
bool is_given(std::string_view group, std::string_view id);

// What the seed deals where nothing was picked, or only what this game doesn't know.
std::string default_id(std::string_view group, std::string_view seed);
Appearance resolve(const Appearance& appearance, std::string_view seed);

std::shared_ptr<Texture> texture_for(std::string_view group, std::string_view id);  // the same one for each asker
std::string picture_path(const Entry& entry);
void keep_texture(std::string_view group, std::string_view id, std::shared_ptr<Texture> ahead);
Colour colour_of(std::string_view group, std::string_view id);
// The picture's middle and size on the head, in head diameters; all 0 without one.
glm::vec4 rect_of(std::string_view group, std::string_view id);

std::string_view table_group(std::string_view name);
std::string_view wire_key(std::string_view name);

struct Catalogue;

// While it lives, the game has this table: for tests.
class Instead {
public:
    explicit Instead(const Value& table);
    ~Instead();
    Instead(const Instead&) = delete;
    Instead& operator=(const Instead&) = delete;

private:
    std::unique_ptr<Catalogue> _catalogue;
    Catalogue* _outer;
};

}  // namespace FaceCatalogue
