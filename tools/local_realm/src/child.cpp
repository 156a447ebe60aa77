#include "local_realm/child.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

#include "core/text.h"

namespace {

std::vector<char*> pointers(std::vector<std::string>& texts) {
    std::vector<char*> list;
    for (std::string& text : texts) list.push_back(text.data());
    list.push_back(nullptr);
    return list;
}

std::vector<std::string> environment_with(const Child::Environment& more) {
    std::vector<std::string> all;
    for (char** entry = environ; *entry; ++entry) {
        const std::string name = Text::split(*entry, "=").front();
        if (std::ranges::none_of(more, [&](const auto& added) { return added.first == name; }))
            all.emplace_back(*entry);
    }
    for (const auto& [name, value] : more) all.push_back(name + "=" + value);
    return all;
}

}  // namespace

Child::Child(std::vector<std::string> command, const Environment& more) {
    std::vector<std::string> texts = environment_with(more);
    const std::vector<char*> arguments = pointers(command), environment = pointers(texts);
    const pid_t realm = getpid();
    _id = fork();
    if (_id != 0) return;

    // A session of its own: what ends the realm from its terminal must not end the areas before they are saved.
    setsid();
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (getppid() != realm) _exit(1);
    execve(arguments[0], arguments.data(), environment.data());
    _exit(127);
}

Child::~Child() {
    if (_id <= 0 || ended()) return;
    kill(_id, SIGKILL);
    waitpid(_id, nullptr, 0);
}

std::optional<int> Child::ended() {
    int state = 0;
    if (!_code && (_id < 0 || waitpid(_id, &state, WNOHANG) == _id))
        _code = _id < 0 ? 127 : WIFEXITED(state) ? WEXITSTATUS(state) : 128 + WTERMSIG(state);
    return _code;
}
