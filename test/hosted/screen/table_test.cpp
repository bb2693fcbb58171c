#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "engine/view/indicators.h"
#include "foundation/util/utility.h"
#include "hosted/popups/popup_cancel_match_survey.h"
#include "hosted/ports/voice_chat_service.h"
#include "hosted/relay/relay_match_session.h"
#include "hosted/rules/session_services.h"
#include "match/core/views/game_play_theme.h"
#include "match/core/views/game_result_view.h"
#include "match/roles/votes/vote_results.h"
#include "match/seats/widgets/state_views.h"
#include "test/support/fake_band.h"
#include "test/support/hosted_table_test.h"
#include "ui/popups/moderator.h"
#include "ui/toasts/toast_controller.h"

namespace test {
namespace {

using namespace hosted;

using HostedTable = HostedTableTest;

TEST_F(HostedTable, WholeMatchesEndWithEveryRoleShownThoughThePlayerNeverAnswers) {
    for (auto [seed, players, asGod] : {std::tuple{1u, 10, false}, {2u, 5, false}, {3u, 7, false}, {4u, 10, true}}) {
        SitDown(seed, players, asGod);
        ASSERT_TRUE(PlayUntil([&] { return IsOver(); })) << seed;
        EXPECT_EQ(std::set(Seats().GetAlreadyDead().begin(), Seats().GetAlreadyDead().end()),
                  std::set(Model().playerController.spectatorsId.begin(), Model().playerController.spectatorsId.end()));
        Picture("hosted_end_" + std::to_string(seed));
        for (int id = 0; id < players; ++id) {
            EXPECT_FALSE(Seat(id).IsDead());
            EXPECT_TRUE(Shows(PresenterUtility::TranslateRoleToPersian(Model().playerController.GetRole(id))));
        }
    }
}

TEST_F(HostedTable, ThePlayerSkipsATurnReactsAndVotes) {
    SitDown(3);
    auto& flow = Model().Flow();
    ASSERT_TRUE(PlayUntil([&] { return Has("پایان صحبت"); }));
    Picture("hosted_own_turn");
    Tap("پایان صحبت");
    EXPECT_FALSE(Has("پایان صحبت"));

    ASSERT_TRUE(PlayUntil([&] { return Has("موافقم") && Manager().timer->RemainTime() > 35; }));
    EXPECT_NE(flow.currentSpeakerId, 0);
    Tap("موافقم");
    EXPECT_FALSE(Seat(0).IsDimmed());
    Picture("hosted_listening");

    ASSERT_TRUE(PlayUntil([&] { return Manager().votePresenter->GetNode().Active(); }));
    const int candidate = flow.currentSpeakerId;
    Picture("hosted_vote");
    EXPECT_TRUE(Shows("۵ رأی کافی است"));
    Tap("رأی");
    EXPECT_EQ(Model().initialVotes.at(candidate).at(0), 1);
    EXPECT_FALSE(Manager().votePresenter->GetNode().Active());
}

/// A table that stands still, so that the test drives the screen.
struct StillTable : HostedTableTest {
    StillTable() {
        SitDown(1);
        Model().commandInvoker->Retire();
        Manager().SetTimeoutCallbackFunction({owner.get(), [this] { ++timeouts; }});
        RunFor(3);
    }
    void StartPhase(PhaseTime time = {0, 10}) {
        answers.clear();
        Manager().StartTimer({.time = time, .onTimeoutData = 7, .onComplete = {owner.get(), [this](PhaseAnswer answer) {
                                                                                   answers.push_back(answer);
                                                                               }}});
    }
    void Press(NightActionState state, std::size_t button) {
        Seats().GetNightStateDoneActions(state).at(button).action();
    }
    template <class... A> Answer<A...> Keep(std::vector<std::tuple<A...>>& into) {
        return {owner.get(), [&into](A... values) { into.emplace_back(values...); }};
    }

