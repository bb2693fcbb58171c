#include "practice/features.h"
#include "practice/server.h"

namespace practice {
namespace {

/// The last of them are kept. The whole list is read and written each time.
void Append(Call& call, const std::string& list, Json entry) {
    constexpr std::size_t kMostKept = 50, kMostBytes = 64 << 10;
    if (entry.Text().size() > kMostBytes) throw Refusal(400, "invalid", "متن بیش از اندازه بلند است");
    Json entries = call.store.Get(call.player, list);
    if (entries.Size() >= kMostKept) entries.MutableItems().erase(entries.MutableItems().begin());
    entries.Add(std::move(entry));
    call.store.Set(call.player, list, entries);
}

/// Those of one type, "player" or "god", or else all.
Json Reasons(Call& call, const std::string& type = "") {
    Json reasons = Json::Array();
    for (auto& reason : call.server.Data("report_reasons.json").Items())
        if (type.empty() || reason["type"].String() == type) reasons.Add(reason);
    return reasons;
}

void CheckReasons(Call& call) {
    const Json known = Reasons(call);
    const Json& given = call.body["reason"];
    const auto isKnown = [&](const Json& index) {
        return std::ranges::any_of(known.Items(), [&](auto& reason) { return reason["index"] == index; });
    };
    if (!given.IsList() || given.Size() == 0 || !std::ranges::all_of(given.Items(), isKnown))
        throw Refusal(400, "invalid_reason", "دلیل گزارش درست نیست");
}

Json Report(Call& call) {
    const auto reported = call.body.Get<std::int64_t>("reported", 0);
    if (reported == call.player)
        throw Refusal(400, "cannot_report_self", "نمی‌توانی خودت را گزارش بدهی");
    if (!call.players.Exists(reported)) throw Refusal(404, "not_found", "چنین بازیکنی نیست");
    CheckReasons(call);
    Append(call, "reports", call.body);
    return Json::Object();
}

}  // namespace

void Reports(Server& on) {
    on.Get("/api/reason/", [](Call& call) { return Reasons(call, call.Query("t")); });
    on.Post("/api/report/", Report);
    on.Post("/api/player/feedback/", [](Call& call) {
        Append(call, "messages to the studio", call.Text("description"));
        return Json::Object();
    });
}

}  // namespace practice
