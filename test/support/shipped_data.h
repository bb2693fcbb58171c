#pragma once
#include "engine/kernel/resources.h"
#include "practice/plenty.h"
#include "test/support/practice_server.h"

namespace test {

/// Makes the server use a file of resources/practice as it is shipped: with the daily reward ("prizes.json") or the
/// events ("boards.json"), which a test's server leaves out.
inline void UseShippedData(TestServer& server, const std::string& file) {
    server.Do([&] { server.ReplaceData(file, engine::Json::Parse(engine::Resources::Text("practice/" + file))); });
}

/// The same with more of everything, as `./play --plenty` has it.
inline void UsePlentifulData(TestServer& server, const std::string& file) {
    UseShippedData(server, file);
    server.Do([&] { server.ReplaceData(file, practice::WithPlenty(file, server.Data(file))); });
}

}  // namespace test
