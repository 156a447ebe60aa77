// What older files hold is still there.
#include "local_realm/records.h"

#include <gtest/gtest.h>

#include "json.h"

TEST(Records, KnowTheStandingCauldronByItsOldName) {
    const Account ada = Account::read(json(
        R"({"id": "ada", "spells": ["gale", "cauldron"], "brewed": ["cauldron"], "spellBar": ["cauldron", null]})"));
    EXPECT_EQ(ada.spells, std::vector<std::string>({"gale", "standing-cauldron"}));
    EXPECT_EQ(ada.brewed, std::vector<std::string>{"standing-cauldron"});
    EXPECT_EQ(ada.spell_bar, Value::array({"standing-cauldron", Value()}));
    EXPECT_TRUE(Account::read(Value::object()).spell_bar.is_null());
}
