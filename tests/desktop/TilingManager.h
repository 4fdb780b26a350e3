#pragma once
#include <memory>

namespace test {

/// While it lives, no window on the screen of $DISPLAY gets another size or place, whatever its program wishes. Open
/// the window first: nobody shows a new one.
class TilingManager {
public:
    TilingManager();

private:
    std::shared_ptr<void> connection;
};

}  // namespace test
