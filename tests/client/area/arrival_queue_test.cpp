/*
 * Checks how a queue spreads its jobs over several runs: by the time they take, by jobs that ask
 * to wait, and by whether their owner still lives. The clock is moved by the jobs themselves,
 * which makes the counts exact.
 */
#include "client/area/arrival_queue.h"

#include <gmock/gmock.h>

#include <memory>

#include "core/clock.h"

namespace {

using testing::ElementsAre;

struct ArrivalQueueTest : testing::Test {
    void add(int number, std::int64_t takes_us = 1000) {
        queue.add(here, [this, number, takes_us] {
            clock.advance_us(takes_us);
            done.push_back(number);
        });
    }
    Clock::ByHand clock;
    Lifetime here;
    ArrivalQueue queue;
    std::vector<int> done;
};

TEST_F(ArrivalQueueTest, TakesAsManyAsThereIsTimeForAndAlwaysOne) {
    EXPECT_EQ(queue.run(), 0);
    add(1, 90'000);
    for (int i = 2; i <= 7; ++i) add(i);
    // Job 1 alone overspends the 4000. Jobs 2 to 5 then take 1000 each and end exactly on it, and
    // a budget of 0 still lets job 6 through.
    EXPECT_EQ(queue.run(4000), 1);
    EXPECT_EQ(queue.run(4000), 4);  // a budget that is spent exactly is spent
    EXPECT_EQ(queue.run(0), 1);
    EXPECT_THAT(done, ElementsAre(1, 2, 3, 4, 5, 6));
}

TEST_F(ArrivalQueueTest, AsksWhatIsNotReadyOnceARunAndBehindTheOthers) {
    int asked = 0;
    queue.add_patient(here, [&] { return ++asked < 3 ? ArrivalQueue::Answer::LATER : ArrivalQueue::Answer::DONE; });
    add(1);
    // The first run asks the waiting job and puts it behind job 1, the second does job 1 and asks
    // again, and the third gets DONE.
    EXPECT_EQ(queue.run(), 1);
    EXPECT_EQ(queue.size(), 2U);
    EXPECT_EQ(queue.run(), 2);
    EXPECT_THAT(done, ElementsAre(1));
    EXPECT_EQ(queue.run(), 1);
    EXPECT_TRUE(queue.empty());
}

TEST_F(ArrivalQueueTest, DropsTheJobsOfWhoeverIsGone) {
    auto owner = std::make_unique<Lifetime>();
    queue.add(*owner, [this] { done.push_back(9); });
    owner.reset();
    // The dropped job counts as one taken, though its code is not called.
    EXPECT_EQ(queue.run(), 1);
    EXPECT_TRUE(done.empty());
}

}  // namespace
