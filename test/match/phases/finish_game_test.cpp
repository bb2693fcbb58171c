/*
 * Takes a match from its final message through the reveal of all roles to the result, and on to
 * the talk afterwards. SeeResult brings a test to the opened result; from there server->connected
 * and server->canReconnect play a lost connection, and StayAtResult both tells whether the player
 * may remain and sets the return going. A finish doesn't begin twice in one scene, so tests with
 * several cases call Anew before each.
 */
#include "match/flow/phases/finish_game.h"

#include "engine/app/app.h"
#include "foundation/application/account_lifetime.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/chat.h"
#include "match/transport/contract/session.h"
#include "match/transport/link/events.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

using enum RoleType;

struct Finish : test::FlowTest {
    // Deals a fixed role to each seat in the order of the list, so seats 1, 4 and 6 are the vavuz
    // and seat 3 is the plain citizen. The sets of eliminated players below rely on this.
    static FinishGameResponse End(WinnerSide winner) {
        FinishGameResponse end{.side = winner,
                               .playerRewards = {.coin = 120, .cups = 8, .seasonPassToken = 3, .star = 1}};
        for (RoleType role :
             {DetectiveRoleType, GodFatherRoleType, DoctorRoleType, CitizenRoleType, NormalVavuzRoleType, MayorRoleType,
              DoctorLecterRoleType, DieHardRoleType, PsychiatristRoleType, ProfessionalRoleType})
            end.rolePlayers.push_back({.PlayerId = int(end.rolePlayers.size()), .Role = role});
        return end;
    }
    bool ButtonComes() {
        return RunUntil([&] { return world.Find<OpenGameResultButtonView>(); }, 15);
    }
    // Plays the end live and leaves the result fully open. A failed assertion leaves only this
    // helper, not the test.
    void SeeResult(const FinishGameResponse& end) {
        Tell(end);
        ASSERT_TRUE(ButtonComes());
        Tap("دیدن نتیجه");
        loop.Run(3);
    }
    /// The same table, in a new scene.
    GameModel& Anew() {
        // The scene is replaced, so a case has to set its values on the returned model.
        EnterMatch();
        TellAgain(StartMessage());
        return The<GameModel>();
    }
};

TEST_F(Finish, ShowsEveryRoleAndThenTheRewards) {
    model.MyRole = DetectiveRoleType;
    model.EliminatedPlayers = {1, 3, 4, 6};
    Tell(End(WinnerSide::Citizen));
    loop.Run(0.7);
    Picture("winner");
    // Seat 2 is revealed while seat 5 is not yet, which shows that the roles come in order and the
    // button waits for the last.
    ASSERT_TRUE(RunUntil([&] { return Shows("دکتر"); }));
    EXPECT_TRUE(Shows("پدرخوانده") && !Shows("شهردار") && !Has("دیدن نتیجه"));  // one after another
    TellAgain(End(WinnerSide::Vavuz));                                          // it doesn't begin anew
    ASSERT_TRUE(ButtonComes());
    EXPECT_EQ(world.FindAll<RevealedRoleView>().size(), 10u);
    Picture("all_roles");

    Tap("دیدن نتیجه");
    Picture("result_opening");
    loop.Run(3);
    EXPECT_TRUE(Shows("برنده شدی!") && Shows("+۱۲۰") && Shows("+۸") && Shows("+۱"));
    EXPECT_FALSE(Shows("+۳"));  // no season runs
    EXPECT_FALSE(Shows("واووزها شهر را گرفتند!"));
    EXPECT_EQ(world.FindAll<ResultPlayerView>().size(), 10u);
    Picture("result");
    // The server closing the match must not get in the way of leaving it. Going home then also
    // clears the stored match id, so nothing is left to return to.
    Tell(GameEnded());
    Tap("ContinueButton");
    loop.Run(1);
    EXPECT_FALSE(world.Find<MatchScreen>());
    EXPECT_EQ(foundation::Data<foundation::RiziMatchId>(), "");
}

TEST_F(Finish, WhoHasWonDependsOnTheSide) {
    const struct {
        const char* name;
        RoleType mine;
        WinnerSide winner;
        bool won;
    } cases[] = {{"vavuz_lost", GodFatherRoleType, WinnerSide::Citizen, false},
                 {"vavuz_won", DoctorLecterRoleType, WinnerSide::Vavuz, true},
                 {"city_lost", DoctorRoleType, WinnerSide::Vavuz, false},
                 {"all_lost", DoctorRoleType, WinnerSide::Independent, false},
                 {"master", None, WinnerSide::Vavuz, true}};
    for (auto& [name, mine, winner, won] : cases) {
        GameModel& now = Anew();
        now.MyRole = mine;
        // A master has no role and is known by the id alone. They count as a winner whichever side
        // takes the match; here it is the vavuz.
        if (mine == None) now.GameMasterId = now.MyLogicalId;
        auto end = End(winner);
        // A loss takes cups away. The minus comes with the number, so the text must read -8 and
        // not +-8.
        if (!won) end.playerRewards = {.coin = 15, .cups = -8, .seasonPassToken = 4};
        SeeResult(end);
        EXPECT_TRUE(Shows(won ? "برنده شدی!" : "این بار نشد!")) << name;
        EXPECT_TRUE(Shows(won ? "+۸" : "-۸") && !Shows("+-")) << name;
        Picture(name);
    }
}

