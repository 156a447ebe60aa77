#include "core/task.h"

#include <algorithm>
#include <deque>
#include <map>

#include "core/clock.h"

namespace {

constexpr std::int64_t LONGEST_MS = std::int64_t{1000} * 60 * 60 * 24 * 365 * 100;

struct Turns {
    std::deque<std::weak_ptr<TaskCore>> ready;
    std::vector<TaskWake> next_frame;
    std::map<std::pair<std::int64_t, std::uint64_t>, TaskWake> alarms;  // by due time, then in the order of setting
    std::uint64_t alarms_set = 0;
    int abandoned = 0;  // tasks that still run, but were ended
};

// Outlives every task, those in statics too.
Turns& turns() {
    static Turns& the = *new Turns;
    return the;
}

}  // namespace

struct TaskWake::Token {
    std::weak_ptr<TaskCore> task;
    std::uint64_t wait;

    Token(std::weak_ptr<TaskCore> waiting, std::uint64_t number) : task(std::move(waiting)), wait(number) {}
    Token(const Token&) = delete;
    Token& operator=(const Token&) = delete;
    ~Token() {
        if (const auto waiting = task.lock()) waiting->_leave_wait(wait, TaskCore::State::FORSAKEN);
    }
};

void TaskWake::operator()() const {
    if (const auto waiting = _token->task.lock()) waiting->_leave_wait(_token->wait, TaskCore::State::READY);
}

void TaskWake::next_frame() const { turns().next_frame.push_back(*this); }

TaskAlarm::~TaskAlarm() {
    if (_number) turns().alarms.erase({_due_us, _number});
}

void TaskAlarm::set(std::int64_t ms, TaskWake wake) {
    _due_us = Clock::now_us() + std::clamp<std::int64_t>(ms, 0, LONGEST_MS) * 1000;
    _number = ++turns().alarms_set;
    turns().alarms.emplace(std::pair(_due_us, _number), std::move(wake));
}

bool TaskCore::may_skip_waits() { return turns().abandoned == 0; }

void TaskCore::end() {
    if (_state == State::RUNNING) {
        _state = State::ABANDONED;
        ++turns().abandoned;
        _waiting.clear();
    } else if (busy()) {
        _free();
    }
}

void TaskCore::when_done(TaskWake wake) {
    if (done())
        wake();
    else if (busy())
        _waiting.push_back(std::move(wake));
}

TaskWake TaskCore::wait() {
    if (_state == State::ABANDONED) {
        // Before any other, which may be one that this one holds.
        _state = State::FORSAKEN;
        --turns().abandoned;
        turns().ready.push_front(weak_from_this());
    } else {
        _state = State::WAITING;
    }
    return TaskWake(std::make_shared<TaskWake::Token>(weak_from_this(), _wait));
}

void TaskCore::finish() noexcept {
    _frame = nullptr;
    if (_state == State::ABANDONED) {
        _state = State::ENDED;
        --turns().abandoned;
        return;
    }
    _state = State::DONE;
    for (const TaskWake& wake : std::exchange(_waiting, {})) wake();
}

void TaskCore::resume() {
    ++_wait;
    _state = State::RUNNING;
    _frame.resume();
}

void TaskCore::take_turn() {
    if (_state == State::READY)
        resume();
    else if (_state == State::FORSAKEN)
        _free();
}

void TaskCore::_leave_wait(std::uint64_t wait, State state) {
    if (_state != State::WAITING || _wait != wait) return;
    _state = state;
    turns().ready.push_back(weak_from_this());
}

void TaskCore::_free() {
    _state = State::ENDED;
    const auto waiting = std::exchange(_waiting, {});
    std::exchange(_frame, nullptr).destroy();
}

void TaskOwner::start(AnyTask task) {
    if (!task.busy()) return;
    if (_tasks.size() >= _crowded) {
        std::erase_if(_tasks, [](const AnyTask& held) { return !held.busy(); });
        _crowded = std::max<std::size_t>(16, _tasks.size() * 2);
    }
    _tasks.push_back(std::move(task));
}

void TaskOwner::_start_held(AnyTask task) {
    const auto core = task._core;
    start(std::move(task));
    core->resume();
}

void TaskOwner::end() {
    // One by one: a task's end may start or end others here.
    while (!_tasks.empty()) {
        const AnyTask last = std::move(_tasks.back());
        _tasks.pop_back();
    }
}

void Tasks::run_ready() {
    auto& ready = turns().ready;
    while (!ready.empty()) {
        const auto task = ready.front().lock();
        ready.pop_front();
        if (task) task->take_turn();
    }
}

void Tasks::run_frame() {
    Turns& now = turns();
    for (const TaskWake& wake : now.next_frame) wake();
    now.next_frame.clear();

    const std::int64_t now_us = Clock::now_us();
    while (!now.alarms.empty() && now.alarms.begin()->first.first <= now_us) {
        now.alarms.begin()->second();
        now.alarms.erase(now.alarms.begin());
    }
    run_ready();
}
