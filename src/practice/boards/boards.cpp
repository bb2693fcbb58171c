/*
 * Turns the entries of boards.json into repeating rounds, ranks the players in them and pays
 * prizes. No round is stored: RoundOf works out the present one from today's date and the stored
 * first day, and scores are kept under a key of board id and round start, so a new round begins
 * without any. Finished matches arrive through a listener and add to those scores. The GET routes
 * build each ranking afresh, with a simulated crowd mixed in. Prizes have no timer: they are paid
 * when PayBoardPrizes runs, as it does when a player lists the boards.
 */
#include "practice/boards/boards.h"

#include "engine/kernel/utf8.h"
#include "practice/boards/crowd.h"
#include "practice/inbox/inbox.h"
#include "practice/rewards/prizes.h"
#include "practice/server.h"

namespace practice {
namespace {

constexpr const char* kEventMatchType = "server_authoritative_liveops";

/// One period of a board, or one run of an event. Times are Unix seconds.
struct BoardRound {
    Json board;  // its entry in boards.json
    std::int64_t start = 0, duration = 0;

    std::int64_t Id() const { return board["id"].Int(); }
    std::int64_t End() const { return start + duration; }
    bool IsTotal() const { return board.Get("total", false); }
    std::string ScoreKey() const { return fmt::format("board {} {}", Id(), start); }
    BoardRound Previous() const { return {board, start - board["every_days"].Int() * kDaySeconds, duration}; }
    /// Each run of an event has an id of its own, which is also that of its board.
    std::int64_t EventId() const { return start / kDaySeconds * 100 + Id(); }
};

struct BoardPlace {
    std::int64_t player;
    int score;
};

std::int64_t BoardsNow(const Server& server) { return server.Now() / 1000; }

/// The round that has begun last, or the first one. Rounds are counted from the day on which this server first ran.
BoardRound RoundOf(Server& server, const Json& board) {
    const std::int64_t today = BoardsNow(server) / kDaySeconds;
    if (server.store.Get(0, "first day").IsNull()) server.store.Set(0, "first day", today);
    const std::int64_t first = server.store.Get(0, "first day").Int() + board.Get("first_day", 0);
    // With a stored first day of 100, first_day 0 and every_days 7, day 117 gives 100 + 17 / 7 * 7
    // = 114, since the integer division drops the days since the round began. Before the first
    // round the max yields 0, so the returned round starts in the future.
    const std::int64_t every = board["every_days"].Int();
    const std::int64_t day = first + std::max<std::int64_t>(0, today - first) / every * every;
    return {board, day * kDaySeconds, board.Get("days", every) * kDaySeconds};
}

/// A finished event stays listed for some days; then its next run is announced.
BoardRound ListedRunOf(Server& server, const Json& event) {
    BoardRound run = RoundOf(server, event);
    // An event every 14 days that lasts 3 and has 4 result_days, begun on day 100, stays listed
    // through day 106. From day 107 on, the run of day 114 is returned.
    if (BoardsNow(server) >= run.End() + event.Get("result_days", 0) * kDaySeconds)
        run.start += event["every_days"].Int() * kDaySeconds;
    return run;
}

const Json::List& BoardEntries(const Server& server, const char* list) {
    return server.Data("boards.json")[list].Items();
}

BoardRound EventWithId(Call& call) {
    for (auto& event : BoardEntries(call.server, "events")) {
        const BoardRound listed = ListedRunOf(call.server, event);
        // Once the next run is announced, the finished one is reached only as its Previous, so
        // both are tried. Ids of older runs get the 404.
        for (const BoardRound& run : {listed, listed.Previous()})
            if (run.EventId() == call.Id()) return run;
    }
    throw Refusal(404, "not_found", "چنین رویدادی نیست");
}

BoardRound BoardWithId(Call& call) {
    const bool wantsTotal = call.path["id"] == "total";
    for (auto& board : BoardEntries(call.server, "boards"))
        if (wantsTotal ? board.Get("total", false) : board["id"].Int() == call.Id()) return RoundOf(call.server, board);
    // An event's id is also its leaderboard_id, so an id that no board has is looked up among the
    // events. The 404 comes from there.
    return EventWithId(call);
}

/// The crowd's scores grow as the round goes on.
int CrowdScore(std::int64_t player, const BoardRound& round, double usualScore) {
    // Luck spread evenly from 0 to 1 gives many low scores and a few high ones: with a usual score
    // of 100, luck 0.5 makes 69 and luck 0.95 makes 299. Luck has to stay below 1, where the
    // logarithm is no longer finite.
    return int(usualScore * -std::log(1 - Crowd::Luck(player, round.EventId())));
}

/// The best first. Who has no score has no place.
std::vector<BoardPlace> RankingOf(Server& server, const BoardRound& round) {
    const bool isTotal = round.IsTotal();
    // The clamp gives the crowd a tenth of its usual score from the first second, and the full
    // score in ended rounds, however long ago they were.
    const double elapsed = std::clamp(double(BoardsNow(server) - round.start) / double(round.duration), 0.1, 1.0);
    const double usualScore = round.board.Get("usual_score", 0.0) * elapsed;
    std::map<std::int64_t, int> scores;
    for (std::int64_t player = Crowd::kFirstId, end = player + Crowd::Size(server); player < end; ++player)
        scores[player] = isTotal ? Crowd::Cups(player) : CrowdScore(player, round, usualScore);
    for (auto player : server.players.People())
        scores[player] = isTotal ? server.players.Profile(player).Get("cup", 0) : CrowdScore(player, round, usualScore);
    // Has to come last: the stored records replace the made-up scores that the loops above may
    // have given the same players. In another order a made-up score would hide a real one.
    for (auto& [player, record] : server.store.All(isTotal ? "profile" : round.ScoreKey()))
        scores[player] = isTotal ? server.players.Profile(player).Get("cup", 0) : record.Or(0);

    std::vector<BoardPlace> ranking;
    for (auto [player, score] : scores)
        if (score > 0) ranking.push_back({player, score});
    // The map yields ids in rising order and a stable sort keeps that among equals, so in a tie
    // the lower id ranks first.
    std::ranges::stable_sort(ranking, std::greater(), &BoardPlace::score);
    return ranking;
}

/// 0 without a place.
std::size_t RankIn(const std::vector<BoardPlace>& ranking, std::int64_t player) {
    const auto own = std::ranges::find(ranking, player, &BoardPlace::player);
    return own == ranking.end() ? 0 : std::size_t(own - ranking.begin()) + 1;
}

Json TopPlayers(Server& server, const std::vector<BoardPlace>& ranking, std::size_t count) {
    Json rows = Json::Array();
    for (std::size_t i = 0; i < std::min(count, ranking.size()); ++i) {
        Json profile = Crowd::Profile(server, ranking[i].player);
        if (profile.IsNull()) profile = server.players.Card(ranking[i].player);
        Json& row = rows.Add({{"id", ranking[i].player}, {"rank", i + 1}, {"score", ranking[i].score}});
        for (const char* member : {"profile_name", "avatar", "profile_theme", "clan"})
            if (profile.Has(member)) row.Set(member, profile[member]);
    }
    return rows;
}

Json BoardPrizes(const Server& server, const Json& board) {
    Json prizes = Json::Array();
    std::int64_t from = 1;
    if (board.Has("prizes"))
        for (auto& prize : board["prizes"].Items()) {
            // Entries name only their last rank, so they must be listed from the best rank down:
            // to_rank 1, 3 and 10 become ranks 1 to 1, 2 to 3 and 4 to 10.
            prizes.Add({{"from_rank", from},
                        {"to_rank", prize["to_rank"]},
                        {"package", PackageOfAmounts(server, {{"coin", prize["coin"]}})}});
            from = prize["to_rank"].Int() + 1;
        }
    return prizes;
}

Json BoardBanner(const Server& server, const Json& banner) {
    if (banner.IsNull()) return {};
    const std::string picture = ArtUrl(server, banner["picture"].String());
    Json config = banner;
    config.Set("banner_popup_image_url", picture);
    return {{"is_active", true}, {"banner_url", banner["url"]}, {"banner_image_url", picture}, {"config", config}};
}

Json BoardResponse(Call& call, const BoardRound& round) {
    const auto ranking = RankingOf(call.server, round);
    // Rank 0, a player without a place, is shown as "-" with the score 0, and must not reach the
    // index rank - 1.
    const std::size_t rank = RankIn(ranking, call.player);
    return {{"leaderboard", {{"id", round.Id()}, {"banner", BoardBanner(call.server, round.board["banner"])}}},
            {"top_players", TopPlayers(call.server, ranking, round.board.Get<std::size_t>("top", 0))},
            {"player_rank", rank ? std::to_string(rank) : "-"},
            {"player_score", std::to_string(rank ? ranking[rank - 1].score : 0)},
            {"leaderboard_rewards", BoardPrizes(call.server, round.board)}};
}

void TellOfBoardPrize(Call& call, const Json& board, std::int64_t rank, std::int64_t coins) {
    const std::string title = "جایزهٔ جدول " + board["title"].String();
    const std::string body = engine::utf8::PersianDigits(fmt::format("نفر {} شدی و {} سکه به کیفت رسید.", rank, coins));
    PostToInbox(call.server, call.player, {{"type", "GENERIC"}, {"title", title}, {"body", body}});
    SendPush(call.server, call.player, {"inbox_message", title, body});
}

/// Pays the player's prize of an ended round.
void PayBoardPrize(Call& call, const BoardRound& round) {
    const auto rank = std::int64_t(RankIn(RankingOf(call.server, round), call.player));
    // The list that clients are shown also decides the pay. Rank 0 matches no entry, because the
    // first from_rank is 1.
    const Json prizes = BoardPrizes(call.server, round.board);
    for (auto& prize : prizes.Items())
        if (rank >= prize["from_rank"].Int() && rank <= prize["to_rank"].Int()) {
            call.players.Reward(call.player, prize["package"]);
            // BoardPrizes puts nothing but coins in a package, so its first item holds the amount
            // to tell.
            TellOfBoardPrize(call, round.board, rank, prize["package"]["items"][0]["amount"].Int());
        }
}

/// The prizes of all rounds since the last paid one: the player may have been away for many.
void PayPrizesBefore(Call& call, BoardRound round) {
    const std::int64_t firstDay = call.store.Get(0, "first day").Or<std::int64_t>(0);
    // Starts from the running round, which isn't paid yet. With 7-day rounds since day 100 and the
    // present one begun on day 114, it looks at those of 107 and 100, then stops.
    while (round.start / kDaySeconds > firstDay) {
        round = round.Previous();
        const std::string paidKey = round.ScoreKey() + " paid";
        // A paid round ends the walk, since the call that paid it went on to the older ones too.
        // Rounds without a record are passed over and get no mark.
        if (!call.store.Get(call.player, paidKey).IsNull()) return;
        if (call.store.Get(call.player, round.ScoreKey()).IsNull()) continue;
        call.store.Set(call.player, paidKey, true);
        PayBoardPrize(call, round);
    }
}

Json ListBoards(Call& call) {
    PayBoardPrizes(call);
    Json types = Json::Array();
    for (auto& board : BoardEntries(call.server, "boards")) {
        const BoardRound round = RoundOf(call.server, board);
        types.Add({{"id", round.Id()},
                   {"start_datetime", round.start},
                   {"leaderboard_type",
                    {{"name", board["name"]},
                     {"sorting_key", "cup"},
                     {"duration", round.duration},
                     {"top_players_count", board["top"]}}}});
    }
    return types;
}

Json EventMatchType(const Server& server) {
    for (auto& type : server.Data("match_types.json").Items())
        if (type["name"] == Json(kEventMatchType)) return type;
    throw Refusal(500, "no_match_type");
}

Json EventResponse(const Server& server, const BoardRound& run) {
    // A run of 3 days from day 114 has state 0 through day 113, 1 on days 114 to 116 and 2 from
    // day 117 on, as End() is the first second after the run.
    const std::int64_t now = BoardsNow(server);
    const std::string banner = ArtUrl(server, run.board["picture"].String());
    return {{"id", run.EventId()},
            {"name", run.board["name"]},
            {"is_active", true},
            {"state", now < run.start   ? 0
                      : now < run.End() ? 1
                                        : 2},
            {"start_datetime", run.start},
            {"duration", run.duration},
            {"leaderboard_id", run.EventId()},
            {"introduction_image_url", banner},
            {"introduction_text", run.board["text"]},
            {"coefficient", server.Data("boards.json")["multipliers"]},
            {"match_type", Json::Array({EventMatchType(server)})},
            {"config",
             {{"icon_url", ArtUrl(server, run.board["icon"].String())},
              {"main_page_banner_url", banner},
              {"tickets_page_banner_url", banner},
              {"tickets_page_footer_url", run.board["draw_url"]}}}};
}

std::string TicketsKey(const BoardRound& run) { return run.ScoreKey() + " tickets"; }

void AddBoardScore(Server& server, std::int64_t player, const BoardRound& round, int gain) {
    // Lost cups lower a score, but not below 0: 5 with a gain of -8 becomes 0. The record is
    // written even then, and PayPrizesBefore looks for its presence, not its value.
    server.store.Set(player, round.ScoreKey(), std::max(0, server.store.Get(player, round.ScoreKey()).Or(0) + gain));
}

/// Cups count on the boards. A win in an event's match brings its stars and a ticket in each running event.
void CountMatchOnBoards(Server& server, const FinishedMatch& match) {
    for (auto& board : BoardEntries(server, "boards"))
        AddBoardScore(server, match.player, RoundOf(server, board), match.cups);
    if (match.type != kEventMatchType || !match.won) return;
    for (auto& event : BoardEntries(server, "events")) {
        const BoardRound run = RoundOf(server, event);
        // RoundOf can return a run that is yet to begin, before an event's first day, or one that
        // is over while the next is awaited. Neither takes stars or tickets.
        if (BoardsNow(server) < run.start || BoardsNow(server) >= run.End()) continue;
        AddBoardScore(server, match.player, run, match.stars);
        Json tickets = server.store.Get(match.player, TicketsKey(run));
        // Ids count from 1 among the player's tickets of this run, while the ticket's own number
        // has six digits, from 100000 to 999999.
        tickets.Add({{"id", tickets.Size() + 1}, {"ticket", std::to_string(100000 + server.random() % 900000)}});
        server.store.Set(match.player, TicketsKey(run), tickets);
    }
}

}  // namespace

void PayBoardPrizes(Call& call) {
    // Only boards are gone through, so events pay nothing here. RoundOf also makes sure that the
    // first day is stored, and the walk back needs it as its end.
    for (auto& board : BoardEntries(call.server, "boards"))
        PayPrizesBefore(call, RoundOf(call.server, board));
}

void Boards(Server& on) {
    // The server is captured by reference, as the listener sits in that server's own list.
    on.matchListeners.push_back([&on](const FinishedMatch& match) { CountMatchOnBoards(on, match); });

    on.Get("/api/leaderboard/", ListBoards);
    on.Get("/api/leaderboard/{id}/", [](Call& call) { return BoardResponse(call, BoardWithId(call)); });
    on.Get("/api/leaderboard/{id}/history/",
           [](Call& call) { return BoardResponse(call, BoardWithId(call).Previous()); });

    on.Get("/api/event/", [](Call& call) {
        Json events = Json::Array();
        for (auto& event : BoardEntries(call.server, "events"))
            events.Add(EventResponse(call.server, ListedRunOf(call.server, event)));
        return events;
    });
    on.Get("/api/event/{id}/", [](Call& call) { return EventResponse(call.server, EventWithId(call)); });
    on.Get("/api/event/{id}/tickets/", [](Call& call) {
        const Json tickets = call.store.Get(call.player, TicketsKey(EventWithId(call)));
        return tickets.IsNull() ? Json::Array() : tickets;
    });
    on.Get("/api/event/{id}/results", [](Call& call) {
        constexpr std::size_t kWinners = 10;
        const BoardRound run = EventWithId(call);
        // There are no winners until the run is over. From then on the crowd's scores have stopped
        // growing.
        if (BoardsNow(call.server) < run.End()) return Json::Array();
        return Json::Array({Json{{"winners", TopPlayers(call.server, RankingOf(call.server, run), kWinners)}}});
    });
}

}  // namespace practice
