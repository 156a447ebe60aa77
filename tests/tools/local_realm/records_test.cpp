// What older files hold is still there.
#include "local_realm/records.h"

#include <gtest/gtest.h>

#include <vector>

#include "json.h"

// The old name is replaced in all three lists while their order stays. The null in the spell bar
// is an empty place and must keep its position, and an account without a spell bar reads as null,
// not as an empty list.
TEST(Records, KnowTheStandingCauldronByItsOldName) {
    const Account ada = Account::read(json(
        R"({"id": "ada", "spells": ["gale", "cauldron"], "brewed": ["cauldron"], "spellBar": ["cauldron", null]})"));
    EXPECT_EQ(ada.spells, std::vector<std::string>({"gale", "standing-cauldron"}));
    EXPECT_EQ(ada.brewed, std::vector<std::string>{"standing-cauldron"});
    EXPECT_EQ(ada.spell_bar, Value::array({"standing-cauldron", Value()}));
    EXPECT_TRUE(Account::read(Value::object()).spell_bar.is_null());
}

// The chest starts with Ada's 5. Ben adds 4, Cat 3 and Ada 1, so 13 lie inside.
TEST(Records, KnowWhatInAChestIsWhose) {
    Carryable chest =
        Carryable::read(json(R"({"madeBy": "ada", "inside": [{"kw": 2, "quantity": 5}]})"));  // an older file's
    EXPECT_EQ(chest.put_in("ben", 2, 4) + chest.put_in("cat", 2, 3) + chest.put_in("ada", 2, 1), 8);
    // Counts after writing the chest out and reading it again, so each check also covers the saved
    // form. What is inside includes the shares of others, so Ada's part is what remains: 13 - 4 -
    // 3 = 6.
    const auto left = [&] {
        const Carryable kept = Carryable::read(chest.wire());
        const auto part = [&](const AccountId& whose) {
            return kept.of_others.contains(whose) ? kept.of_others.at(whose).count_of(2) : 0;
        };
        const int ben = part("ben"), cat = part("cat");
        return std::vector<int>{kept.inside.count_of(2) - ben - cat, ben, cat};  // Ada has the rest
    };
    EXPECT_EQ(left(), std::vector<int>({6, 4, 3}));
    // Ben's 4 go first, then 1 of Ada's 6.
    chest.take_out("ben", 2, 5);
    EXPECT_EQ(left(), std::vector<int>({5, 0, 3})) << "his own, then hers";
    // Ada's last 5 go, then 1 of Cat's 3.
    chest.take_out("ada", 2, 6);
    EXPECT_EQ(left(), std::vector<int>({0, 0, 2})) << "and only then what others have put in";
    // Neither Ben nor Ada has any left, so Cat's last 2 go. No entry with a count of zero may stay
    // behind in either store.
    chest.take_out("ben", 2, 2);
    EXPECT_TRUE(chest.inside.empty() && chest.of_others.empty());
}
