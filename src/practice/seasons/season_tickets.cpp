#include "practice/seasons/season_pass.h"
#include "practice/server.h"
#include "practice/shop/sales.h"

namespace practice {
namespace {

constexpr int kSilverPlan = 1;
constexpr int kGoldPlan = 2;
constexpr int kUpgradePlanType = 3;

std::vector<Package> TicketPackages(Server& server) {
    std::vector<Package> packages;
    for (const Json& ticket : server.Data("season.json")["tickets"].Items())
        packages.push_back({.id = int(ticket["id"].Int()),
                            .type = PackageType::SeasonPass,
                            .name = ticket["name"].String(),
                            .sku = ticket["sku"].String(),
                            .currency = "toman",
                            .price = ticket["price"].Int(),
                            .entry = ticket});
    return packages;
}

int PlanTypeOf(const Sale& sale) { return sale.package.entry.Get("plan_type", 0); }
int PlanOf(const Sale& sale) { return std::min(PlanTypeOf(sale), kGoldPlan); }

void CheckTicket(const Sale& sale) {
    if (!PlanTypeOf(sale)) return;
    if (!IsSeasonRunning(sale.server)) throw Refusal(400, "expired", "این فصل تمام شده است");
    const int owned = SeasonStatus::Of(sale.server, sale.receiver).plan;
    if (owned >= PlanOf(sale)) throw Refusal(400, "player_usage_limit", "این بلیت را داری");
    if (PlanTypeOf(sale) == kUpgradePlanType && owned != kSilverPlan)
        throw Refusal(400, "subscription_required", "ارتقا فقط با بلیت نقره‌ای ممکن است");
}

void DeliverTicket(const Sale& sale) {
    if (!PlanTypeOf(sale)) return;
    SeasonStatus status = SeasonStatus::Of(sale.server, sale.receiver);
    status.plan = PlanOf(sale);
    status.Save(sale.server, sale.receiver);
}

const Seller kSeasonTickets{{.packages = TicketPackages, .check = CheckTicket, .delivered = DeliverTicket}};

}  // namespace
}  // namespace practice
