// What a task can wait for, as core/task.h offers it.
#pragma once

#include <tuple>
#include <type_traits>

#include "core/lifetime.h"
#include "core/signal.h"
#include "core/task_core.h"

// Until somebody resumes the task by hand.
class AwaitResume {
public:
    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiter) const {
        waiter.promise().state->pause();
    }
    void await_resume() const noexcept {}
};

class [[nodiscard]] AwaitFrame {
public:
    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiter) const {
        waiter.promise().state->wait().next_frame();
    }
    void await_resume() const noexcept {}
};

class [[nodiscard]] AwaitTime {
public:
    explicit AwaitTime(std::int64_t ms) : _ms(ms) {}

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiter) {
        _alarm.set(_ms, waiter.promise().state->wait());
    }
    void await_resume() const noexcept {}

private:
    std::int64_t _ms;
    TaskAlarm _alarm;
};

// Waits for what a source brings. A source says whether it is there `at_once`, `begin`s with the wake to call, and says
// afterwards whether it has `come`.
template <class Source>
class [[nodiscard]] Await {
public:
    explicit Await(Source source) : _source(std::move(source)) {}

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> waiter) {
        if (_source.at_once() && TaskCore::may_skip_waits()) return false;
        _source.begin(waiter.promise().state->wait());
        return true;
    }
    auto await_resume() { return _source.take(); }

private:
    Source _source;
};

// The same with a time-out. It gives an optional result, or whether it came where there is no result.
template <class Source>
class [[nodiscard]] AwaitInTime {
public:
    AwaitInTime(Source source, std::int64_t ms) : _source(std::move(source)), _ms(ms) {}

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> waiter) {
        if (_source.at_once() && TaskCore::may_skip_waits()) return false;
        const TaskWake wake = waiter.promise().state->wait();
        _time_out.set(_ms, wake);
        _source.begin(wake);
        return true;
    }
    auto await_resume() {
        using Result = decltype(_source.take());
        if constexpr (std::is_void_v<Result>)
            return _source.come();
        else
            return _source.come() ? std::optional<Result>(_source.take()) : std::nullopt;
    }

private:
    Source _source;
    std::int64_t _ms;
    TaskAlarm _time_out;
};

template <class... Args>
class SignalSource {
public:
    explicit SignalSource(Signal<Args...>& signal) : _signal(signal) {}

    bool at_once() const { return false; }
    void begin(TaskWake wake) {
        _signal.once(_listening, [this, wake = std::move(wake)](Args... args) {
            _told.emplace(std::forward<Args>(args)...);
            wake();
        });
    }
    bool come() const { return _told.has_value(); }
    auto take() {
        if constexpr (sizeof...(Args) == 1)
            return std::get<0>(*std::move(_told));
        else if constexpr (sizeof...(Args) > 1)
            return *std::move(_told);
    }

private:
    Signal<Args...>& _signal;
    std::optional<std::tuple<std::decay_t<Args>...>> _told;
    Lifetime _listening;
};

// TAKEN: the wait has taken the task over, and its result.
template <class T, bool TAKEN>
class TaskSource {
public:
    explicit TaskSource(std::shared_ptr<TaskState<T>> task, AnyTask taken = {})
        : _task(std::move(task)), _taken(std::move(taken)) {}

    // Whoever still has to read the result goes before the one who takes it.
    bool at_once() const { return come() && (!TAKEN || _task.use_count() == 2); }
    void begin(TaskWake wake) const {
        if (_task) _task->when_done(std::move(wake));
    }
    bool come() const { return _task && _task->done(); }
    T take() const {
        if constexpr (TAKEN && !std::is_void_v<T>)
            return *std::move(_task->value);
        else if constexpr (!std::is_void_v<T>)
            return *_task->value;
    }

private:
    std::shared_ptr<TaskState<T>> _task;
    AnyTask _taken;
};
