/*
 * Checks that a table whose file may be missing comes out empty and that the log says so.
 */
#include "rules/wire/content_table.h"

#include <gtest/gtest.h>

#include "core/files.h"
#include "core/log.h"

namespace {

struct Notes {
    static constexpr std::string_view FILE = "ui/data/notes.json";
    static constexpr bool MAY_LACK = true;
    static Notes read(const Value& file, std::string&) { return {file.size()}; }

    // A default Notes would hold 7, so the 0 below shows that read() ran on an empty value.
    std::size_t count = 7;
};

}  // namespace

TEST(ContentTable, WhatTheGameCanDoWithoutIsEmpty) {
    std::string said;
    const Log::Catch quiet([&](Log::Level, std::string_view line) { said += line; });
    EXPECT_EQ(ContentTable<Notes>::get().count, 0U);
    EXPECT_EQ(said, "notes.json missing: there is no " + GameFiles::native_path(Notes::FILE));
}
