/*
 * Drives coroutine tasks by hand and compares what they wrote to a log with the order expected. A
 * task runs at once until its first real wait; after that a signal or the clock makes it ready,
 * and it goes on when Tasks::run_ready or Tasks::run_frame is called. The tests share a fixture
 * with a clock moved by hand, two signals and an owner of tasks, and objects that log their own
 * end show when a coroutine's locals go. Later tests end tasks from outside, from within and by
 * taking away what they wait for, and a random storm mixes these.
 */
#include "core/task.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "core/clock.h"
#include "core/random.h"

namespace {

struct Tasking : testing::Test {
    // Says that it is gone.
    struct Local {
        std::string& log;
        std::string name;
        ~Local() { log += "-" + name + ' '; }
    };

    void say(const std::string& what) { log += what + ' '; }
    // Taking the log also empties it, so a check sees just what was said since the one before.
    std::string said() { return std::exchange(log, ""); }
    // The clock moves first, so that waits which run out at exactly this time are over when the
    // frame looks at them.
    void frame(std::int64_t ms = 10) {
        clock.advance_ms(ms);
        Tasks::run_frame();
    }

    Clock::ByHand clock;
    std::string log;
    Signal<std::string> answered;
    Signal<> opened;
    // Declared last and so destroyed first: tasks that still wait then end while the log, the
    // signals and the clock they refer to are alive.
    TaskOwner tasks;
};

TEST_F(Tasking, RunsAtOnceUntilItsFirstWait) {
    // Has no wait inside, so awaiting it does not pause the caller; "sum3" is in the log before
    // run() returns.
    const auto ready = [](int n) -> Task<int> { co_return n; };
    const auto run = [&](std::string name) -> Task<std::string> {
        say("sum" + std::to_string(co_await ready(1) + co_await ready(2)));
        co_await Wait::next_frame();
        say("frame");
        co_await Wait::ms(20);
        say("time");
        const std::string answer = co_await Wait::signal(answered);
        co_return name + answer;
    };
    const Task<std::string> task = run("who:");
    EXPECT_EQ(said(), "sum3 ");
    // The task waits for a frame and not yet for this signal. A signal keeps nothing for later
    // listeners, so this answer is lost.
    answered("too early");
    Tasks::run_ready();
    frame();
    EXPECT_EQ(said(), "frame ");
    // The wait of 20 ms began in the frame before: 19 are too few, and one more ends it.
    frame(19);
    EXPECT_EQ(said(), "");
    frame(1);
    EXPECT_EQ(said(), "time ");

    // The first answer settles the wait; the second finds nobody waiting and does not replace it.
    answered("me");
    answered("too late");
    EXPECT_TRUE(task.busy());  // it goes on in its turn, never within the signal
    Tasks::run_ready();
    EXPECT_TRUE(task.done());
    EXPECT_FALSE(task.busy());
    EXPECT_EQ(task.result(), "who:me");
}

TEST_F(Tasking, GoesOnInTheFrameOfTheAnswerInOrder) {
    const auto wait = [&](std::string name) -> Task<> {
        co_await Wait::signal(opened);
        say(name);
        co_await Wait::next_frame();
        say(name + "'");
    };
    const auto echo = [&]() -> Task<> {
        say(co_await Wait::signal(answered));
        opened();
    };
    // All three pause in start(). The echo, once run, gives the signal that a and b wait for; they
    // join the same run_ready in the order in which they began to wait. Their next_frame is left
    // for the frame to come.
    tasks.start(echo());
    tasks.start(wait("a"));
    tasks.start(wait("b"));
    answered("echo");
    Tasks::run_ready();
    EXPECT_EQ(said(), "echo a b ");
    frame();
    EXPECT_EQ(said(), "a' b' ");
}

TEST_F(Tasking, TimesOut) {
    const auto slow = [&](std::int64_t ms) -> Task<int> {
        const Local local{log, "slow"};
        co_await Wait::ms(ms);
        co_return 7;
    };
    const auto run = [&]() -> Task<> {
        // With a time limit, a signal without a value answers true or false, and one with a value
        // gives an optional that is empty when the time ran out.
        say(co_await Wait::signal(opened, 10) ? "opened" : "shut");
        say((co_await Wait::signal(answered, 10)).value_or("silence"));
        // Held by name, the task outlives a wait that times out, so the second wait for it still
        // gets its 7.
        const Task<int> kept = slow(30);
        say(std::to_string((co_await Wait::task(kept, 10)).value_or(0)));
        say(std::to_string((co_await Wait::task(kept, 60'000)).value_or(0)));
        // Here the wait has the sole hold on the task. When the time runs out the task ends
        // unfinished, and "-slow" follows the 0 because the temporary lives until the whole
        // statement is done.
        say(std::to_string((co_await Wait::task(slow(30), 10)).value_or(0)));
        co_await Wait::ms(1000);
        say("end");
    };
    const auto in_time = run();
    opened();
    Tasks::run_ready();
    answered("word");
    frame(50);  // an answer that came before its time-out was looked at counts
    // The clock goes from 50 to 100, past the limit at 60 and past the task's own wait at 80. They
    // are taken in order of their times, so the 0 comes before the 7.
    frame(50);
    EXPECT_EQ(said(), "opened word 0 -slow 7 ");
    frame(50);
    EXPECT_EQ(said(), "0 -slow ");

    const auto too_late = run();
    frame(9);
    EXPECT_EQ(said(), "");
    frame(1);
    // Two milliseconds' grace would not help: the limit of 10 was reached in the frame before,
    // "shut" is decided, and this signal changes nothing.
    opened();
    frame(10);
    EXPECT_EQ(said(), "shut silence ");
}

TEST_F(Tasking, SeveralWaitForOneTask) {
    const auto ask = [&]() -> Task<std::string> { co_return co_await Wait::signal(answered); };
    auto asked = ask();
    const auto wait = [&](std::string name) -> Task<> {
        const std::string answer = co_await asked;
        say(name + answer);
    };
    const auto take = [&]() -> Task<> {
        co_await Wait::signal(opened);
        // Awaiting an rvalue takes the result out instead of leaving it for others.
        const std::string answer = co_await std::move(asked);
        say("taken:" + answer);
    };
    tasks.start(take());
    tasks.start(wait("a:"));
    tasks.start(wait("b:"));
    // Too long for the buffer inside a std::string, so a result moved out too early would show as
    // a missing text.
    const std::string long_text(100, 'x');
    answered(long_text);
    // The taker is ready before a and b are, as they become ready when the asked task has
    // finished. Both must still read the result before it is moved away, which is why "taken:"
    // comes last.
    opened();  // the taker's turn comes before theirs
    Tasks::run_ready();
    EXPECT_EQ(said(), "a:" + long_text + " b:" + long_text + " taken:" + long_text + ' ');
}

TEST_F(Tasking, ResultsNeedNotBeCopied) {
    const auto make = [&]() -> Task<std::unique_ptr<int>> {
        co_await Wait::next_frame();
        co_return std::make_unique<int>(5);
    };
    const auto use = [&]() -> Task<int> {
        const auto first = co_await make();
        // The optional holds a pointer that can't be copied, so it has to be moved all the way;
        // hence the two stars below. Each make() takes one frame, which makes two frames in all.
        const auto second = co_await Wait::task(make(), 1000);
        co_return *first + **second;
    };
    const auto task = use();
    frame();
    frame();
    EXPECT_EQ(task.result(), 10);
}

// ---- Ends ----

TEST_F(Tasking, EndsWithWhatItHolds) {
    const auto inner = [&](const Local& outer) -> Task<> {
        const Local local{log, "inner-in-" + outer.name};
        co_await Wait::signal(opened);
        say("never");
    };
    const auto outer = [&]() -> Task<> {
        const Local local{log, "outer"};
        // The temporary dies at the end of this statement, while the task lives on. That is
        // allowed because inner() reads the name before its first wait and does not touch the
        // reference afterwards.
        const auto beside = inner(Local{log, "gone"});
        co_await inner(local);
        say("never");
    };
    for (const char* when : {"waiting", "ready"}) {
        auto task = outer();
        said();
        // In this round the tasks are already queued to go on when the end comes, and the queue
        // must not wake them any more.
        if (when == std::string("ready")) opened();
        task.end();
        // Locals go in reverse order: the awaited task first, then the one held beside it, then
        // the outer local.
        EXPECT_EQ(said(), "-inner-in-outer -inner-in-gone -outer ") << when;
        EXPECT_FALSE(task.busy() || task.done());
        opened();
        Tasks::run_ready();
        frame();
        EXPECT_EQ(said(), "") << when;
    }
}

TEST_F(Tasking, AnOwnerEndsItsTasks) {
    auto owner = std::make_unique<TaskOwner>();
    const auto wait = [&](std::string name) -> Task<> {
        const Local local{log, name};
        co_await Wait::next_frame();
        say(name);
        co_await Wait::next_frame();
    };
    const auto end_them = [&]() -> Task<> {
        co_await Wait::next_frame();
        // By now "first" has had its turn and "last" has not. The owner ends the younger task
        // first.
        owner->end();
        // An ended owner can be used again. The new task waits for a frame after this one, so it
        // says nothing before the owner goes.
        owner->start(wait("new"));
    };
    owner->start(wait("first"));
    tasks.start(end_them());
    owner->start(wait("last"));  // its turn comes after its end
    frame();
    EXPECT_EQ(said(), "first -last -first ");
    owner.reset();
    EXPECT_EQ(said(), "-new ");
}

// What a task does may make its own owner go. It runs to its next wait and not beyond, even where that one is over
// already, and so does the task that it calls.
TEST_F(Tasking, EndsItself) {
    struct Screen {
        Tasking& test;
        // Refers to the pointer that owns this very Screen, so resetting it destroys the object
        // and its tasks while one of them is running.
        std::unique_ptr<Screen>& self;
        TaskOwner tasks;

        Task<int> closed(bool now) {
            const Local local{test.log, "closed"};
            if (now) self.reset();
            // The answer is there at once, yet the task must not pass this point: its end was
            // asked for in the line before. answer() is static because the Screen may be gone.
            co_await answer();
            test.say("after-the-end");
            co_return 1;
        }
        static Task<int> answer() { co_return 1; }
        Task<> run(bool wait) {
            const Local local{test.log, "run"};
            Tasking& kept = test;
            if (wait) co_await Wait::next_frame();
            kept.say("close");
            co_await closed(true);
            kept.say("never");
        }
    };
    std::unique_ptr<Screen> screen;
    for (const bool wait : {true, false}) {
        screen.reset(new Screen{*this, screen, {}});
        // Without a wait the task destroys the screen as it starts. Passing run(false) directly
        // would do so before start() is even entered; the callable lets the owner begin the task
        // itself.
        if (wait)
            screen->tasks.start(screen->run(wait));
        else
            screen->tasks.start([&shown = *screen] { return shown.run(false); });
        EXPECT_EQ(screen == nullptr, !wait);
        frame();
        EXPECT_EQ(said(), "close -closed -run ") << wait;
        EXPECT_TRUE(TaskCore::may_skip_waits());
    }
}

TEST_F(Tasking, EndsWhenNothingCanWakeIt) {
    auto door = std::make_unique<Signal<>>();
    const auto knock = [&]() -> Task<> {
        const Local local{log, "knock"};
        co_await Wait::signal(*door);
    };
    auto knocking = knock();
    const auto wait = [&]() -> Task<> {
        const Local local{log, "wait"};
        co_await knocking;
        say("never");
    };
    const auto wait_in_time = [&]() -> Task<> {
        const Local local{log, "patience"};
        say(co_await Wait::task(knocking, 20) ? "done" : "gave-up");
    };
    const auto wait_for_none = [&]() -> Task<> {
        const Local local{log, "none"};
        // An empty task can't finish, so nothing could ever wake the one that awaits it; it is
        // ended at the next run_ready.
        co_await Task<>();
    };
    const auto none = wait_for_none();
    const auto waiting = wait();
    tasks.start(wait_in_time());
    Tasks::run_ready();
    EXPECT_EQ(said(), "-none ");
    // With the signal gone, knock() can't be woken, nor can wait(), which depends on it.
    // wait_in_time() still has its time limit to wake it, so it lives on and gives up after 20 ms.
    door.reset();
    EXPECT_EQ(said(), "");  // never within somebody else's end
    Tasks::run_ready();
    EXPECT_EQ(said(), "-knock -wait ");
    EXPECT_FALSE(waiting.busy() || waiting.done());
    frame(20);
    EXPECT_EQ(said(), "gave-up -patience ");
}

TEST_F(Tasking, AnOwnerKeepsTheCapturesOfALambda) {
    // A coroutine lambda keeps its captures in the lambda object and not in the coroutine. This
    // temporary is gone before the frame comes, so the owner has to keep it; the long name lies on
    // the heap, where a dangling read is easier to notice.
    tasks.start([this, name = std::string(100, 'n')]() -> Task<int> {
        co_await Wait::next_frame();
        say(name);
        co_return 1;
    });
    frame();
    EXPECT_EQ(said(), std::string(100, 'n') + ' ');
}

TEST_F(Tasking, ManyWaitsTakeNoStack) {
    constexpr int MANY = 100'000;
    const auto at_once = []() -> Task<int> { co_return 1; };
    const auto in_turn = [&]() -> Task<int> {
        opened();
        co_return (co_await Wait::task(at_once(), 1)).value_or(0);
    };
    const auto count = [&]() -> Task<int> {
        int sum = 0;
        for (int i = 0; i < MANY; ++i) sum += co_await at_once() + (co_await Wait::task(in_turn(), 10)).value_or(0);
        co_return sum;
    };
    // Each round adds 1 + 1. The whole count is finished when the call returns, as none of its
    // waits has to pause.
    EXPECT_EQ(count().result(), 2 * MANY);

    // Two that answer each other within one frame.
    int told = 0;
    Signal<> back;
    const auto answer = [](Signal<>& heard, Signal<>& given, int& count) -> Task<> {
        while (count < MANY) {
            co_await Wait::signal(heard);
            ++count;
            given();
        }
    };
    tasks.start(answer(opened, back, told));
    tasks.start(answer(back, opened, told));
    opened();
    Tasks::run_ready();
    // The second task brings the count to 100000 and gives its signal once more, on which the
    // first still counts, so the end may lie a little above MANY.
    EXPECT_GE(told, MANY);

    // Each waits for the one before.
    const auto after = [](Task<int> before) -> Task<int> { co_return co_await std::move(before) + 1; };
    const auto first = [&]() -> Task<int> {
        co_await Wait::signal(opened);
        co_return 0;
    };
    Task<int> last = first();
    for (int i = 0; i < 1000; ++i) last = after(std::move(last));
    opened();
    Tasks::run_ready();
    EXPECT_EQ(last.result(), 1000);
}

// Tasks that start, await, answer and end each other and themselves at random. The sanitizers watch; here it is counted
// that none stays, and that none runs beyond the next wait after its end.
class Storm {
public:
    explicit Storm(std::uint64_t seed) : _random(seed) {}

    void blow(Clock::ByHand& clock) {
        for (int frame = 0; frame < 300; ++frame) {
            if (_random.chance(0.5)) _start_one(3);
            if (_random.chance(0.3)) _pick(_signals)(frame);
            Tasks::run_ready();
            clock.advance_ms(_random.whole(0, 3));
            Tasks::run_frame();
        }
        // Closing the homes ends their tasks; the run after it lets go of those whose end was put
        // off.
        for (auto& home : _homes) home.reset();
        Tasks::run_ready();
    }

    int alive = 0;
    int strays = 0;

private:
    // Whoever lives here may run as long as it is open.
    struct Home {
        // Shared with the tasks, so that they can still ask when the home itself is gone.
        std::shared_ptr<bool> open = std::make_shared<bool>(true);
        TaskOwner tasks;
        // The body runs before the members are destroyed, so the flag is already false when the
        // owner ends its tasks.
        ~Home() { *open = false; }
    };
    struct Counted {
        int& alive;
        explicit Counted(int& count) : alive(count) { ++alive; }
        ~Counted() { --alive; }
    };

    template <class Thing>
    Thing& _pick(std::vector<std::unique_ptr<Thing>>& things) {
        // A slot emptied earlier is filled again here, so the storm does not run out of signals
        // and homes.
        auto& thing = _random.pick(things);
        if (!thing) thing = std::make_unique<Thing>();
        return *thing;
    }

    void _start_one(int depth) {
        Home& home = _pick(_homes);
        home.tasks.start([this, open = home.open, depth] { return _live(open, depth); });
    }

    Task<int> _live(std::shared_ptr<bool> open, int depth) {
        const Counted counted(alive);
        Task<int> kept;
        for (int i = 0; i < 10; ++i) {
            // At depth 0 the draw begins at 4, which leaves out the four steps that start another
            // task and so bounds the nesting.
            const std::int64_t what = _random.whole(depth ? 0 : 4, 13);
            if (what == 0) kept = _live(open, depth - 1);
            if (what == 1) _start_one(depth - 1);
            if (what == 2) co_await _live(open, depth - 1);
            if (what == 3) co_await Wait::task(_live(open, depth - 1), _random.whole(0, 5));
            if (what == 4) _pick(_signals)(i);
            if (what == 5) _random.pick(_signals).reset();
            // This may be the task's own home. It then goes on to its next wait, where it has to
            // stop.
            if (what == 6) _random.pick(_homes).reset();
            if (what == 7) kept.end();
            if (what == 8) co_await Wait::next_frame();
            if (what == 9) co_await Wait::ms(_random.whole(0, 5));
            if (what == 10) co_await Wait::signal(_pick(_signals));
            if (what == 11) co_await Wait::signal(_pick(_signals), _random.whole(0, 5));
            if (what == 12) co_await Wait::task(kept, 3);
            // Awaiting an empty or ended task would end this one too, so it is asked first. Step
            // 12 needs no such check, as its time limit wakes it.
            if (what == 13 && kept.busy()) co_await kept;
            const bool waited = what == 2 || what == 3 || (what >= 8 && what < 13);
            // Going on after a wait although the home is closed is what must not happen. Steps
            // without a wait are not counted, since running to the next wait is allowed.
            if (waited && !*open) ++strays;
        }
        co_return 1;
    }

    Random _random;
    std::vector<std::unique_ptr<Signal<int>>> _signals = std::vector<std::unique_ptr<Signal<int>>>(5);
    std::vector<std::unique_ptr<Home>> _homes = std::vector<std::unique_ptr<Home>>(5);
};

TEST_F(Tasking, StandsAStorm) {
    for (std::uint64_t seed = 1; seed <= 200; ++seed) {
        Storm storm(seed);
        storm.blow(clock);
        EXPECT_EQ(storm.alive, 0) << seed;
        EXPECT_EQ(storm.strays, 0) << seed;
    }
}

}  // namespace
