/*
 * Makes up people from their ids alone. Nothing is stored: Luck turns an id and a topic into a
 * fixed number, and Cups and Profile build each trait from such numbers and the lists in the data.
 * The same id therefore gives the same person for as long as the lists stay as they are.
 */
#include "practice/boards/crowd.h"

#include "practice/server.h"

namespace practice {

double Crowd::Luck(std::int64_t player, std::int64_t topic) {
    std::uint64_t bits =
        std::uint64_t(player) * 0x9E3779B97F4A7C15 + std::uint64_t(topic) * 0xD1B54A32D192ED03;  // SplitMix64
    // Each round folds high bits into low ones before multiplying, so that neighbouring ids and
    // topics give unrelated numbers.
    bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
    // The shift leaves 53 bits, which a double holds exactly. The result stays below 1, so an
    // index made from it stays inside its list and the logarithm in Cups never gets 0.
    return std::ldexp(double(bits >> 11), -53);
}

int Crowd::Size(const Server& server) { return server.Data("boards.json")["crowd"].Get("size", 0); }

/// Most have a few hundred, and a few have thousands.
int Crowd::Cups(std::int64_t player) { return 30 + int(-700 * std::log(1 - Luck(player, 0))); }

Json Crowd::Profile(const Server& server, std::int64_t player) {
    if (player < kFirstId) return {};
    const Json& crowd = server.Data("boards.json")["crowd"];
    // With a size of 3 the ids run from 70001 to 70003.
    if (player >= kFirstId + crowd.Get("size", 0)) return {};
    // Cups uses topic 0, so the picks count down from -1. Their order is part of the result: a new
    // pick between two others changes all later traits of everyone.
    std::int64_t topic = 0;
    const auto pick = [&](const Json& list) -> const Json& {
        return list[std::size_t(Luck(player, --topic) * double(list.Size()))];
    };
    const Json& kind = pick(crowd["kinds"]);
    std::string name = pick(kind["names"]).String();
    name += pick(crowd["endings"]).String();
    const int cups = Cups(player);
    Json profile{{"id", player},
                 {"profile_name", name},
                 {"avatar", {{"current", pick(kind["avatars"])}}},
                 {"cup", cups},
                 {"maturity", cups * 4},
                 {"city_wins", cups / 26},
                 {"vavuz_wins", cups / 60},
                 {"city_loses", cups / 34},
                 {"vavuz_loses", cups / 75}};
    if (Luck(player, --topic) < crowd.Get("golden_names", 0.0)) profile.Set("profile_theme", "golden");
    return profile;
}

}  // namespace practice
