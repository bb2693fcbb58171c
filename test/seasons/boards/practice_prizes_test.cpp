/*
 * Checks the practice server's own rules for prizes by calling its routes directly, without a game
 * in between. Each test signs up a new player, moves the server's clock with Skip and compares
 * coins before and after. Changes behind the routes go through server.Do, as do reads of its
 * state.
 */
#include "practice/wardrobe/selections.h"
#include "test/support/shipped_data.h"

using engine::Json;

namespace {

class PracticePrizes : public test::PracticeTest {
protected:
    PracticePrizes() {
        test::UseShippedData(server, "prizes.json");
        test::UseShippedData(server, "boards.json");
    }
    Reply Call(const std::string& call, const Json& body = {}) { return Ask(call, body, token); }
    // The clock jump is followed by a fresh access token, because all later calls are made with
    // the one stored here.
    void Skip(int hours) {
        ASSERT_EQ(Ask("POST /practice/clock/", {{"hours", hours}}).status, 200);
        token = server.Do([&] { return server.players.Own({player}); })["credentials"]["access"].String();
    }
    std::int64_t Coins() {
        return server.Do([&] { return server.players.Amount(player, "coin"); });
    }
    // Reports a won event match, so cups for the boards and a star for the event arrive together.
    void Win(int cups) {
        server.Do([&] {
            for (auto& listener : server.matchListeners)
                listener(
                    {.player = player, .type = "server_authoritative_liveops", .won = true, .cups = cups, .stars = 1});
        });
    }

    // These three depend on each other and are initialized in this order, before the constructor's
    // body loads the shipped data. Reordering them would read the id or the token from an object
    // that doesn't exist yet.
    const Json own = server.SignUp();
    const std::int64_t player = own["id"].Int();
    std::string token = own["credentials"]["access"].String();
};

// The claims fall on day 0, day 1 and day 3. The gap ends the streak, which goes 1, 2, 1, while
// the month counts claims and goes 1, 2, 3. A second claim on the same day is refused with 400 and
// leaves the coins alone.
TEST_F(PracticePrizes, AMissedDayEndsTheStreakButNotTheMonth) {
    struct Day {
        int hoursLater, streak, month;
    };
    for (auto day : {Day{0, 1, 1}, {24, 2, 2}, {48, 1, 3}}) {
        Skip(day.hoursLater);
        const Json tracks = Call("GET /api/daily_reward/claim/").json;
        EXPECT_EQ(tracks[0]["last_step"].Int(), day.streak);
        EXPECT_EQ(tracks[1]["last_step"].Int(), day.month);
        const auto coins = Coins();
        EXPECT_EQ(Call("GET /api/daily_reward/claim/").status, 400);
        EXPECT_EQ(Coins(), coins);
    }
}

// The wheel gives nothing on a second spin until 4 hours have passed. The gift code is accepted
// with a leading space, but it and the waiting reward work once each and together bring 400 coins.
TEST_F(PracticePrizes, NothingIsGivenTwice) {
    EXPECT_TRUE(Call("GET /api/lucky_wheel/1/spin/").json.Has("reward"));
    EXPECT_FALSE(Call("GET /api/lucky_wheel/1/spin/").json.Has("reward"));
    Skip(4);
    EXPECT_TRUE(Call("GET /api/lucky_wheel/1/spin/").json.Has("reward"));
    const auto coins = Coins();
    for (int status : {200, 400}) {
        EXPECT_EQ(Call("POST /api/player/gift-code/", {{"code", " Salam"}}).status, status);
        EXPECT_EQ(Call("POST /api/player/claim/reward/", {{"player_reward_id", 1}}).status, status);
    }
    EXPECT_EQ(Coins(), coins + 400);
}

TEST_F(PracticePrizes, AWinMovesTheBoardsAndTheRoundsPrizeIsPaidOnce) {
    EXPECT_EQ(Call("GET /api/leaderboard/1/").json["player_rank"], Json("-"));
    Win(9000);
    const Json board = Call("GET /api/leaderboard/1/").json;
    EXPECT_EQ(board["player_rank"], Json("1"));
    // The rivals on the board have to be real players of the server: the id in the row must lead
    // to a profile of the same name.
    const Json& rival = board["top_players"][1];
    EXPECT_EQ(Call("GET /api/player/" + rival["id"].Text() + "/").json["profile_name"], rival["profile_name"]);
    const Json events = Call("GET /api/event/").json;
    EXPECT_EQ(Call("GET /api/event/" + events[0]["id"].Text() + "/tickets/").json.Size(), 1u);
    EXPECT_EQ(Call("GET /api/event/" + events[1]["id"].Text() + "/tickets/").json.Size(), 0u) << "it has not begun";

    const auto coins = Coins();
    Skip(24);
    // The prize for the ended round is paid when the player next asks for the boards. The second
    // call must find it paid, so the gain is 500 and not 1000.
    Call("GET /api/leaderboard/");
    Call("GET /api/leaderboard/");
    EXPECT_EQ(Coins(), coins + 500);
    EXPECT_EQ(Call("GET /api/advanced-inbox/").json["results"][0]["title"], Json("جایزهٔ جدول روزانه"));
    EXPECT_EQ(Call("GET /api/leaderboard/1/history/").json["player_rank"], Json("1"));

    Win(9000);
    // The round that was won ended a day before this visit, and its 500 must still be waiting.
    Skip(48);
    Call("GET /api/leaderboard/");
    EXPECT_EQ(Coins(), coins + 1000) << "it waits for a player who is away";
}

// The cups go 0, 100000, 1. The two values in the declaration are computed from left to right,
// which the comparison relies on, since a badge can't be lost again.
TEST_F(PracticePrizes, AnEarnedBadgeStaysWhenTheCupsFall) {
    const auto badgesAt = [&](int cups) {
        server.Do([&] { server.players.Change(player, {{"cup", cups}}); });
        return Call("GET /api/player/achievement/").json["obtained achievements"].Size();
    };
    const auto before = badgesAt(0), highest = badgesAt(100000);
    EXPECT_GT(highest, before);
    EXPECT_EQ(badgesAt(1), highest);
}

TEST_F(PracticePrizes, TheOwnChairAndAvatarComeBackWhenALoanEnds) {
    // Has to be called inside server.Do, as the test does below, whereas worn enters it by itself.
    const auto wear = [&](int chair, const char* avatar) {
        practice::Selections(server, player).Select(practice::HoldingKind::Decorative, {{"wallet_item_id", chair}});
        server.players.Change(player, {{"avatar", {{"current", avatar}}}});
    };
    const auto worn = [&] {
        return server.Do([&] {
            return practice::WornBy(server, player).Get("chair", "") + " " +
                   server.players.Profile(player)["avatar"].Get("current", "");
        });
    };
    // The own things are worn first and the lent ones after them, so the server has something to
    // return to. One hour later the loans are over and the leaf chair and avatar 102 must be back.
    server.Do([&] {
        practice::Holdings(server, player).Add("decorative_chair_leaf", 1);
        practice::Holdings(server, player).Add("avatar_102", 1);
        wear(402, "102");
        practice::Holdings(server, player).Lend("decorative_chair_royal", 1, 60);
        practice::Holdings(server, player).Lend("avatar_101", 1, 60);
        wear(401, "101");
    });
    EXPECT_EQ(worn(), "chair_royal 101");
    Skip(1);
    EXPECT_EQ(worn(), "chair_leaf 102");
}

}  // namespace
