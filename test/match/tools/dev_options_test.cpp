/*
 * Runs the developer options of the listed tools on a match scene loaded without start-up or
 * server, and expects that none throws or leaves an error behind. One fixture defines and loads
 * the scene and seats a table on it; a derived one looks up the options by the name of their
 * definition, and made-up arguments are chosen by each parameter's name and type. The other tests
 * use the same table to check test mode, the wallet, the reading of typed text and the dialogs. A
 * scene has to be open before a table is seated, because the tool that seats it throws while no
 * match is running.
 */
#include "foundation/devtools/dev_options.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "match/roles/popups/toggle_dialogs.h"
#include "match/seats/tools/avatar_changer_tool.h"
#include "match/tools/dev_tool.h"
#include "match/tools/feature_mocker.h"
#include "match/transport/registry/gameplay_test_mode.h"
#include "test/support/match_test.h"

namespace match {
namespace {

/// The match's scene by itself: no start-up, no server.
struct Sandbox : test::ScreenTest {
    // Only says how the scene is built. Nothing is loaded until OpenScene, so a test can still
    // look at the state before a match exists.
    Sandbox() {
        world.Define(kMatchSandboxScene,
                     [](engine::Node& root) { engine::Templates::Build(kMatchSandboxScene, root); });
    }
    ~Sandbox() override { world.Clear(); }

