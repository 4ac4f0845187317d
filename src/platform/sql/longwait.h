#pragma once

#include <QString>

#include <functional>

// While it lives, a person waits for what its text tells. One inside another is part of it, so that several attempts
// make one wait.
class LongWait
{
public:
    enum Length { Over, Short, Long };
    // Hears of what takes longer than 200 ms, again and again until it is over; from 2 s on it
    // is long. It runs inside of a statement, so it must not let any event in.
    static inline std::function<void(Length, const QString &text)> hook = [](Length, const QString &) {};

    explicit LongWait(const QString &text);
    ~LongWait();
    LongWait(const LongWait &) = delete;
    LongWait &operator=(const LongWait &) = delete;

    int step() const; // tells the hook what is due, and for how many milliseconds to wait now
    bool islong() const;
};

struct ServerWait : LongWait {
    ServerWait() : LongWait("正在等待服务器应答，请稍候...") { }
};
