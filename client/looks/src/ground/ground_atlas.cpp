/*
 * Paints one square picture with a tile for each pair of trigrams and makes a texture of it. The
 * row gives the first trigram and the column the second; together they name a ground, whose tile
 * picture or flat colour fills the square. atlas() builds the texture at its first call and hands
 * out the same one afterwards.
 */
#include "client/ground/ground_atlas.h"

#include <map>

#include "core/files.h"
#include "core/log.h"
#include "rules/world/ground_types.h"

namespace {

// Shown where a ground has neither a usable picture nor a readable colour.
constexpr Colour NO_COLOUR{1, 0, 1, 1};

std::optional<Picture> load_tile(const std::string& id) {
    const std::string path = "ground/" + id + ".jpg";
    const auto file = GameFiles::read(path);
    if (!file) {
        Log::warning("ground_atlas: tile %s named by elements.js is not at %s — drawing its flat colour", id, path);
        return std::nullopt;
    }
    // A picture that cannot be decoded also ends in the flat colour, but without a warning.
    const auto picture = Picture::read(*file);
    return picture ? std::optional(picture->resized(GroundAtlas::TILE, GroundAtlas::TILE)) : std::nullopt;
}

}  // namespace

Picture GroundAtlas::build_image() {
    Picture image(N * TILE, N * TILE);
    std::map<std::string, std::optional<Picture>> tiles;
    for (int row = 0; row < N; ++row)
        for (int column = 0; column < N; ++column) {
            const Ground& ground = GroundTypes::ground_of(GroundTypes::kw_of(
                TRIGRAMS[static_cast<std::size_t>(row)], TRIGRAMS[static_cast<std::size_t>(column)]));
            const PixelRect place{column * TILE, row * TILE, TILE, TILE};
            // Failures are remembered too, so a missing tile that several grounds share is read
            // and warned about once.
            if (!ground.tile.empty() && !tiles.contains(ground.tile)) tiles[ground.tile] = load_tile(ground.tile);
            if (const auto tile = tiles.find(ground.tile); tile != tiles.end() && tile->second)
                image.copy(*tile->second, place.x, place.y);
            else
                image.fill(Colour::from_hex(ground.colour).value_or(NO_COLOUR), place);
        }
    return image;
}

// Smaller pictures of it never mix two tiles, down to one pixel for each.
const std::shared_ptr<Texture>& GroundAtlas::atlas() {
    static const auto atlas = Texture::make(build_image(), Texture::Sampling::MIPMAPPED);
    return atlas;
}
