#pragma once

namespace practice {

using engine::Json;
class Server;

/// The thousands of people on the boards. They are made from the lists of resources/practice/boards.json, have
/// profiles, and only sit at tables that are there to be watched.
struct Crowd {
    static constexpr std::int64_t kFirstId = 70001;
    static int Size(const Server& server);
    /// Null for an id that is not of the crowd.
    static Json Profile(const Server& server, std::int64_t player);
    static int Cups(std::int64_t player);
    /// A number from 0 to 1 that is always the same for a player and a topic.
    static double Luck(std::int64_t player, std::int64_t topic);
};

}  // namespace practice
