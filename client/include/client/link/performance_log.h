// For developers: how smoothly the game runs, in a line every five seconds. The device's file "perf_log.txt" asks for
// it.
#pragma once

class ClientMain;

class PerformanceLog {
public:
    explicit PerformanceLog(const ClientMain& client);
    void count(double seconds);  // of one frame

private:
    void _write() const;

    const ClientMain& _client;
    const bool _on;
    double _total = 0;
    double _longest = 0;
    int _frames = 0;
};