TEST_F(Finish, WinnersWhoLostNobodyArePraised) {
    const struct {
        WinnerSide winner;
        std::set<int> out;
        bool praised;
    } cases[] = {{WinnerSide::Citizen, {1, 4, 6}, true},    {WinnerSide::Citizen, {1, 3, 4, 6}, false},
                 {WinnerSide::Citizen, {1, 4, 6, 9}, true},  // of two plain citizens, the first counts
                 {WinnerSide::Vavuz, {0, 2, 3, 5}, true},   {WinnerSide::Vavuz, {0, 2, 3, 6}, false},
                 {WinnerSide::Independent, {}, false}};
    // The citizens are praised with 1, 4 and 6 out, as those are all vavuz, but not when seat 3 is
    // out too. The vavuz are praised with four others out, but not once seat 6 is among them.
    for (auto& [winner, out, praised] : cases) {
        Anew().EliminatedPlayers = out;
        auto end = End(winner);
        // Makes seat 9 a second plain citizen, so that one case can lose this one and keep the
        // first.
        end.rolePlayers[9].Role = CitizenRoleType;
        Tell(end);
        // The tune uses the same sound layer as the praise. It is stopped here so that whatever
        // plays on that layer when the button comes can only be the praise.
        The<SFXViewManager>().Player().StopSound(SFXSoundLayers::SFXLayer);  // the winners' tune
        ASSERT_TRUE(ButtonComes());
        EXPECT_EQ(The<SFXViewManager>().Player().IsPlayingSound(SFXSoundLayers::SFXLayer), praised)
            << testing::PrintToString(out);
    }
}

TEST_F(Finish, StrangeRolesAndSeatsDontKeepTheResultAway) {
    auto end = End(WinnerSide::Citizen);
    // One seat without a role and one entry without a seat. Of the eleven entries nine get a row
    // in the result, and the missing role is still revealed, as an unknown one.
    end.rolePlayers[3].Role = None;
    end.rolePlayers.push_back({.PlayerId = 44, .Role = DoctorRoleType});
    SeeResult(end);
    EXPECT_TRUE(Shows("نقش ناشناس"));
    EXPECT_EQ(world.FindAll<ResultPlayerView>().size(), 9u);
}

TEST_F(Finish, AnOpenQuestionGoesWithTheMatch) {
    // The night has to run before the offer, and its 60 seconds are long enough for the question
    // to be still open when the match ends.
    Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(60), .NightNumber = 2});
    UseHealAbilityResponse offer;
    offer.AvailablePlayers = {1, 2};
    Tell(offer);
    const std::string question = GetAsset(GameplayPopupIdentifier::DoctorSavePopup).Message();
    ASSERT_TRUE(RunUntil([&] { return Shows(question); }, 20));
    loop.Run(6);
    Tell(End(WinnerSide::Vavuz));
    ASSERT_TRUE(ButtonComes());
    EXPECT_FALSE(Shows(question));
    Picture("end_at_night");
}

TEST_F(Finish, TalkingIsOfferedUntilTheServerCloses) {
    SeeResult(End(WinnerSide::Citizen));
    Tap("TalkButton");
    Picture("result_with_chat");
    Tell(GameEnded());
    // The first tap asked to join; after the server has closed, this one must send nothing, so the
    // count stays at 1.
    Tap("TalkButton");
    EXPECT_EQ(Sent<JoinToChatRoomRequest>().size(), 1u);
}

TEST_F(Finish, TheResultNeedsNoConnection) {
    // Before the end a lost connection may not leave the player here, so the answer has to be no.
    EXPECT_FALSE(StayAtResult()) << "the match still runs";
    SeeResult(End(WinnerSide::Citizen));
    engine::App::paused.Raise(true);
    loop.Run(60);
    engine::App::paused.Raise(false);
    loop.Run(30);
    EXPECT_TRUE(world.Find<GameResultView>());
}

TEST_F(Finish, ALostConnectionComesBackBehindTheResultAndOpensTheTalkThatWasAskedFor) {
    SeeResult(End(WinnerSide::Citizen));
    server->sent.clear();
    // Down and out of reach: the attempts to return fail until canReconnect is set.
    server->connected = server->canReconnect = false;
    EXPECT_TRUE(StayAtResult());
    // The wish to talk is kept while there is no connection. Nothing is sent now; the join to the
    // chat follows once the room has been joined again.
    Tap("TalkButton");
    EXPECT_TRUE(Shows("در حال اتصال مجدد"));
    Picture("result_reconnecting");
    EXPECT_EQ(Sent<JoinToChatRoomRequest>().size(), 0u);

    loop.Run(5);
    EXPECT_TRUE(StayAtResult()) << "an attempt has failed, too";
    server->canReconnect = true;
    loop.Run(5);
    EXPECT_EQ(Sent<JoinToRoomRequest>().size(), 1u);
    EXPECT_EQ(Sent<JoinToChatRoomRequest>().size(), 1u);
    // A return makes the server repeat the match. Behind the result this must not set the model
    // back to the night.
    TellAgain(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(60), .NightNumber = 2});
    EXPECT_NE(model.DayTimeSection, DayTimeSection::Night) << "the server tells the match again";
    Tell(JoinedChatResponse{.ChannelId = "room"});
    Settle();
    EXPECT_TRUE(Shows("گپ بعد از بازی"));
    EXPECT_TRUE(world.Find<GameResultView>());
}

