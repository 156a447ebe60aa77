// Letters that are far away: a page fetches them only when it needs them.
#include <gtest/gtest.h>

#include "text/text_lines.h"

TEST(TextLines, KnowsTheLettersOfMostScripts) {
    for (const char* const name :
         {"Żółć Ștefan", "Ελένη", "Дмитрий", "שרה", "سليم", "小明", "さくら", "민준", "สมชาย", "अनिल", "✓→¼"}) {
        const TextLines lines(name, *Font::load("fonts/pixelify_sans.ttf"), 13);
        lines.visit(lines.lines().front(), std::string::npos,
                    [name](const Font::Glyph& glyph, float) { EXPECT_NE(glyph.index, 0u) << name; });
    }
}
