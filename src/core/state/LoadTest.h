/// What the staff's load test takes into its own hands while it is on.
#pragma once
#include "core/Common.h"

#include <functional>

namespace load_test {

enum class Moment { Updated, SignedIn, LeavingRoom };
enum class Trial { Login, Event };

inline std::function<bool(Moment)> hook;             ///< whether it has taken that moment over
inline std::function<std::string()> sceneInsteadOf;  ///< the room's own; empty for that one
inline std::function<void(Trial, bool hasSucceeded)> count;
inline Ref<Component> harness;  ///< the TestManagement

inline bool Takes(Moment moment) { return hook && hook(moment); }
inline void Count(Trial trial, bool hasSucceeded) {
    if (count) count(trial, hasSucceeded);
}
inline std::string SceneForRoom() { return sceneInsteadOf ? sceneInsteadOf() : ""; }

}  // namespace load_test
