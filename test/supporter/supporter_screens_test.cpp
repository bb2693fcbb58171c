#include "engine/device/texts.h"
#include "engine/view/overlay.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/event_manager.h"
#include "net/http/main_server_request.h"
#include "shop/payment/service/payment_system.h"
#include "supporter/banner/banner_reactions.h"
#include "supporter/banner/support_banner_view_manager.h"
#include "supporter/model/banner_texts.h"
#include "supporter/model/support_banner_draft_handler.h"
#include "supporter/older/older_supporter_screens.h"
#include "supporter/screens/rotating_banners.h"
#include "supporter/screens/supporters_page.h"
#include "supporter/server/support_records.h"
#include "supporter/server/supporter_requesters.h"
#include "supporter/submit/submit_supporter_panel_presenter.h"
#include "supporter/submit/submit_views.h"
#include "supporter/submit/support_submission_events.h"
#include "test/support/home_test.h"
#include "test/support/recording_device.h"
#include "test/support/shipped_data.h"
#include "ui/navigation/navigation_controller.h"
#include "ui/popups/popup_message.h"

using namespace engine;
using namespace supporter;
using foundation::Popups;

namespace {

/// The whole game with its banners on. What is tried lies on a canvas over the home page.
class SupporterScreens : public test::HomeTest {
protected:
    static constexpr const char* kList = "GET /api/advance_supporter/";

    SupporterScreens() {
        server.Change("configuration.json", "json_config.AdvanceSupporter_feature_activation.config.is_active", true);
    }
    void Start() {
        ComeHome();
        stage = &Popups().canvas->AddChild("Stage");
        stage->Add<engine::Overlay>();
        stage->rect.Stretch();
        stage->Add<engine::Overlay>();
    }
    /// Opens the panel for a support that the server gives.
    SubmitSupporterPanelVornView& OpenPanel() {
        server.Change("supporter.json", "honorary.cups", 0);
        Result(RetrievePresenter<SubmitSupporterPanelPresenter>()->Present());
        Settle();
        return *OpenPopupOf<SubmitSupporterPanelVornView>();
    }
    template <class T> static Ref<T> OpenPopupOf() { return Popups().GetPopup<T>(); }
    static void Type(Component& popup, const char* field, const char* text) {
        popup.GetNode().Named(field)->Find<ui::FixedCustomRTLInputField>()->SetText(text);
    }
    std::size_t BannerCount() const { return stage->FindAll<SupportBannerVornView>().size(); }
    void Fail(const char* call, const char* fault) { server.Fail(call, practice::Fault::Parse(fault)); }

