#pragma once
#include "engine/Engine.h"

namespace engine {

/// Another program that works for this one. No shell stands between them, and nothing here waits for it.
class Helper {
public:
    enum Kind {
        Companion,   ///< takes and gives lines, and ends with this object
        Independent  ///< says nothing, and lives on
    };

    /// The program and its arguments. One that cannot be started is logged, and has ended at once.
    Helper(std::vector<std::string> words, Kind kind);
    Helper(const Helper&) = delete;
    ~Helper();

    /// A line is a word, a blank and a percent-encoded text.
    struct Line {
        std::string word, text;
    };
    void Tell(const std::string& word, const std::string& text);
    /// What it has said since the last call. Call it in every frame: it also sends what did not fit before.
    std::vector<Line> Listen();
    bool IsSilent() const { return channel < 0; }  ///< for good: all that it has said was heard

    /// None while it runs.
    std::optional<bool> HasSucceeded();

private:
    void Flush();

    const Kind kind;
    int process = 0, channel = -1;
    std::optional<bool> outcome;
    std::string unsent, unread;
};

}  // namespace engine
