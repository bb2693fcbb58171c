#pragma once
#include <future>
#include <string>
#include <vector>

namespace engine {

/// The addresses of a host, as text; none when its name can't be resolved. The look-up runs on a thread that nobody has
/// to wait for, so one that hangs holds up neither a time limit nor the end of the game.
std::shared_future<std::vector<std::string>> LookUp(const std::string& host);

}  // namespace engine
