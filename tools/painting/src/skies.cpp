#include "painting/skies.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "painting/panorama.h"

namespace {

using glm::mix;
using glm::vec2;
using glm::vec3;

constexpr vec2 SUNWARD{-0.78f, -0.62f};  // over the ground
constexpr vec2 HERE{3.31f, 7.77f};       // what lies straight below

float step_up(float from, float to, float value) { return glm::smoothstep(from, to, value); }

// A level far below, where a look meets it.
struct Below {
    Below(const vec3& way, float depth, float apart) {
        const float reach = 1 / std::max(-way.y, 1e-4f);
        at = vec2(way.x, way.z) * (depth * reach);
        finest = 0.7f * apart * depth * reach * reach;
        far = depth * reach;
    }
    vec2 at;
    float finest;  // what can be told apart there
    float far;
};

// --- Clouds ---

struct Cloud {
    float cover = 0;
    float light = 1;  // from the shade to the sun
};

float puff(vec2 at, float finest, std::uint32_t seed) {
    at += HERE;
    return 0.85f * rough(at, 3, finest, seed) + 1.1f * lumpy(at * 1.9f, 5, finest * 1.9f, seed + 7);
}

Cloud cloud_at(const vec2& at, float finest, float rare, std::uint32_t seed) {
    const float here = puff(at, finest, seed) - rare;
    if (here <= 0) return {};
    const float sunward = puff(at + SUNWARD * 0.11f, finest, seed) - rare;
    return {step_up(0, 0.13f, here), std::clamp(0.62f + 1.5f * (here - sunward) + 0.35f * here, 0.0f, 1.0f)};
}

vec3 lay(const vec3& under, const Cloud& cloud, const vec3& shade, const vec3& lit, float strength = 1) {
    return mix(under, mix(shade, lit, cloud.light), cloud.cover * strength);
}

// --- Land ---

struct Land {
    vec3 colour{0};
    float water = 0;
    float homes = 0;  // how likely somebody lives there
};

vec2 bent(const vec2& at, std::uint32_t seed) {
    return at + 0.45f * vec2(rough(at * 0.8f, seed), rough(at * 0.8f + 17.0f, seed));
}

float hills(const vec2& at, float finest) {
    const vec2 place = bent(at, 3);
    return rough(place * 0.55f, 6, finest * 0.55f, 11) + 0.14f;
}

// Where a river runs, from 0 to 1.
float river(const vec2& at, float finest) {
    const float line = std::abs(rough(bent(at, 5) * 0.5f, 3, finest, 23) + 0.05f);
    const float width = 0.011f + 0.01f * rough(at * 0.7f, 29) + finest * 0.4f;
    return 1 - step_up(width * 0.6f, width * 1.3f, line);
}

// Fields with hedges: each has a colour of its own.
vec3 fields(const vec2& at, float finest, vec3 green) {
    constexpr vec3 CROPS[] = {{0.60f, 0.72f, 0.36f}, {0.78f, 0.74f, 0.42f}, {0.50f, 0.68f, 0.38f},
                              {0.70f, 0.76f, 0.46f}, {0.86f, 0.80f, 0.52f}, {0.44f, 0.62f, 0.36f}};
    const vec2 place =
        glm::mat2(0.86f, 0.5f, -0.5f, 0.86f) * (at * 9.0f + 0.8f * vec2(rough(at * 2.0f, 31), rough(at * 2.0f, 37)));
    const vec2 cell = glm::floor(place * vec2(1, 1.7f)), off = glm::fract(place * vec2(1, 1.7f));
    Random chance(
        static_cast<std::uint64_t>(static_cast<std::int64_t>(cell.x) * 7919 + static_cast<std::int64_t>(cell.y)));
    const vec3 crop = CROPS[chance.whole(0, 5)];
    const float edge = std::min(std::min(off.x, 1 - off.x), std::min(off.y, 1 - off.y));
    const float seen = 1 - step_up(0.02f, 0.09f, finest);
    return mix(green, crop * (0.78f + 0.22f * step_up(0.02f, 0.1f, edge)), seen);
}

Land land_at(const Below& ground) {
    const vec2 at = (ground.at + HERE) * 1.25f;
    const float finest = ground.finest * 1.25f;
    const float height = hills(at, finest), slope = hills(at + SUNWARD * 0.03f, finest) - height;
    const float detail = rough(at * 7.0f, 3, finest * 7, 41);
    const vec3 meadow = mix(vec3(0.47f, 0.66f, 0.36f), vec3(0.62f, 0.74f, 0.42f), 0.5f + 0.5f * detail);
    const vec3 wood =
        mix(vec3(0.20f, 0.41f, 0.28f), vec3(0.31f, 0.52f, 0.31f), lumpy(at * 16.0f, 2, finest * 16, 43) * 1.8f);
    const float wooded = rough(at * 1.5f, 4, finest * 1.5f, 47) + 0.5f * height;

    Land land;
    const float tilled = step_up(0.02f, 0.08f, rough(at * 0.9f, 2, finest, 53)) * (1 - step_up(0.16f, 0.24f, height));
    land.colour = mix(meadow, fields(at, finest, meadow), tilled);
    const float trees = step_up(0.02f, 0.07f, wooded);
    land.colour = mix(land.colour, wood, trees);
    const float heath = step_up(0.34f, 0.46f, height + 0.12f * detail);
    land.colour = mix(land.colour, mix(vec3(0.40f, 0.58f, 0.40f), vec3(0.58f, 0.68f, 0.46f), 0.5f + detail), heath);
    land.colour *= std::clamp(1 - 3.2f * slope, 0.62f, 1.25f);

    const float lake = 1 - step_up(-0.155f, -0.135f, height);
    const float sand = (1 - step_up(-0.135f, -0.105f, height)) * 0.8f;
    land.colour = mix(land.colour, vec3(0.85f, 0.80f, 0.62f), sand);
    land.water = std::max(lake, river(at, finest) * (1 - heath));
    const vec3 water = mix(vec3(0.44f, 0.70f, 0.80f), vec3(0.20f, 0.47f, 0.68f), step_up(0.13f, 0.34f, -height));
    land.colour = mix(land.colour, water, land.water);
    land.homes = std::max(tilled, 0.25f) * (1 - trees) * (1 - land.water) * (1 - heath);
    return land;
}

vec3 gradient(float above, const vec3& horizon, const vec3& high) {
    return mix(horizon, high, step_up(-0.02f, 0.42f, above));
}

// Heaps of clouds that stand on the haze, seen from the side.
vec3 with_heaps(const vec3& sky, const vec3& way) {
    const vec2 ahead = glm::normalize(vec2(way.x, way.z) + 1e-6f), aside(-ahead.y, ahead.x);
    // How far they reach above a height, there or a little to the side.
    const auto reach = [&](float height, float turn) {
        const vec2 there = glm::normalize(ahead + turn * aside);
        const float bank = 0.03f + 0.22f * std::max(rough(there * 1.9f, 2, 0.01f, 151) + 0.12f, 0.0f);
        return bank + 0.13f * (lumpy(there * (9 + height * 26), 5, 0.01f, 157) - 0.3f) - height;
    };
    const float here = reach(way.y, 0), sunward = reach(way.y + 0.012f, 0.03f);
    const float cover = step_up(0, 0.012f, here) * step_up(-0.004f, 0.05f, way.y);
    const float lit = std::clamp(0.42f + 11 * (here - sunward) - 2.2f * here, 0.0f, 1.0f);
    return mix(sky, mix(vec3(0.66f, 0.76f, 0.92f), vec3(1, 0.99f, 0.96f), lit), cover * 0.95f);
}

vec3 land_below(const vec3& way, float apart) {
    constexpr vec3 AIR{0.80f, 0.90f, 0.97f}, HIGH{0.28f, 0.58f, 0.92f};
    constexpr vec3 SUNNY{0.92f, 0.94f, 0.79f}, FAR_OFF{0.78f, 0.89f, 0.90f};
    const vec3 sky = gradient(way.y, AIR, HIGH);
    if (way.y > -0.004f) return with_heaps(sky, way);
    const Below ground(way, 1, apart);
    vec3 seen = land_at(ground).colour;
    // Clouds hang between, and their shadows lie on the land.
    const Below clouds(way, 0.55f, apart);
    const vec2 shadow = ground.at * 1.0f + vec2(0.28f, 0.22f);
    seen *= 1 - 0.22f * cloud_at(shadow * 0.95f, ground.finest, 0.55f, 61).cover;
    // Pale right below, where the world map lies on it, and blue only far off, or it looks like a sea.
    const vec3 haze = mix(mix(SUNNY, FAR_OFF, step_up(1.5f, 9, ground.far)), AIR, step_up(8, 34, ground.far));
    seen = mix(seen, haze, std::clamp(1 - 0.72f * std::exp(-0.2f * (ground.far - 1)), 0.0f, 1.0f));
    const Cloud cloud = cloud_at((clouds.at / 0.55f) * 0.95f, clouds.finest * 2, 0.55f, 61);
    seen = lay(seen, cloud, {0.74f, 0.83f, 0.95f}, {1, 1, 1}, 0.92f * (1 - step_up(1.5f, 5, ground.far)));
    return mix(seen, sky, step_up(9, 60, ground.far));
}

// --- The witching hour ---

// Small warm windows, thick where people live together.
float windows(const vec2& at, float finest, float homes) {
    const float towns = step_up(0.16f, 0.55f, rough(at * 2.1f, 67) + 0.3f * rough(at * 0.7f, 71));
    float light = 0;
    const vec2 place = at * 42.0f, cell = glm::floor(place);
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            const vec2 there = cell + vec2(x, y);
            Random chance(static_cast<std::uint64_t>(static_cast<std::int64_t>(there.x) * 104729 +
                                                     static_cast<std::int64_t>(there.y) * 31 + 5));
            const vec2 lamp = there + vec2(chance.real(), chance.real());
            if (chance.real() > towns * 0.85 + 0.012) continue;
            const float away = glm::distance(lamp, place), size = std::max(0.13f, finest * 40);
            light += static_cast<float>(chance.real(0.5, 1)) * std::exp(-away * away / (size * size)) *
                     std::min(0.13f / size * 1.5f, 1.0f);
            light += 0.05f * std::exp(-away * away * 1.5f);
        }
    return light * std::min(homes * 2 + 0.1f, 1.0f);
}

