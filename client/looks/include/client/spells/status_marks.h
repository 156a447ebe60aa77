// What a body shows of the statuses that lie on it: ice, goo and rings of wind, a badge over its name, or another shape
// altogether.
#pragma once

#include <string>

#include "client/effects/pieces.h"
#include "rules/spells/statuses.h"

class EntityNode;

// A body's child, for as long as anything lies on it.
class StatusMarks final : public Node3D {
public:
    // The models that some of them wear, with their colours.
    static constexpr std::string_view HEART = "items/heart", SHELL = "items/snail_shell";
    static constexpr Colour HEART_RED{1, 0.33f, 0.38f}, SHELL_BROWN{0.79f, 0.54f, 0.32f};

    // Of the screen one unit away: a pixel of the badge, and all of it with its gap.
    static constexpr float BADGE_PIXEL = 0.0016f, BADGE_ROOM = 100 * BADGE_PIXEL;

    // With every row of a body: nothing when there is nothing to show.
    static StatusMarks* apply(EntityNode& body, const Statuses& statuses, bool is_local, float row_fade = 0);
    static StatusMarks* of(const Node& body);
    static bool disguise(const Node& body);

    void flash_shield();
    float room() const { return _room; }  // that they take over the body's name, before the badge
    static float room_of(std::string_view status);
    bool has_badge() const { return _badge; }

    // About a body of that size: half of it across and from back to front, and all its height.
    static PieceList pieces_of(std::string_view status, const glm::vec3& size);

    StatusMarks();

private:
    void _update(const EntityNode& body, const Statuses& statuses);
    static void _change(EntityNode& body, const Statuses& statuses, bool is_local, float row_fade);
    void _rebuild(const Statuses& statuses);
    void _add_badge(const Statuses& statuses);

    std::string _drawn;  // the key of what is shown
    glm::vec3 _size{0};
    float _ahead = 0;
    float _room = 0;
    bool _badge = false;
    Node3D* _around = nullptr;  // what goes up into the air with it
    Node3D* _over = nullptr;    // what hangs in the room above the body
};
