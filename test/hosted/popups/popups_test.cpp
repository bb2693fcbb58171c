#include "foundation/analytics/micro_events.h"
#include "foundation/services/game_events.h"
#include "hosted/chat/message_presenter.h"
#include "hosted/chat/popup_friendly_chat.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/godmode/god_panel.h"
#include "hosted/godmode/god_ratings.h"
#include "hosted/popups/night_reports.h"
#include "hosted/popups/popup_cancel_match_survey.h"
#include "hosted/popups/popup_guess_role.h"
#include "hosted/popups/popup_last_move.h"
#include "hosted/popups/popup_match_result.h"
#include "hosted/popups/popup_moderator.h"
#include "hosted/popups/popup_night_dialogue.h"
#include "hosted/popups/popup_random_exit.h"
#include "hosted/popups/popup_sticker.h"
#include "hosted/wire/relay_wire.h"
#include "matchside/reports/report_manager.h"
#include "test/support/hosted_table_test.h"
#include "ui/toasts/toast_controller.h"

namespace test {
namespace {

using namespace hosted;
using foundation::Data;
using foundation::ServiceLocator;

struct HostedPopupsTest : HostedTableTest {
    HostedPopupsTest() {
        ServiceLocator::Register(engine::Make<matchside::ReportManager>());
        using enum matchside::ReportCode;
        ServiceLocator::Find<matchside::ReportManager>().SetReasonList(
            {{.id = 2, .title = "توهین", .code = Insult},
             {.id = 6, .title = "اطلاق نقش", .code = RoleExpose},
             {.id = 11, .title = "داوری ناعادلانه", .code = UnfairJudgement}});
    }
    void PlayToFirstSpeech() {
        ASSERT_TRUE(PlayUntil(
            [&] { return Model().State() == GameStates::DaySpeaking && Manager().timer->RemainTime() > 35; }));
    }
    template <class T> bool IsOpen() { return popups->GetPopup<T>() != nullptr; }
    engine::Callback<void()> Count() {
        return {owner.get(), [this] { ++calls; }};
    }