    Ref<Node> stage;
};

TEST_F(SupporterScreens, AMissingConfigurationSwitchesTheFeatureOff) {
    Fail("GET /api/advance_supporter/config", "503");
    Start();
    EXPECT_FALSE(IsSupporterFeatureActive());
    EXPECT_TRUE(server.Calls(kList).empty());
}

TEST_F(SupporterScreens, TheRankingsGetTheirTabWhenTheConfigurationCameLate) {
    Fail("GET /api/advance_supporter/config", "503");
    Start();
    const auto visit = [&](ui::GamePages page) {
        world.Find<ui::NavigationController>(true)->NavigateToPage(page);
        Settle(2);
    };
    const std::string tab = Texts::Get("boards.Supporter");
    visit(ui::GamePages::LEADERBOARD);
    EXPECT_FALSE(Shows(tab));
    server.Heal();
    ASSERT_TRUE(RunUntil(IsSupporterFeatureActive, 60));
    visit(ui::GamePages::HOME);
    visit(ui::GamePages::LEADERBOARD);
    EXPECT_TRUE(Shows(tab));
}

/// Buys a support, without the shop's card.
Task<shop::payment::PurchaseResultPtr> BuySupport() {
    using namespace shop::payment;
    return foundation::ServiceLocator::Find<PaymentSystem>().PurchaseAsync(std::make_shared<ShopPackageModel>(
        ShopPackageIdAttribute{.Id = 651}, ShopPackageCostAttribute{.Cost = std::make_shared<CostWithRealCash>(199000)},
        LimitedOfferPackageType(), ShopPackageSkuAttribute{.Sku = "supporter_gold"}));
}

TEST_F(SupporterScreens, ASupportThatIsConfirmedLateBringsItsPanelAndTheMegaphone) {
    test::UseShippedData(server, "shop.json");
    ComeHome();
    Fail("POST /api/player/verify/advanced-offer-payment/", "503 busy");
    BuySupport().Forget();
    ASSERT_TRUE(RunUntil([&] { return Has("Pay"); })) << log;
    Settle();
    Tap("Pay");
    ASSERT_TRUE(Says("خریدت را بررسی می‌کنیم"));
    server.Heal();
    Fail("GET /api/advance_supporter/unused/", "503 busy x2");
    ASSERT_TRUE(Says("خریدت رسید"));
    Settle(1);
    PressBack();
    EXPECT_TRUE(RunUntil([] { return OpenPopupOf<SubmitSupporterPanelVornView>() != nullptr; }));
    Popups().CloseAllPopups();
    EXPECT_TRUE(RunUntil([&] { return Has("supporter_drafts"); }));
}

TEST_F(SupporterScreens, WhatTheServerRefusesIsNotAskedForAllDay) {
    const char* unused = "GET /api/advance_supporter/unused/";
    Fail(unused, "403 not_yours");
    ComeHome();
    Settle(10);
    const std::size_t asked = server.Calls(unused).size();
    EXPECT_GT(asked, 0u);
    Settle(60);
    EXPECT_EQ(server.Calls(unused).size(), asked);
}

TEST_F(SupporterScreens, ThePageDropsOlderResponsesAndRetriesAFailure) {
    Start();
    Fail(kList, "503 x1");
    RetrievePresenter<SupportersPagePresenter>()->Present(*stage);
    auto& page = *stage->FindBelow<SupportersPageVornView>();
    ASSERT_TRUE(RunUntil([&] { return page.list->State() == ui::ListState::Failed; }));
    Picture("supporters_failed");
    page.list->retryClicked.Raise();
    page.shown.Raise();  // while the first page loads
    Settle(2);
    EXPECT_EQ(BannerCount(), 6u);
    page.list->scroll->SetVertical(0);
    Settle(2);
    EXPECT_EQ(BannerCount(), 12u);
}

TEST_F(SupporterScreens, APageWithoutBannersSaysSo) {
    server.Change("supporter.json", "banners", Json::Array());
    Start();
    RetrievePresenter<SupportersPagePresenter>()->Present(*stage);
    EXPECT_TRUE(RunUntil([&] { return stage->FindBelow<ui::ListView>()->State() == ui::ListState::Empty; }));
    Picture("supporters_empty");
    Popups().OpenPopup<SupporterPanelController>()->Setup();
    EXPECT_TRUE(Says("اینجا هنوز خبری نیست"));
    Picture("older_list_empty");
}

TEST_F(SupporterScreens, ReactionsChangeOnlyWhenConfirmedAndOneAtATime) {
    Start();
    const BannerPtr banner = *Result(SpecificSupportDataGetterRequester::GetSupportBannerModel("409"));
    auto& view = SupportBannerViewManager::CreateSupportBannerView(banner, SupportBannerStyle::SupportTab, *stage);
    auto reactions = [](const BannerPtr& of) { return ToJson(of->ValueOf<SupportReactionsAttribute>()); };
    const Json before = reactions(banner);
    Button& fire = *view.GetNode().Named("fire")->Find<Button>();

    Fail("POST /api/advance_supporter/{id}/react/{slug}/", "503 x1");
    fire.Click();
    Settle(4);
    EXPECT_EQ(reactions(banner), before);

    Fail("POST /api/advance_supporter/{id}/react/{slug}/", "drop x1");  // the server has it
    fire.Click();
    fire.Click();
    Settle();
    EXPECT_EQ(server.Calls("POST /api/advance_supporter/{id}/react/{slug}/").size(), 2u);
    EXPECT_EQ(reactions(banner)["ReactionsData"][0]["Amount"].Int(), 13);
    EXPECT_EQ(reactions(*Result(SpecificSupportDataGetterRequester::GetSupportBannerModel("409"))), reactions(banner));

    fire.Click();
    Settle();
    EXPECT_EQ(reactions(banner), before);
    fire.Click();
    view.GetNode().Destroy();  // the banner has turned, and shows the reaction when it comes back
    Settle();
    EXPECT_EQ(reactions(banner)["ReactionsData"][0]["Amount"].Int(), 13);

    Fail("POST /api/advance_supporter/{id}/react/{slug}/", "late 3 x1");
    const auto show = [&]() -> auto& {
        return SupportBannerViewManager::CreateSupportBannerView(banner, SupportBannerStyle::SupportTab, *stage)
            .RetrieveAttributeView<SupportReactionsSectionAttributeVornView>();
    };
    auto& section = show();
    section.OnReactionClicked("heart").Forget();
    section.GetNode().Destroy();
    auto& again = show();  // the banner is back before the answer
    again.OnReactionClicked("heart").Forget();
    Settle(5);
    again.OnReactionClicked("fire").Forget();
    Settle();
    EXPECT_EQ(banner->ValueOf<SupportReactionsAttribute>().MySelectedReactionSlug, "fire");
}

TEST_F(SupporterScreens, TheLongestMottoIsReadWholeOnTheHomePage) {
    std::string motto;
    for (int word = 0; word < 20; ++word)
        motto += "بیدار ";
    server.Change("supporter.json", "banners.0.message", motto);
    Start();
    Result(RetrievePresenter<MainMenuSupporterBannerPresenter>()->Present(*stage));
    Settle();
    EXPECT_FALSE(stage->Named("Banner_412")->Named("Motto")->Find<Label>()->Block()->Cut());
}

TEST_F(SupporterScreens, TheCarouselPagesWrapsAndEndsWithItsPlace) {
    server.Change("supporter.json", "configuration.config.delay_between_matchmaking_page_supports_rotation", 0);
    Start();
    auto& carousel = *RetrievePresenter<MatchMakingSupporterBannerPresenter>();
    carousel.Present(*stage).Forget();
    Result(carousel.Present(*stage));
    EXPECT_EQ(BannerCount(), 1u);
    EXPECT_FALSE(stage->FindBelow<NavigationOptionsVornView>()->previousButton->interactable);
    ASSERT_TRUE(RunUntil([&] { return stage->Named("Banner_402") != nullptr; }));  // the last, on the second page
    ASSERT_TRUE(RunUntil([&] { return stage->Named("Banner_412") != nullptr; }));
    stage->Destroy();
    Settle(3);
}

TEST_F(SupporterScreens, ADraftRestoresWhatWasTypedAndAWrongIdSavesNothing) {
    Start();
    auto& panel = OpenPanel();
    Type(panel, "TelegramInputField", "@sara");
    Type(panel, "MentionedUserIdInputField", "ZUV-nobody");
    Type(panel, "ReplySupporterInputField", "7");
    panel.draftButton->Click();
    ASSERT_TRUE(Says("آی دی وارد شده اشتباه است"));
    EXPECT_TRUE(SupportBannerDraftHandler::LoadCachedSupportBannerModels().empty());

    Type(panel, "ReplySupporterInputField", "409");
    for (const char* trouble : {"503 x1", "429 x1"}) {
        Fail("GET /api/advance_supporter/{id}/", trouble);
        panel.draftButton->Click();
        ASSERT_TRUE(Says("خطایی رخ داده است"));
        EXPECT_FALSE(Shows("آی دی وارد شده اشتباه است")) << trouble;
        Settle(5);
    }
    panel.Back();
    ASSERT_TRUE(RunUntil([] { return !Popups().GetPopup<SubmitSupporterPanelVornView>(); }));
    RetrievePresenter<SubmitSupporterPanelPresenter>()->PresentWithDraftData(
        SupportBannerDraftHandler::LoadCachedSupportBannerModels().at(0));
    const BannerInputs inputs = Popups().GetPopup<SubmitSupporterPanelVornView>()->GetInputs();
    EXPECT_EQ(inputs.socialIds[0].Link, "@sara");
    EXPECT_EQ(inputs.mentionedUserId, "ZUV-nobody");  // though no sign was chosen
    EXPECT_EQ(inputs.replySupporterId, "409");
}

TEST_F(SupporterScreens, WhatWasTypedStaysHoweverThePanelEnds) {
    Start();
    Type(OpenPanel(), "MottoInputField", "سلام شهر");
    auto& panel = *Popups().GetPopup<SubmitSupporterPanelVornView>();
    Type(panel, "ReplySupporterInputField", "409");
    Type(panel, "MentionedUserIdInputField", "ZUV-00101");
    panel.GetNode().FindBelow<RelationIconToggleVornView>()->toggle->Set(true);
    Popups().CloseAllPopups();
    Settle();
    Result(RetrievePresenter<DraftedSupportBannerPresenter>()->PresentDraftedSupportBanners());
    Settle(2);
    Picture("supporter_kept_draft");
    EXPECT_TRUE(Shows("سلام شهر"));
    Popups().CloseAllPopups();
    Settle();
    RetrievePresenter<SubmitSupporterPanelPresenter>()->PresentWithDraftData(
        SupportBannerDraftHandler::LoadCachedSupportBannerModels().at(0));
    const BannerInputs inputs = Popups().GetPopup<SubmitSupporterPanelVornView>()->GetInputs();
    EXPECT_EQ(inputs.motto, "سلام شهر");
    EXPECT_EQ(inputs.replySupporterId, "409");
}

TEST_F(SupporterScreens, ALateListOpensOnlyWhereThePlayerStillIs) {
    Start();
    OpenPanel();  // so that there is an unused support
    Popups().CloseAllPopups();
    Settle();
    const auto request = [this] {
        Fail(kList, "late 4 x1");
        RetrievePresenter<DraftedSupportBannerPresenter>()->PresentDraftedSupportBanners().Forget();
    };
    request();
    Popups().OpenPopup<ui::Popup_Message>();
    Settle(6);
    EXPECT_FALSE(OpenPopupOf<DraftedSupportBannersVornView>()) << "over what was opened meanwhile";
    Popups().CloseAllPopups();
    Settle();
    request();
    Settle(6);
    EXPECT_TRUE(OpenPopupOf<DraftedSupportBannersVornView>());
}

TEST_F(SupporterScreens, ASupportThatWasOpenedIsNotOfferedAgainAndItsDraftComesBack) {
    server.Change("supporter.json", "honorary.cups", 0);
    Start();
    auto& presenter = *RetrievePresenter<SubmitSupporterPanelPresenter>();
    Popups().CloseAllPopups();
    const BannerPtr support = Result(UnusedSupportBannersGetterRequester::Request())->at(0);
    Result(RetrievePresenter<DraftedSupportBannerPresenter>()->PresentDraftedSupportBanners());
    presenter.EnqueueWithDraftData(support);  // as the home page does when it hears of a gift
    Settle();
    OpenPopupOf<DraftedSupportBannersVornView>()
        ->GetNode()
        .FindBelow<DraftedSupportBannerContainerVornView>()
        ->completeButton->Click();
    Settle(1);
    const auto panel = OpenPopupOf<SubmitSupporterPanelVornView>();
    Type(*panel, "MottoInputField", "سلام شهر");
    panel->GetNode().FindBelow<RelationIconToggleVornView>()->toggle->Set(true);
    panel->closeButton->Click();
    ASSERT_TRUE(RunUntil([&] { return !panel; }));
    Settle(2);
    EXPECT_FALSE(Popups().CurrentPopup());

    presenter.PresentWithDraftData(support);
    presenter.PresentWithDraftData(support);
    EXPECT_EQ(Popups().GetOpenPopupCount(), 1u);
    const BannerInputs inputs = OpenPopupOf<SubmitSupporterPanelVornView>()->GetInputs();
    EXPECT_EQ(inputs.motto, "سلام شهر");
    EXPECT_NE(inputs.relationIconId, "") << "a sign without a player";
}

TEST_F(SupporterScreens, WhatIsTypedWhileADraftIsSavedIsInIt) {
    Start();
    auto& panel = OpenPanel();
    Type(panel, "MottoInputField", "سلام");
    panel.draftButton->Click();
    Type(panel, "MottoInputField", "سلام شهر");
    ASSERT_TRUE(RunUntil([] { return !Popups().GetPopup<SubmitSupporterPanelVornView>(); }));
    Settle();
    const auto drafts = SupportBannerDraftHandler::LoadCachedSupportBannerModels();
    ASSERT_EQ(drafts.size(), 1u);
    EXPECT_EQ(drafts[0]->ValueOf<SupportMottoAttribute>().Motto, "سلام شهر");
}

TEST_F(SupporterScreens, BackGivesUpOnlyWhatHasFailedToSave) {
    Start();
    const Ref<SubmitSupporterPanelVornView> corrected = &OpenPanel();
    Type(*corrected, "ReplySupporterInputField", "7");
    PressBack();
    Settle(1);
    Type(*corrected, "ReplySupporterInputField", "409");
    Fail("GET /api/player/{id}/", "late 60 x1");
    corrected->Back();
    corrected->Back();  // while it saves
    ASSERT_TRUE(RunUntil([&] { return !corrected; }));
    EXPECT_EQ(SupportBannerDraftHandler::LoadCachedSupportBannerModels().size(), 1u);

    const Ref<SubmitSupporterPanelVornView> offline = &OpenPanel();
    Fail("GET /api/player/{id}/", "503");
    offline->Back();
    ASSERT_TRUE(Says("خطایی رخ داده است"));
    offline->closeButton->Click();
    EXPECT_TRUE(RunUntil([&] { return !offline; }));
}

TEST_F(SupporterScreens, AFailedSubmissionLosesNothingAndASupportIsUsedOnce) {
    Start();
    std::vector<std::string> counted;
    foundation::Listen<SupportSubmissionWithSpecificTypeEvent>(
        stage.Get(), [&](const SupportSubmissionWithSpecificTypeEvent& event) { counted.push_back(event.CustomId); });
    auto& panel = OpenPanel();
    Type(panel, "MottoInputField", "سلام شهر");
    panel.continueButton->Click();
    Settle(2);
    Button& submit = *OpenPopupOf<SubmitSupporterPanelPreviewVornView>()->submitButton;
    Fail("POST /api/advance_supporter/unused/{id}/submit_supporter/", "503 x1");
    submit.Click();
    ASSERT_TRUE(Says("سرور پاسخ نمی‌دهد"));
    Settle();
    Fail("POST /api/advance_supporter/unused/{id}/submit_supporter/", "drop x1");
    submit.Click();
    submit.Click();
    Settle(3);
    EXPECT_EQ(counted, std::vector<std::string>{"2:silver"});
    EXPECT_FALSE(Popups().CurrentPopup());
    EXPECT_EQ((*Result(SpecificSupportDataGetterRequester::GetSupportBannerModel("5001")))
                  ->ValueOf<SupportMottoAttribute>()
                  .Motto,
              "سلام شهر");
    EXPECT_FALSE(Result(SubmitSupporterRequester::Request({.SupportId = "5001"})));
    EXPECT_FALSE(Result(CancelSupporterRequester::Request(409)));  // another player's
}

TEST_F(SupporterScreens, WhoHasLeftThePanelHearsThatTheMottoWasPublished) {
    const std::string submit = "POST /api/advance_supporter/unused/{id}/submit_supporter/";
    Start();
    auto& panel = OpenPanel();
    Type(panel, "MottoInputField", "سلام شهر");
    panel.continueButton->Click();
    Settle(2);
    Fail(submit.c_str(), "drop x1");
    Fail("GET /api/advance_supporter/unused/", "503");
    const auto preview = OpenPopupOf<SubmitSupporterPanelPreviewVornView>();
    preview->submitButton->Click();
    ASSERT_TRUE(Says("جواب سرور نرسید"));
    preview->submitButton->Click();
    EXPECT_TRUE(Says("نتیجهٔ دفعهٔ قبل هنوز معلوم نیست"));
    preview->draftButton->Click();
    ASSERT_TRUE(RunUntil([] { return !Popups().CurrentPopup(); }));
    server.Heal();
    EXPECT_TRUE(Says("«ثبت شعار» انجام شد"));
    EXPECT_EQ(server.Calls(submit).size(), 1u);
    EXPECT_FALSE(Has("supporter_drafts")) << "no support is left";
}

TEST_F(SupporterScreens, APanelThatWasOpenedAnewClosesWhenItsMottoWasPublished) {
    Start();
    auto& panel = OpenPanel();
    Type(panel, "MottoInputField", "سلام شهر");
    panel.continueButton->Click();
    Settle(2);
    Fail("POST /api/advance_supporter/unused/{id}/submit_supporter/", "drop x1");
    Fail("GET /api/advance_supporter/unused/", "503");
    const auto preview = OpenPopupOf<SubmitSupporterPanelPreviewVornView>();
    preview->submitButton->Click();
    ASSERT_TRUE(Says("جواب سرور نرسید"));
    preview->draftButton->Click();
    ASSERT_TRUE(RunUntil([] { return !Popups().CurrentPopup(); }));

    const Banners drafts = SupportBannerDraftHandler::LoadCachedSupportBannerModels();
    RetrievePresenter<SubmitSupporterPanelPresenter>()->PresentWithDraftData(drafts.at(0));
    ASSERT_TRUE(Popups().CurrentPopup());
    server.Heal();
    EXPECT_TRUE(Says("«ثبت شعار» انجام شد"));
    EXPECT_TRUE(RunUntil([] { return !Popups().CurrentPopup(); })) << "it could only fail";
}

TEST_F(SupporterScreens, TheServersRecordsCanBeReadInTheirOtherForms) {
    Start();
    server.Change("supporter.json", "honorary.cups", 0);
    const std::string unused = "/api/advance_supporter/unused/";
    auto supports = Result(net::Request<SupportUsageRootDto>(net::BaseRequest::GET, unused).Send());
    ASSERT_EQ(supports->Count, 1);
    EXPECT_EQ(supports->Results.at(0).Used, false);
    const std::string submit = fmt::format("{}{}/submit_supporter/", unused, *supports->Results[0].Id);
    auto banner = Result(
        net::Request<SubmitSupportResponseDto>(net::BaseRequest::POST, submit, {{"message", "hi"}, {"visible", true}})
            .Send());
    EXPECT_EQ(banner->Message, "hi");
    EXPECT_EQ(std::to_string(banner->Player.Id), foundation::Data<foundation::ID>());
    EXPECT_TRUE(banner->Used);
}

TEST_F(SupporterScreens, ASignLeadsOnlyToItsOwnNetwork) {
    Start();
    test::RecordingDevice phone;
    const struct {
        SocialMediaType network;
        std::string key, link;
        bool opens;
    } cases[] = {
        {SocialMediaType::Instagram, "instagram_link", "https://instagram.com/sara", true},
        {SocialMediaType::Instagram, "instagram_link", "http://WWW.Instagram.com/sara", true},
        {SocialMediaType::Telegram, "telegram_link", "https://t.me/sara", true},
        {SocialMediaType::Rubika, "rubika_link", BuildSocialLink(SocialMediaType::Rubika, "@sara"), true},
        {SocialMediaType::Instagram, "instagram_link", "https://t.me/sara", false},
        {SocialMediaType::Instagram, "instagram_link", "https://page.example/login", false},
        {SocialMediaType::Instagram, "instagram_link", "https://instagram.com.page.example/", false},
        {SocialMediaType::Instagram, "instagram_link", "https://instagram.com@page.example/", false},
        {SocialMediaType::Instagram, "instagram_link", "https://page.example\\@instagram.com/", false},
        {SocialMediaType::Instagram, "instagram_link", "javascript:alert(1)//instagram.com/", false},
        {SocialMediaType::Telegram, "telegram_link", "file:///etc/passwd", false},
    };
    server.Change("supporter.json", "honorary.cups", 0);
    const auto support = Result(UnusedSupportBannersGetterRequester::Request())->at(0)->Id();
    const std::string submit = fmt::format("/api/advance_supporter/unused/{}/submit_supporter/", support);
    for (auto& [network, key, link, opens] : cases) {
        SCOPED_TRACE(link);
        phone.links.clear();
        SocialMediaLinkOpener::OpenSocialMediaLink(network, link);
        EXPECT_EQ(phone.links.size(), opens ? 1u : 0u);
        server.Do([&] {  // the one support may be used again
            Json supports = server.store.Get(0, "supports");
            supports.MutableItems().at(0).Set("used", false);
            server.store.Set(0, "supports", supports);
        });
        const auto published =
            Result(net::Request<SubmitSupportResponseDto>(net::BaseRequest::POST, submit,
                                                          {{"message", "hi"}, {"visible", true}, {key, link}})
                       .Send());
        EXPECT_EQ(bool(published), opens);
    }
}

TEST_F(SupporterScreens, TheOlderScreensListAndPublish) {
    Start();
    server.Change("supporter.json", "honorary.cups", 0);
    const int packageId = Result(UnusedSupportBannersGetterRequester::Request())->at(0)->Id();
    auto& panel = *Popups().OpenPopup<Popup_SupporterPanel>();
    panel.Setup(packageId);
    Type(panel, "Motto", "شعار قدیمی");
    Type(panel, "TelegramId", "HTTP://sara");
    Settle();
    RunOperation(panel.GetNode(), "SetSupporterData");
    EXPECT_FALSE(Popups().GetPopup<Popup_SupporterPanelApproval>());
    Type(panel, "TelegramId", "sara");
    RunOperation(panel.GetNode(), "SetSupporterData");
    Picture("older_preview");
    Tap("Post");
    Settle(2);
    Popups().OpenPopup<SupporterPanelController>()->Setup();
    EXPECT_TRUE(Says("شعار قدیمی"));
    Picture("older_list");
    Popups().GetPopup<SupporterPanelController>()->Setup(std::stoi(foundation::Data<foundation::ID>()));
    Settle(2);
    EXPECT_EQ(Popups().GetPopup<SupporterPanelController>()->GetNode().FindAll<SupporterSingleRowController>().size(),
              1u);
}

}  // namespace