    // May be called again within a test: loading the scene anew also ends the test mode of the
    // table before.
    void OpenScene() {
        world.Load(kMatchSandboxScene);
        Settle(3);
    }
    enum class Table { Plain, Led };
    // Loads the scene first each time, so the players never join a table left over from an earlier
    // call.
    void SeatTable(Table table = Table::Plain) {
        OpenScene();
        if (table == Table::Led)
            AvatarChangerTool::Get().RejoinStartGameWithMaster();
        else
            AvatarChangerTool::Get().RejoinStartGame();
        Settle(1);
    }
};

/// Something that a developer might type for this parameter.
devtools::Value Example(const devtools::Parameter& parameter) {
    // Looked up by parameter name alone, so the same name gets the same text in every tool. An
    // entry with an empty text, as for "side", still counts as found and doesn't fall back to the
    // list below.
    static const std::map<std::string, std::string> kTexts{{"role", "doctor"},
                                                           {"inquiryRole", "MayorRoleType"},
                                                           {"roleType", "mayor"},
                                                           {"emote", "tomato"},
                                                           {"item", "coin"},
                                                           {"side", ""},
                                                           {"pingType", "accuse"},
                                                           {"stickerId", "wink"},
                                                           {"identifier", "ZodiacShotPopup"},
                                                           {"sound", "DoctorWakeup"},
                                                           {"banner", "BombExplode"}};
    // The two names come before the types; otherwise both would get the general 2.
    if (parameter.name == "gameMasterId") return 10;
    if (parameter.name == "victimId") return 4;  // one of the seats below
    if (parameter.type == devtools::ParameterType::Integer) return 2;
    if (parameter.type == devtools::ParameterType::Float) return 1.f;
    // An unlisted name gets a list of numbers with a space and an empty entry in it, a form that
    // DevTool::Ids accepts.
    return kTexts.contains(parameter.name) ? kTexts.at(parameter.name) : "1, 4,,5";
}

void RunWithExamples(const devtools::DevOption& option) {
    std::vector<devtools::Value> values;
    // The values have to follow the order of the parameters, since Invoke gets them without names.
    for (auto& parameter : option.function.Parameters())
        values.push_back(Example(parameter));
    option.function.Invoke(values);
}

struct MatchOptions : Sandbox, testing::WithParamInterface<std::string> {
    std::vector<devtools::DevOption> Options() {
        auto* definition = devtools::DevelopmentOptionsDefinition::Find(GetParam());
        // An empty list instead would let the test pass without having run anything.
        if (!definition) throw std::runtime_error("no options of that name");
        return definition->Options();
    }
};

TEST_P(MatchOptions, EachRunsOnAMadeUpTableWithoutAnError) {
    for (auto& option : Options()) {
        const std::string& name = option.option.commandName;
        // Every option starts on a newly loaded scene, so what one has done can't help or disturb
        // the next.
        if (name.ends_with("WithMaster"))
            OpenScene();  // it seats a table of its own
        else
            SeatTable(GetParam().starts_with("Features.GameMaster") || name.starts_with("GameMaster") ? Table::Led
                                                                                                      : Table::Plain);
        EXPECT_NO_THROW(RunWithExamples(option)) << name;
        // Lets the match run on after the call, so that errors from delayed work are caught under
        // this option's name too.
        test::RunFor(3, 0.1);
        EXPECT_THAT(TakeErrors(), testing::IsEmpty()) << name;
    }
}
// A definition is covered only if it is listed here. The test is named by what follows the last
// dot, as in EmoteDevTool for "Vorn.EmoteDevTool", because a test name can't hold dots; these
// endings must therefore differ.
INSTANTIATE_TEST_SUITE_P(
    Of, MatchOptions,
    testing::Values("Features.Match.MatchDevTools", "Features.Match.PhaseDevTools", "Features.Match.ReactionDevTools",
                    "Features.Match.VoteDevTools", "Features.Match.AbilityDevTools", "Features.Match.SoundPlayerTool",
                    "Features.GameMaster.GameMasterDevOptions", "Features.SpecialChallenge.specialChallengeDevTool",
                    "Features.ReduvOdVip.ReduvOdVipDevTool", "Vorn.AvatarChangerTool", "Vorn.SeatMenuDevTool",
                    "Vorn.StickerPanelDevTool", "Vorn.EmoteDevTool", "Vorn.PurchaseDevTool", "Vorn.SponsorshipDevTool",
                    "Vorn.MatchChatDevTool", "Features.LastMoveCards.LastMoveCardDevTool",
                    "Features.Chaos.ChaosSpeakingDevTool", "Features.LotteryOfDeath.LotteryOfDeathDevTool"),
    [](auto& options) { return options.param.substr(options.param.rfind('.') + 1); });

TEST_F(Sandbox, AMadeUpTableIsInTestModeUntilTheNextMatch) {
    EXPECT_THROW(AvatarChangerTool::Get(), std::runtime_error) << "no match is running";
    SeatTable();
    EXPECT_TRUE(GameplayTestMode::Get().IsActive);
    OpenScene();
    EXPECT_FALSE(GameplayTestMode::Get().IsActive);
}

TEST_F(Sandbox, HasAFilledWalletAndReadsWhatIsTyped) {
    SeatTable();
    EXPECT_EQ(foundation::ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("gem"), 1000);
    // Spaces and empty entries are skipped, but an entry that is no number fails the whole list.
    EXPECT_EQ(DevTool::Ids("1, 2,,3"), (std::vector{1, 2, 3}));
    EXPECT_THROW(DevTool::Ids("1, x"), std::invalid_argument);
    EXPECT_THROW(DevTool::Role("Baker"), std::invalid_argument);
}

TEST_F(Sandbox, EveryDialogHasItsPictureAndTexts) {
    SeatTable();
    // Goes through the enum itself, so a newly added dialog is tested without a change here.
    for (auto popup : engine::EnumAll<GameplayPopupIdentifier>()) {
        SCOPED_TRACE(engine::EnumName(popup));
        GameplayPopupBuilder{.Popup = popup}.Open().Hide();
    }
}

TEST_F(Sandbox, OneChoiceOfADialogOrNoneIsSelected) {
    SeatTable();
    std::vector<int> chosen;
    auto& numbers = GameplayBoomberPopupBuilder{
        {.Popup = GameplayPopupIdentifier::BomberPasswordPopup},
        {13, 15},
        {&Root(), [&](int number) {
             chosen.push_back(number);
         }}}.Open();
    Settle();
    // The labels show Persian digits: 15 three times, then 13. The second tap takes the choice
    // back and reports -1, the third chooses 15 again, and 13 replaces it without a -1 in between.
    for (auto number : {"۱۵", "۱۵", "۱۵", "۱۳"})
        Tap(number);
    EXPECT_EQ(chosen, (std::vector{15, -1, 15, 13}));
    Picture("numbers_dialog");
    numbers.Hide();

    std::vector<GunType> guns;
    GameplayGunnerPopupBuilder{{.Popup = GameplayPopupIdentifier::GunnerGunsPopup},
                               {{GunType::Real, 0, false}, {GunType::Fake, 2}},
                               {&Root(), [&](GunType gun) { guns.push_back(gun); }}}
        .Open();
    Settle();
    Tap("مشقی ۲");
    Picture("guns_dialog");
    // A second tap on the chosen gun takes it back, which this dialog reports as GunType::None.
    Tap("مشقی ۲");
    EXPECT_EQ(guns, (std::vector{GunType::Fake, GunType::None}));
}

}  // namespace
}  // namespace match
