#include "shop/payment/billing/store_billing.h"

#include "engine/view/graphics.h"
#include "net/http/main_server_request.h"
#include "ui/popups/base_popup.h"
#include "ui/util/number_text.h"

namespace shop::payment::billing {
namespace {

constexpr int kRialsPerToman = 10;

struct PracticeProduct {
    std::string Sku, Title;
    std::int64_t Price = 0;  // in toman
    FIELDS(kSnakeCase, kRequired, Sku, Title, Price)
};

net::Request<PracticeProduct> ProductRequest(const std::string& productId) {
    return net::Request<PracticeProduct>(net::BaseRequest::GET, net::Path("/store/product/?sku={}", productId));
}

template <class T> engine::Task<StoreReply<T>> AskStore(net::Request<T> request) {
    auto reply = co_await request.Send();
    if (!reply) co_return StoreReply<T>{.error = "The store's request failed: " + reply.code};
    co_return StoreReply<T>{.value = *reply};
}

template <class T> engine::Task<StoreReply<T>> AskStoreBehindOverlay(net::Request<T> request) {
    const ConnectingOverlay overlay;
    co_return co_await AskStore(request);
}

std::string StorePriceText(Store store, std::int64_t toman) {
    const bool isInRials = store == Store::CafeBazaar;
    const std::string digits = engine::utf8::PersianDigits(std::to_string(isInRials ? toman * kRialsPerToman : toman));
    return (toman == 0 ? "صفر" : digits) + (isInRials ? " ریال" : " تومان");
}

enum class SheetChoice { Cancel, Pay, Fail };

class Popup_BillingSheet final : public ui::BasePopup, public ui::Answers<SheetChoice> {
public:
    static const engine::TypeOf<Popup_BillingSheet> type;

    Popup_BillingSheet& Setup(const PracticeProduct& shown) {
        product->SetText(shown.Title);
        price->SetKey("payments.sheet.toman", {ui::NumberText(shown.Price)});
        return *this;
    }
    void OnCreate() override {
        BasePopup::OnCreate();
        pay->clicked.Add(this, [this] { Choose(SheetChoice::Pay); });
        fail->clicked.Add(this, [this] { Choose(SheetChoice::Fail); });
    }
    void Close() override { Choose(SheetChoice::Cancel); }

private:
    /// The first choice holds.
    void Choose(SheetChoice choice) {
        BasePopup::Close({this, [this, choice] { Give(choice); }});
    }

    engine::Ref<engine::Label> product, price;
    engine::Ref<engine::Button> pay, fail;
};

const engine::TypeOf<Popup_BillingSheet> Popup_BillingSheet::type{
    "Features.Payment.Popup_BillingSheet",
    {engine::Base<ui::BasePopup>(), engine::Field("product", &Popup_BillingSheet::product),
     engine::Field("price", &Popup_BillingSheet::price), engine::Field("pay", &Popup_BillingSheet::pay),
     engine::Field("fail", &Popup_BillingSheet::fail)}};

}  // namespace

ConnectingOverlay::ConnectingOverlay() {
    auto* overlay = foundation::ServiceLocator::TryFind<ui::LoadingOverlay>();
    if (overlay && !overlay->IsLoadingOverlayBeingShown())
        loading_.emplace(ui::LoadingOverlayMessages::ConnectingToMarket);
}

engine::Task<bool> PracticeStoreBilling::Initialize(std::string) {
    do {
        co_await engine::NextFrame();
    } while (connection == Connection::Silent);
    co_return connection == Connection::Ready;
}

engine::Task<StoreReply<std::vector<StoreProduct>>> PracticeStoreBilling::QueryProducts(
    Store store, std::vector<std::string> productIds) {
    std::vector<StoreProduct> products;
    for (const std::string& id : productIds) {
        const auto [product, error] = co_await AskStore(ProductRequest(id));
        if (!product) co_return StoreReply<std::vector<StoreProduct>>{.error = error};
        products.push_back({.productId = id, .title = product->Title, .price = StorePriceText(store, product->Price)});
    }
    co_return StoreReply<std::vector<StoreProduct>>{.value = products};
}

engine::Task<StoreReply<std::vector<StorePurchase>>> PracticeStoreBilling::QueryUnconsumed() {
    return AskStore(net::Request<std::vector<StorePurchase>>(net::BaseRequest::GET, "/store/purchases/"));
}

engine::Task<StoreReply<StorePurchase>> PracticeStoreBilling::Purchase(std::string productId,
                                                                       std::string developerPayload) {
    using Reply = StoreReply<StorePurchase>;
    const auto product = co_await AskStoreBehindOverlay(ProductRequest(productId));
    if (!product.value) co_return Reply{.error = product.error};

    auto* sheet = foundation::Popups().OpenPopup<Popup_BillingSheet>();
    if (!sheet) co_return Reply{.error = "The store's sheet can't be shown."};
    const SheetChoice choice = co_await sheet->Setup(*product.value).Answer();
    if (choice == SheetChoice::Cancel) co_return Reply{.error = kCancelled};
    if (choice == SheetChoice::Fail) co_return Reply{.error = "The bank refused the payment."};

    const engine::Json order{{"sku", productId}, {"payload", developerPayload}};
    co_return co_await AskStoreBehindOverlay(net::Request<StorePurchase>(net::BaseRequest::POST, "/store/pay/", order));
}

engine::Task<StoreReply<StorePurchase>> PracticeStoreBilling::Consume(std::string productId) {
    return AskStore(net::Request<StorePurchase>(net::BaseRequest::POST, "/store/consume/", {{"sku", productId}}));
}

}  // namespace shop::payment::billing
