// What tasks are made of. Who writes tasks, or waits for them, needs core/task.h alone.
#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "core/coroutine.h"

// Ends one wait of one task, once. When all its copies are gone unused, nothing can end that wait, and the task ends.
class TaskWake {
public:
    void operator()() const;
    void next_frame() const;  // calls it then

private:
    friend class TaskCore;
    struct Token;
    explicit TaskWake(std::shared_ptr<const Token> token) : _token(std::move(token)) {}

    std::shared_ptr<const Token> _token;
};

// Calls a wake when its time has come, unless the alarm is gone before.
class TaskAlarm {
public:
    TaskAlarm() = default;
    TaskAlarm(const TaskAlarm&) = delete;
    TaskAlarm& operator=(const TaskAlarm&) = delete;
    ~TaskAlarm();

    void set(std::int64_t ms, TaskWake wake);

private:
    std::int64_t _due_us = 0;
    std::uint64_t _number = 0;  // 0 is no alarm
};

// One coroutine, from its first step to its end.
class TaskCore : public std::enable_shared_from_this<TaskCore> {
public:
    TaskCore() = default;
    TaskCore(const TaskCore&) = delete;
    TaskCore& operator=(const TaskCore&) = delete;

    bool busy() const { return _state <= State::FORSAKEN; }
    bool done() const { return _state == State::DONE; }
    void end();
    void when_done(TaskWake wake);

    // For its own coroutine.
    void begin(std::coroutine_handle<> frame) { _frame = frame; }
    void pause() { _state = State::WAITING; }  // until somebody resumes it
    TaskWake wait();
    void finish() noexcept;
    void resume();

    // While a task runs on that was ended, no wait is skipped: what it called has to come back to it, so that it ends.
    static bool may_skip_waits();

    void take_turn();  // for the queue of those that are ready

private:
    enum class State : std::uint8_t {
        RUNNING,
        WAITING,
        READY,      // goes on when its turn comes
        FORSAKEN,   // ends when its turn comes
        ABANDONED,  // was ended while it ran
        ENDED,
        DONE,
    };

    friend class TaskWake;
    void _leave_wait(std::uint64_t wait, State state);
    void _free();

    std::coroutine_handle<> _frame;
    std::vector<TaskWake> _waiting;  // for its end
    std::uint64_t _wait = 0;         // a wake of an earlier wait does nothing
    State _state = State::RUNNING;
};

// Ends its task when it goes.
class AnyTask {
public:
    AnyTask() = default;
    AnyTask(AnyTask&&) noexcept = default;
    AnyTask& operator=(AnyTask&& other) noexcept {
        const AnyTask old(std::exchange(_core, std::exchange(other._core, nullptr)));
        return *this;
    }
    ~AnyTask() { end(); }

    bool busy() const { return _core && _core->busy(); }  // neither done nor ended
    bool done() const { return _core && _core->done(); }  // has run to its end
    void end() {
        if (const auto core = _core) core->end();
    }

protected:
    friend class TaskOwner;
    explicit AnyTask(std::shared_ptr<TaskCore> core) : _core(std::move(core)) {}

    std::shared_ptr<TaskCore> _core;
};

template <class T>
struct TaskState final : TaskCore {
    std::optional<T> value;
};
template <>
struct TaskState<void> final : TaskCore {};

template <class T>
struct TaskPromiseBase {
    std::shared_ptr<TaskState<T>> state = std::make_shared<TaskState<T>>();

    std::suspend_never initial_suspend() const noexcept { return {}; }
    std::suspend_never final_suspend() const noexcept {
        state->finish();
        return {};
    }
    [[noreturn]] void unhandled_exception() const noexcept { std::terminate(); }
};
template <class T>
struct TaskPromise : TaskPromiseBase<T> {
    void return_value(T value) { this->state->value.emplace(std::move(value)); }
};
template <>
struct TaskPromise<void> : TaskPromiseBase<void> {
    void return_void() const noexcept {}
};