float star_at(const vec3& way, float many) {
    const vec3 place = way * 95.0f, cell = glm::floor(place);
    Random chance(static_cast<std::uint64_t>(static_cast<std::int64_t>(cell.x) * 7349981 +
                                             static_cast<std::int64_t>(cell.y) * 9151 +
                                             static_cast<std::int64_t>(cell.z) * 31 + 77));
    if (chance.real() > many) return 0;
    const vec3 star = cell + vec3(chance.real(0.2, 0.8), chance.real(0.2, 0.8), chance.real(0.2, 0.8));
    const float away = glm::length(glm::normalize(star) - way) * 95;
    return static_cast<float>(chance.real(0.35, 1)) * std::exp(-away * away * 60);
}

vec3 witching_hour(const vec3& way, float apart) {
    constexpr vec3 GLOW{0.80f, 0.48f, 0.62f}, HIGH{0.17f, 0.13f, 0.36f}, MIST{0.52f, 0.38f, 0.62f};
    vec3 sky = mix(GLOW, HIGH, std::pow(std::clamp(way.y * 2.6f, 0.0f, 1.0f), 0.55f));
    sky += star_at(way, 0.05f) * step_up(0.06f, 0.3f, way.y);
    if (way.y > -0.004f) return sky;
    const Below ground(way, 1, apart);
    const Land land = land_at(ground);
    const float light = glm::dot(land.colour, vec3(0.3f, 0.5f, 0.2f));
    vec3 seen = mix(vec3(0.08f, 0.07f, 0.20f), vec3(0.40f, 0.33f, 0.62f), light * light * 1.1f);
    seen = mix(seen, vec3(0.62f, 0.50f, 0.78f), land.water * 0.62f);  // the last light lies on the water
    seen = mix(seen, MIST, 0.55f * step_up(0.05f, 0.5f, rough(ground.at * 0.9f, 4, ground.finest, 73)) + 0.05f);
    seen = mix(seen, MIST, 1 - std::exp(-0.20f * (ground.far - 1)));
    seen += vec3(1.0f, 0.72f, 0.36f) * (1.2f * windows(ground.at * 1.25f, ground.finest * 1.25f, land.homes));
    const Cloud cloud = cloud_at(Below(way, 1, apart).at * 1.0f + 9.0f, ground.finest, 0.72f, 79);
    seen = lay(seen, cloud, {0.33f, 0.25f, 0.50f}, {0.82f, 0.56f, 0.70f}, 0.75f);
    return mix(seen, sky, step_up(7, 40, ground.far));
}

