#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "practice/social/groups.h"
#include "rewards/result/wallet_refresh.h"
#include "social/api/social_server_manager.h"
#include "social/groups/api/group_server_manager.h"
#include "social/groups/group_views.h"
#include "test/support/start_test.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"

using namespace social;
using namespace social::groups;
using engine::Json;
using practice::Fault;

namespace {

/// The whole game, whose server does what it is asked for, while the answer gets lost.
class LostAnswers : public test::StartTest {
protected:
    LostAnswers() { patience = 60; }
    void SetUp() override {
        Launch();
        ASSERT_TRUE(ComesHome());
        server.players.Give(OwnId(), "gem", 1000);
        server.players.Give(OwnId(), "coin", 5000);
        ASSERT_TRUE(Result(rewards::RefreshWalletAndHud()));
    }
    static std::int64_t OwnId() { return OwnPlayerId(); }
    std::int64_t Amount(const char* currency) { return server.players.Amount(OwnId(), currency); }
    practice::groups::Group Load(int group) { return practice::groups::LoadGroup(server, group); }
    std::size_t CountGroups() { return practice::groups::GroupsOf(server, OwnId()).size(); }

    /// Does it while the answer to that call gets lost. The call must have been sent once.
    template <class Act> bool IsDone(const std::string& call, const std::string& fault, Act act) {
        const std::size_t before = server.Calls(call).size();
        server.Fail(call, Fault::Parse(fault + " x1"));
        const auto task = act();
        const bool isDone = RunUntil([&] { return task.Done(); }) && bool(task.await_resume());
        EXPECT_EQ(server.Calls(call).size(), before + 1) << call;
        return isDone;
    }
};

constexpr const char* kFaults[] = {"drop", "garbage", "late 20"};

TEST_F(LostAnswers, AGroupIsChangedOnceAndPaidOnce) {
    auto& groups = GroupServerManager::Get();
    const std::string path = "/api/social/group/";
    for (const std::string fault : kFaults) {
        SCOPED_TRACE(fault);
        const auto gems = Amount("gem"), coins = Amount("coin");
        const auto count = CountGroups();
        int id = 0;
        EXPECT_TRUE(
            IsDone("POST " + path, fault, [&] { return groups.CreateGroup({"روباه‌ها", "", "1", {}}); }));
        ASSERT_EQ(CountGroups(), count + 1);
        id = int(practice::groups::GroupsOf(server, OwnId()).back().id);
        const auto price = practice::groups::Rules(server)["type"];
        EXPECT_EQ(Amount("gem"), gems - price["cost"]["amount"].Int());

        const std::string group = path + "{id}/";
        const UpdateGroupRequestDto renamed{.GroupId = id, .Name = "گرگ‌ها"};
        EXPECT_TRUE(IsDone("POST " + group + "update_settings/", fault, [&] { return groups.UpdateGroup(renamed); }));
        EXPECT_EQ(Amount("coin"), coins - price["change_name_cost"]["amount"].Int());
        const UpdateGroupRequestDto described{.GroupId = id, .Info = fault + " تا صبح بیداریم\n"};
        EXPECT_TRUE(IsDone("POST " + group + "update_settings/", fault, [&] { return groups.UpdateGroup(described); }));

        const auto before = Amount("gem"), gift = practice::groups::Rules(server)["gifts"][2]["amount"].Int();
        const std::string donate = "POST " + path + "donation/{id}/donate/";
        for (int times = 1; times <= 2; ++times) {
            EXPECT_TRUE(IsDone(donate, fault, [&] { return groups.BuyGroupDonationItems(id, 3); }));
            EXPECT_EQ(before - Amount("gem"), times * gift);
        }
        const std::string buy = "POST " + path + "shop_package/{id}/buy/";
        EXPECT_TRUE(IsDone(buy, fault, [&] { return groups.BuyGroupShopPackage(id, 6, 6); }));

        practice::groups::Group stored = Load(id);
        stored.members.push_back({.id = 123});
        stored.applicants = {127, 132};
        practice::groups::SaveGroup(server, stored);
        const auto act = [&](const std::string& action, auto send) {
            EXPECT_TRUE(IsDone("POST " + group + action + "/", fault, send)) << action;
        };
        act("promote", [&] { return groups.PromoteMemberRole(id, 123); });
        act("demote", [&] { return groups.DemoteMemberRole(id, 123); });
        act("accept_join_request", [&] { return groups.AcceptGroupjoinRequest(id, 127); });
        act("decline_join_request", [&] { return groups.DeclineGroupjoinRequest(id, 132); });
        act("kick", [&] { return groups.KickMemberRole(id, 123); });
        EXPECT_EQ(Load(id).members.size(), 2u);
        EXPECT_TRUE(IsDone("DELETE " + group, fault, [&] { return groups.DeleteGroup(id); }));
        EXPECT_EQ(CountGroups(), count);
    }
    TakeErrors();  // the garbage is logged
}

TEST_F(LostAnswers, WhatWasNotDoneCostsNothingAndCanBeTriedAgain) {
    auto& groups = GroupServerManager::Get();
    const auto count = CountGroups();
    const auto create = [&] { return groups.CreateGroup({"روباه‌ها", "", "1", {}}); };
    const auto donate = [&] { return groups.BuyGroupDonationItems(1, 3); };
    ASSERT_TRUE(Result(donate()));  // and doesn't pass for the next ones
    const auto gems = Amount("gem");
    for (const char* fault : {"503 maintenance_mode", "429"}) {
        EXPECT_FALSE(IsDone("POST /api/social/group/", fault, create));
        EXPECT_FALSE(IsDone("POST /api/social/group/donation/{id}/donate/", fault, donate));
    }
    EXPECT_EQ(CountGroups(), count);
    EXPECT_EQ(Amount("gem"), gems);
    EXPECT_TRUE(Result(create()).success);
    EXPECT_EQ(CountGroups(), count + 1);
}

TEST_F(LostAnswers, ComingAndGoingIsToldAsItIs) {
    auto& groups = GroupServerManager::Get();
    auto& friends = SocialServerManager::Get();
    const std::string group = "/api/social/group/{id}/", request = "/api/social/friendship/request/{id}/";
    Result(groups.MyGroups());
    for (const std::string fault : kFaults) {
        SCOPED_TRACE(fault);
        practice::groups::Group stored = Load(5);
        std::erase_if(stored.members, [](const auto& member) { return member.id == OwnId(); });
        stored.joinMemberState = "open";
        stored.minimumCup = 0;
        practice::groups::SaveGroup(server, stored);
        using enum GroupAccessibilityType;
        EXPECT_TRUE(IsDone("GET " + group + "send_join_request/", fault, [&] { return groups.JoinGroup(5, open); }));
        EXPECT_TRUE(IsDone("POST " + group + "leave/", fault, [&] { return groups.LeaveGroup(5); }));
        stored.invitations = {{.player = OwnId(), .inviter = stored.members.front().id}};
        practice::groups::SaveGroup(server, stored);
        EXPECT_TRUE(
            IsDone("POST " + group + "accept_invitation/", fault, [&] { return groups.AcceptGroupRequest(5); }));

        for (const int player : {140, 141})
            practice::RequestFriendship(server, player, OwnId());
        const auto requests = *Result(friends.GetFriendRequests());
        const auto idOf = [&](int player) {
            return std::ranges::find(requests, player, [](const auto& each) { return each.profile.ID; })->id;
        };
        EXPECT_TRUE(
            IsDone("POST " + request + "accept/", fault, [&] { return friends.AcceptFriendRequest(idOf(140), 140); }));
        EXPECT_EQ(std::ranges::count(foundation::Data<foundation::Friends>(), 140), 1);
        EXPECT_TRUE(
            IsDone("POST " + request + "ignore/", fault, [&] { return friends.IgnoreFriendRequest(idOf(141)); }));
        EXPECT_TRUE(IsDone("POST /api/player/unfriend/", fault, [&] { return friends.Unfriend(140); }));
        EXPECT_FALSE(practice::AreFriends(server, OwnId(), 140));
    }
    TakeErrors();
}

TEST_F(LostAnswers, AnInvitationIsRepeatedUntilItIsKnownToBeSent) {
    auto& groups = GroupServerManager::Get();
    const int id = Result(groups.CreateGroup({"روباه‌ها", "", "1", {}}))->Id;
    server.Fail("POST /api/social/group/{id}/invite/", Fault::Parse("drop x1"));
    const auto sent = groups.SendInviteToPlayer(id, {.zolvaneId = server.players.Card(123)["zolvane_id"].String()});
    EXPECT_TRUE(RunUntil([&] { return sent.Done(); }));
    EXPECT_TRUE(sent.await_resume().success);
}

TEST_F(LostAnswers, WhoWasLetGoHearsOfTheOutcomeInAToast) {
    const std::string leave = "POST /api/social/group/{id}/leave/", list = "GET /api/social/group/";
    auto& groups = GroupServerManager::Get();
    const int group = Result(groups.MyGroups())->front().Id;
    server.Fail(leave, Fault::Parse("drop x1"));
    server.Fail(list, Fault::Parse("503"));
    const auto left = groups.LeaveGroup(group);
    std::optional<ui::Loading> overlay(std::in_place);
    EXPECT_TRUE(RunUntil([&] { return Shows("جواب سرور نرسید"); }, 10));
    EXPECT_FALSE(foundation::ServiceLocator::Find<ui::LoadingOverlay>().IsLoadingOverlayBeingShown());
    const auto again = groups.LeaveGroup(group);
    EXPECT_TRUE(again.Done());
    EXPECT_EQ(server.Calls(leave).size(), 1u);

    server.Heal();
    EXPECT_TRUE(Says("«خروج از گروه» انجام شد"));
    EXPECT_TRUE(left.await_resume().success);
}

TEST_F(LostAnswers, WhatIsKnownLateNotToBeDoneIsNoTroubleOfTheConnection) {
    auto& groups = GroupServerManager::Get();
    const int id = Result(groups.CreateGroup({"روباه‌ها", "", "1", {}}))->Id;
    practice::groups::Group group = Load(id);
    group.members.push_back({.id = 123});
    practice::groups::SaveGroup(server, group);
    server.Fail("POST /api/social/group/{id}/kick/", Fault::Parse("503 x1"));
    server.Fail("GET /api/social/group/{id}/", Fault::Parse("503"));
    const auto kicked = groups.KickMemberRole(id, 123);
    EXPECT_TRUE(RunUntil([&] { return Shows("جواب سرور نرسید"); }, 10));
    server.Heal();
    EXPECT_TRUE(Says("معلوم شد: انجام نشده"));
    EXPECT_FALSE(kicked.await_resume());
}

TEST_F(LostAnswers, AGiftThatIsToldLateIsTakenFromTheWalletOnce) {
    const int group = Result(GroupServerManager::Get().MyGroups())->front().Id;
    foundation::SetData<foundation::LastOpenedGroup>(group);
    server.players.Take(OwnId(), "gem", Amount("gem") - 5);  // what is left buys one gift
    ASSERT_TRUE(Result(rewards::RefreshWalletAndHud()));
    Settle(3);
    foundation::Popups().CloseAllPopups();  // a new player's welcome
    OpenDonations();
    ASSERT_TRUE(RunUntil([&] { return Has("BuyBtn"); }));
    server.Fail("POST /api/social/group/donation/{id}/donate/", Fault::Parse("drop x1"));
    server.Fail("GET /api/social/group/{id}/donation/history/", Fault::Parse("late 15"));
    Tap("۵");
    Tap("بله");
    EXPECT_TRUE(RunUntil([&] { return Shows("جواب سرور نرسید"); }));
    EXPECT_TRUE(Result(rewards::RefreshWalletAndHud())) << "as other pages do meanwhile";
    EXPECT_EQ(Amount("gem"), 0);

    server.Heal();
    EXPECT_TRUE(Says("خرید با موفقیت"));
    Settle(2);
    EXPECT_FALSE(foundation::Popups().GetPopup<ui::Popup_Message>()) << "nobody lacks gems for what is paid";
}

}  // namespace
