// Another program beside the test: what it writes is read line by line, and it ends with the test.
#pragma once

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <optional>
#include <string>
#include <vector>

class Program {
public:
    explicit Program(std::vector<std::string> command) {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0) return;
        _id = fork();
        if (_id == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            dup2(ends[1], STDOUT_FILENO);
            std::vector<char*> words;
            for (auto& word : command) words.push_back(word.data());
            words.push_back(nullptr);
            execvp(words[0], words.data());
            _exit(127);
        }
        close(ends[1]);
        _output = ends[0];
        fcntl(_output, F_SETFL, O_NONBLOCK);
    }
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;
    ~Program() {
        send(SIGKILL);
        wait();
        if (_output >= 0) close(_output);
    }

    // Nothing while no whole line has come.
    std::optional<std::string> line() {
        char room[4096];
        for (ssize_t size; (size = read(_output, room, sizeof room)) > 0;)
            _written.append(room, static_cast<std::size_t>(size));
        const std::size_t end = _written.find('\n');
        if (end == _written.npos) return std::nullopt;
        std::string line = _written.substr(0, end);
        _written.erase(0, end + 1);
        return line;
    }

    // Only while it runs: a signal to -1 would go to every process of the machine.
    void send(int signal_number) const {
        if (_id > 0) kill(_id, signal_number);
    }

    // Its exit code, or -1 when a signal ended it.
    int wait() {
        int state = 0;
        if (_id > 0 && waitpid(_id, &state, 0) == _id) {
            _id = -1;
            _code = WIFEXITED(state) ? WEXITSTATUS(state) : -1;
        }
        return _code;
    }

private:
    pid_t _id = -1;
    int _output = -1;
    int _code = -1;
    std::string _written;
};
