#include "test/social/clans/clans_test.h"

#include "account/user/own_clan_tag.h"
#include "foundation/util/utility.h"
#include "rewards/result/wallet_refresh.h"
#include "social/clans/server/clan_data_adapter.h"
#include "social/clans/server/clan_notification_action_factory.h"
#include "test/support/start_test.h"
#include "ui/texts/message_popup_texts.h"

namespace social::clans {
namespace {

using namespace std::chrono_literals;
using enum ClanMemberAdditionPolicy;
using engine::Json;
using practice::Fault;
using std::chrono::days;

const std::string kNoConnection = ClanActionFailureResult::kConnectionError;

class ClanActionsTest : public test::ClansTest {
protected:
    static std::optional<Clan>& Held() { return Container<ClanContainer>().RetrieveClan(); }
    static ClanMainData MainData() { return ClanDataGenerator::GenerateClanMainData().value(); }

    std::string Create(const std::string& name, int taps = 1) {
        const auto avatar = foundation::ServiceLocator::Find<ClanAssetManager>().GetInitialAssets().at(2);
        return OutcomeOf<ClanCreationSucceedNotifier, ClanCreationFailureNotifier>([&] {
            for (int tap = 0; tap < taps; ++tap)
                Actor<ClanCreator>().CreateClan({.clanName = name, .clanCosmeticModel = {{avatar}}}, RequestOnlyPolicy);
        });
    }
    std::string Join(int clan, ClanMemberAdditionPolicy policy) {
        return OutcomeOf<ClanJoinSucceedNotifier, ClanJoinFailureNotifier>(
            [&] { Actor<ClanJoiner>().JoinClan(clan, policy); });
    }
    std::string Leave() {
        return OutcomeOf<ClanLeaveSucceedNotifier, ClanLeaveFailureNotifier>([] { Actor<ClanLeaver>().LeaveClan(); });
    }
    std::string Accept(int request, int player = 123) {
        return OutcomeOf<ClanAcceptJoinRequestSucceedNotifier, ClanAcceptJoinRequestFailureNotifier>(
            [&] { Actor<ClanJoinRequestAcceptor>().AcceptJoinRequest(request, player); });
    }
    std::string Decline(int request) {
        return OutcomeOf<ClanDeclineJoinRequestSucceedNotifier, ClanDeclineJoinRequestFailureNotifier>(
            [&] { Actor<ClanJoinRequestDecliner>().DeclineJoinRequest(request); });
    }
    std::string Kick(int member) {
        return OutcomeOf<ClanKickMemberSucceedNotifier, ClanKickMemberFailureNotifier>(
            [&] { Actor<ClanMemberKicker>().KickMember({.id = member}); });
    }
    std::string Transfer(int member) {
        return OutcomeOf<ClanMemberTransferOwnershipSucceedNotifier, ClanMemberTransferOwnershipFailureNotifier>(
            [&] { Actor<ClanOwnershipTransferor>().TransferOwnership(member); });
    }
    std::string Disband() {
        return OutcomeOf<ClanDisbandSucceedNotifier, ClanDisbandFailureNotifier>(
            [] { Actor<ClanDisbander>().DisbandClan(); });
    }
    std::string Rename(const std::string& name) {
        return OutcomeOf<ClanNameEditionSucceedNotifier, ClanNameEditionFailureNotifier>(
            [&] { Actor<ClanNameEditor>().ChangeClanName(name); });
    }
    std::string ChangeAvatar(int asset) {
        return OutcomeOf<ClanCosmeticEditionSucceedNotifier, ClanCosmeticEditionFailureNotifier>(
            [&] { Actor<ClanCosmeticEditor>().ChangeClanCosmetic({.id = asset}); });
    }
    std::string ChangePolicy(ClanMemberAdditionPolicy policy) {
        return OutcomeOf<ClanChangeMemberAdditionPolicySucceedNotifier, ClanChangeMemberAdditionPolicyFailureNotifier>(
            [&] { Actor<ClanMemberAdditionPolicyChanger>().ChangePolicy(policy); });
    }
    std::string Submit(const std::string& tag) {
        return OutcomeOf<ClanSubmitTagSucceedNotifier, ClanSubmitTagFailureNotifier>(
            [&] { Actor<ClanTagSubmitter>().SubmitTag(tag); });
    }
    std::string Extend() {
        return OutcomeOf<ClanExtendTagSucceedNotifier, ClanExtendTagFailureNotifier>(
            [] { Actor<ClanTagExtender>().ExtendTag(Container<ClanTagContainer>().GetTagExtensionDuration()); });
    }
    std::string Renew() {
        return OutcomeOf<ClanRenewTagSucceedNotifier, ClanRenewTagFailureNotifier>(
            [] { Actor<ClanTagRenewer>().RenewTag(); });
    }
    std::string Relinquish() {
        return OutcomeOf<ClanRelinquishTagSucceedNotifier, ClanRelinquishTagFailureNotifier>(
            [] { Actor<ClanTagRelinquisher>().RelinquishTag(); });
    }
    std::vector<ClanTagData> ReleasedTags(const std::string& search) {
        return Await(ReleasedTagsGetterRequester::RequestToGetReleasedTags(search, 1)).responseData.value().data;
    }
    Json Badge() { return server.players.Card(OwnId())["clan"]; }
};

// Loading

TEST_F(ClanActionsTest, OnlyARefusalWithAReasonMeansThatThereIsNoClan) {
    EXPECT_EQ(Load(), ClanLoadResult::NoClan);
    FoundClan();
    EXPECT_EQ(std::exchange(clanStates, {}), (std::vector{false, true}));
    ASSERT_EQ(Submit("YAR"), "SubmitTagSucceed");

    for (const char* step : {"inventory", "me", "requests", "tag"})
        for (const char* fault : {"drop", "garbage", "503", "429", "404"}) {
            SCOPED_TRACE(std::string(step) + " " + fault);
            server.Fail("GET /v1/api/clan/" + std::string(step) + "/", Fault::Parse(fault));
            EXPECT_EQ(Load(), ClanLoadResult::Failed);
            EXPECT_EQ(MainData().clanJoinRequests.size(), 2u);
            EXPECT_EQ(MainData().tagState, TagState::ActiveTag);
            server.Heal();
        }
    server.Fail("GET /v1/api/clan/me/", Fault::Parse("late 20"));
    EXPECT_EQ(Load(), ClanLoadResult::Failed);
    EXPECT_EQ(std::ranges::count(clanStates, false), 0);
    TakeErrors();  // the garbage is logged

    server.Heal();
    server.Fail("GET /v1/api/clan/notifications/", Fault::Parse("500"));
    EXPECT_EQ(Load(), ClanLoadResult::Loaded);

    Book().RemoveMember(Book().MembershipOf(OwnId())->id);
    EXPECT_EQ(Load(), ClanLoadResult::NoClan);
    EXPECT_FALSE(Held() || Container<ClanTagContainer>().IsThereAnyTag());
    EXPECT_EQ(Container<UserMembershipContainer>().Retrieve()->userModel.id, OwnId());
}

TEST_F(ClanActionsTest, ASlowLoadDoesNotUndoALaterOne) {
    FoundClan();
    server.Fail("GET /v1/api/clan/tag/", Fault::Parse("late 3 x1"));
    const auto slow = ClanDataGetterRequesterService::Get().LoadClan();
    test::RunFor(1);
    ASSERT_EQ(Disband(), "ClanDisbandSucceed");
    EXPECT_EQ(Load(), ClanLoadResult::NoClan);
    Await(slow);
    EXPECT_FALSE(Held());
}

TEST_F(ClanActionsTest, TheBaseDataAreCachedAndMadeUpForWhenTheStartFailed) {
    const std::string call = "GET /v1/api/clan/tag/type/";
    Load();
    Restart();
    ASSERT_TRUE(ComesHome());
    Load();
    EXPECT_EQ(server.Calls(call).size(), 1u);
    EXPECT_EQ(Container<CostContainer>().RetrieveCosts().size(), 8u);
    EXPECT_FALSE(UIData<CancelTagUIDataContainer>().GetUIData()->InfoText.empty());

    server.Change("clan_rules.json", "tag_types.1.cost.amount", 175);
    server.Fail(call, Fault::Parse("500"));
    Restart();
    ASSERT_TRUE(ComesHome());
    test::RunFor(4);
    FoundClan();
    EXPECT_EQ(Submit("YAR"), kNoConnection);
    server.Heal();
    Load();
    EXPECT_EQ(Container<CostContainer>().RetrieveCosts().size(), 8u);
    EXPECT_EQ(Container<CostContainer>().RetrieveCost(CostKind::SubmitThreeLetterClanTagCost)->amount, 175);
}

TEST_F(ClanActionsTest, TheClanEndsWithTheAccount) {
    FoundClan();
    foundation::EndAccount();
    EXPECT_FALSE(Setuper<ClanMainClanDataSetupper>().Setup());
    EXPECT_EQ(Container<JoinRequestsContainer>().GetAllRequestsCount(), 0);
    EXPECT_EQ(Container<UserMembershipContainer>().Role(), ClanRole::NoneRole);
}

// Founding, joining and managing

TEST_F(ClanActionsTest, FoundingCostsOnceAndOnlyWhenItSucceeds) {
    Load();
    EXPECT_EQ(Create(""), "ClanNameIsEmptyError");
    EXPECT_EQ(Create("ab"), "نام اتحاد باید ۳ تا ۲۰ حرف باشد");
    EXPECT_EQ(Create("سیمرغ"), "اتحادی با این نام وجود دارد");
    EXPECT_EQ(CoinsOnDevice(), 500);

    EXPECT_EQ(Create("یاران", 2), "ClanCreationSucceed");
    EXPECT_EQ(CoinsOnDevice(), 300);
    EXPECT_EQ(CoinsOnServer(), 300);
    EXPECT_EQ(MainData().userClanRole, ClanRole::Leader);

    Load();
    EXPECT_EQ(Held()->clanCosmeticModel.FetchClanAsset()->name, "lion");
    EXPECT_EQ(MainData().totalNumberOfJoinRequests, 2);
    EXPECT_EQ(Create("دومی"), "AlreadyHasClanError");
    EXPECT_EQ(CoinsOnServer(), 300);
}

TEST_F(ClanActionsTest, AClanThatIsPaidForIsASuccessWithoutItsAvatar) {
    Load();
    server.Fail("POST /v1/api/clan/inventory/{id}/set/", Fault::Parse("500"));
    EXPECT_EQ(Create("یاران"), "ClanCreationSucceed");
}

TEST_F(ClanActionsTest, JoiningFollowsThePolicy) {
    Load();
    EXPECT_EQ(Join(kClosedClan, CloseToJoinPolicy), "ClanIsClosedToJoinError");
    EXPECT_EQ(Join(kClosedClan, AddEveryonePolicy), "ClanIsClosedToJoinError");
    EXPECT_EQ(Join(kClosedClan, RequestOnlyPolicy), "ClanIsFullError");
    EXPECT_EQ(Join(kOpenClan, AddEveryonePolicy), "JoinedToClanSucceed");
    EXPECT_EQ(Join(kOpenClan, AddEveryonePolicy), "AlreadyHasClanError");
    EXPECT_EQ(Join(kRequestOnlyClan, RequestOnlyPolicy), "AlreadyHasClanError");
    Load();
    EXPECT_EQ(MainData().clanActionsHistory.at(0).actor->userModel.id, OwnId());
    EXPECT_EQ(Badge(), (Json{{"id", kOpenClan}, {"tag", "ALB"}, {"role", "member"}}));
    EXPECT_EQ(Leave(), "ClanLeaveSucceed");
    EXPECT_FALSE(Held());

    server.Change("clan_rules.json", "clan_type.max_member_count", 6);
    EXPECT_EQ(Join(kOpenClan, AddEveryonePolicy), "ClanIsFullError");
    EXPECT_EQ(Join(kRequestOnlyClan, RequestOnlyPolicy), "JoinRequestSentSucceeded");
    EXPECT_EQ(Load(), ClanLoadResult::NoClan);
    Pass(10s);
    EXPECT_EQ(Load(), ClanLoadResult::Loaded);
}

TEST_F(ClanActionsTest, AMemberMayDoNothingButLeave) {
    Book().AddMember(kRequestOnlyClan, OwnId());
    Book().AddRequest(kRequestOnlyClan, 123);
    const int request = int(Book().Requests().at(0).id);
    Load();
    const int other = Held()->members.at(1).id;
    EXPECT_TRUE(MainData().clanJoinRequests.empty());
    for (const auto& outcome :
         {Accept(request), Decline(request), Kick(other), Submit("YAR"), Extend(), Renew(), Relinquish()})
        EXPECT_EQ(outcome, "PlayerPermissionDeniedError");
    for (const auto& outcome :
         {Transfer(other), Disband(), Rename("تازه"), ChangeAvatar(2), ChangePolicy(AddEveryonePolicy)})
        EXPECT_EQ(outcome, "PlayerPermissionDeniedError");
    EXPECT_EQ(CoinsOnServer(), 500);
    EXPECT_EQ(CoinsOnDevice(), 500);

    using enum ClanActionFeasibilityCheckerResult;
    EXPECT_EQ(Actor<ClanLeaver>().CheckClanActionExecutionFeasibility(), ClanActionPermittedResult);
    EXPECT_EQ(Actor<ClanNameEditor>().CheckClanActionExecutionFeasibility(), PlayerDoesNotHavePermissionResult);
}

TEST_F(ClanActionsTest, ALeaderManagesTheMembers) {
    FoundClan();
    const auto requests = MainData().clanJoinRequests;
    Book().AddMember(kOpenClan, requests.at(1).userModel.id);
    EXPECT_EQ(Accept(requests[1].id, requests[1].userModel.id), "OtherUserAlreadyHasClanError");
    EXPECT_EQ(Decline(requests[1].id), "done");
    server.Change("clan_rules.json", "clan_type.max_member_count", 2);
    EXPECT_EQ(Accept(requests[0].id), "ClanIsFullError");
    EXPECT_EQ(Kick(int(Book().MembersOf(kOpenClan).at(1).id)), "او دیگر عضو اتحاد نیست");
    EXPECT_EQ(Kick(Held()->members.at(1).id), "KickMemberSucceed");
    EXPECT_EQ(Leave(), "LastMemberInClanError");
    EXPECT_EQ(Accept(requests[0].id), "done");
    EXPECT_TRUE(MainData().clanJoinRequests.empty());
    EXPECT_EQ(Leave(), "LeaderLeaveError");

    EXPECT_EQ(Transfer(Held()->members.at(1).id), "OwnerTransferSucceed");
    EXPECT_EQ(Held()->members[0].clanRole, ClanRole::NormalMember);
    EXPECT_EQ(Held()->members[1].clanRole, ClanRole::Leader);

    Load();
    std::vector<ClanActionKind> history;
    for (const auto& action : MainData().clanActionsHistory)
        history.push_back(action.kind);
    using enum ClanActionKind;
    EXPECT_EQ(history, (std::vector{OwnershipTrensferredClanAction, AcceptJoinClanRequestAction, KickMemberClanAction,
                                    DeclineJoinClanRequestAction}));
    EXPECT_EQ(Leave(), "ClanLeaveSucceed");
}

TEST_F(ClanActionsTest, ALeaderEditsTheClan) {
    FoundClan();
    EXPECT_EQ(Rename("سیمرغ"), "اتحادی با این نام وجود دارد");
    EXPECT_EQ(Rename("همراهان"), "done");
    EXPECT_EQ(CoinsOnServer(), 450);
    EXPECT_EQ(ChangeAvatar(999), kNoConnection);
    EXPECT_EQ(ChangeAvatar(5), "done");
    EXPECT_EQ(ChangePolicy(CloseToJoinPolicy), "done");
    for (const char* from : {"the actors", "the server"}) {
        const ClanData clan = ClanDataGenerator::GenerateEditClanData()->clanData;
        EXPECT_EQ(clan.name.name, "همراهان") << from;
        EXPECT_EQ(clan.cosmetics.FetchClanAsset()->id, 5) << from;
        EXPECT_EQ(clan.policy.memberAdditionPolicy, CloseToJoinPolicy) << from;
        Load();
    }
    server.players.Take(OwnId(), "coin", 440);
    EXPECT_EQ(Rename("دیگران"), "NotEnoughCreditError");
}

// Tags

TEST_F(ClanActionsTest, ATagIsBoughtExtendedAndGivenUp) {
    FoundClan();
    EXPECT_EQ(Extend(), "TagIDIsEmptyError");
    EXPECT_EQ(Submit("ABCD"), "IncorrectTagCharacterCountError");
    EXPECT_EQ(Submit("AB"), "NotEnoughCreditError");
    EXPECT_EQ(Submit("alb"), "این تگ را اتحاد دیگری گرفته است");
    EXPECT_EQ(Submit("سام"), "تگ فقط از حروف و رقم‌های انگلیسی ساخته می‌شود");
    EXPECT_EQ(CoinsOnDevice(), 500);

    EXPECT_EQ(Submit("owl"), "SubmitTagSucceed");
    EXPECT_TRUE(ReleasedTags("OWL").empty());
    EXPECT_EQ(Submit("YAR"), "AlreadyHasTagError");
    EXPECT_EQ(Badge()["role"], Json("owner"));
    for (int times = 0; times < 3; ++times)
        EXPECT_EQ(Extend(), "TagExtensionSucceed");
    EXPECT_EQ(Extend(), "TagExtensionExceededError");
    EXPECT_EQ(CoinsOnDevice(), 170);
    EXPECT_EQ(CoinsOnServer(), 170);

    EXPECT_EQ(Relinquish(), "TagRelinquishSucceed");
    EXPECT_EQ(MainData().tagState, TagState::NoneTag);
    EXPECT_EQ(ReleasedTags("ow").at(0).tagName, "OWL");
    EXPECT_TRUE(Badge().IsNull());
}

TEST_F(ClanActionsTest, ATwoLetterTagIsExtendedByItsOwnDuration) {
    const auto clan = FoundClan();
    Book().Save(practice::ClanTagRecord{0, clan, "AB", Book().NowSeconds() + 3600});
    Load();
    EXPECT_EQ(ClanDataGenerator::GenerateClanExtendTagData()->tagExtensionDuration, days(15));
    EXPECT_EQ(Extend(), "TagExtensionSucceed");
    EXPECT_EQ(MainData().clanData.tag->tagExpirationDate, ClanDataAdapter::TimeOf(Book().TagOf(clan)->expiration));
}

TEST_F(ClanActionsTest, ATagRunsOutAndIsReleasedUnlessItIsRenewed) {
    FoundClan();
    Submit("YAR");
    Pass(days(26));
    Load();
    EXPECT_EQ(MainData().tagState, TagState::CloseToDeadline);
    Pass(days(5));
    Load();
    EXPECT_EQ(MainData().tagState, TagState::InPenaltyTime);
    EXPECT_EQ(MainData().clanActionsHistory.at(0).kind, ClanActionKind::TagExpiredClanAction);
    EXPECT_TRUE(Badge().IsNull());

    const int price = ClanDataGenerator::GenerateClanExtendTagData()->cost->amount;
    server.players.Take(OwnId(), "coin", CoinsOnServer() - price + 1);
    EXPECT_EQ(Renew(), "NotEnoughCreditError");
    server.players.Give(OwnId(), "coin", 1);
    EXPECT_EQ(Renew(), "TagRenewSucceed") << "for the price that was shown";
    Load();
    EXPECT_EQ(MainData().tagState, TagState::ActiveTag);

    for (int times = 0; times < 2; ++times) {  // in steps that the sign-in outlasts
        Pass(days(17));
        EXPECT_EQ(Load(), ClanLoadResult::Loaded);
    }
    EXPECT_FALSE(MainData().clanData.tag);
    EXPECT_EQ(ReleasedTags("YAR").size(), 1u);
}

TEST_F(ClanActionsTest, TheProfileKnowsAHiddenTagBeforeTheClanIsLoaded) {
    Book().AddMember(kOpenClan, OwnId());
    ASSERT_TRUE(Await(foundation::ServiceLocator::Find<account::OwnClanTagPort>().ChangeAppearanceStatus(true)));
    EXPECT_TRUE(Badge().IsNull());

    Restart();
    ASSERT_TRUE(ComesHome());
    std::optional<account::UserTag> shown;
    auto& port = foundation::ServiceLocator::Find<account::OwnClanTagPort>();
    port.tagLoaded.Add(&Root(), [&](auto tag) { shown = tag; });
    port.RequestTag();
    ASSERT_TRUE(RunUntil([&] { return shown.has_value(); }));
    EXPECT_EQ(shown->tagName, "ALB");
    EXPECT_TRUE(shown->isHidden);
}

// Lost answers

TEST_F(ClanActionsTest, WhatWasDoneIsASuccessAndIsPaidOnceThoughItsAnswerIsLost) {
    patience = 40;
    Load();
    const auto lost = [this](const std::string& route, const std::string& fault, auto act) {
        server.Fail("POST /v1/api/clan/" + route, Fault::Parse(fault + " x1"));
        return act();
    };
    for (const std::string fault : {"drop", "garbage", "late 20"}) {
        SCOPED_TRACE(fault);
        server.players.Give(OwnId(), "coin", 1000);
        Await(rewards::RefreshWalletAndHud());
        const auto coins = CoinsOnServer();
        EXPECT_EQ(lost("", fault, [&] { return Create("یاران"); }), "ClanCreationSucceed");
        EXPECT_EQ(CoinsOnServer(), coins - 200);
        EXPECT_EQ(lost("{id}/change_name/", fault, [&] { return Rename("همراهان"); }), "done");
        EXPECT_EQ(lost("inventory/{id}/set/", fault, [&] { return ChangeAvatar(5); }), "done");
        EXPECT_EQ(lost("{id}/change_join_state/", fault, [&] { return ChangePolicy(CloseToJoinPolicy); }), "done");
        EXPECT_EQ(lost("tag/buy/", fault, [&] { return Submit("yar"); }), "SubmitTagSucceed");
        EXPECT_EQ(lost("tag/{id}/extend/", fault, [&] { return Extend(); }), "TagExtensionSucceed");
        EXPECT_EQ(CoinsOnServer(), coins - 200 - 50 - 150 - 60);
        EXPECT_EQ(CoinsOnDevice(), CoinsOnServer());
        EXPECT_EQ(lost("tag/{id}/relinquish/", fault, [&] { return Relinquish(); }), "TagRelinquishSucceed");

        const auto clan = Held()->id;
        for (const int player : {127, 132, 123})
            Book().AddRequest(clan, player);
        Load();
        const auto requests = MainData().clanJoinRequests;
        const auto accept = [&](const ClanJoinRequest& request) { return Accept(request.id, request.userModel.id); };
        EXPECT_EQ(lost("requests/{id}/accept/", fault, [&] { return accept(requests.at(0)); }), "done");
        EXPECT_EQ(accept(requests.at(1)), "done");
        EXPECT_EQ(lost("requests/{id}/decline/", fault, [&] { return Decline(requests.at(2).id); }), "done");
        EXPECT_EQ(Held()->members.size(), 3u);
        EXPECT_EQ(lost("member/{id}/kick/", fault, [&] { return Kick(Held()->members.at(1).id); }),
                  "KickMemberSucceed");
        EXPECT_EQ(lost("{id}/transfer_ownership/", fault, [&] { return Transfer(Held()->members.at(1).id); }),
                  "OwnerTransferSucceed");
        EXPECT_EQ(lost("{id}/leave/", fault, [&] { return Leave(); }), "ClanLeaveSucceed");

        EXPECT_EQ(lost("{id}/join/", fault, [&] { return Join(kOpenClan, AddEveryonePolicy); }), "JoinedToClanSucceed");
        Load();
        EXPECT_EQ(Leave(), "ClanLeaveSucceed");
        EXPECT_EQ(Create("آخرین"), "ClanCreationSucceed");
        EXPECT_EQ(lost("{id}/disband/", fault, [&] { return Disband(); }), "ClanDisbandSucceed");
        EXPECT_EQ(lost("{id}/join_request/", fault, [&] { return Join(kRequestOnlyClan, RequestOnlyPolicy); }),
                  "JoinRequestSentSucceeded");
        test::RunFor(10);  // the clan lets the player in
        Book().RemoveMember(Book().MembershipOf(OwnId())->id);
        Book().Disband(clan);
    }
    TakeErrors();  // the garbage is logged
}

TEST_F(ClanActionsTest, WhatNeverReachedTheServerIsNotDoneAndCostsNothing) {
    FoundClan();
    patience = 40;
    server.Fail("POST /v1/api/clan/member/{id}/kick/", Fault::Parse("503 maintenance_mode"));
    const std::string unavailable = ui::MessagePopupTitleAndContentContainer::message_ServerNotAvailable;
    EXPECT_EQ(Kick(Held()->members.at(1).id), unavailable) << "it is no question of rights";
    server.Fail("POST /v1/api/clan/{id}/change_name/", Fault::Parse("503 maintenance_mode x1"));
    EXPECT_EQ(Rename("همراهان"), unavailable);
    EXPECT_EQ(CoinsOnServer(), 500);
    server.network.SetOnline(false);
    EXPECT_EQ(Submit("YAR"), std::string(ui::MessagePopupTitleAndContentContainer::message_FailedToConnectToServer));
    server.network.SetOnline(true);
    test::RunFor(2);
    EXPECT_EQ(Rename("همراهان"), "done");
    EXPECT_EQ(CoinsOnServer(), 450);
}

// Lists

TEST_F(ClanActionsTest, ListsComeInPagesAndDropLateOnes) {
    std::vector<LoadedPage<ClanData>> pages;
    Propagator<SearchedClansDataPropagator>().Register(&Root(), [&](const auto& page) { pages.push_back(page); });
    const auto search = [&](const std::string& text, int page) {
        pages.clear();
        Setuper<SearchedClanDataSetupper>().Setup(text, page);
        RunUntil([&] { return !pages.empty(); });
        return pages.at(0);
    };
    EXPECT_EQ(search("", 1)->nextPageNumber, 2);
    EXPECT_EQ(search("", 2)->nextPageNumber, std::nullopt);
    EXPECT_TRUE(search("a&page=2", 1)->data.empty());

    server.Fail("GET /v1/api/clan/", Fault::Parse("late 1 x1"));
    Setuper<SearchedClanDataSetupper>().Setup("", 2);
    const ClanData found = search("نادری", 1)->data.at(0);
    test::RunFor(1.5);
    EXPECT_EQ(pages.size(), 1u);
    EXPECT_EQ(found.members->members.size(), 4u);
    EXPECT_EQ(found.members->maxMembersCapacity, 20);
    EXPECT_EQ(found.cosmetics.FetchClanAsset()->name, "coffee");

    const auto whole = Await(OthersClanGetterRequester::RequestToGetOthersClan(found.identification.id));
    const auto& members = whole.responseData->members->members;
    EXPECT_EQ(members.at(0).userModel.tag->tagCosmetic.top, account::TagTopAsset::Crown);
    EXPECT_EQ(members.at(1).userModel.tag->tagCosmetic.top, account::TagTopAsset::None);

    server.Fail("GET /v1/api/clan/", Fault::Parse("500"));
    EXPECT_FALSE(search("", 1));
}

// Rules that need no server

class ClanRulesTest : public test::GameTest {};

TEST_F(ClanRulesTest, TheTagStateChangesExactlyAtItsBoundaries) {
    const TagRules rules{.reacquiringOpportunityDuration = days(1), .daysBeforeTagExpirationToShowAlarm = 3};
    const std::pair<TimeSpan, TagState> cases[] = {
        {days(3) + 1ms, TagState::ActiveTag},     {days(3), TagState::CloseToDeadline},
        {1ms, TagState::CloseToDeadline},         {0ms, TagState::InPenaltyTime},
        {1ms - days(1), TagState::InPenaltyTime}, {-days(1), TagState::NoneTag},
    };
    for (const auto& [left, state] : cases)
        EXPECT_EQ(ClanDataGenerator::GenerateTagState(ClanTag{.expirationTime = ClanTimeNow() + left}, rules), state)
            << left.count();
}

TEST_F(ClanRulesTest, ATagGoesByTheServersClock) {
    const DateTime serverNow = ClanTimeNow() - days(31);
    foundation::Utility::SetServerTime(
        std::chrono::duration_cast<std::chrono::seconds>(serverNow.time_since_epoch()).count());
    const ClanTag tag{.expirationTime = serverNow + days(10)};
    EXPECT_EQ(ClanDataGenerator::GenerateTagState(tag, {.daysBeforeTagExpirationToShowAlarm = 3}), TagState::ActiveTag);
}

TEST_F(ClanRulesTest, WhatIsNotUsedYetIsReadAndBreaksNothing) {
    const auto clan = engine::FromJson<ClanDto>(Json::Parse(
        R"({"id": 7, "name": "Yaran", "clan_type": {}, "min_xp": "40", "user_role": "owner", "description": null})"));
    EXPECT_EQ(clan.Name + clan.UserRole + clan.Description, "Yaranowner");
    EXPECT_EQ(clan.MinXp, 40);

    const auto tag = engine::FromJson<ReleasedTagDto>(
        Json::Parse(R"({"id": 3, "tag": "OWL", "status": "released", "tag_type": {"characters_count": 3}})"));
    EXPECT_EQ(tag.Tag + tag.Status, "OWLreleased");
    EXPECT_EQ(tag.TagType.CharactersCount, 3);

    const auto notice = engine::FromJson<NotificationDto>(
        Json::Parse(R"({"id": 9, "metadata": {"clan_join_state": "open", "asset": {"name": "owl", "config": [1]}}})"));
    EXPECT_EQ(notice.Metadata.ClanJoinState + notice.Metadata.Asset.Name, "openowl");

    const auto levels = engine::Make<ClanLevelContainer>();
    levels->Initialize(ClanLevelContainer::AbilitiesByLevel{{2, {{30}}}});
    EXPECT_EQ(levels->RetrieveClanAbilities().at(2).at(0).capacity, 30);
    EXPECT_FALSE(levels->RetrieveCurrentLevel());
}

TEST_F(ClanRulesTest, ANotificationNeedsAKnownTypeAndItsPlayers) {
    const Json sara{{"profile_name", "Sara"}};
    const auto create = [](const char* type, const Json& initiator, const Json& target) {
        return ClanNotificationActionFactory::Create(type, initiator, target, 86400, INT64_MAX);
    };
    EXPECT_TRUE(create("tag_expired", Json(), Json()));
    EXPECT_TRUE(create("user_promoted", sara, Json()));
    EXPECT_FALSE(create("user_kicked", sara, Json()));
    EXPECT_FALSE(create("user_joined", 7, Json()));
    EXPECT_FALSE(create("User_Joined", sara, Json()));

    const auto extended = create("tag_extended", sara, Json());
    EXPECT_EQ(extended->actor->userModel.profile->name, "Sara");
    EXPECT_EQ(extended->extendDuration, days(1));
    EXPECT_EQ(extended->executionDateTime, kLatestTime);
}

}  // namespace
}  // namespace social::clans