// --- Above the clouds ---

float billows(const vec2& at, float finest) {
    const vec2 place = at + 0.16f * vec2(rough(at * 1.3f, 89), rough(at * 1.3f + 17.0f, 89));
    return 0.45f * rough(at * 0.55f, 2, finest, 83) + 1.7f * (heaped(place * 0.9f, 5, finest, 97) - 0.58f);
}

vec3 cloud_sea(const vec3& way, float apart) {
    constexpr vec3 GOLD{1.0f, 0.84f, 0.66f}, ROSE{0.98f, 0.74f, 0.74f}, HIGH{0.50f, 0.62f, 0.88f};
    const float sunward = 0.5f + 0.5f * glm::dot(glm::normalize(vec2(way.x, way.z) + 1e-5f), SUNWARD);
    const vec3 horizon = mix(ROSE, GOLD, sunward * sunward);
    const vec3 sky = gradient(way.y, horizon, HIGH);
    if (way.y > -0.004f) return sky;
    // The heads stand up: a look ends at the first that is in its way.
    const auto above_heads = [&](float level) {
        const Below here(way, level, apart);
        return 1.22f - level - 0.42f * billows(here.at * 1.7f, here.finest * 1.7f);
    };
    float depth = 0.8f, before = above_heads(depth);
    for (int i = 0; i < 20 && before > 0; ++i) {
        const float next = above_heads(depth + 0.021f);
        depth += 0.021f * (next > 0 ? 1 : before / (before - next));
        before = next;
    }
    const Below clouds(way, depth, apart);
    const vec2 at = clouds.at * 1.7f;
    const float finest = std::max(clouds.finest * 1.7f, 0.004f), high = billows(at, finest);
    const float lit =
        std::clamp(0.46f + 3.4f * (high - billows(at + SUNWARD * 0.07f, finest)) + 0.45f * (high - 0.25f), 0.0f, 1.0f);
    vec3 seen = lit < 0.5f ? mix(vec3(0.50f, 0.47f, 0.74f), vec3(0.88f, 0.70f, 0.80f), lit * 2)
                           : mix(vec3(0.88f, 0.70f, 0.80f), vec3(1.0f, 0.94f, 0.86f), lit * 2 - 1);
    seen = mix(vec3(0.42f, 0.46f, 0.74f), seen, step_up(-0.22f, 0.10f, high));
    return mix(seen, horizon, 1 - std::exp(-0.13f * (clouds.far - 0.8f)));
}

