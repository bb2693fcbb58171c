#pragma once
#include <future>
#include <string>
#include <vector>

namespace engine {

/// The IP addresses of a host; none when its name can't be resolved. The DNS look-up runs on a detached thread, so one
/// that hangs delays neither a timeout nor the exit.
std::shared_future<std::vector<std::string>> LookUp(const std::string& host);

}  // namespace engine