TEST_F(Finish, AnAccountThatEndsMeanwhileHasNoTalkToReturnTo) {
    SeeResult(End(WinnerSide::Citizen));
    server->connected = server->canReconnect = false;
    EXPECT_TRUE(StayAtResult());
    // Ending the account must also end the attempts to return: the server can be reached again
    // below, yet nobody connects for 30 seconds.
    foundation::EndAccount();
    world.Load("Meta");
    loop.Run(1);
    server->canReconnect = true;
    loop.Run(30);
    EXPECT_FALSE(server->connected);
}

TEST_F(Finish, AServerThatDropsEachConnectionIsNotAskedWithoutEnd) {
    SeeResult(End(WinnerSide::Citizen));
    server->sent.clear();
    // Runs frame by frame for 20 seconds and drops each connection in the frame in which it is
    // seen, reporting the loss each time.
    for (const double end = loop.real.now + 20; loop.real.now < end; loop.Frame()) {
        if (!std::exchange(server->connected, false)) continue;
        EXPECT_TRUE(StayAtResult());
    }
    const auto joins = Sent<JoinToRoomRequest>().size();
    // The bounds ask for persistence without haste: several attempts, but on average no more than
    // one a second.
    EXPECT_GE(joins, 3u);
    EXPECT_LE(joins, 20u);
}

TEST_F(Finish, TheHealthCheckDoesntDisturbTheReturnToTheTalk) {
    foundation::SetData<foundation::GameServerHealthCheckerAvailability>(true);
    foundation::SetData<foundation::GameServerHealthCheckerIntervalInSec>(10);
    // Enters anew after the settings, so that the health check of this match works with an
    // interval of 10 seconds.
    Anew();
    SeeResult(End(WinnerSide::Citizen));
    foundation::Raise(StartHealthCheckEvent());
    server->connected = server->canReconnect = false;
    EXPECT_TRUE(StayAtResult());
    loop.Run(9);
    // The connection stands again at 9 seconds, just before the check falls due at 10. The run to
    // 10.5 passes that moment, and the check must not take the new connection down.
    server->connected = true;  // as by an attempt that is just done
    loop.Run(1.5);
    EXPECT_TRUE(server->connected);
}

TEST_F(Finish, ATalkThatCantBeReachedAgainEndsWithAWord) {
    SeeResult(End(WinnerSide::Citizen));
    Tell(JoinedChatResponse{.ChannelId = "room"});
    server->connected = server->canReconnect = false;
    EXPECT_TRUE(StayAtResult());
    // The talk isn't given up too early: after 250 seconds it is still being sought, and within
    // the next 50 it ends with the message.
    EXPECT_FALSE(RunUntil([&] { return Shows("گپ بعد از بازی تمام شد"); }, 250));
    EXPECT_TRUE(RunUntil([&] { return Shows("گپ بعد از بازی تمام شد"); }, 50));
    Settle();
    EXPECT_FALSE(world.Find<MatchChatPanelView>());
    EXPECT_TRUE(StayAtResult());
    // The server could be reached again, but with the talk over no further attempt may be made.
    server->canReconnect = true;
    loop.Run(10);
    EXPECT_FALSE(server->connected) << "there is nothing to come back to";
}

TEST_F(Finish, AServerThatHasClosedTheRoomMeanwhileEndsTheTalk) {
    SeeResult(End(WinnerSide::Citizen));
    // The cancellation carries the id of this very match, yet it ends only the talk; the result
    // stays open.
    TellBare(CancelGameNotification{.MatchId = id, .CancelReason = "این بازی تمام شده است."});
    EXPECT_TRUE(Shows("گپ بعد از بازی تمام شد"));
    EXPECT_TRUE(world.Find<GameResultView>());
}

TEST_F(Finish, WatchersGoHomeAtOnce) {
    // Only the roles are taken from End, so the side passed to it doesn't matter.
    const SpectatorFinishGameResponse end{.rolePlayers = End({}).rolePlayers, .side = WinnerSide::Vavuz};
    Tell(end);
    EXPECT_FALSE(The<ResultScreen>().HasStartedFinishFlow());  // players get a message of their own
    model.IsSpectator = true;
    // For a watcher even the repeated message starts the finish, and the button that follows leads
    // home instead of to a result.
    TellAgain(end);
    ASSERT_TRUE(ButtonComes());
    Picture("watched");
    Tap("بازگشت به خانه");
    loop.Run(1);
    EXPECT_FALSE(world.Find<MatchScreen>());
}

}  // namespace
}  // namespace match
