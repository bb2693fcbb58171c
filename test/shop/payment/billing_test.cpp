
#include "engine/device/store.h"
#include "foundation/util/log.h"
#include "net/address/domain_resolver_service.h"
#include "shop/payment/billing/build_tools.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/billing/payment_controller.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/billing/store_methods.h"
#include "shop/payment/billing/web_gateway.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "shop/payment/older/shop_center.h"
#include "shop/payment/service/package_kinds.h"
#include "shop/payment/verification/unfinished_purchases.h"
#include "test/support/account_test.h"
#include "test/support/recording_device.h"

namespace shop::payment::billing {
namespace {

using engine::Json;
using engine::Make;

struct Script {
    std::string steps;  // what the method was asked to do
    std::string failsAt;
};

struct ScriptedInitializer final : IInitializer {
    explicit ScriptedInitializer(double seconds) : seconds(seconds) {}
    engine::Task<InitializationResult> InitializeInternal() override {
        co_await engine::RealSeconds(seconds);
        co_return InitializationResult{true};
    }
    bool IsInitialized() const override { return true; }
    double seconds;
};

struct ScriptedHandler final : IPurchaseHandler {
    ScriptedHandler(Script& script, std::string name) : script(script), name(std::move(name)) {}
    engine::Task<PurchaseResult> PurchaseInternal(PurchaseModel) override {
        script.steps += name;
        if (script.failsAt == "throw") throw std::runtime_error("broken plugin");
        co_return PurchaseResult{.IsSucceeded = script.failsAt != "pay",
                                 .FailModel = {PaymentProcessError::PurchaseFailed}};
    }
    engine::Task<bool> ConsumeInternal(std::string) override {
        script.steps += " consume";
        co_return script.failsAt != "consume";
    }
    Script& script;
    std::string name;
};

struct ScriptedVerifier final : IVerifier {
    explicit ScriptedVerifier(Script& script) : script(script) {}
    engine::Task<VerificationStatus> Verify(std::string) override {
        script.steps += " verify";
        co_return script.failsAt == "verify" ? VerificationStatus::VerificationFailedByInternet
                                             : VerificationStatus::VerificationSuccessFull;
    }
    Script& script;
};

class BillingTest : public test::AccountTest {
protected:
    PaymentConfigurationBuilder Method(const std::string& name, unsigned priority, double startSeconds = 0) {
        PaymentConfigurationBuilder builder(name);
        return builder.SetPaymentInitializer(Make<ScriptedInitializer>(startSeconds))
            .SetPurchaseHandler(Make<ScriptedHandler>(script, name))
            .SetVerifier(Make<ScriptedVerifier>(script))
            .SetPriority(priority);
    }
    PurchaseOutcome Buy(const std::string& failsAt) {
        script = {.failsAt = failsAt};
        return Await(PurchaseHandler::Purchase({}));
    }
    std::filesystem::path FileWith(const std::string& text) {
        const auto path = engine::Folders::Cache() / "build_file";
        engine::WriteFileSafely(path, text);
        return path;
    }
    Script script;
};

TEST_F(BillingTest, APurchaseEndsAtItsFirstFailure) {
    EXPECT_EQ(Buy(""), PurchaseError::DontSupportPurchasing);
    const PurchaseHandler handler({Method("pay", 1)});
    Settle();
    const std::tuple<std::string, PurchaseOutcome, std::string> cases[] = {
        {"", std::nullopt, "pay verify consume"},
        {"pay", PurchaseError::PurchaseFailed, "pay"},
        {"throw", PurchaseError::PurchaseFailed, "pay"},
        {"verify", PurchaseError::VerificationFailed, "pay verify"},
        {"consume", PurchaseError::ConsumeFailed, "pay verify consume"}};
    for (auto& [failsAt, outcome, steps] : cases) {
        EXPECT_EQ(Buy(failsAt), outcome) << failsAt;
        EXPECT_EQ(script.steps, steps);
    }
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(BillingTest, MethodsTakeTurnsByPriorityAndAreListedOnce) {
    const PurchaseHandler first({Method("store", 1, 2), Method("web", 2)});
    Settle();
    Buy("pay");
    EXPECT_EQ(script.steps, "web") << "the store is not ready yet";
    const PurchaseHandler again({Method("store", 1, 2)});
    Settle(3);
    for (const char* expected : {"store", "web", "store"}) {
        Buy("pay");
        EXPECT_EQ(script.steps, expected);
    }
}

TEST_F(BillingTest, OnlyFailedPurchasesCostHealth) {
    using enum PaymentProcessError;
    const auto behavior = Make<HealthBasedSwitchBehavior>(2);
    const std::pair<PaymentProcessError, bool> steps[] = {
        {PurchaseFailed, false}, {UserCancelled, false}, {VerificationFailed, false}, {ConsumeFailed, false},
        {QueryFailed, true},     {PurchaseFailed, true}, {PurchaseFailed, false}};
    for (auto [error, movesOn] : steps)
        EXPECT_EQ(behavior->DetermineNextSwitchResult(error) == SwitchResult::GoNext, movesOn);
}

TEST_F(BillingTest, BothStoresPricesAreReadInRials) {
    Service<PracticeStoreBilling>();
    http.On("GET", "/store/product/?sku=gem", Json{{"sku", "gem"}, {"title", "الماس"}, {"price", 5000}});
    http.On("GET", "/store/product/?sku=free", Json{{"sku", "free"}, {"title", "هدیه"}, {"price", 0}});
    for (const auto& store :
         std::vector<PaymentConfigurationBuilder>{CafeBazaarPaymentBuilder(), MyketPaymentBuilder()}) {
        PaymentController::Get().Clear();
        const PurchaseHandler handler({store});
        Settle();
        EXPECT_FALSE(handler.GetProductInfo("gem"));
        handler.Query({"gem", "free"});
        Settle();
        EXPECT_EQ(handler.GetProductInfo("gem").value().Price, 50000);
        EXPECT_EQ(handler.GetProductInfo("free").value().Price, 0);
    }
}

TEST_F(BillingTest, TheStoresOwnVerifiersRefuseWhatIsDeniedOrConsumed) {
    const test::RecordingDevice device;
    const auto bazaar = Make<CafeBazaarVerifier>("https://bazaar.example/");
    const auto myket = Make<MyketVerifier>("store-secret", "game", "https://myket.example/check");
    std::string log;
    foundation::logReader = [&](auto, const std::string& line) { log += line; };
    auto accepts = [&](IVerifier& verifier, const char* body, int status) {
        http.On("GET", "/gem/token/paid-secret", Json::Parse(body), status);
        http.On("POST", "/check", Json::Parse(body), status);
        return Await(verifier.Verify(R"({"ProductId": "gem", "PurchaseToken": "paid-secret"})")) ==
               VerificationStatus::VerificationSuccessFull;
    };
    EXPECT_TRUE(accepts(*bazaar, "{}", 200));
    EXPECT_FALSE(accepts(*bazaar, R"({"data": {"success": false}})", 200));
    EXPECT_FALSE(accepts(*bazaar, "{}", 404));
    EXPECT_TRUE(accepts(*myket, R"({"consumption_state": 0})", 200));
    EXPECT_FALSE(accepts(*myket, R"({"consumption_state": 1})", 200));
    EXPECT_FALSE(accepts(*myket, "{}", 401));
    foundation::logReader = nullptr;
    EXPECT_EQ(http.Last("POST", "/check").Header("Authorization"), "Token store-secret");
    EXPECT_EQ(log.find("secret"), log.npos) << log;
    EXPECT_EQ(Await(myket->Verify("")), VerificationStatus::VerificationFailedByResult);
}

TEST_F(BillingTest, TheLibrarysOwnGatewayConsumesAtItsServer) {
    const test::RecordingDevice device;
    Service<net::DomainResolverServiceImplementation>();
    Service<UnfinishedPurchases>();
    const PurchaseHandler handler({ZarinPalPaymentBuilder("")});
    for (std::string message : {"OK", "zarinpal_payment_consumed_before!", "what?"}) {
        http.On("POST", "/api/v2/zarinpal/consume", Json{{"msg", message}});
        auto purchase = handler.Purchase({.ProductId = "7", .PurchaseId = "KEY"});
        Settle();
        engine::Device::linkOpened.Raise("deziru://payment-return/OTHER?status=ok");
        engine::Device::linkOpened.Raise("deziru://payment-return/KEY?status=ok");
        EXPECT_EQ(Await(purchase), message == "OK" ? PurchaseOutcome() : PurchaseError::ConsumeFailed);
        const Json sent = http.Last("POST", "/api/v2/zarinpal/consume").Body();
        EXPECT_TRUE(device.links.back().ends_with("&token=" + sent["token"].String()));
    }
}

TEST_F(BillingTest, OnlyTheEightMarkersComeBackFromAPayload) {
    const PackageKind& gift = KindOf(DailyGiftPackageType());
    EXPECT_EQ(KindInPayload(PayloadOf(gift, "ZUV-1")), &gift);
    EXPECT_EQ(RecipientInPayload(PayloadOf(gift, "ZUV-1")), "ZUV-1");
    for (const char* payload : {"", "null", "[1]", R"({"$type": "System.IO.File, mscorlib"})"})
        EXPECT_FALSE(KindInPayload(payload)) << payload;
}

TEST_F(BillingTest, FaultsOfTheSetUpAreErrorsAndNotResults) {
    auto& system = Service<PaymentSystem>();
    auto package = std::make_shared<ShopPackageModel>(ShopPackageCostAttribute{.Cost = std::make_shared<FreeCost>()});
    EXPECT_THROW(Await(system.PurchaseAsync(package)), std::logic_error);

    auto registry = Make<PurchaseHandlerRegistryImplementation>();
    const VirtualMoneyPurchaseHandlerFactory handlers;
    EXPECT_THROW(registry->UpdateRegistryHandlerForCost<WatchAdCost>(handlers.Create()),
                 PurchaseHandlerNotFoundException);
    registry->RegisterHandlerForCost<WatchAdCost>(handlers.Create());
    EXPECT_THROW(registry->RegisterHandlerForCost<WatchAdCost>(handlers.Create()), RegistryHandlerDuplicationException);
    system.SetPurchaseHandlerRegistry(std::move(registry));
    EXPECT_THROW(Await(system.PurchaseAsync(package)), PurchaseHandlerNotFoundException);
    EXPECT_TRUE(system.GetLastShopPackageTypeInPurchasingFlow()->Is<CurrencyPackageType>());
}

TEST_F(BillingTest, TheShopCentreAppliesAPackageBeforeItTellsOfSuccess) {
    static constexpr auto kGoods = [](std::string& story) {
        struct Goods final : older::ShopPackage {
            explicit Goods(std::string& story) : story(story) {}
            void Apply() override { story += "applied "; }
            std::string& story;
        };
        return std::make_shared<Goods>(story);
    };
    struct Free final : older::PurchaseHandler {
        void Purchase(older::ShopPackagePtr, older::OnSuccess onSuccess, older::OnFailure) override { onSuccess({}); }
    };
    std::string story;
    auto bundle = std::make_shared<older::CompositeShopPackage>();
    bundle->Add(kGoods(story));
    const auto centre = Make<older::BasicShopCenter>();
    centre->AssignPurchaseHandler<older::CompositeShopPackage>(Make<Free>());
    centre->SetPurchaseSuccessCallback({&world, [&](auto&, auto&) { story += "observed "; }});
    for (const auto& package : std::vector<older::ShopPackagePtr>{bundle, kGoods(story)})
        centre->Purchase(package, {&world, [&](auto&) { story += "bought "; }},
                         {&world, [&](auto&) { story += "failed"; }});
    EXPECT_EQ(story, "applied bought observed failed");
}

TEST_F(BillingTest, AManifestIsEditedAndWrittenBack) {
    const auto root = AndroidManifestParser::ParseAndroidManifest(
        FileWith(R"(<?xml version="1.0"?><manifest b="1" android:a="2"><!-- c --><app>text<old/></app></manifest>)"));
    auto old = root->SearchNode([](auto& node) { return node.Name == "old"; })->RemoveNode();
    root->AddNodeAsChild(std::move(old));
    EXPECT_EQ(AndroidManifestParser::RegenerateAndroidManifest(*root),
              "<manifest b=\"1\" android:a=\"2\">\n  <app/>\n  <old/>\n</manifest>\n");
    EXPECT_THROW(AndroidManifestParser::ParseAndroidManifest(FileWith("<a>")), std::runtime_error);
}

TEST_F(BillingTest, ALaunchersPlaceholdersAreReadAndWrittenBack) {
    LauncherTemplateParser parser(
        FileWith("defaultConfig {x {}\nmanifestPlaceholders = [a: \"1\",\n url: \"http://b\", c: 2, a: \"3\"]}"));
    EXPECT_EQ(parser.GetManifestPlaceHolders(), (OrderedTexts{{"a", "3"}, {"c", "2"}}));
    parser.GetManifestPlaceHolders().pop_back();
    EXPECT_EQ(parser.RegenerateLauncher(),
              "defaultConfig {\n    manifestPlaceholders = [\n        a: \"3\",\n    ]\nx {}\n}");
    EXPECT_TRUE(LauncherTemplateParser(FileWith("manifestPlaceholders = [a: 1]")).GetManifestPlaceHolders().empty());
}

}  // namespace
}  // namespace shop::payment::billing
