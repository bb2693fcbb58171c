#include "practice/match/entry_fees.h"

#include "engine/kernel/utf8.h"
#include "practice/inbox/inbox.h"

namespace practice {
namespace {

constexpr const char* kFeesRecord = "entry fees";  // the server's: {match: {player: coins}}

void GiveBack(Server& server, std::int64_t player, std::int64_t coins) {
    server.players.Give(player, "coin", coins);
    const std::string title = "سکه‌هایت برگشت";
    const std::string body = fmt::format(
        "بازی‌ات پیش از پایان قطع شد. {} سکهٔ ورودی‌اش به کیفت برگشت.",
        engine::utf8::PersianDigits(std::to_string(coins)));
    PostToInbox(server, player, {{"type", "GENERIC"}, {"title", title}, {"body", body}});
    SendPush(server, player, {"inbox_message", title, body});
}

}  // namespace

void EntryFees::Take(Server& server, const std::string& match, std::int64_t player, std::int64_t coins) {
    coins = std::min(coins, server.players.Amount(player, "coin"));
    if (coins <= 0) return;
    server.store.InTransaction([&] {
        server.players.Give(player, "coin", -coins);
        Json fees = server.store.Get(0, kFeesRecord);
        Json ofMatch = fees[match].IsMap() ? fees[match] : Json::Object();
        ofMatch.Set(std::to_string(player), coins);
        fees.Set(match, ofMatch);
        server.store.Set(0, kFeesRecord, fees);
    });
}

void EntryFees::Settle(Server& server, const std::string& match) {
    Json fees = server.store.Get(0, kFeesRecord);
    if (!fees.Has(match)) return;
    fees.Remove(match);
    server.store.Set(0, kFeesRecord, fees);
}

void EntryFees::Return(Server& server, const std::string& match) {
    server.store.InTransaction([&] {
        const Json ofMatch = server.store.Get(0, kFeesRecord)[match];
        if (!ofMatch.IsMap()) return;
        for (const auto& [player, coins] : ofMatch.Members())
            GiveBack(server, std::stoll(player), coins.Int());
        Settle(server, match);
    });
}

void EntryFees::ReturnAll(Server& server) {
    server.store.InTransaction([&] {
        const Json fees = server.store.Get(0, kFeesRecord);
        if (!fees.IsMap()) return;
        for (const auto& [match, ofMatch] : fees.Members())
            for (const auto& [player, coins] : ofMatch.Members())
                GiveBack(server, std::stoll(player), coins.Int());
        server.store.Set(0, kFeesRecord, {});
    });
}

}  // namespace practice
