#pragma once

#include <functional>
#include <string>
#include <vector>

namespace content {

inline constexpr const char* workerCrashed = "its worker crashed";

/// Runs jobs 0 to count - 1 in so many processes, which begin as copies of this one. Objects and the renderer belong to
/// one thread, so threads would not do; and a model that crashes its importer costs only its own job. Gives one text
/// for each job: empty where it went well, else why it failed, or `workerCrashed`. `atEnd` runs in each worker after
/// its last job.
std::vector<std::string> RunInWorkers(std::size_t count, int workers, const std::function<void(std::size_t)>& job,
                                      const std::function<void()>& atEnd);

}  // namespace content
