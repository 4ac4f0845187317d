#pragma once

#include <functional>

// While it lives, a person waits for the server. One inside another is part of it, so that
// several attempts make one wait.
class ServerWait
{
public:
    enum Length { Over, Short, Long };
    // Hears of what takes longer than 200 ms, again and again until it is over; from 2 s on it
    // is long. It runs inside of a statement, so it must not let any event in.
    static inline std::function<void(Length)> hook = [](Length) {};

    ServerWait();
    ~ServerWait();
    ServerWait(const ServerWait &) = delete;
    ServerWait &operator=(const ServerWait &) = delete;

    int step() const; // tells the hook what is due, and for how many milliseconds to wait now
};
