#include "engine/app/script.h"
#include "engine/view/pointer.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "test/tours/tour.h"

namespace test {
namespace {

using engine::Node;

/// The button with the price on the card that says this, once a finger can reach it.
const Node* FindPrice(const Tour& tour, const std::string& text) {
    for (const Node* price : engine::FindNodes("Buy/PurchaseButton")) {
        const auto* card = price->FindAbove<shop::ShopPackageVornView>();
        if (!card || !engine::ObstacleTo(*price).empty()) continue;
        const auto labels = card->GetNode().FindAll<engine::Label>();
        if (std::ranges::any_of(labels, [&](auto* label) { return tour.Says(*label, text); })) return price;
    }
    return nullptr;
}

/// "buy TEXT": taps the price on the card of the shop that says this. Several cards may have the same price.
const TourStep kBuy("buy", [](Tour& tour, const std::string& text) {
    const Node* price = nullptr;
    const auto finds = [&](const std::string& words) { return (price = FindPrice(tour, words)) != nullptr; };
    tour.WaitUntil([&] { return std::ranges::any_of(tour.Translations(text), finds); }, "no card says this");
    engine::Pointer::Tap(engine::LocalToScreen(*price, price->rect.Local().Center()));
    tour.Do("pass 0.5");
});

}  // namespace
}  // namespace test