// --- Open sea ---

vec3 open_sea(const vec3& way, float apart) {
    constexpr vec3 AIR{0.78f, 0.91f, 0.95f}, HIGH{0.38f, 0.68f, 0.90f};
    const vec3 sky = gradient(way.y, AIR, HIGH);
    if (way.y > -0.004f) return sky;
    const Below sea(way, 1, apart);
    const vec2 at = sea.at + HERE;
    const float finest = sea.finest;
    const float bed = rough(bent(at, 101) * 0.8f, 5, finest, 103);
    const float swell = rough(glm::mat2(0.9f, 0.43f, -0.43f, 0.9f) * at * vec2(9, 26), 3, finest * 20, 107);
    vec3 seen = mix(vec3(0.07f, 0.34f, 0.56f), vec3(0.12f, 0.50f, 0.67f), step_up(-0.4f, 0.3f, bed));
    seen = mix(seen, vec3(0.25f, 0.73f, 0.76f), step_up(0.27f, 0.40f, bed));
    seen = mix(seen, vec3(0.58f, 0.88f, 0.82f), step_up(0.40f, 0.455f, bed));
    seen *= 1 + 0.13f * swell;
    const float surf = step_up(0.447f, 0.456f, bed) * (1 - step_up(0.462f, 0.47f, bed));
    const vec3 island =
        mix(vec3(0.93f, 0.87f, 0.68f),
            mix(vec3(0.30f, 0.54f, 0.32f), vec3(0.46f, 0.66f, 0.38f), lumpy(at * 30.0f, 2, finest * 30, 109) * 2),
            step_up(0.485f, 0.505f, bed + 0.02f * rough(at * 14.0f, 2, finest * 14, 113)));
    seen = mix(seen, island, step_up(0.462f, 0.47f, bed));
    seen = mix(seen, vec3(1), surf * 0.8f);
    // White horses, and the sun on the water.
    const float crest =
        step_up(0.42f, 0.62f, swell) * step_up(0.0f, 0.35f, rough(at * 3.0f, 127)) * (1 - step_up(0.25f, 0.3f, bed));
    seen = mix(seen, vec3(0.92f, 0.98f, 1), crest * 0.5f);
    const float toward = glm::dot(glm::normalize(way), glm::normalize(vec3(SUNWARD.x, -1.1f, SUNWARD.y)));
    const float glitter = step_up(0.90f, 1.0f, toward) * step_up(0.1f, 0.5f, swell + 0.5f * rough(at * 40.0f, 131)) *
                          (1 - step_up(0.4f, 0.46f, bed));
    seen += vec3(0.55f, 0.52f, 0.42f) * glitter;
    seen *= 1 - 0.16f * cloud_at(at * 0.9f + vec2(0.25f, 0.2f), finest, 0.78f, 137).cover;
    seen = mix(seen, AIR, 1 - 0.86f * std::exp(-0.13f * (sea.far - 1)));
    seen = lay(seen, cloud_at(at * 0.9f, finest, 0.78f, 137), {0.76f, 0.87f, 0.94f}, {1, 1, 1}, 0.9f);
    return mix(seen, sky, step_up(8, 45, sea.far));
}

