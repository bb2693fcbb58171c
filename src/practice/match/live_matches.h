#pragma once
#include "match/transport/contract/message.h"
#include "practice/server.h"

namespace practice {

/// Its entry in match_types.json, or null.
const Json& MatchTypeNamed(const Server& server, const std::string& name);
/// The name of the lobbies' match type, as clients look for it.
constexpr const char* kFriendlyTypeName = "Friendly";

/// A match as the lists of live matches show it.
struct LiveMatch {
    match::Guid id;
    match::DateTime start;
    std::vector<std::int64_t> players;
    std::int64_t master = 0;  // 0: none
    bool special = false;
    int spectators = 0;
    int ageRange = 0;  // 1: from 13 years, 2: from 18
    int group = 0;     // whose match it is; 0: nobody's
    std::uint64_t seed = 0;
};

/// The matches of practice players that are always there to be watched. Each is only a seed and a start time: it is
/// played up to the present when somebody comes to watch, and dropped again when they leave.
class Exhibitions {
public:
    explicit Exhibitions(Server& server) : server_(server) {}

    /// Those that began in the last minutes. New ones take the place of the older.
    std::vector<LiveMatch> Listed();
    /// Also one that is no longer listed, for half an hour. Null when there is none.
    const LiveMatch* Find(const match::Guid& id) const;

private:
    LiveMatch Draw(std::size_t slot, match::DateTime now);
    std::vector<std::int64_t> Strangers(int count);

    Server& server_;
    std::vector<LiveMatch> listed_, unlisted_;
    std::int64_t nextStranger_ = 0;
};

/// One page of the live-match list, by the call's "tag_type", "page" and "page_size".
Json LiveMatchesPage(Call& call, std::vector<LiveMatch> matches);

enum class OlderListOrder { Top, Recent };
enum class OlderListKind { Random, Group };
Json OlderLiveMatchesPage(Call& call, std::vector<LiveMatch> matches, OlderListKind kind, OlderListOrder order);

}  // namespace practice
