// What lies about: every element has a look of its own, and hundreds of them cost little.
#include <gmock/gmock.h>

#include <map>

#include "client/models/item_jitter.h"
#include "client/models/model_parts.h"
#include "client/models/models.h"
#include "rules/world/ground_types.h"
#include "scene/scene.h"
#include "scene/visual.h"

namespace {

struct Looks {
    int triangles = 0;
    Box box;
};

Looks looks_of(const Node3D& item) {
    Looks looks{.box = item.bounds()};
    for (const Surface& surface : dynamic_cast<const MeshNode&>(item).mesh()->surfaces())
        looks.triangles += static_cast<int>(surface.corner_count() / 3);
    return looks;
}

TEST(ItemModels, EachElementHasAModelOfItsOwn) {
    constexpr int MOST_TRIANGLES = 340;
    std::map<std::string, std::string> shown;  // by the model
    for (int kw = 1; kw <= 64; ++kw) {
        const Element& element = *GroundTypes::element_of(kw);
        const auto item = Models::make(element.model, hex(element.colour));
        if (!item) {
            ADD_FAILURE() << element.name << " has no model";
            continue;
        }
        const auto [other, is_new] = shown.try_emplace(element.model, element.name);
        EXPECT_TRUE(is_new) << element.name << " looks like " << other->second;
        const Looks looks = looks_of(*item);
        EXPECT_LE(looks.triangles, MOST_TRIANGLES) << element.name;
        const glm::vec3 size = looks.box.size();
        EXPECT_LE(std::max(size.x, size.z), 0.5f) << element.name << " reaches out of its cell";
        EXPECT_GE(std::max({size.x, size.y, size.z}), 0.3f) << element.name << " can't be seen from above";
        EXPECT_NEAR(looks.box.low.y, 0, 0.05f) << element.name << " floats, or is buried";
    }
}

TEST(ItemModels, NoTwoLieAlikeUnlessTheyAreToldTo) {
    Scene scene;
    const auto lay = [&](bool still) -> const Node3D& {
        auto item = Models::make("items/spell_scroll", {});
        if (still) item->marks.set(ItemJitter::HOLDS_STILL, true);
        return scene.root().add(std::move(item));
    };
    EXPECT_NE(lay(false).turn(), lay(false).turn());
    EXPECT_EQ(lay(true).turn(), glm::vec3(0));
}

TEST(ItemModels, APatchShowsWhatGrowsOnIt) {
    for (const int kw : {0, 20, 65}) {
        const auto patch = Models::make("objects/ingredient_patch", {});
        patch->offers<ModelParts::Sheds>()->set_sheds(kw);
        const auto* const shown = patch->child<Node3D>("Shown");
        ASSERT_EQ(shown != nullptr, kw == 20) << kw;
        if (shown) EXPECT_GT(shown->bounds().moved(shown->transform()).size().y, 0.5f);
    }
}

}  // namespace