    engine::Own<engine::Object> owner = engine::Make<engine::Object>();
    std::vector<PhaseAnswer> answers;
    int timeouts = 0;
};

TEST_F(StillTable, TheBackKeyTellsTheLivingToStay) {
    foundation::ServiceLocator::Register(engine::Make<ui::ToastController>());
    PressBack();
    EXPECT_TRUE(Shows("تا زنده‌ای"));
    RunFor(5);
    Manager().ActivateKillRequestButton(true);
    PressBack();
    EXPECT_FALSE(Shows("تا زنده‌ای"));
}

TEST_F(StillTable, TheQuestionWhetherToLeaveOutlivesAPhase) {
    Manager().ActivateKillRequestButton(true);
    StartPhase({0, 5});
    Manager().SendKillRequest();
    RunFor(20);
    EXPECT_EQ(timeouts, 1);
    EXPECT_TRUE(Shows("می‌مانم"));
    EXPECT_TRUE(Shows("می‌روم"));
    Model().ports.common->FinishGame({}, {});
    RunFor(1);
    EXPECT_FALSE(Shows("می‌روم"));
}

TEST_F(StillTable, TheOnlyWayHomeStaysOpenWhenThePhaseEnds) {
    StartPhase({0, 5});
    ShowRelayFailure();
    RunFor(20);
    EXPECT_EQ(timeouts, 1);
    EXPECT_TRUE(Shows("دسترسی اینترنت"));
}

TEST_F(StillTable, APhaseIsAnsweredAtMostOnce) {
    using Answers = std::vector<PhaseAnswer>;
    const std::pair<std::function<void()>, Answers> cases[] = {{[] {}, {7}},
                                                               {[&] { Manager().StopTimer(3, false); }, {3}},
                                                               {[&] { Manager().StopTimer({}, true); }, {7}},
                                                               {[&] { Manager().OnSkipVoice(); }, {true}},
                                                               {[&] { Manager().OnVote(); }, {1}},
                                                               {[&] { Manager().JustStopTimer(true); }, {}},
                                                               {[&] { Manager().JustStopTimer(false); }, {7}}};
    for (auto& [act, expected] : cases) {
        timeouts = 0;
        StartPhase({6, 10});
        act();
        RunFor(5);
        Manager().SendWithoutStopTimer(9, true);
        Manager().StopTimer(9, true);
        EXPECT_EQ(answers, expected);
        EXPECT_EQ(timeouts, 0);
        RunFor(1.5);
        EXPECT_EQ(timeouts, 1);
    }
}

TEST_F(StillTable, APhaseThatIsOverOnlyTimesOut) {
    StartPhase({10, 8});
    EXPECT_EQ(timeouts, 1);
    RunFor(12);
    EXPECT_EQ(timeouts, 1);
    EXPECT_TRUE(answers.empty());
}

TEST_F(StillTable, TheGodfatherChoosesAnAbilityAndThenItsTargetWithinOneTime) {
    using Choices = std::vector<std::tuple<int, RoleList>>;
    Choices choices;
    auto ask = [&] {
        choices.clear();
        Model().ports.selection->WaitForSelectAbility({NightActionState::VavuzAbilities, {}, {2, 3}, {20, 30}},
                                                      {RoleList::Doctor}, Keep(choices));
    };
    auto choose = [&](std::size_t ability) {
        ask();
        RunFor(4);
        Press(NightActionState::VavuzAbilities, ability);
        EXPECT_NEAR(Manager().timer->RemainTime(), 6, 0.2);
        EXPECT_FALSE(Seat(4).IsSelectable());
        Seat(2).OnSelect();
        Seat(3).OnSelect();
        EXPECT_FALSE(Seat(2).IsSelected());
        Press(NightActionState::VavuzShot, 0);
    };
    choose(0);
    EXPECT_EQ(choices, (Choices{{3, RoleList::Default}}));

    choose(1);
    Manager().StopTimer(RoleList::Doctor, true);
    EXPECT_EQ(choices, (Choices{{3, RoleList::Doctor}}));

    choose(1);  // a sixth sense that names no role must not become a shot
    RunFor(10);
    EXPECT_EQ(choices, (Choices{{kNobody, RoleList::Default}}));
}

TEST_F(StillTable, TheMayorMayGoBackAndChooseAgain) {
    std::vector<std::tuple<int>> decisions;
    Model().ports.ability->WaitForMayorAction({2, 5}, {0, 10}, Keep(decisions));
    Press(NightActionState::MayorDecision, 1);
    Seat(5).OnSelect();
    Seats().SetPlayerSelectionActive(false);  // as the dialogue's end does
    Press(NightActionState::MayorConfirm, 1);
    EXPECT_TRUE(Seat(2).IsSelectable());
    EXPECT_EQ(Manager().GetOnTimeoutData(), PhaseAnswer(kNobody));
    Press(NightActionState::MayorDecision, 0);
    EXPECT_TRUE(decisions.empty());
    RunFor(11);
    EXPECT_EQ(decisions, (std::vector<std::tuple<int>>{kSecondAnswer}));
}

TEST_F(StillTable, EveryDialogueHasAnAnswerForEachButton) {
    for (int index = 0; index <= int(NightActionState::VavuzSixthSense); ++index) {
        const auto state = NightActionState(index);
        const auto options = NightActionOptionConfig::GetStateOptions(state);
        ASSERT_EQ(options.has_value(), state != NightActionState::Default);
        if (options) EXPECT_EQ(options->buttons.size(), Seats().GetNightStateDoneActions(state).size()) << index;
    }
}

TEST_F(StillTable, TheViewerSitsFirstAndASpectatorIsNobody) {
    const auto& players = Model().playerController.players;
    auto anchorOf = [&](int id) { return Seat(id).playerTransformSide.transform->name; };
    Seats().IntroducePlayers(players, 3);
    EXPECT_EQ(anchorOf(3), "Seat1");
    EXPECT_EQ(anchorOf(2), "Seat10");
    EXPECT_EQ(Seats().GetPlayerPresenter(-1), &Seat(3));

    Seats().IntroducePlayers(players, 12);
    EXPECT_EQ(anchorOf(0), "Seat1");
    EXPECT_FALSE(Seat(0).IsThisMe());
    EXPECT_EQ(Seats().GetPlayerPresenter(12), nullptr);
}

TEST_F(StillTable, ASnapshotRebuildsTheMarks) {
    GameData data = Model().GetGameData();
    data.partyCardData.shuffledRoleCards = GameConfig::GetSuitableRoles(10);
    data.playerControllerData.spectatorsId = {4, 8};
    data.playerControllerData.silencedId = 2;
    data.playerControllerData.offlinesId = {6, 8};
    data.playerControllerData.inDefensePlayerIds = {1};
    data.playerControllerData.exposedRolePlayers = {9};
    data.lastMoveModelData.greenPathPlayerId = 7;
    data.gameModelData.dayCounter = 2;
    data.gameModelData.dayAnnouncementData.lastNightKilledIds = {8};
    data.gameState = GameStates::InitialVote;
    Manager().latestNews->SetKey("hosted_table.welcome");
    for (int time = 0; time < 2; ++time)
        Model().ports.common->UpdateUI(0, data, {}, {});
    RunFor(6);
    Picture("hosted_rejoined");
    EXPECT_EQ(Seats().GetAlreadyDead(), (SeatIds{4, 8}));
    EXPECT_TRUE(Shows("۸ زنده"));
    EXPECT_TRUE(Shows("وقت رأی‌گیری است"));
    EXPECT_TRUE(Shows("دیشب شهر کشته داد: " + Model().playerController.GetPlayerById(8)->GetName()));
    EXPECT_TRUE(Seat(2).FindOption<match::PlayerSilenceView>());
    EXPECT_FALSE(Seat(0).FindOption<match::PlayerSilenceView>());
    const auto isAway = [&](int seat) {
        auto* mark = Seat(seat).FindOption<match::PlayerConnectionView>();
        return mark && mark->GetNode().Active();
    };
    EXPECT_TRUE(isAway(6));
    EXPECT_FALSE(isAway(8)) << "a grave needs no network";
    EXPECT_TRUE(Shows(Seat(9).GetMyRoleName()));
    data.gameState = GameStates::Handshake;
    Model().ports.common->UpdateUI(0, data, {}, {});
    RunFor(1);
    EXPECT_TRUE(Shows("وقت دست دادن است"));
}

struct ReturningPlayer : HostedTableTest {
    /// All texts on the table, without the countdown.
    std::set<std::string> Texts() {
        std::set<std::string> texts;
        for (auto* label : Manager().GetNode().FindAll<engine::Label>())
            if (label->GetNode().Active() && !std::isdigit(engine::utf8::LatinDigits(label->Text() + " ")[0]))
                texts.insert(label->Text());
        return texts;
    }
    /// In the first seeded match that has such a question. Then nothing more is heard of it.
    void PlayTo(OpCode wait) {
        for (unsigned seed = 1; seed < 40; ++seed) {
            SitDown(seed, 7);
            if (PlayUntil([&] { return Model().Flow().openWait == wait || IsOver(); }) && !IsOver()) break;
        }
        ASSERT_EQ(Model().Flow().openWait, wait);
        OfflineMessageBus::Get().ResetListener();
    }
    template <class Data> void Add(Data data) { Model().commandManager->AddCommand(Model().Build(std::move(data))); }
};

TEST_F(ReturningPlayer, SeesWhoHasAskedToCancel) {
    PlayTo(OpCode::ActivateVoice);
    Model().playerController.cancelMatchReportsData = {{.reporter = 3}};
    GameData data = Model().GetGameData();
    data.gameState = GameStates::InitialVote;
    Add(SendGameDataCommandData{.gameData = data, .rejoinedUserId = 0});
    RunFor(3);
    auto* badge = Seat(3).FindOption<CancelMatchVotePresenter>();
    ASSERT_TRUE(badge);
    EXPECT_EQ(badge->GetNode().rect.scale.x, 1);
    EXPECT_FALSE(Seat(4).FindOption<CancelMatchVotePresenter>());
    Model().ports.common->AnnounceStartVote(true, {});
    RunFor(1);
    EXPECT_EQ(badge->GetNode().rect.scale.x, 0) << "each day's votes begin without the marks";
}

/// Nothing covers the other.
TEST_F(ReturningPlayer, WhoLeftInTheNightReadsThatThenTheNightsNewsAndThenRatesTheGameMaster) {
    foundation::ServiceLocator::Register(engine::Make<ui::Moderator>());
    const auto popupsAfter = [&](const DayAnnouncementData& news) {
        PlayTo(OpCode::WaitForNightActions);
        Model().playerController.godId = kGodSeat;
        Model().SetState(GameStates::DayAnnouncement);
        Add(DayAnnouncementCommandData{.dayAnnouncementData = news});
        std::vector<std::string> opened;
        for (int frame = 0; frame < 300; ++frame) {
            RunFor(0.1);
            EXPECT_LE(popups->GetOpenPopupCount(), 1u);
            if (auto* top = popups->CurrentPopup(); top && !std::ranges::count(opened, top->GetNode().name))
                opened.push_back(top->GetNode().name);
            if (frame == 30 && Has("Okay")) Tap("Okay");
        }
        return opened;
    };
    EXPECT_EQ(popupsAfter({.lastNightKilledIds = {0}}),
              (std::vector<std::string>{"Popup_Moderator", "Popup_NightEventsLog", "Popup_GodOverallScore"}));
    EXPECT_EQ(popupsAfter({.godKickPlayerIds = {0}}),
              (std::vector<std::string>{"Popup_KickEndOfNightNotice", "Popup_Moderator", "Popup_NightEventsLog",
                                        "Popup_GodActScore"}));
}

TEST_F(ReturningPlayer, SeesTheOpenQuestionAsBefore) {
    using enum OpCode;
    for (OpCode wait : {ActivateVoice, WaitForInitialVote, WaitForFinalVote, WaitForMayorAction, WaitForLastMoveSelect,
                        WaitForGreenPathSelect, WaitForNightActions, ActivateSimVoice, WaitForHandshake}) {
        SCOPED_TRACE(engine::EnumName(wait));
        PlayTo(wait);
        RunFor(wait == ActivateSimVoice ? 8 : 3);  // the last death is still being announced
        const auto before = Texts();
        Model().commandManager->AddCommand(
            Model().Build(SendGameDataCommandData{.gameData = Model().GetGameData(), .rejoinedUserId = 0}));
        RunFor(3);
        EXPECT_THAT(Texts(), testing::ContainerEq(before));
        Picture("hosted_return_" + engine::EnumName(wait));
    }
}

TEST_F(StillTable, TheVotesAreShownOnceAndTheHammerGoesWithTheTrial) {
    auto votes = [&](int seat) {
        auto* count = Seat(seat).FindOption<match::PlayerVotesCountView>();
        return count && count->GetNode().Active();
    };
    auto isAccused = [&](int seat) {
        auto* hammer = Seat(seat).FindOption<match::ProsecutionHammerView>();
        return hammer && hammer->GetNode().Active();
    };
    auto& port = *Model().ports.common;
    port.AnnounceInitialVoteResults({3}, {});
    RunFor(5);
    Model().myRole->WaitForFinalVote({3}, true, foundation::Utility::GetDateTimeUtc());
    EXPECT_TRUE(isAccused(3));
    port.AnnounceFinalVoteResults({.finalVotes = {{3, {1, 2}}}, .exitPlayers = {3}}, {});
    RunFor(4);
    Picture("hosted_verdict");
    EXPECT_TRUE(votes(3));
    EXPECT_TRUE(Shows(Seat(3).GetPlayerData().playerName + " با رأی شهر بیرون می‌رود"));
    port.HandleNight({.roleType = RoleList::Doctor, .amIAlive = true}, {});
    RunFor(1);
    EXPECT_FALSE(isAccused(3));
    EXPECT_FALSE(votes(3));

    port.AnnounceMayorAction({{4, {1, 2}}}, {.abilityUsed = true}, {});
    RunFor(4);
    EXPECT_TRUE(votes(4)) << "also when the mayor cancels the vote";
}

TEST_F(StillTable, ALongNameRunsThroughItsPlateFromItsBeginning) {
    auto players = Model().playerController.players;
    players[4].playerData.playerName = "نام بسیار بسیار درازی که جا نمی‌شود";
    Seats().IntroducePlayers(players, 0);
    RunFor(1);
    auto* name = Seat(4).FindOption<match::PlayerNameView>()->GetNode().At("Window").FindBelow<engine::Label>();
    EXPECT_LT(name->GetNode().rect.position.x, 0);
    RunFor(5);
    Picture("hosted_long_name");
    EXPECT_FALSE(Seat(5).FindOption<match::PlayerNameView>()->GetNode().Named("Window")) << "a short name rests";
}

TEST_F(StillTable, ACardIsShownToAPlayerWhoMissedTheThrow) {
    std::vector<std::tuple<>> completions;
    Model().ports.common->AnnounceLastMove({4, LastMove::GreenPath}, 1, Keep(completions));
    RunFor(5);
    Picture("hosted_last_move");
    RunFor(10);
    EXPECT_EQ(completions.size(), 1u);
}

TEST_F(StillTable, TheTypewriterErasesOnlyWhatDiffers) {
    engine::Node& node = Manager().GetNode().AddChild("Line");
    auto& label = node.Add<engine::Label>();
    EXPECT_EQ(node.Add<TextAnimateWriter>().AnimateText(label, "abxy", 0.4, "abcd"), 2);
    std::vector<std::string> shown;
    for (int frame = 0; frame < 60; ++frame) {
        loop.Frame(0.05);
        if (shown.empty() || shown.back() != label.Text()) shown.push_back(label.Text());
    }
    std::erase(shown, "");
    EXPECT_EQ(shown, (std::vector<std::string>{"abcd", "abc", "ab", "abx", "abxy"}));
}

TEST_F(StillTable, TheOtherCountdownsRunApartFromThePhase) {
    auto& timer = *Manager().timer;
    std::string ended;
    auto note = [&](const std::string& name) { return Done(owner.get(), [&ended, name] { ended += name; }); };
    auto client = [&](bool stopped) { ended += stopped ? "stopped " : "client "; };
    StartPhase();
    timer.StartFixedTimer(1, note("fixed "));
    timer.StartRetryTimer(2, note("retry "));
    timer.StartClientTimer(3, {owner.get(), client});
    RunFor(2.5);
    timer.StopClientTimer();
    timer.StartFixedTimer(1, note("never "));
    timer.StopFixedTimer();
    timer.StartHostTimer(1, note("never "));
    timer.StartHostTimer(2, note("host"));
    RunFor(3);
    EXPECT_EQ(ended, "fixed retry stopped host");
    EXPECT_TRUE(timer.IsHostTimerActive()) << "until it is stopped";
    EXPECT_TRUE(answers.empty());
}

TEST_F(StillTable, SeatsShrinkAwayComeBackAndDieWhenTheyAppear) {
    auto isThere = [this](int id) { return Seat(id).GetNode().rect.scale.x > 0.5; };
    Seats().SetShowPlayers(false, {2, 5});
    RunFor(1.2);
    for (int id = 0; id < 10; ++id)
        EXPECT_EQ(isThere(id), id == 0 || id == 2 || id == 5) << id;
    Seats().SetShowPlayers(true);
    RunFor(1.2);
    EXPECT_TRUE(isThere(7));

    Seat(7).SetDeadActiveDelay(1);
    RunFor(2);
    EXPECT_FALSE(Seat(7).IsDead());
    Seat(7).GetNode().SetActive(false);
    Seat(7).GetNode().SetActive(true);
    RunFor(2);
    EXPECT_TRUE(Seat(7).IsDead());
}

TEST_F(StillTable, SmallViewsShowWhatTheyAreGiven) {
    engine::Node& layer = *Manager().screen->overlay;
    int taps = 0;
    auto& icon = engine::Templates::Build<NightStatePresenter>(layer);
    icon.Setup(engine::Sprite::Named("owl"), {owner.get(), [&] { ++taps; }});
    icon.GetNode().name = "Owl";
    Tap("Owl");
    EXPECT_EQ(taps, 1);
    icon.GetNode().SetActive(false);

    auto& badge = engine::Templates::Build<TextOnImagePresenter>(layer);
    badge.SetNumber(true, 12);
    EXPECT_TRUE(Shows("۱۲"));
    badge.SetNumber(false, 12);
    EXPECT_FALSE(Shows("۱۲"));
}

TEST_F(StillTable, ASeatThatIsNotOfferedSaysSo) {
    using Sound = foundation::SoundType;
    auto& band = foundation::ServiceLocator::Register(engine::Make<FakeBand>());
    auto tap = [&](int id) {
        band.sounds = {Sound::Default};
        Seat(id).GetOption<match::AvatarIconView>().GetNode().FindBelow<engine::Button>()->clicked.Raise();
        return band.sounds.back();
    };
    EXPECT_EQ(tap(4), Sound::Default);
    std::vector<std::tuple<int>> targets;
    Model().ports.selection->WaitForSelectPlayer({NightActionState::Doctor, {}, {2, 5}, {0, 30}}, Keep(targets));
    EXPECT_EQ(tap(4), Sound::SelectPlayerError);
    EXPECT_EQ(tap(5), Sound::SelectPlayer);
}

TEST_F(StillTable, OnlyALongNameScrolls) {
    for (const std::string name : {"نه حرف شد", "یک نام دراز"}) {
        engine::Node& node = Manager().GetNode().AddChild("Name");
        auto& label = node.Add<engine::Label>();
        label.SetText(name);
        node.Add<PlayerNameAutoScroll>().mainText = &label;
        RunFor(1);
        EXPECT_EQ(node.rect.position.x < 0, name.size() > 16) << name;
        RunFor(5.2);
        EXPECT_NEAR(node.rect.position.x, 0, 1) << "it rests where it began";
    }
}

TEST(PresenterUtility, FormatsTimesAndBreaksLines) {
    EXPECT_EQ(PresenterUtility::GetPersianTime(3725), "۲:۰۵");
    EXPECT_EQ(PresenterUtility::GetColor(0.7), 1);
    EXPECT_EQ(PresenterUtility::GetColor(0.1), 3);
    EXPECT_EQ(StringExtensionMethod::InsertNewLines("abcdefgh", 3), "abc\nde\nfgh");
    EXPECT_EQ(StringExtensionMethod::InsertNewLines("سلام", 3), "سلا\nم");
}

TEST_F(StillTable, AnAnswerButtonWaitsForAChosenSeat) {
    std::vector<std::tuple<int>> targets;
    Model().ports.selection->WaitForSelectPlayer({NightActionState::Doctor, {}, {2, 5}, {0, 30}}, Keep(targets));
    auto& button = engine::Templates::Build<TextButtonPresenter>(*Manager().screen->overlay);
    button.Setup({"heal", "button.green"}, Seats().GetNightStateDoneActions(NightActionState::Doctor).at(0),
                 [](Done answer) { answer(); });
    EXPECT_FALSE(button.CanClickButton());
    Seat(5).OnSelect();
    Seat(5).OnSelect();
    EXPECT_FALSE(button.CanClickButton());
    Seat(2).OnSelect();
    Picture("hosted_selection");
    Tap("heal");
    EXPECT_EQ(targets, (std::vector<std::tuple<int>>{2}));
}

struct Voice final : engine::Object, IVoiceChatService {
    void JoinRoom(const std::string&, bool, Done) override {}
    void LeaveRoom() override {}
    void ActivateUserTalkAbility() override { isOn = true; }
    void DeactivateUserTalkAbility() override { isOn = false; }
    bool IsMicrophoneOn() const override { return isOn; }
    bool HasMicrophone() const override { return isPlugged; }
    bool IsTalking(int) const override { return isHeard; }
    void Deafen() override {}
    void Undeafen() override {}
    bool SetMutePlayerLocally(int, bool muted) override { return muted; }
    void KillSession() override {}
    bool isOn = true, isPlugged = true, isHeard = true;
};

TEST_F(StillTable, TheBarsBelowASpeakerRestWhileNoSoundComes) {
    auto& voice = foundation::ServiceLocator::Register(engine::Make<Voice>());
    Model().ports.common->ActivateVoice({.currentSpeakerId = 3, .time = {0, 40}}, {});
    RunFor(1);
    const auto& bars = *world.Root().Named("SpeakerTitleView")->At("Voice").Find<engine::SoundBars>();
    EXPECT_EQ(bars.level, 1);
    voice.isHeard = false;
    RunFor(1);
    EXPECT_EQ(bars.level, 0);
    Picture("hosted_silent_speaker");
}

TEST_F(StillTable, WithoutAMicrophoneItsButtonSaysSo) {
    auto& voice = foundation::ServiceLocator::Register(engine::Make<Voice>());
    foundation::ServiceLocator::Register(engine::Make<MicrophoneManager>());
    foundation::ServiceLocator::Register(engine::Make<ui::ToastController>());
    voice.isPlugged = false;
    Manager().OnChangeMicrophoneState();
    Settle(1);
    EXPECT_TRUE(Shows(engine::Texts::Get("match_voice.no_microphone")));
}

TEST_F(StillTable, ARequestToCancelTakesThePlaceOfTheLastAndEndsWithTheMatch) {
    foundation::ServiceLocator::Register(engine::Make<ui::ToastController>());
    auto& port = *Model().ports.common;
    const Done agree{owner.get(), [] {}};
    port.UpdateCancelMatchReports("seat 1", agree);
    Settle(1);
    port.UpdateCancelMatchReports("seat 2", agree);
    Settle(1);
    EXPECT_FALSE(Shows("seat ۱"));
    EXPECT_TRUE(Shows("seat ۲"));
    port.FinishGame({.isVavuzWon = 1}, {});
    Settle(1);
    EXPECT_FALSE(Shows("seat ۲"));
}

TEST_F(ReturningPlayer, StaysMutedByTheGameMaster) {
    auto& voice = foundation::ServiceLocator::Register(engine::Make<Voice>());
    const auto add = [&](auto data) { Model().commandManager->AddCommand(Model().Build(std::move(data))); };
    PlayTo(OpCode::ActivateVoice);
    add(ActivateVoiceCommandData{.currentSpeakerId = 0, .utcNow = foundation::Utility::GetDateTimeUtc()});
    Model().playerController.godId = kGodSeat;
    for (bool isMuted : {false, true}) {
        if (isMuted) add(UpdateGodActionCommandData{.action = {int(GodAction::MutePlayer), 0, kGodSeat}});
        RunFor(1);
        const GameData snapshot = Model().GetGameData();
        Model().Flow().waitForStartTime = {};  // as after a restart
        add(SendGameDataCommandData{.gameData = snapshot, .rejoinedUserId = 0});
        RunFor(3);
        EXPECT_EQ(voice.isOn, !isMuted);
        EXPECT_EQ(Manager().speakerOptionsPresenter->GetMicrophonePresenter().GetNode().Active(), !isMuted);
    }
}

TEST_F(StillTable, APauseOfTheApplicationClosesTheMicrophone) {
    auto& voice = foundation::ServiceLocator::Register(engine::Make<Voice>());
    engine::App::paused.Raise(false);
    EXPECT_TRUE(voice.isOn);
    Model().ports.common->ActivateVoice(
        {.currentSpeakerId = 0, .time = {0, 40}, .activateTalkAbility = {&voice, [&](bool on) { voice.isOn = on; }}},
        {});
    RunFor(1);
    EXPECT_TRUE(Shows(engine::Texts::Get("match_voice.microphone_on")));
    engine::App::paused.Raise(true);
    engine::App::paused.Raise(false);
    EXPECT_FALSE(voice.isOn);
    RunFor(1);
    EXPECT_TRUE(Shows(engine::Texts::Get("match_voice.microphone_off")));
}

TEST_F(StillTable, WhoIsGrantedAChallengeIsNamedAsTheNextToSpeak) {
    const auto next = [](const char* who, const std::string& name) {
        return engine::Texts::Get(std::string("match_flow.next.") + who, {name});
    };
    const auto nameOf = [&](int seat) { return Model().playerController.GetPlayerById(seat)->GetName(); };
    Model().ports.common->ActivateVoice({.currentSpeakerId = 3, .nextSpeakerId = 4, .time = {0, 40}}, {});
    RunFor(1);
    EXPECT_TRUE(Shows(next("other", nameOf(4))));
    Model().ports.common->SetAcceptChallenge(7);
    RunFor(1);
    EXPECT_TRUE(Shows(next("other", nameOf(7))));
    EXPECT_FALSE(Shows(next("other", nameOf(4))));
    Model().ports.common->SetAcceptChallenge(Seats().GetMyId());
    RunFor(1);
    EXPECT_TRUE(Shows(next("me", "")));
    Model().ports.common->ActivateVoice({.currentSpeakerId = 7, .time = {0, 15}, .isChallenge = true}, {});
    RunFor(1);
    EXPECT_TRUE(Shows(nameOf(7) + " چالش دارد"));
}

TEST_F(HostedTable, NoMomentOfAMatchIsWithoutMusic) {
    const auto& band = foundation::ServiceLocator::Register(engine::Make<FakeBand>());
    SitDown(1);
    std::set<std::string> heard;
    float loudest = 0;
    EXPECT_TRUE(PlayUntil([&] {
        heard.insert(band.music);
        if (!IsOver()) loudest = std::max(loudest, band.volume);
        return IsOver();
    }));
    const std::set<std::string> expected{"SpeakingMusic", "CityNightBGM", "SecondVoteBGM", "WinBGM"};
    EXPECT_EQ(heard, expected);
    EXPECT_LE(loudest, 0.5) << "it would drown the talkers";
}

TEST_F(StillTable, MusicPlaysSoftlyWhileOthersSpeak) {
    auto& band = foundation::ServiceLocator::Register(engine::Make<FakeBand>());
    const auto speak = [&](SpeakingTurn turn) {
        turn.time = {0, 40};
        Model().ports.common->ActivateVoice(turn, {});
        RunFor(1);
        return band.music;
    };
    EXPECT_EQ(speak({.currentSpeakerId = 3}), "SpeakingMusic");
    EXPECT_LT(band.volume, 0.5);
    EXPECT_EQ(speak({.currentSpeakerId = Seats().GetMyId()}), "SpeakingMusic") << "an open microphone turns it down";
    EXPECT_EQ(speak({.currentSpeakerId = 4, .isDefence = true}), "SpeakingMusic");
    EXPECT_EQ(speak({.isHandshake = true}), "HandshakeSpeakingBGM");
}

TEST_F(HostedTable, TheServersForceHoldsOverThePlayersChoiceOfTheme) {
    using namespace foundation;
    auto& themes = ServiceLocator::Register(engine::Make<match::GamePlayThemeSelectionServiceImplementation>());
    SetData<ShouldAskForGamePlayTheme>(true);
    SetData<LastVersionBeforeUpdate>(142);
    EXPECT_FALSE(themes.ShouldAskToSelectTheme());
    SetData<LastVersionBeforeUpdate>(141);
    EXPECT_TRUE(themes.ShouldAskToSelectTheme());
    EXPECT_FALSE(themes.ShouldShowNewArtThemeForGamePlay());

    themes.SelectArtTheme(ui::GamePlayTheme::New, ui::GameplayThemeSelectorSection::StartGame);
    EXPECT_FALSE(themes.ShouldAskToSelectTheme());
    EXPECT_TRUE(themes.ShouldShowNewArtThemeForGamePlay());

    SetData<GamePlayThemeOverrideForceType>("old");
    SitDown(1);
    RunFor(2.2);
    Picture("hosted_old_theme");
    EXPECT_TRUE(Manager().GetNode().At("Sky of the old theme").Active());
}

TEST_F(HostedTable, TheLargeFaceOfASpeakerHidesNoRoleFromTheGameMaster) {
    SitDown(4, 10, true);
    ASSERT_TRUE(PlayUntil([&] { return Model().Flow().openWait == OpCode::ActivateVoice; }));
    loop.Run(12);
    Model().commandInvoker->Retire();
    for (int speaker = 0; speaker < 10; ++speaker) {
        Model().ports.common->ActivateVoice({.currentSpeakerId = speaker, .time = {0, 40}}, {});
        loop.Run(1);
        const auto square = Seat(speaker).FindOption<match::AvatarIconView>()->GetNode().rect.WorldBounds();
        const auto face = square.Grown(-square.w / 7);  // it is round
        for (int other = 0; other < 10; ++other) {
            const auto role = Seat(other).FindOption<PlayerRoleOption>()->GetNode().rect.WorldBounds();
            EXPECT_TRUE(other == speaker || !face.Overlaps(role)) << speaker << " over " << other;
        }
    }
}

TEST_F(HostedTable, WhoReactsLiesOverTheSpeakerOnlyUntilTheReactionEnds) {
    SitDown(4, 10, true);
    ASSERT_TRUE(PlayUntil([&] { return Model().Flow().openWait == OpCode::ActivateVoice; }));
    Model().commandInvoker->Retire();
    Model().ports.common->ActivateVoice({.currentSpeakerId = 7, .nextSpeakerId = 8, .time = {0, 40}}, {});
    loop.Run(1);
    const auto liesOverAll = [&](int id) {
        const engine::Node& place = *Seat(id).playerTransformSide.transform;
        return place.Parent()->Children().back().get() == &place;
    };
    EXPECT_TRUE(liesOverAll(7));
    Model().ports.common->UpdateReacts(kLike, 8);
    loop.Run(1);
    EXPECT_TRUE(liesOverAll(8));
    loop.Run(1);
    EXPECT_TRUE(liesOverAll(7)) << "its role is to be read";
}

}  // namespace
}  // namespace test
