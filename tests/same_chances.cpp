// Each test meets the same chances in every run, whatever ran before it.
#include <gtest/gtest.h>

#include <optional>

#include "core/random.h"

namespace {

class SameChances final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo& /*test*/) override { _chance.emplace(); }
    void OnTestEnd(const testing::TestInfo& /*test*/) override { _chance.reset(); }

    std::optional<Random::ByHand> _chance;
};

[[maybe_unused]] const bool IS_HEARD = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new SameChances);  // which they own
    return true;
}();

}  // namespace
