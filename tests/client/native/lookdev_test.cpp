// The line-up of new bodies that are to be judged.
#include "client/stage/lookdev_corner.h"

#include <gtest/gtest.h>

#include "client/bodies/entity_node.h"
#include "scene/scene.h"

TEST(LookdevCorner, StandsEachBodyInItsColumnOfAllRows) {
    Scene scene;
    LookdevCornerScript& corner = scene.root().make<LookdevCornerScript>();
    const auto slope = [](const Cell& cell) { return 0.1f * static_cast<float>(cell.y); };
    corner.build(slope, {{"braids", "A", false, {}},
                         {"nobody-made-it", "B", false, {}},
                         {"sprite", "C", true, {}},
                         {"fire-hound", "D", false, {}}});
    std::vector<std::pair<std::string, glm::vec3>> stand;
    for (const auto& child : corner.children())
        if (const auto* const body = dynamic_cast<const EntityNode*>(child.get()))
            stand.emplace_back(body->entity_id, body->position());
    const auto at = [&slope](int x, int y) { return glm::vec3(x, slope({x, y}), y); };
    EXPECT_EQ(stand, (decltype(stand){{"lookdev-braids-0", at(4, 29)},
                                      {"lookdev-sprite-0", at(6, 29)},
                                      {"lookdev-fire-hound-0", at(7, 29)},
                                      {"lookdev-braids-1", at(4, 31)},
                                      {"lookdev-sprite-1", at(6, 31)},
                                      {"lookdev-fire-hound-1", at(7, 31)},
                                      {"lookdev-braids-2", at(4, 33)},
                                      {"lookdev-sprite-2", at(6, 33)},
                                      {"lookdev-fire-hound-2", at(7, 33)}}));
    EXPECT_FALSE(LookdevCornerScript::wanted("village-of-tev")) << "no round is set";
}
