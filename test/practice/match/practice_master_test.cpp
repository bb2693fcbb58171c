#include "practice/match/practice_master.h"

#include <gtest/gtest.h>

#include "match/transport/contract/challenges.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/requests.h"

using namespace practice;
using namespace match;

TEST(PracticeMaster, WarnsWhoInterruptsAndThenTakesTheVoteButLeavesTheSpeakerAlone) {
    constexpr int kSpeaker = 2, kHeckler = 5;
    std::vector<Message> acts;
    DateTime now{std::chrono::hours(1)};
    PracticeMaster master({}, [&](const Message& request) { acts.push_back(request); });
    auto tell = [&]<class T>(T response) {
        master.HandleMessage(GeneralResponseModel<T>{response}, now);
        master.Advance(now += std::chrono::seconds(2));
    };
    tell(GameMasterActionPermissionGrantedResponse{.DefaultSelectedTarget = kSpeaker});
    for (int i = 0; i < 10; ++i)
        for (int seat : {kSpeaker, kHeckler})
            tell(PlayerPingResponse{.PlayerId = seat});

    ASSERT_EQ(acts.size(), 3u);
    EXPECT_TRUE(acts[0].Body<GameMasterPrivateWarningRequest>());
    EXPECT_TRUE(acts[1].Body<GameMasterPublicWarningRequest>());
    ASSERT_TRUE(acts[2].Body<GameMasterRevokeVotePermissionRequest>());
    EXPECT_EQ(acts[2].Body<GameMasterRevokeVotePermissionRequest>()->Target, kHeckler);
}
