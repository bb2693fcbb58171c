#include "practice/match/live_matches.h"

#include "practice/boards/crowd.h"
#include "practice/match/rules.h"
#include "practice/paging.h"

namespace practice {
namespace {

using namespace std::chrono_literals;

constexpr auto kListedFor = 4min, kKeptFor = 30min;
constexpr int kListPageSize = 20, kMaxListPageSize = 100, kOlderListPageSize = 4;
constexpr int kSpecialTag = 1;

Json ListedPlayer(Call& call, std::int64_t player) {
    const Json card = call.players.Card(player);
    Json listed = Json::Object();
    for (const char* member : {"id", "profile_name", "cup", "xp", "avatar"})
        listed.Set(member, card[member]);
    return listed;
}

Json ListedMatch(Call& call, const LiveMatch& match) {
    Json players = Json::Array();
    for (auto player : match.players)
        players.Add(ListedPlayer(call, player));
    return {{"uuid", match.id.Text()},
            {"god", match.master ? ListedPlayer(call, match.master) : Json()},
            {"players", players}};
}

std::int64_t StartSeconds(const LiveMatch& match) {
    return std::chrono::duration_cast<std::chrono::seconds>(match.start.time_since_epoch()).count();
}

template <class Write>
Json PageOfMatches(Call& call, const std::vector<LiveMatch>& matches, int size, const std::string& query, Write write) {
    const auto describe = [&](std::size_t index) { return write(matches[index]); };
    return RequestedPage(call, {matches.size(), std::size_t(size), describe, query});
}

void AddGroupAndOwner(Call& call, int id, Json& listed) {
    for (auto& group : call.server.Data("groups.json").Items()) {
        if (group["id"] != Json(id)) continue;
        listed.Set("group", {{"name", group["name"]}, {"image", group["image"]}, {"xp", group["level_score"]}});
        for (auto& member : group["members"].Items())
            if (member["role"] == Json("owner")) listed.Set("owner", ListedPlayer(call, member["id"].Int()));
    }
}

}  // namespace

const Json& MatchTypeNamed(const Server& server, const std::string& name) {
    static const Json none;
    for (auto& type : server.Data("match_types.json").Items())
        if (type["name"] == Json(name)) return type;
    return none;
}

std::vector<LiveMatch> Exhibitions::Listed() {
    const DateTime now{std::chrono::milliseconds(server_.Now())};
    const std::size_t count = server_.Data("live_matches.json").Size();
    listed_.resize(count);
    for (std::size_t slot = 0; slot < count; ++slot) {
        LiveMatch& match = listed_[slot];
        if (match.seed && now - match.start < kListedFor) continue;
        if (match.seed) unlisted_.push_back(match);
        match = Draw(slot, now);
    }
    std::erase_if(unlisted_, [&](auto& match) { return now - match.start > kKeptFor; });
    return listed_;
}

LiveMatch Exhibitions::Draw(std::size_t slot, DateTime now) {
    const Json& plan = server_.Data("live_matches.json").Items()[slot];
    LiveMatch match{.id = match::Guid::New(),
                    .start = now - std::chrono::seconds(plan.Get("seconds_ago", 0)),
                    .players = Strangers(kSeats),
                    .special = plan.Get("special", false),
                    .spectators = plan.Get("spectators", 0),
                    .ageRange = plan.Get("age_range", 0),
                    .group = plan.Get("group", 0),
                    .seed = server_.random() | 1};
    if (plan.Get("master", false)) match.master = Strangers(1).front();
    return match;
}

/// People of the crowd, so that nobody sits at two tables: the practice players are needed elsewhere.
std::vector<std::int64_t> Exhibitions::Strangers(int count) {
    const std::int64_t size = std::max(1, Crowd::Size(server_));
    if (nextStranger_ == 0) nextStranger_ = std::int64_t(server_.random() % std::uint64_t(size));
    std::vector<std::int64_t> strangers;
    while (std::ssize(strangers) < count)
        strangers.push_back(Crowd::kFirstId + nextStranger_++ % size);
    return strangers;
}

const LiveMatch* Exhibitions::Find(const match::Guid& id) const {
    for (auto* list : {&listed_, &unlisted_})
        if (auto found = std::ranges::find(*list, id, &LiveMatch::id); found != list->end()) return &*found;
    return nullptr;
}

Json LiveMatchesPage(Call& call, std::vector<LiveMatch> matches) {
    const std::string tag = call.Query("tag_type");
    const int size = std::clamp(call.Number("page_size", kListPageSize), 1, kMaxListPageSize);
    if (!tag.empty() && tag != "none" && tag != std::to_string(kSpecialTag)) throw Refusal(400, "invalid_tag_type");
    if (!tag.empty()) std::erase_if(matches, [&](auto& match) { return match.special == (tag == "none"); });
    const std::string query = fmt::format("tv_available=true&page_size={}&tag_type={}", size, tag);
    return PageOfMatches(call, matches, size, query, [&](const LiveMatch& match) {
        Json tags = Json::Array();
        if (match.special) tags.Add({{"tag_type", {{"id", kSpecialTag}}}});
        Json listed = ListedMatch(call, match);
        listed.Set("start_time_timestamp", StartSeconds(match));
        listed.Set("age_range", std::to_string(match.ageRange));
        listed.Set("spectator_count", match.spectators);
        listed.Set("match_tags", tags);
        return listed;
    });
}

Json OlderLiveMatchesPage(Call& call, std::vector<LiveMatch> matches, OlderListKind kind, OlderListOrder order) {
    std::erase_if(matches, [&](auto& match) { return (match.group != 0) != (kind == OlderListKind::Group); });
    if (order == OlderListOrder::Top)
        std::ranges::stable_sort(matches, std::greater(), &LiveMatch::spectators);
    else
        std::ranges::stable_sort(matches, std::greater(), &LiveMatch::start);
    return PageOfMatches(call, matches, kOlderListPageSize, "", [&](const LiveMatch& match) {
        Json listed = ListedMatch(call, match);
        listed.Set("start_time", StartSeconds(match));
        listed.Set("age_range", match.ageRange);
        listed.Set("spectators", match.spectators);
        AddGroupAndOwner(call, match.group, listed);
        return listed;
    });
}

}  // namespace practice
