// Every choice of a player, made with a finger and read from what is sent to the host.
#include "foundation/util/utility.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/popups/popup_guess_role.h"
#include "hosted/popups/popup_last_move.h"
#include "hosted/popups/popup_night_dialogue.h"
#include "test/support/hosted_table_test.h"

namespace test {
namespace {

using namespace hosted;
using foundation::Utility::GetDateTimeUtc;
using Kind = MessageOpcodes;
using Sent = std::vector<std::pair<Kind, std::string>>;

struct HostedFingers : HostedTableTest {
    void TapSeat(int id) {
        Settle();
        engine::Pointer::Tap(Seat(id).GetOption<match::AvatarIconView>().GetNode());
    }
    /// A number is a seat, anything else a button.
    void TapAll(const std::vector<std::string>& taps) {
        for (auto& tap : taps) {
            if (std::isdigit(tap[0]))
                TapSeat(std::stoi(tap));
            else
                Tap(tap);
        }
    }
};

/// The match stands still after the deal, so that the test asks the questions.
struct HostedChoices : HostedFingers {
    HostedChoices() {
        SitDown(3);
        PlayUntil([&] { return Manager().timer->RemainTime() > 35; });
        Model().commandInvoker->Retire();
        Manager().SetTimeoutCallbackFunction([] {});
        OfflineMessageBus::Get().ResetListener();
        auto keep = [this](int opCode, const std::string& text, int) {
            if (OpCode(opCode) != OpCode::MessageCommand) return;
            const auto command = engine::Json::Parse(EncryptionManager::Get().Decrypt(text).value());
            const auto data = engine::FromJson<MessageCommandData>(command);
            sent.emplace_back(data.messageOpcode, data.message);
        };
        OfflineMessageBus::Get().AppendToListenerCallbacks({&Manager(), keep});
    }
    /// Seats 1 and 2 are vavuz unless the player shoots for them, and seat 9 is out.
    void NightFallsOn(RoleList role) {
        std::vector roles(10, RoleList::NormalCitizen);
        roles[0] = role;
        roles[1] = roles[2] = RoleList::NormalVavuz;
        Model().gameLogicController.GiveRolesToPlayers(roles);
        Model().playerController.spectatorsId = {9};
        Model().isNight = true;
        Model().ports.common->HandleNight({.roleType = role, .amIAlive = true}, {});
        RunFor(9);
        sent.clear();
        Model().myRole->WaitForNightAction(GetDateTimeUtc(), true);
    }
    template <class T> static Sent::value_type Message(Kind kind, const T& values) {
        return {kind, engine::ToJson(values).Text()};
    }
    void ExpectSent(const Sent& expected) {
        Settle();
        EXPECT_EQ(std::exchange(sent, {}), expected);
        EXPECT_FALSE(popups->GetPopup<Popup_NightDialogue>());
        EXPECT_FALSE(Manager().GetNode().Named("FooterDiscard")->Active());
    }

