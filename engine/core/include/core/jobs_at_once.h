// While one lives, there are no threads: where time goes by hand, nobody would wait for what is worked out beside it.
#pragma once

class JobsAtOnce {
public:
    JobsAtOnce() { ++_count; }
    ~JobsAtOnce() { --_count; }
    JobsAtOnce(const JobsAtOnce&) = delete;
    JobsAtOnce& operator=(const JobsAtOnce&) = delete;
    static bool wanted() { return _count > 0; }

private:
    static inline int _count = 0;
};