    engine::Own<engine::Object> owner = engine::Make<engine::Object>();
    int calls = 0;
};

/// The roles are dealt, and the match stands still.
struct HostedPopups : HostedPopupsTest {
    HostedPopups() {
        SitDown(3);
        PlayToFirstSpeech();
        Model().commandInvoker->Retire();
        Manager().SetTimeoutCallbackFunction([] {});
        Manager().JustStopTimer(true);
        Manager().timer->StopHostTimer();
    }
    void AskForSeat(NightActionState state) {
        Model().ports.selection->WaitForSelectPlayer({state, PlayerSelectorType::Heal, {2, 3}, {0, 10}},
                                                     {owner.get(), [this](int seat) { answers.push_back(seat); }});
        Settle();
    }
    SeatIds answers;
};

TEST_F(HostedPopups, TheNightDialogueConfirmsOnlyAChosenSeatAndLetsTapsReachTheTable) {
    AskForSeat(NightActionState::Doctor);
    EXPECT_FALSE(world.Root().Named("Answer_1")->Find<engine::Button>()->interactable);
    EXPECT_TRUE(Shows(engine::Texts::Get("match_roles.hint.choose")));
    Picture("hosted_night_dialogue_open");
    Seat(2).OnSelect();
    Settle();
    EXPECT_TRUE(Shows(engine::Texts::Get("match_roles.hint.confirm")));
    Picture("hosted_night_dialogue");
    Tap("Answer_1");
    Settle();
    EXPECT_EQ(answers, SeatIds{2});
    EXPECT_FALSE(IsOpen<Popup_NightDialogue>());
    EXPECT_FALSE(Manager().GetNode().Named("FooterDiscard")->Active());
}

TEST_F(HostedPopups, TheNightDialogueEndsWithItsPhase) {
    AskForSeat(NightActionState::Detective);
    PressBack();
    EXPECT_TRUE(IsOpen<Popup_NightDialogue>());
    RunFor(10);
    EXPECT_FALSE(IsOpen<Popup_NightDialogue>());
    EXPECT_EQ(answers, SeatIds{kNobody});

    AskForSeat(NightActionState::Detective);
    Manager().StartTimer({.time = {0, 30}});
    RunFor(1.5);
    EXPECT_FALSE(IsOpen<Popup_NightDialogue>());
}

TEST_F(HostedPopups, ARoleIsGuessedForTheChosenSeat) {
    std::optional<RoleList> guess;
    Model().ports.selection->WaitForGuessRole(
        {NightActionState::BeautifulMind, PlayerSelectorType::LastMove, {2}, {0, 30}},
        {RoleList::Doctor, RoleList::God, RoleList::Godfather, RoleList::Doctor},
        {owner.get(), [&](int, RoleList role) { guess = role; }});
    Settle();
    Seat(2).OnSelect();
    Settle();
    Tap("Answer_1");
    Picture("hosted_guess_role");
    EXPECT_TRUE(Shows("نقش بازیکن ۳"));
    EXPECT_FALSE(Has("Role_God"));
    Tap("Role_Godfather");
    EXPECT_EQ(guess, RoleList::Godfather);

    Manager().OpenGuessRolePopup({2, RoleList::Godfather}, false);
    Picture("hosted_guess_result");
    EXPECT_TRUE(Shows("اشتباه حدس زد"));
    RunFor(6);
    EXPECT_FALSE(IsOpen<Popup_GuessRoleResult>());
}

TEST_F(HostedPopups, TheNightLogOpensTheInquiryExactlyOnce) {
    for (bool tapsButton : {true, false}) {
        calls = 0;
        Open<Popup_NightEventsLog>().Setup({RoleList::Psychiatrist, RoleList::DieHard}, {2, 5}, 0, true, {7}, Count());
        Picture("hosted_night_log");
        EXPECT_TRUE(Shows("شماره ۳ و ۶ کشته"));
        EXPECT_TRUE(Shows("شماره ۱ سکوت"));
        if (tapsButton) Tap("Watch");
        EXPECT_EQ(calls, tapsButton ? 1 : 0);
        RunFor(8);
        EXPECT_EQ(calls, 1);
    }
    Open<Popup_NightEventsLog>().Setup({RoleList::Doctor}, {}, kNobody, false, {}, Count());
    Settle();
    EXPECT_TRUE(Shows("کسی کشته نشد"));
    EXPECT_FALSE(Shows("سکوت") || Shows("استعلام")) << "of roles that nobody has";
    EXPECT_FALSE(Has("Watch"));
    RunFor(8);
    EXPECT_EQ(calls, 1);
}

TEST_F(HostedPopups, TheInquiryListsRolesBySideOrSaysThatThereIsNone) {
    Manager().OnDiehardInquiry();
    Picture("hosted_no_inquiry");
    EXPECT_TRUE(Shows("هنوز استعلامی"));
    PressBack();
    auto& inquiry = Open<Popup_DiehardInquiry>();
    inquiry.Setup({RoleList::Doctor, RoleList::Mayor, RoleList::Godfather}, 2);
    RunFor(1);
    Picture("hosted_inquiry");
    EXPECT_EQ(inquiry.GetNode().At("Panel/Sides/Citizens").FindAll<RoleInquiryPresnter>().size(), 2u);
    EXPECT_EQ(inquiry.GetNode().At("Panel/Sides/Vavuz").FindAll<RoleInquiryPresnter>().size(), 1u);
    Manager().SetSpeakerOptionsActive({.currentSpeakerId = 3}, true);
    RunFor(1);
    EXPECT_TRUE(IsOpen<Popup_DiehardInquiry>());
    Manager().SetSpeakerOptionsActive({.currentSpeakerId = 0}, true);
    RunFor(1);
    EXPECT_FALSE(IsOpen<Popup_DiehardInquiry>()) << "the own turn's buttons lie below it";
    EXPECT_TRUE(Has("InquiryTip")) << "what was cut short can be read again";
}

TEST_F(HostedPopups, ALastMoveCardIsChosenOnceAndThenShown) {
    std::vector<LastMove> chosen;
    Model().ports.common->WaitForLastMoveCommand({LastMove::Vertigo, LastMove::RedCarpet, LastMove::Insomnia}, 0, true,
                                                 {0, 15},
                                                 {owner.get(), [&](LastMove card) { chosen.push_back(card); }});
    Picture("hosted_last_move");
    Tap("Card_2");
    EXPECT_EQ(chosen, std::vector{LastMove::RedCarpet});
    auto showing = Manager().ShowLastMoveResult({0, LastMove::RedCarpet});
    RunFor(3);
    Picture("hosted_last_move_shown");
    RunFor(8);
    EXPECT_TRUE(showing.Done());
    EXPECT_FALSE(IsOpen<Popup_LastMove>());
}

TEST_F(HostedPopups, TheReelStopsAtTheDrawnPlayerAndAlwaysReportsBack) {
    for (const SeatIds& tied : {SeatIds{4, 7}, {1, 2, 7, 8, 9}}) {
        calls = 0;
        Manager().SetupRandomExitPopup(tied, 7, Count());
        RunFor(20);
        Picture("hosted_reel");
        const auto portraits =
            popups->GetPopup<Popup_RandomExit>()->GetNode().FindAll<match::PlayerPortraitView>(false);
        auto* middle =
            std::ranges::min(portraits, {}, [](auto* one) { return std::abs(one->GetNode().rect.position.x); });
        EXPECT_NEAR(middle->GetNode().rect.position.x, 0, 1);
        EXPECT_EQ(middle->GetNode().Named("PlayerNumber")->Find<engine::Label>()->Text(), "۸");
        EXPECT_EQ(calls, 0);
        RunFor(5);
        EXPECT_EQ(calls, 1);
    }
    Manager().SetupRandomExitPopup({1, 2}, 2, Count());
    popups->CloseAllPopups();
    RunFor(30);
    EXPECT_EQ(calls, 2);
}

TEST_F(HostedPopups, TheNarratorClosesWhenTheMessageHasBeenRead) {
    const std::string twentyLetters(20, 'x');
    Open<Popup_Moderator>().Setup(
        {.message = twentyLetters, .content = ui::SingleSprite{engine::Sprite::Named("ghost")}}, Count());
    RunFor(2);
    Picture("hosted_narrator");
    EXPECT_TRUE(Shows(twentyLetters));
    RunFor(2.5);
    EXPECT_EQ(calls, 1);

    engine::Node& onTable = *Manager().vertigoStateObject;
    onTable.SetActive(true);
    Open<Popup_Moderator>().Setup({.message = twentyLetters, .content = ui::SingleTransform{&onTable}}, Count());
    RunFor(3);
    EXPECT_FALSE(onTable.ActiveSelf());
    RunFor(1.5);
    EXPECT_TRUE(onTable.ActiveSelf());
    EXPECT_EQ(calls, 2);
}

TEST_F(HostedPopups, ASentStickerComesFirstNextTime) {
    foundation::ReplaceData<foundation::StickerInventory>({"ghost", "laugh", "wink"});
    std::vector<std::string> sent;
    auto& stickers = Open<Popup_Sticker>();
    stickers.Setup({owner.get(), [&](const std::string& id) { sent.push_back(id); }}, Count());
    Picture("hosted_stickers");
    Tap("Sticker_angry");
    EXPECT_TRUE(sent.empty()) << "it can only be had from the shop";
    stickers.OnSendSticker("wink");
    stickers.OnSendSticker("wink");
    EXPECT_EQ(sent, std::vector<std::string>{"wink"});
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(Data<foundation::StickerInventory>(), (std::vector<std::string>{"wink", "ghost", "laugh"}));
}

TEST_F(HostedPopups, TheExtendedListReachesTheLastSticker) {
    foundation::ReplaceData<foundation::StickerInventory>(
        {"ghost", "laugh", "wink", "think", "liar", "shock", "angry", "cool", "clap", "rose"});
    Open<Popup_Sticker>().Setup([](const std::string&) {}, Count());
    Tap("ExtendButton");
    Picture("hosted_stickers_extended");
    engine::Pointer::Tap(*world.Root().Named("Sticker_rose"));
    EXPECT_EQ(Data<foundation::StickerInventory>().front(), "rose");
}

TEST_F(HostedPopupsTest, APublicWarningShowsItsCard) {
    SitDown(3, 10, /*asGod=*/true);
    PlayToFirstSpeech();
    Tap("Warning");
    Tap("PublicWarning");
    Picture("hosted_warning_card");
    EXPECT_TRUE(world.Find<WarnPresenter>()->GetNode().Find<engine::SkeletonGraphic>()->BoneAt("target"));
}

TEST_F(HostedPopups, TheBookOfRolesWrapsAround) {
    Model().roleCardController.shuffledRoleCards = {RoleList::Doctor, RoleList::Godfather, RoleList::Doctor};
    Manager().OpenRoleDescription(RoleList::Doctor);
    Picture("hosted_role_book");
    auto* title = popups->CurrentPopup()->GetNode().At("Panel/Title").Find<engine::Label>();
    const std::string first = title->Text();
    Tap("PreviousRoleButton");
    EXPECT_NE(title->Text(), first);
    Tap("NextRoleButton");
    EXPECT_EQ(title->Text(), first);
    for (int page = 0; page < 3; ++page)
        Tap("NextRoleButton");
    EXPECT_EQ(title->Text(), first) << "after the godfather and the game master";
}

TEST_F(HostedPopups, AWrongClaimOfAnExposedRoleIsThankedForAndUsesTheReasonUp) {
    foundation::SetData<foundation::ReportCooldownActivate>(true);
    foundation::SetData<foundation::ReportCooldownTime>(60);
    Manager().OnReport(3, 103, RoleList::Doctor);
    Settle();
    EXPECT_FALSE(Has("Reason_11"));
    Tap("Send");
    EXPECT_TRUE(Shows("را انتخاب کنید"));
    PressBack();
    Tap("Reason_6");
    Tap("Send");
    Tap("Role_Mayor");
    RunFor(2);
    EXPECT_TRUE(Shows("با تشکر"));
    const auto& reasons = ServiceLocator::Find<matchside::ReportManager>().CreateNewReport({3, 103});
    EXPECT_TRUE(reasons[0].canSelect);
    EXPECT_FALSE(reasons[1].canSelect);

    auto canReport = [&](int seat) {
        return Seat(seat).GetOption<PlayerReportOption>().GetNode().Find<engine::Button>()->interactable;
    };
    PressBack();
    Picture("hosted_report_cooldown");
    EXPECT_FALSE(canReport(3));
    EXPECT_TRUE(canReport(4));
    Seats().IntroducePlayers(Model().playerController.players, 0);  // as after a rejoin
    RunFor(5);
    EXPECT_FALSE(canReport(3));
    PlayUntil([&] { return canReport(3); }, 55);
    EXPECT_TRUE(canReport(3));
}

TEST_F(HostedPopups, APopupIsShownByItsClass) {
    auto& service = Manager().GetNode().Add<Show_PopupService>();
    service.Execute({&Popup_GodOverallScore::type});
    EXPECT_TRUE(IsOpen<Popup_GodOverallScore>());
}

TEST_F(HostedPopupsTest, OnlyAPlayerWhoIsInTheGameThrowsEmotes) {
    auto canThrow = [&] {
        return world.Root().Named("EmoteOption_4")->At("Button").Find<engine::Button>()->interactable;
    };
    SitDown(3);
    PlayToFirstSpeech();
    Settle();
    EXPECT_TRUE(canThrow());
    Model().playerController.AddSpectator(0);
    Model().ports.common->SetDead(0, true);
    Settle();
    EXPECT_FALSE(canThrow());

    SitDown(3, 10, /*asGod=*/true);
    PlayToFirstSpeech();
    Settle();
    EXPECT_FALSE(canThrow());
}

TEST_F(HostedPopups, APrefilledSurveyShowsTheVoteAndSendsWhatIsTickedNow) {
    foundation::ReplaceData<foundation::CancelMatchReasonIndex>({2, 6});
    std::optional<CancelMatchReportData> sent;
    ServiceLocator::Find<matchside::ReportManager>().CancelVoteCast.Add(
        owner.get(), [&](const CancelMatchReportData& vote) { sent = vote; });
    std::vector<std::string> counted;
    foundation::Listen<analytics::ReportReason>(
        owner.get(), [&](const analytics::ReportReason& event) { counted.push_back(event.CustomId); });
    Manager().OnCancelledMatchReport({4, {{2, {{5, 105}}}, {11, {{6, 106}}}}});
    Picture("hosted_cancel_prefilled");
    EXPECT_FALSE(Has("Accuse_1"));
    Tap("Accuse_6");
    Tap("Send");
    ASSERT_TRUE(sent);
    EXPECT_EQ(sent->reporter, 0);
    ASSERT_EQ(sent->reports.size(), 1u);
    EXPECT_TRUE(sent->reports.at(2).empty());
    EXPECT_EQ(counted, std::vector<std::string>{"Insult"});  // a reason counts without players too
    RunFor(1);
    Manager().OnCancelledMatchReport({});
    EXPECT_TRUE(IsOpen<Popup_CancelMatchSurveyReport>());
    Manager().OpenCancelMatchSurveyPopup();
    popups->CloseAllClosablePopup();
    RunFor(1);
    EXPECT_TRUE(IsOpen<Popup_CancelMatchSurvey>()) << "its answer would fall on the next vote's button";
    foundation::Raise(foundation::MatchFinished());
    RunFor(1);
    EXPECT_FALSE(IsOpen<Popup_CancelMatchSurvey>());
    EXPECT_FALSE(IsOpen<Popup_CancelMatchSurveyReport>());
}

TEST_F(HostedPopups, ANoticeComesOnceAndWaitsBeforeItCanBeClosed) {
    Model().Screen().ShowNotice(IScreenPort::Notice::WarningPublic, 0);
    Model().Screen().ShowNotice(IScreenPort::Notice::WarningPublic, 4);
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u);
    EXPECT_FALSE(world.Root().Named("Okay")->Find<engine::Button>()->interactable);
    PressBack();
    RunFor(1);
    EXPECT_TRUE(Shows("بازیکن شماره ۵"));
    Tap("Okay");
    for (auto notice : engine::EnumAll<IScreenPort::Notice>()) {
        Model().Screen().ShowNotice(notice, 2);
        Picture("hosted_notice_" + engine::EnumName(notice));
        popups->CloseAllPopups();
    }
}

TEST_F(HostedPopups, OnlyAPlayerWhoIsOutIsAskedForTheOverallScoreAndOnlyOnce) {
    auto answerAct = [&] {
        RateComponent::Execute("GodActScore", "اخراج", 3);
        RunFor(1.5);
        Tap("Yes");
        const bool isAsked = IsOpen<Popup_GodOverallScore>();
        popups->CloseAllPopups();
        return isAsked;
    };
    EXPECT_FALSE(answerAct());
    Model().playerController.AddSpectator(0);
    EXPECT_TRUE(answerAct());
    EXPECT_FALSE(answerAct());
}

TEST_F(HostedPopups, TheResultCountsUpWhatWasEarned) {
    Open<Popup_MatchResult>().Setup({.avatarId = "1", .trophyCount = -12, .coinCount = 30});
    RunFor(2.5);
    EXPECT_TRUE(Shows("-۱۲"));
    EXPECT_TRUE(Shows("+۳۰"));
    EXPECT_FALSE(Has("Star"));
    popups->CloseAllPopups();
    Open<Popup_MatchResult>().Setup({.isWin = true, .showRewards = false, .avatarId = "1", .coinCount = 30});
    RunFor(2.5);
    EXPECT_FALSE(Shows("+۳۰"));
    EXPECT_TRUE(Data<foundation::LastMatchResult>());
}

TEST_F(HostedPopups, ACancelledMatchIsNoTriumphOfTheGameMaster) {
    const ChatSeat master{kGodSeat, "", RoleList::God};
    for (const bool isCancelled : {false, true}) {
        Open<Popup_MatchResult>().Setup({.isCancelled = isCancelled, .avatarId = "1", .me = master});
        Settle(1);
        EXPECT_EQ(popups->CurrentPopup()->GetNode().Named("Won")->ActiveSelf(), !isCancelled);
        popups->CloseAllPopups();
        Settle(1);
    }
}

struct HostedGodPanel : HostedPopupsTest {
    HostedGodPanel() {
        SitDown(4, 10, true);
        PlayUntil([&] { return Has("Warning") && GetGodTargetID() != kNobody && Manager().timer->RemainTime() > 35; });
    }
    /// Presses the panel's button, also in a closed menu, and confirms if it is asked to.
    void Act(const std::string& button, int seat, const std::string& answer = "Yes") {
        Manager().GodSelect(seat);
        Manager().GetNode().Named(button)->Find<engine::Button>()->Click();
        if (auto* approval = popups->GetPopup<Popup_Approval>())
            answer == "Yes" ? approval->OnYesPressed() : approval->OnNoPressed();
        RunFor(0.7);
    }
    PlayerController& Players() { return Model().playerController; }
};

TEST_F(HostedGodPanel, ActionsAreConfirmedAndLimitedByTheDay) {
    Picture("hosted_god_panel");
    Act("VotePermission", 1, "No");
    EXPECT_TRUE(Players().godVotePermissionTakenIds.empty());
    for (int seat : {1, 2, 3, 4})
        Act("VotePermission", seat);
    EXPECT_EQ(Players().godVotePermissionTakenIds, (SeatIds{1, 2, 3}));
    EXPECT_TRUE(Shows("حق رأی سه نفر"));
    popups->CloseAllPopups();

    Act("EndOfNightKick", 5);
    Act("InstantKick", 6);
    Act("InstantKick", 7);
    EXPECT_EQ(Players().godKickPlayerIds, SeatIds{5});
    EXPECT_FALSE(Players().IsAlive(6));
    EXPECT_TRUE(Players().IsAlive(7));
    EXPECT_TRUE(Shows("فقط دو نفر"));
}

TEST_F(HostedGodPanel, AReservedTurnShowsAndAnAnswerThatComesTooLateIsToldSo) {
    const auto* hold = Manager().GetNode().FindBelow<HoldButtonComponent>();
    for (bool reserved : {true, false}) {
        GamePlayManager::Strategy()->HandleSendingGodAction(GodAction::SpeakPermission, kGodSeat);
        RunFor(0.7);
        EXPECT_EQ(hold->IsEnabled(), reserved);
    }
    ServiceLocator::Register(engine::Make<ui::ToastController>());
    ASSERT_TRUE(PlayUntil([&] { return Model().State() == GameStates::InitialVote; }));
    Open<Popup_Approval>().Setup(GodAction::InstantKick, 6);
    popups->GetPopup<Popup_Approval>()->OnYesPressed();
    RunFor(0.7);
    EXPECT_TRUE(Shows("وقت این کار گذشت"));
    EXPECT_TRUE(Players().IsAlive(6));
}

TEST_F(HostedGodPanel, OnlyTheQuestionsAboutRemovingWarnOfYes) {
    Manager().timer->StopHostTimer();  // the end of a phase closes them
    Model().commandInvoker->Retire();
    for (auto [action, right, look] : {std::tuple{GodAction::InstantKick, "No", "button.red"},
                                       {GodAction::PrivateWarning, "Yes", "button.green"},
                                       {GodAction::EndOfNightKick, "No", "button.red"},
                                       {GodAction::VotePermission, "Yes", "button.green"}}) {
        auto& popup = Open<Popup_Approval>();
        popup.Setup(action, 3);
        RunFor(1);
        Picture("hosted_approval_" + std::to_string(int(action)));
        const engine::Node& yes = *popup.GetNode().Named("Yes");
        const engine::Node& no = *popup.GetNode().Named("No");
        EXPECT_EQ(yes.rect.position.x > no.rect.position.x ? "Yes" : "No", std::string(right)) << int(action);
        EXPECT_EQ(yes.Find<engine::Panel>()->style, look) << int(action);
        EXPECT_EQ(no.Find<engine::Panel>()->style == "button.green", right == std::string("No")) << int(action);
        popups->CloseAllPopups();
    }
}

TEST_F(HostedPopupsTest, AChatMessageKeepsItsFormAndBadOnesAndRepeatedOnesAreDropped) {
    using namespace std::chrono_literals;
    const ChatMessage message{"hi", {10h + 5min + 250ms}, {"Sara", "3", 2, "", RoleList::Default, "u"}};
    const std::string text = engine::ToJson(message).Text();
    EXPECT_EQ(text, R"({"m":"hi","ts":"10:05:00.250","sd":{"pn":"Sara","ad":"3","lg":2,"nn":"","nr":13,"ru":"u"}})");
    EXPECT_EQ(engine::FromJson<TimeOfDay>(engine::Json("23:59:59.1234567")).sinceMidnight, 24h - 877ms);

    const auto chat = engine::Make<ChatManager>(ChatServiceType::Photon);
    std::vector<ChatMessages> got;
    chat->MessageReceivedEvent.Add(chat.get(), [&](const ChatMessage& one) { got.push_back({one}); });
    chat->ChatHistoryReceivedEvent.Add(chat.get(), [&](const ChatMessages& all) { got.push_back(all); });
    chat->OnReceivedChatState(relay::kChatMessage, R"({"m":"hi","ts":"soon"})");
    chat->OnReceivedChatState(relay::kChatHistory, "{}");
    for (int sent = 0; sent < 2; ++sent)  // again, since its echo was slow
        chat->OnReceivedChatState(relay::kChatMessage, text);
    chat->OnReceivedChatState(relay::kChatHistory, "[" + text + R"(,{"m":[]},)" + text + "]");
    ASSERT_EQ(got.size(), 3u);
    EXPECT_TRUE(got[0].empty());
    ASSERT_EQ(got[2].size(), 1u);
    EXPECT_EQ(got[1][0].timeSpan.sinceMidnight, got[2][0].timeSpan.sinceMidnight);
}

TEST_F(HostedPopupsTest, WithoutARelayTheTalkAfterTheMatchGoesThroughTheHost) {
    SitDown(2, 5);
    ASSERT_TRUE(PlayUntil([&] { return IsOver(); }));
    Manager().OpenMatchResultPopup();
    RunFor(1);
    Tap("TalkButton");
    for (const char* line : {"خسته نباشید", "یک دست دیگر؟"}) {
        popups->CurrentPopup()->GetNode().FindBelow<engine::TextInput>()->Set(line);
        Tap("SendButton");
    }
    EXPECT_EQ(world.FindAll<MessagePresenter>().size(), 2u);
    PressBack();
    Tap("TalkButton");
    Picture("hosted_chat_history");
    const auto cards = world.FindAll<MessagePresenter>();
    ASSERT_EQ(cards.size(), 2u);
    EXPECT_EQ(cards[0]->GetNode().Named("ContentText")->Find<engine::Label>()->Text(), "خسته نباشید");
}

TEST_F(HostedPopups, TheOlderChatViewsShowAMessage) {
    auto& local = Open<ChatPresenter>();
    Settle();
    local.GetNode().FindBelow<engine::TextInput>()->Set("سلام");
    Tap("Send");
    EXPECT_EQ(world.FindAll<MessageItemPresenter>().size(), 1u);
    EXPECT_TRUE(Shows("سلام"));
    popups->CloseAllPopups();

    engine::Templates::Build<AfterMatchChatMessageView>(*Manager().screen->popups)
        .Setup(
            {{.message = "کار من نبود", .sender = {.profileName = "مینا", .logicalId = 2, .roleName = "پدرخوانده"}}});
    Settle();
    EXPECT_TRUE(Shows("کار من نبود"));
    EXPECT_TRUE(Shows("پدرخوانده"));
}

}  // namespace
}  // namespace test
