/*
 * Looks up painted skies by id, gets their pictures and finds which point of a picture lies in a
 * given direction. request hands out a texture that is still in use, or else reads it from disk or
 * from afar and then calls show. The ray functions give the corners of the view, uv_at picks a ray
 * between them, and uv_for turns it into picture coordinates.
 */
#include "client/sky/sky_painted.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "core/far_file.h"
#include "core/files.h"
#include "scene/work.h"

std::vector<std::string_view> SkyPainted::ids() {
    std::vector<std::string_view> all;
    for (const Row& row : LIST) all.push_back(row.id);
    return all;
}

const SkyPainted::Row* SkyPainted::row_of(std::string_view id) {
    const auto found = std::find_if(LIST.begin(), LIST.end(), [&](const Row& row) { return row.id == id; });
    return found == LIST.end() ? nullptr : &*found;
}

std::string_view SkyPainted::word(std::string_view id) {
    const Row* const row = row_of(id);
    return row ? row->words : std::string_view();
}

std::vector<std::string_view> SkyPainted::cycle() {
    std::vector<std::string_view> all = ids();
    all.insert(all.end(), {NIGHT, HOUR});
    return all;
}

std::string_view SkyPainted::look_of(std::string_view word) {
    const std::vector<std::string_view> looks = cycle();
    const auto found = std::find(looks.begin(), looks.end(), word);
    return found == looks.end() ? DEFAULT : *found;
}

std::string_view SkyPainted::next(std::string_view look) {
    const std::vector<std::string_view> looks = cycle();
    // look_of keeps the search from ending at end(), from which + 1 would be undefined; for that
    // DEFAULT has to be in the cycle.
    const auto after = std::find(looks.begin(), looks.end(), look_of(look)) + 1;
    return after == looks.end() ? looks.front() : *after;
}

std::string SkyPainted::picture_path(std::string_view id) { return std::string(PICTURES).append(id).append(".jpg"); }

void SkyPainted::request(Node& asker, std::string_view id, std::function<void(std::shared_ptr<Texture>)> show) {
    // Weak, so the map keeps no picture alive: once nobody shows it, the next request loads it
    // anew.
    static std::map<std::string, std::weak_ptr<Texture>> shown;
    const std::string path = picture_path(id);
    if (auto texture = shown[path].lock()) return show(std::move(texture));
    const auto take = [path, show = std::move(show)](std::optional<Picture> picture) {
        // An unreadable picture means that show is not called at all.
        if (!picture) return;
        const auto texture = Texture::make(std::move(*picture), Texture::Sampling::MIPMAPPED, Texture::Edge::REPEAT);
        shown[path] = texture;
        show(texture);
    };
    if (GameFiles::exists(path)) {
        const auto read = [path] {
            const auto file = GameFiles::read(path);
            return file ? Picture::read(*file) : std::nullopt;
        };
        // Outside the scene it reads at once, so show has already run when request returns.
        asker.in_scene() ? work<std::optional<Picture>>(asker, read, take) : take(read());
    } else {
        const Lifetime& life = asker;
        // The watch ends with the asker, and show must not run after that.
        fetch_far_file(path, [take, watch = life.watch()](const std::optional<std::string>& file) {
            if (!watch.ended() && file) take(Picture::read(*file));
        });
    }
}

std::shared_ptr<ShaderMaterial> SkyPainted::material() {
    static const auto shader = Shader::load("shaders/sky_painted.glsl", Shader::Kind::FLAT);
    const auto material = std::make_shared<ShaderMaterial>(shader);
    material->values.set("phi_top", glm::radians(PHI_TOP_DEG));
    material->values.set("phi_span", glm::radians(PHI_TOP_DEG - PHI_BOTTOM_DEG));
    return material;
}

SkyPainted::CornerRays SkyPainted::corner_rays(float aspect, float fov, const glm::vec2& off_centre) {
    const float half_y = std::tan(fov / 2);
    // At aspect 2 and a fov of 90 degrees half is (2, 1); an off_centre of (0.5, 0) then puts the
    // corners at (-1, 1) and (3, -1).
    const glm::vec2 half(half_y * aspect, half_y), centre = off_centre * half;
    return {centre + glm::vec2(-half.x, half.y), centre + glm::vec2(half.x, -half.y)};
}

glm::vec2 SkyPainted::uv_for(const glm::vec3& direction) {
    // Straight ahead, (0, 0, -1), gives u 0.5 and (1, 0, 0) gives 0.75; the seam lies directly
    // behind.
    const double bearing = std::atan2(direction.x, -direction.z);
    const double above = std::atan2(direction.y, std::hypot(direction.x, direction.z));
    return {bearing / (2 * PI) + 0.5, (PHI_TOP_DEG - glm::degrees(above)) / (PHI_TOP_DEG - PHI_BOTTOM_DEG)};
}

glm::vec2 SkyPainted::uv_at(const glm::vec2& share, const glm::mat3& turn, const CornerRays& rays) {
    return uv_for(turn * glm::vec3(glm::mix(rays.top_left, rays.bottom_right, share), -1));
}

// Turns a ray (x, y, -1) into (x, -1, -y): straight down, with the top of the view towards -z.
glm::mat3 SkyPainted::overhead_basis() { return {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}}; }

SkyPainted::CornerRays SkyPainted::overhead_rays(float aspect) {
    const float half = OVERHEAD_DEPTH * aspect / 2;
    return {{-half, OVERHEAD_NEAR + OVERHEAD_DEPTH}, {half, OVERHEAD_NEAR}};
}