    Sent sent;
};

TEST_F(HostedChoices, EveryNightRole) {
    using enum RoleList;
    struct Choice {
        Kind kind;
        int seat;
        RoleList guess = Default;
    };
    const std::tuple<RoleList, std::vector<std::string>, std::vector<Choice>> nights[] = {
        {Doctor, {"0", "Answer_1"}, {{Kind::DoctorHeal, 0}}},
        {Detective, {"9", "4", "5", "Answer_1"}, {{Kind::DetectiveInquiry, 5}}},
        {Professional, {"8", "Answer_1"}, {{Kind::SniperShot, 8}}},
        {Professional, {"8", "Answer_2"}, {}},
        {Psychiatrist, {"1", "Answer_1"}, {{Kind::PsychiatristSilence, 1}}},
        {DieHard, {"Answer_1"}, {{Kind::DieHardInquiry, 1}}},
        {NormalVavuz, {"7", "1", "Answer_1"}, {{Kind::VavuzTarget, 7}}},
        {DrLecter, {"2", "Answer_1", "6", "Answer_1"}, {{Kind::DrLecterHeal, 2}, {Kind::VavuzTarget, 6}}},
        {Godfather, {"Answer_1", "3", "Answer_1"}, {{Kind::VavuzTarget, 3}}},
        {Godfather, {"Answer_2", "3", "Answer_1", "Role_NormalCitizen"}, {{Kind::VavuzTarget, 3, NormalCitizen}}}};
    for (auto& [role, taps, choices] : nights) {
        SCOPED_TRACE(engine::EnumName(role));
        NightFallsOn(role);
        TapAll({taps.begin(), taps.end() - 1});
        Picture(fmt::format("hosted_night_{}{}", engine::EnumName(role), taps.size()));
        TapAll({taps.back()});
        Sent expected;
        for (auto& choice : choices)
            expected.push_back(Message(choice.kind, RoleActionsData{0, role, choice.seat, choice.guess}));
        ExpectSent(expected);
    }
}

TEST_F(HostedChoices, TheDialogueCoversNoSeatOnAnyScreen) {
    auto players = Model().playerController.players;
    players.push_back(players.back());
    players.back().playerData.userId = kGodSeat;
    Seats().IntroducePlayers(players, 0);
    RunFor(4);
    for (auto [width, height] : {std::pair{540, 960}, {540, 1200}, {768, 1024}}) {
        engine::Screen::Resize(width, height);
        NightFallsOn(RoleList::Doctor);
        for (int seat = 0; seat < 9; ++seat) {
            TapSeat(seat);
            EXPECT_TRUE(Seat(seat).IsSelected()) << seat << " at " << width << "x" << height;
        }
        Picture("hosted_dialogue_" + std::to_string(height));
    }
}

TEST_F(HostedChoices, APopupThatWasLeftOpenDoesNotBlockTheQuestion) {
    Manager().OpenStickerPopup();
    Model().Screen().ShowNotice(IScreenPort::Notice::WarningPublic, 4);
    NightFallsOn(RoleList::Doctor);
    Picture("hosted_left_open");
    TapAll({"Okay", "4", "Answer_1"});
    ExpectSent({Message(Kind::DoctorHeal, RoleActionsData{0, RoleList::Doctor, 4, RoleList::Default})});
}

TEST_F(HostedChoices, ALastMoveCardAndItsTarget) {
    using enum LastMove;
    Model().myRole->WaitForLastMoveCommand(GetDateTimeUtc(), 0,
                                           {Vertigo, GreenPath, RedCarpet, BeautifulMind, FinalShot, Insomnia});
    sent.clear();
    Picture("hosted_cards");
    TapAll({"Card_6", "Card_1"});
    ExpectSent({Message(Kind::LastMove, Pair<int, LastMove>{0, Insomnia})});
    Model().ports.common->AnnounceLastMove({0, GreenPath}, 1, {});
    RunFor(3);
    Picture("hosted_own_card");
    RunFor(8);

    for (auto [card, kind] :
         {std::pair{Vertigo, Kind::VertigoSelect}, {GreenPath, Kind::GreenPath}, {RedCarpet, Kind::RedPath}}) {
        Model().myRole->WaitForCardTarget(card, GetDateTimeUtc(), 0);
        TapAll({"9", "Answer_1"});
        ExpectSent({Message(kind, 9)});
    }
    Model().myRole->WaitForCardTarget(BeautifulMind, GetDateTimeUtc(), 0);
    TapAll({"1", "Answer_1"});
    Picture("hosted_beautiful_mind");
    Tap("Role_Godfather");
    ExpectSent({Message(Kind::BeautifulMind, Pair<int, RoleList>{1, RoleList::Godfather})});
}

TEST_F(HostedChoices, TheMayorTheLastVoteAndTheHandshake) {
    std::vector roles(10, RoleList::NormalCitizen);
    roles[0] = RoleList::Mayor;
    Model().gameLogicController.GiveRolesToPlayers(roles);
    Model().playerController.inDefensePlayerIds = {1, 6};
    const std::pair<std::vector<std::string>, int> decisions[] = {{{"Answer_2", "6", "Answer_1"}, 6},
                                                                  {{"6", "Answer_1"}, kSecondAnswer},
                                                                  {{"Answer_3"}, kNobody},
                                                                  {{"Answer_2", "1", "Answer_2"}, kNobody}};
    for (auto& [taps, answer] : decisions) {
        Model().myRole->WaitForMayorAction(GetDateTimeUtc(), true, {});
        sent.clear();
        Picture("hosted_mayor");
        TapAll(taps);
        EXPECT_EQ(Seat(6).IsSelected(), answer == 6);
        RunFor(10);
        ExpectSent({Message(Kind::MayorAction, MayorRole::GenerateMayorAction(answer))});
    }

    Model().myRole->WaitForFinalVote({1, 6}, true, GetDateTimeUtc());
    TapSeat(1);
    Picture("hosted_last_vote");
    Tap("Answer_1");
    ExpectSent({Message(Kind::FinalVote, IntPair{0, 1})});

    Model().myRole->WaitForHandshake(GetDateTimeUtc(), {4, 9}, 0);
    TapSeat(9);
    Picture("hosted_handshake");
    Tap("Answer_1");
    ExpectSent({Message(Kind::Handshake, IntPair{0, 9})});
}

TEST_F(HostedFingers, APlayerWhoAnswersEveryQuestionPlaysToTheEnd) {
    for (auto [seed, players] : {std::pair{1u, 5}, {2u, 7}, {5u, 10}, {6u, 10}, {7u, 4}, {8u, 6}}) {
        SitDown(seed, players);
        auto answer = [&] {
            if (Has("پایان صحبت") && !popups->GetPopup<ui::BasePopup>()) Tap("پایان صحبت");
            if (Has("Card_1") && world.Root().Named("Card_1")->Find<engine::Button>()->interactable) Tap("Card_1");
            if (auto* guess = popups->GetPopup<Popup_GuessRole>())
                Tap(guess->GetNode().FindAll<engine::Button>(false).back()->GetNode().name);
            if (!popups->GetPopup<Popup_NightDialogue>()) return IsOver();
            const auto& seats = Seats().GetAllPlayers();
            const auto offered = std::ranges::find_if(seats, [](auto& seat) { return seat->IsSelectable(); });
            if (offered != seats.end()) {
                TapSeat((*offered)->Id());
                EXPECT_TRUE((*offered)->IsSelected()) << "seed " << seed << ": the seat is covered";
            }
            Tap("Answer_1");
            return false;
        };
        ASSERT_TRUE(PlayUntil([&] { return IsOver() || answer(); })) << seed;
    }
}

}  // namespace
}  // namespace test
