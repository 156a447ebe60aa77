// Whether all that people say fits onto the smallest phones.
#include <gtest/gtest.h>

#include "core/files.h"
#include "core/json.h"
#include "screens/talk/dialogue_layout.h"

namespace {

using namespace DialogueLayout;

// Words never scroll, and the smallest phones have the least room for them.
TEST(Talks, FitOntoSmallPhones) {
    constexpr glm::vec2 SMALL_PHONE{692, 389};
    TextStyle style;
    style.size = LINE_FONT_SIZE;
    const Value talks = Json::read(NativeFiles::read("content/quillhaven.talks.json").content).value();
    for (const auto& [character, talk] : talks.entries())
        for (const auto& [name, line] : talk["lines"].entries()) {
            const Value& own = line["choices"];
            const std::size_t replies = (own.is_text() ? talk["lines"][own.as_text()]["choices"] : own).size();
            const std::string& words = text_of(line, "text");
            const float width = bubble_width_for(SMALL_PHONE, words, style, replies),
                        height = box_height_for(words, width, style);
            EXPECT_GE(layout_for(SMALL_PHONE, {width, height}, replies).bubble.size.y, height)
                << character << ": " << name;
        }
}

}  // namespace
