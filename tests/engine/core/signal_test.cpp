/*
 * Covers signals whose handlers interfere while they are being called: they ring again, connect,
 * disconnect, or destroy the signal itself. Most tests let handlers write into one string, so the
 * expected text shows who was called and in what order. Lifetime is the other way to end a
 * connection: a handler bound to one is dropped when it ends.
 */
#include "core/signal.h"

#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>

namespace {

struct Bell {
    // Optional, so that a handler can destroy the signal in the middle of a call; ring() then does
    // nothing.
    std::optional<Signal<std::string>> rung{std::in_place};
    std::string heard;

    auto writes(std::string name) {
        // The name is copied into the handler, but heard is reached through this, so the Bell must
        // outlive its handlers' calls.
        return [this, name](const std::string& what) { heard += name + what + ' '; };
    }
    void ring(const std::string& what) {
        if (rung) (*rung)(what);
    }
};

TEST(Signal, TellsInTheOrderOfConnection) {
    Bell bell;
    bell.rung->connect(bell.writes("a"));
    bell.rung->once([&](const std::string& what) {
        bell.writes("once")(what);
        // The once handler has to be taken out before it is called, or this inner ring would call
        // it again without end. The inner "+" reaches a and c before the outer "1" gets to c, and
        // late, connected during the ring, first hears "2".
        bell.ring("+");  // within the first
        bell.rung->connect(bell.writes("late"));
    });
    Connection third = bell.rung->connect(bell.writes("c"));

    bell.ring("1");
    third.disconnect();
    EXPECT_FALSE(third.connected());
    bell.ring("2");
    EXPECT_EQ(bell.heard, "a1 once1 a+ c+ c1 a2 late2 ");
}

TEST(Signal, HandlersMayEndAnybody) {
    const struct {
        const char* ends;
        const char* heard;
    } cases[] = {
        {"itself", "first1 last1 last2 "},
        {"the last", "first1 first2 "},
        {"the sender", "first1 "},
    };
    for (const auto& c : cases) {
        Bell bell;
        // Declared ahead of connecting, so that the handler can refer to its own connection.
        Connection first;
        std::optional<Lifetime> last{std::in_place};
        first = bell.rung->connect([&](const std::string& what) {
            bell.writes("first")(what);
            if (c.ends == std::string("itself")) first.disconnect();
            if (c.ends == std::string("the last")) last.reset();
            if (c.ends == std::string("the sender")) bell.rung.reset();
        });
        bell.rung->connect(*last, bell.writes("last"));
        bell.ring("1");
        bell.ring("2");
        EXPECT_EQ(bell.heard, c.heard) << c.ends;
        // A connection also counts as ended when its signal is gone, so first stays connected in
        // the second case alone.
        EXPECT_EQ(first.connected(), c.ends == std::string("the last"));
    }
}

// A listener that comes and goes while the signal is never given.
TEST(Signal, KeepsNothingOfThoseWhoLeft) {
    Signal<> never;
    const auto held = std::make_shared<int>();
    for (int i = 0; i < 1000; ++i) {
        const Lifetime listener;
        never.connect(listener, [held] {});
    }
    // Each handler holds a copy of the pointer, so the count tells how many are still stored. The
    // bound leaves room for clearing them out in batches.
    EXPECT_LT(held.use_count(), 50);
}

TEST(Signal, AnEndingHandlerMayComeBack) {
    Signal<> signal;
    int told = 0;
    struct Last {
        Signal<>& signal;
        int& told;
        ~Last() {
            // Captures told itself and not this, as the Last being destroyed here is gone when the
            // handler is called later.
            signal.connect([&count = told] { ++count; });
            signal();
        }
    };
    // Copies of the handler share one Last, so its destructor runs once, when the used handler is
    // thrown away during signal(). It connects and gives the signal again from there; the new
    // handler hears that inner call and not the outer one, hence 1.
    signal.once([last = std::shared_ptr<Last>(new Last{signal, told})] {});
    signal();
    EXPECT_EQ(told, 1);
}

TEST(Lifetime, ACopyBeginsALifeOfItsOwn) {
    std::optional<Lifetime> first{std::in_place};
    const Lifetime::Watch watch = first->watch();
    // The copy shares nothing with its source, so ending first leaves those bound to second alone.
    // A watch on nothing counts as not ended.
    const Lifetime second = *first;
    const Lifetime::Watch other = second.watch();
    first.reset();
    EXPECT_TRUE(watch.ended());
    EXPECT_FALSE(other.ended());
    EXPECT_FALSE(Lifetime::Watch().ended());
}

}  // namespace
