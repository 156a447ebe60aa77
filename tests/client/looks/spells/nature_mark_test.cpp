// The picture of a nature beside a creature's name.
#include "client/spells/nature_mark.h"

#include <gtest/gtest.h>

#include "rules/spells/spells.h"
#include "scene/sign.h"
#include "text/world_text.h"

namespace {

// An empty nature stands for none: creatures off the circle, the player and a tower wear no mark.
// Each nature of the circle needs an icon, while "heaven" has none.
TEST(NatureMark, IsWornByWildCreaturesOnTheCircle) {
    const std::pair<const char*, const char*> cases[] = {{"fire-hound", "fire"},
                                                         {"narwhal", "water"},
                                                         {"mud-monster", "earth"},
                                                         {"wind-dragon", "wind"},
                                                         {"stone-golem", ""},
                                                         {"player", ""},
                                                         {"oba", ""},
                                                         {"lightning-tower", ""}};
    for (const auto& [kind, nature] : cases) EXPECT_EQ(NatureMark::nature_for(kind), nature) << kind;
    for (const std::string& nature : Spells::circle()) EXPECT_TRUE(NatureMark::icon(nature)) << nature;
    EXPECT_FALSE(NatureMark::icon("heaven") || NatureMark::icon(""));
}

TEST(NatureMark, StandsLeftOfTheName) {
    TextStyle style;
    style.size = 48;
    WorldText name("Hound", style);
    NatureMark::attach(name, "fire");
    // The right edge of the picture. The name is centred on 0, so its left edge is at minus half
    // its width, and the mark must end before that.
    const float near = dynamic_cast<WorldPicture&>(*name.children().front()).bounds().high.x;
    EXPECT_LT(near, -name.size().x / 2);
    // A longer name reaches further left. Attaching again after the change replaces the old mark
    // instead of adding a second, and puts it further out.
    name.set_text("Fire Hound");
    NatureMark::attach(name, "fire");
    ASSERT_EQ(name.children().size(), 1U);
    EXPECT_LT(dynamic_cast<WorldPicture&>(*name.children().front()).bounds().high.x, near) << "it gives way";
    // A nature without an icon takes the old mark away.
    NatureMark::attach(name, "heaven");
    EXPECT_TRUE(name.children().empty());
}

}  // namespace
