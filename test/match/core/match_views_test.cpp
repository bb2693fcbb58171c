#include <gmock/gmock.h>

#include "engine/view/widgets.h"
#include "match/core/texts/header_title_text_key.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/core/views/footers.h"
#include "match/core/views/game_result_view.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/core/views/message_dialog_view.h"
#include "match/core/views/rect_size_pulse.h"
#include "test/support/match_test.h"

using testing::ElementsAre;

namespace match {
namespace {

struct MatchViews : test::MatchTest {
    MatchViews() : MatchTest({}) {
        StartGame();
        Settle();
    }
    engine::Ref<MatchScreen> screen = world.Find<MatchScreen>();
};

struct Popup final : PopupView {
    static const engine::TypeOf<Popup> type;
    void AfterOpen() override { log.push_back("open"); }
    void BeforeClose() override { log.push_back("closing"); }
    static inline std::vector<std::string> log;
};
const engine::TypeOf<Popup> Popup::type{"Test.MatchPopup", {engine::Base<PopupView>()}};

TEST_F(MatchViews, APopupOpensAndClosesOnceAndEnds) {
    for (bool slides : {false, true}) {
        Popup::log.clear();
        engine::Node& node = engine::Templates::Build("Match_Popup_Frame", *screen->popups);
        if (slides) node.Add<PopupViewConfig>().animationType = PopupAnimationType::SlideFromRight;
        engine::Ref<Popup> popup = &node.Add<Popup>();
        auto& panel = node.At("Panel");
        loop.Frame();
        EXPECT_EQ(node.Find<engine::CanvasGroup>()->alpha, 0);
        popup->OpenPopup();
        popup->OpenPopup();
        const double home = slides ? 0 : panel.rect.position.x;
        if (slides) EXPECT_EQ(panel.rect.position.x, 1080);
        loop.Run(0.4);
        EXPECT_NEAR(panel.rect.position.x, home, 0.1);
        EXPECT_NEAR(panel.rect.scale.x, 1, 0.001);
        Tap("Scrim");
        EXPECT_TRUE(popup);
        popup->canForceClose = true;
        Tap("Scrim");
        EXPECT_FALSE(popup);
        EXPECT_THAT(Popup::log, ElementsAre("open", "closing"));
    }
}

TEST_F(MatchViews, TheBackKeyClosesTheTopPopupThatThePlayerMayClose) {
    const auto open = [&](bool mayBeClosed) {
        auto& popup = engine::Templates::Build("Match_Popup_Frame", *screen->popups).Add<Popup>();
        popup.canForceClose = mayBeClosed;
        popup.OpenPopup();
        loop.Run(0.5);
        return engine::Ref<Popup>(&popup);
    };
    const auto lowest = open(true), question = open(false), top = open(true), withCross = open(false);
    withCross->GetNode().At("Panel/Close").SetActive(true);
    screen->Create<MessageDialogView>();  // not shown yet
    PressBack();
    EXPECT_FALSE(withCross);
    EXPECT_TRUE(top);
    PressBack();
    EXPECT_FALSE(top);
    PressBack();
    EXPECT_TRUE(question && lowest) << "the question must be answered";
    question->ClosePopup();
    loop.Run(0.5);
    PressBack();
    EXPECT_FALSE(lowest);
}

TEST_F(MatchViews, APopupThatIsClosedWhileItOpensNeverSaysItIsOpen) {
    Popup::log.clear();
    auto& popup = engine::Templates::Build("Match_Popup_Frame", *screen->popups).Add<Popup>();
    popup.OpenPopup();
    loop.Run(0.1);
    popup.ResetView();
    popup.ClosePopup();
    loop.Run(1);
    EXPECT_THAT(Popup::log, ElementsAre("closing"));
}

TEST_F(MatchViews, ADialogShowsWhatItWasGiven) {
    int chosen = 0;
    engine::Callback<void()> choose{screen.Get(), [&] { ++chosen; }};
    const std::string
        title = "کارت حرکت آخر",
        text =
            "می‌خواهی از کارت «مسیر سبز» استفاده کنی؟ این کارت فقط یک بار کار می‌کند.";
    engine::Ref<MessageDialogView> dialog =
        &MessageDialogBuilder{.Title = title,
                              .Message = text,
                              .Buttons = {{"استفاده می‌کنم", ButtonAssetIdentifier::Green, choose},
                                          {"نه", ButtonAssetIdentifier::Red, {}}}}
             .Build();
    EXPECT_FALSE(Has("Close"));
    dialog->Show();
    Picture("dialog");
    Tap("استفاده می‌کنم");
    EXPECT_EQ(chosen, 1);
    EXPECT_FALSE(dialog);

    dialog = &MessageDialogBuilder{.Title = title,
                                   .Message = text,
                                   .Buttons = {{"یک", ButtonAssetIdentifier::Orange, choose},
                                               {"دو", {}, choose},
                                               {"سه", ButtonAssetIdentifier::Grey, choose}},
                                   .ButtonsLayout = ButtonsLayoutStyle::Vertical,
                                   .CanForceClose = true}
                  .Show();
    Picture("dialog_column");
    Tap("Close");
    EXPECT_FALSE(dialog);
    EXPECT_EQ(chosen, 1);
}

TEST_F(MatchViews, TheLoadingOverlayCountsOnceAndIsMadeAnewAfterItsEnd) {
    auto& loading = screen->GetOrCreate<LoadingOverlayView>();
    EXPECT_EQ(&loading, &screen->GetOrCreate<LoadingOverlayView>());
    loading.ShowLoading();
    loading.SetTimerMessage("صبر", 9);
    loop.Run(0.5);
    loading.SetTimerMessage("صبر", 2.2);
    for (std::string seconds : {"۳", "۲", "۱", "۰", "۰"}) {
        EXPECT_TRUE(Shows("صبر\n" + seconds)) << seconds;
        loop.Run(1);
    }
    loading.HideLoading();
    auto& next = screen->GetOrCreate<LoadingOverlayView>();
    EXPECT_NE(&loading, &next);
    next.ShowLoading();
    loop.Run(1);
    EXPECT_EQ(world.FindAll<LoadingOverlayView>().size(), 1u);
}

TEST_F(MatchViews, ThePlayersFooterSlidesUpByItsExtension) {
    auto& footer = screen->GetOrCreate<PlayerFooterView>();
    footer.SetBottomActionExtensionExpanded(true);  // has none yet
    engine::Node& extension = Root().AddChild("extension");
    engine::Node& handle = footer.GetNode().AddChild("handle");
    footer.AttachBottomActionExtension(extension, &handle);
    loop.Frame();
    EXPECT_EQ(extension.Parent(), screen->footer.Get());
    EXPECT_EQ(handle.rect.rotation, 180);
    const double low = screen->footer->rect.position.y;
    for (int i = 0; i < 2; ++i) {
        footer.SetBottomActionExtensionExpanded(true);
        loop.Run(0.1);
    }
    loop.Run(0.3);
    EXPECT_NEAR(screen->footer->rect.position.y, low + 174, 0.01);
    EXPECT_NEAR(screen->panel->rect.WorldBounds().y, screen->footer->rect.WorldBounds().Top(), 0.01);  // gives way
    EXPECT_NEAR(handle.rect.rotation, 0, 0.01);
    footer.ResetView();
    loop.Frame();
    EXPECT_NEAR(screen->footer->rect.position.y, low, 0.01);
}

TEST_F(MatchViews, TheGameMastersFooterHasTwoFaces) {
    auto& footer = screen->Create<GameMasterFooterView>();
    auto faces = [&] {
        return std::pair(footer.abilityPanelViewPlacement->Active(), footer.speakPanelViewPlacement->Active());
    };
    EXPECT_EQ(faces(), std::pair(false, false));
    footer.ShowAbilityMode();
    EXPECT_EQ(faces(), std::pair(true, false));
    footer.ShowSpeechMode();
    footer.Hide();
    footer.ShowSpeechMode();
    loop.Run(1);
    EXPECT_EQ(faces(), std::pair(false, true));
    footer.Hide();
    loop.Run(1);
    EXPECT_EQ(faces(), std::pair(false, false));
}

TEST_F(MatchViews, TheResultCountsWhatTheMatchBrought) {
    for (auto result : {GameResultAssetUniqueId::PlayerWin, GameResultAssetUniqueId::PlayerLose}) {
        const bool won = result == GameResultAssetUniqueId::PlayerWin;
        auto& view = screen->Create<GameResultView>();
        view.SetGameResultSprite(result);
        view.SetPlayerAvatar("3");
        view.SetCurrencies(won ? GameReward{.coin = 1500, .cup = 8, .seasonPass = 3, .star = 1}
                               : GameReward{.coin = -50, .cup = 0});
        view.OpenPopup();
        loop.Run(0.5);
        EXPECT_FALSE(Shows("۱٬۵۰۰"));
        loop.Run(3);
        Picture(won ? "won" : "lost");
        EXPECT_TRUE(Shows(won ? "+۱٬۵۰۰" : "-۵۰"));
        EXPECT_EQ(Shows("+۳"), won);
        bool left = false;
        view.SetContinueButtonAction({screen.Get(), [&] { left = true; }});
        Tap("ContinueButton");
        EXPECT_TRUE(left);
        view.ClosePopup();
        Settle();
    }
}

TEST_F(MatchViews, APulseGoesUpAndDownAndLeavesNothingBehind) {
    engine::Node& node = Root().AddChild("pulse");
    node.rect.SetSize({100, 40});
    auto& image = node.Add<engine::Image>();
    auto& pulse = node.Add<RectSizePulse>();
    loop.Run(0.8);
    EXPECT_NEAR(node.rect.Size().x, 112, 0.2);
    EXPECT_NEAR(node.rect.Size().y, 44.8, 0.1);
    EXPECT_NEAR(image.color.a, 1, 0.01);
    loop.Run(0.8);
    EXPECT_NEAR(node.rect.Size().x, 100, 0.2);
    EXPECT_NEAR(image.color.a, 0.8, 0.01);
    loop.Run(0.3);
    pulse.SetEnabled(false);
    EXPECT_EQ(node.rect.Size(), (engine::Vec2{100, 40}));
    EXPECT_EQ(image.color.a, 1);
}

TEST(MatchTexts, TellWhatAnAbilityDid) {
    using Results = RoleActionsResultsTexts;
    EXPECT_EQ(Results::GetTargetedAbilityResultText<DoctorLecterHealAbilityRequest>(),
              HeaderTitleTextKey::YouHealedPlayerAsLecter);
    EXPECT_EQ(Results::GetTargetedAbilityResultText<BeautifulMindUseAbilityRequest>(),
              HeaderTitleTextKey::YouSelectedPlayer);
    EXPECT_EQ(Results::GetRequestResultText<MayorCancelVotingRequest>(), HeaderTitleTextKey::YouCanceledVotingAsMayor);
    EXPECT_EQ(Results::GetRequestResultText<MayorRefusingToMakeDecisionRequest>(), std::nullopt);
    EXPECT_EQ(int(HeaderTitleTextKey::YouCanceledVotingAsMayor), 42);
    EXPECT_EQ(int(HeaderTitleTextKey::MayorYouCanNotChooseAbility), 52);
}

}  // namespace
}  // namespace match