// --- A bright day ---

vec3 day_clouds(const vec3& way, float apart) {
    constexpr vec3 AIR{0.84f, 0.94f, 0.99f}, DEEP{0.30f, 0.60f, 0.90f}, HIGH{0.36f, 0.66f, 0.94f};
    vec3 seen =
        way.y > 0 ? gradient(way.y, AIR, HIGH) : mix(AIR, DEEP, std::pow(std::clamp(-way.y, 0.0f, 1.0f), 0.55f));
    if (way.y > -0.004f) return seen;
    const vec3 air = seen;
    const Below deep(way, 1.6f, apart), near(way, 0.7f, apart);
    const Cloud far_off = cloud_at(deep.at * 0.75f, deep.finest * 0.75f, 0.42f, 139);
    seen = lay(seen, far_off, {0.62f, 0.80f, 0.96f}, {0.90f, 0.96f, 1}, 0.75f);
    const Cloud heads = cloud_at(near.at * 1.05f + 4.0f, near.finest * 1.05f, 0.47f, 149);
    seen = lay(seen, heads, {0.74f, 0.85f, 0.97f}, {1, 1, 1}, 0.97f);
    return mix(seen, way.y > -0.12f ? mix(AIR, air, 0.5f) : air, step_up(5, 16, near.far));
}

// --- Lamps and stars ---

template <class Paint>
Picture drawn(int width, int height, const Paint& paint) {
    Picture picture(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture.set_colour(x, y,
                               paint(vec2((static_cast<float>(x) + 0.5f) / static_cast<float>(width),
                                          (static_cast<float>(y) + 0.5f) / static_cast<float>(height))));
    return picture;
}

Picture moon() {
    return drawn(256, 256, [](const vec2& at) {
        const vec2 off = at * 2.0f - 1.0f;
        const float away = glm::length(off), ball = std::sqrt(std::max(1 - away * away, 0.0f));
        const vec2 on = off * (1.35f - 0.35f * ball);
        const float seas = step_up(-0.05f, 0.35f, rough(on * 1.5f + 3.1f, 4, 0.01f, 151));
        float light = 0.97f - 0.13f * seas + 0.05f * rough(on * 6.0f, 3, 0.02f, 157);
        Random chance(163);
        for (int i = 0; i < 26; ++i) {
            const vec2 middle(chance.real(-0.9, 0.9), chance.real(-0.9, 0.9));
            const float size = static_cast<float>(chance.real(0.03, 0.13)), from = glm::distance(on, middle) / size;
            const float lean = glm::dot(on - middle, SUNWARD) / size;
            light += 0.09f * (1 - step_up(0.75f, 1.05f, from)) * lean - 0.03f * (1 - step_up(0.6f, 0.9f, from));
        }
        light *= 0.80f + 0.20f * ball;
        const vec3 colour = vec3(1.0f, 0.98f, 0.93f) * light + vec3(-0.02f, 0, 0.035f) * seas;
        return Colour{std::min(colour.r, 1.0f), std::min(colour.g, 1.0f), std::min(colour.b, 1.0f),
                      1 - step_up(0.975f, 0.998f, away)};
    });
}

Picture glow(int size, float hard) {
    return drawn(size, size, [hard](const vec2& at) {
        const float away = glm::length(at * 2.0f - 1.0f);
        const float light = std::pow(std::max(1 - away, 0.0f), hard);
        return Colour{1, 1, 1, light};
    });
}

Picture halo() {
    return drawn(256, 256, [](const vec2& at) {
        const vec2 off = at * 2.0f - 1.0f;
        const float inside = std::max(1 - glm::dot(off, off), 0.0f);
        return Colour{1, 1, 1, inside * inside};
    });
}

// Small ones are many, and a few shine.
Picture stars() {
    constexpr int SIDE = 768;
    std::vector<vec3> light(SIDE * SIDE, vec3(0));
    Random chance(167);
    for (int i = 0; i < 620; ++i) {
        const double rank = chance.real();
        const float bright = static_cast<float>(0.24 + 0.76 * std::pow(rank, 4) + (i < 16 ? 0.5 : 0));
        const float size = i < 16 ? 1.5f : 0.95f + 0.45f * static_cast<float>(rank);
        const vec2 middle(chance.real(0, SIDE), chance.real(0, SIDE));
        const vec3 tone = mix(vec3(0.72f, 0.82f, 1), vec3(1, 0.9f, 0.74f), static_cast<float>(chance.real()));
        const int reach = i < 16 ? 13 : 4;
        for (int y = -reach; y <= reach; ++y)
            for (int x = -reach; x <= reach; ++x) {
                const vec2 pixel = glm::floor(middle) + vec2(x, y), off = pixel + 0.5f - middle;
                float share = std::exp(-glm::dot(off, off) / (size * size));
                if (i < 16)  // with four fine rays
                    share += 0.42f * std::exp(-std::abs(off.x) * 0.45f - off.y * off.y * 2.2f) +
                             0.42f * std::exp(-std::abs(off.y) * 0.45f - off.x * off.x * 2.2f);
                const auto wrap = [](float to) {
                    return static_cast<std::size_t>((static_cast<int>(to) + SIDE) % SIDE);
                };
                light[wrap(pixel.y) * SIDE + wrap(pixel.x)] += tone * (share * bright * 1.7f);
            }
    }
    Picture picture(SIDE, SIDE);
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x) {
            const vec3& here = light[static_cast<std::size_t>(y * SIDE + x)];
            const float most = std::max({here.r, here.g, here.b});
            if (most <= 0.004f) continue;
            const vec3 tone = here / most;
            picture.set_colour(x, y, {tone.r, tone.g, tone.b, std::min(most, 1.0f)});
        }
    return picture;
}

