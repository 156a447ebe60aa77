// Tasks: coroutines on the main loop. A task runs at once until its first wait, and ends with whoever holds it.
//
//     Task<bool> Door::_let_in(std::string who) {
//         _tasks.start(_ring_the_bell());  // goes on beside this one
//         const std::optional<std::string> guest = co_await Wait::signal(opened, 5'000);
//         co_return guest == who;
//     }
//
// An ended task goes silently, with its locals and the tasks that they hold. So does one that nothing can wake any
// more, because the signal or the task that it waits for is gone. A task that makes its own owner go still runs on to
// its next wait.
//
// Parameters are taken by value, since a task outlives the call.
#pragma once

#include <cstddef>

#include "core/task_waits.h"

// Movable. `busy()`, `done()` and `end()` are AnyTask's.
template <class T = void>
class [[nodiscard]] Task : public AnyTask {
public:
    struct promise_type : TaskPromise<T> {
        Task get_return_object() {
            this->state->begin(std::coroutine_handle<promise_type>::from_promise(*this));
            return Task(this->state);
        }
    };

    Task() = default;

    const auto& result() const { return *_state()->value; }  // only of a task that is done

    // Several may wait for one task, and each gets a copy of the result. A task that is awaited as it is called, or
    // moved there, ends with that wait and gives its result away.
    auto operator co_await() const& { return Await(for_wait()); }
    auto operator co_await() && { return Await(std::move(*this).for_wait()); }

    TaskSource<T, false> for_wait() const& { return TaskSource<T, false>(_state()); }
    TaskSource<T, true> for_wait() && {
        auto state = _state();
        return TaskSource<T, true>(std::move(state), std::move(*this));
    }

private:
    explicit Task(std::shared_ptr<TaskState<T>> state) : AnyTask(std::move(state)) {}
    std::shared_ptr<TaskState<T>> _state() const { return std::static_pointer_cast<TaskState<T>>(_core); }
};

// Holds tasks until they are done. A member of whoever runs them, and the last one: they must end before what they use.
class TaskOwner {
public:
    TaskOwner() = default;
    TaskOwner(const TaskOwner&) = delete;
    TaskOwner& operator=(const TaskOwner&) = delete;
    ~TaskOwner() { end(); }

    void start(AnyTask task);

    // For a lambda that is a task itself, whose captures must last as long as it does, and for a task whose very first
    // steps may make this owner go.
    template <class Body>
        requires std::is_invocable_v<Body&>
    void start(Body body) {
        _start_held(_run(std::move(body)));
    }

    void end();

private:
    template <class Body>
    static Task<> _run(Body body) {
        co_await AwaitResume();
        co_await body();
    }
    void _start_held(AnyTask task);

    std::vector<AnyTask> _tasks;
    std::size_t _crowded = 16;  // when it holds so many, those that are done go
};

// What a task can `co_await`, besides another task. With a time-out the wait gives an optional, or where there is no
// value, whether it came in time.
namespace Wait {

// Until the tasks have their turn in a frame, which may still be this one when its sockets or input woke the task.
inline auto next_frame() { return AwaitFrame(); }
inline auto ms(std::int64_t ms) { return AwaitTime(ms); }

// Gives what the signal tells: nothing, a value or a tuple.
template <class... Args>
auto signal(Signal<Args...>& signal) {
    return Await(SignalSource<Args...>(signal));
}
template <class... Args>
auto signal(Signal<Args...>& signal, std::int64_t ms) {
    return AwaitInTime(SignalSource<Args...>(signal), ms);
}

// A task that is called right here, `Wait::task(ask(), 5'000)`, ends when its time is up.
template <class T>
auto task(const Task<T>& task, std::int64_t ms) {
    return AwaitInTime(task.for_wait(), ms);
}
template <class T>
auto task(Task<T>&& task, std::int64_t ms) {
    return AwaitInTime(std::move(task).for_wait(), ms);
}

}  // namespace Wait

// For whoever runs the frames.
namespace Tasks {

// Goes on with every task whose wait is over, and with those that they make ready. To be called after whatever may
// answer a task: sockets, input, deferred calls.
void run_ready();

// Once in each frame: the tasks that wait for the next frame, and those whose time has come.
void run_frame();

}  // namespace Tasks
