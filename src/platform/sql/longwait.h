#pragma once

#include <QString>

#include <functional>

// While it exists, the user waits for what its text says. A nested one is part of the outer one, so that several
// attempts make one wait.
class LongWait
{
public:
    enum Length { Over, Short, Long };
    // Called again and again once a wait has taken 200 ms, with Long after 2 s, and with Over at its end. It runs
    // inside a statement, so it must not process events.
    static inline std::function<void(Length, const QString &text)> hook = [](Length, const QString &) {};

    explicit LongWait(const QString &text);
    ~LongWait();
    LongWait(const LongWait &) = delete;
    LongWait &operator=(const LongWait &) = delete;

    int step() const; // calls the hook if it is due; returns how many milliseconds to wait now
    bool islong() const;
};

struct ServerWait : LongWait {
    ServerWait() : LongWait("正在等待服务器应答，请稍候...") { }
};
