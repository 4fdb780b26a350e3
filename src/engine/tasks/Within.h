/// Waiting for no longer than something lasts: a sign-in, a visit to a room.
///
///     std::stop_source visit;                                  // `std::exchange(visit, {}).request_stop()` ends one
///     co_await Within(visit.get_token(), TakePictures());      // who has left by then is not led back
#pragma once
#include "engine/tasks/Wait.h"

namespace engine {

/// The task's result, at the next frame. Set off before that, the token ends the wait with Cancelled; the task runs on.
template <class T> Task<T> Within(std::stop_token life, Task<T> task) {
    co_await Until([&] { return task.IsDone(); }, std::move(life));
    co_return co_await std::move(task);
}

}  // namespace engine
