#pragma once

/// Keeps the overlay up that takes all taps, for as long as it lives: `const Busy busy;`. It comes down on every way
/// out, also by an error or a cancelled wait, unless another still holds it.
class [[nodiscard]] Busy {
public:
    Busy();
    ~Busy();
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

private:
    static inline int holders = 0;
};