Picture nebula() {
    return drawn(1024, 256, [](const vec2& at) {
        const vec2 place = at * vec2(8, 2);
        const float ends = step_up(0, 0.16f, at.x) * step_up(0, 0.16f, 1 - at.x);
        const float across = std::abs(at.y * 2 - 1 + 0.28f * rough(vec2(place.x * 0.5f, 0.3f), 2, 0.01f, 173));
        const float clouds = 0.5f + 0.75f * rough(place * 1.4f, 5, 0.01f, 179);
        const float dust =
            step_up(0.02f, 0.30f, lumpy(place * vec2(0.9f, 1.8f) + 6.0f, 4, 0.01f, 181) - 0.14f * across);
        const float light =
            std::exp(-across * across * 5.5f) * clouds * (0.35f + 0.65f * dust) * ends * step_up(1, 0.72f, across);
        const vec3 tone =
            mix(vec3(0.62f, 0.66f, 1), vec3(1, 0.74f, 0.90f), std::clamp(0.5f + rough(place * 0.8f, 191), 0.0f, 1.0f));
        const vec3 colour = mix(tone, vec3(1, 0.97f, 0.92f), std::exp(-across * across * 16));
        return Colour{colour.r, colour.g, colour.b, std::clamp(light * 1.5f, 0.0f, 1.0f)};
    });
}

// Its ends alone: what lies between is finer than any picture can keep.
Picture night_gradient() {
    Picture ends(4, 2);
    ends.fill({0.070f, 0.084f, 0.205f, 1}, {0, 0, 4, 1});
    ends.fill({0.149f, 0.141f, 0.325f, 1}, {0, 1, 4, 1});
    return ends;
}

}  // namespace

std::vector<SkyPicture> paint_sky_parts() {
    return {{"moon", moon()},        {"moon_halo", halo()},     {"firefly_dot", glow(64, 1.8f)},
            {"stars_tile", stars()}, {"nebula_band", nebula()}, {"sky_gradient_witching_hour", night_gradient()}};
}

Picture paint_sky(const std::string& panorama, int width) {
    const Seen seen = panorama == "witching-hour" ? witching_hour
                      : panorama == "cloud-sea"   ? cloud_sea
                      : panorama == "open-sea"    ? open_sea
                      : panorama == "day-clouds"  ? day_clouds
                                                  : land_below;
    return paint_panorama(width, 24, -90, seen);
}
