#include "engine/kernel/paragraph.h"
#include "engine/kernel/utf8.h"
#include "practice/features.h"
#include "practice/server.h"
#include "practice/short_text.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

/// An avatar that is for sale must be held, for good or on loan.
void CheckAvatar(Call& call, const std::string& id) {
    const std::string currency = "avatar_" + id;
    if (!CurrencyNamed(call.server, currency).IsNull() && Holdings(call.server, call.player).Amount(currency) == 0)
        throw Refusal(403, "avatar_not_owned", "این آواتار را نداری");
}

/// Whoever meets the player loads these, so only what the wardrobe holds may be named.
void CheckWorn(Call& call, const std::string& place, const std::string& id) {
    if (id.empty()) return;
    const Json held = Holdings(call.server, call.player).ListedWithDefaults();
    const bool isHeld = std::ranges::any_of(held.Items(), [&](const Json& entry) {
        const Json& currency = entry["currency"];
        return currency.Get("secondary_type_id", "") == place &&
               (currency.Get("picture", "") == id || currency.Get("name", "") == id || currency["id"].Text() == id);
    });
    if (!isHeld) throw Refusal(403, "item_not_owned", "این آیتم را نداری");
}

void RefuseOthers(Call& call) {
    if (call.Id() != call.player) throw Refusal(403, "permission_denied", "این نمایه از آن تو نیست");
}

std::string CheckedName(const std::string& typed) {
    const std::string name = engine::SingleParagraph(typed);
    const int letters = engine::utf8::Units(name);
    if (letters < 2 || letters > 20) throw Refusal(400, "invalid_profile_name", "نام باید بین ۲ تا ۲۰ حرف باشد");
    return name;
}

constexpr int kRenameCost = 1000;

}  // namespace

void Profiles(Server& on) {
    on.Get("/api/player/retrieve_by_zolvane_id/{id}/", [](Call& call) {
        const std::int64_t player = call.players.WithZolvaneId(call.path["id"]);
        if (!player) throw Refusal(404, "not_found", "چنین بازیکنی نیست");
        return call.players.Card(player);
    });
    on.Get("/api/player/{id}/", [](Call& call) {
        if (call.Id() == call.player) return call.players.Own({call.player, call.device});
        if (!call.players.Exists(call.Id())) throw Refusal(404, "not_found", "چنین بازیکنی نیست");
        return call.players.Card(call.Id());
    });

    on.Post("/api/player/{id}/update/", [](Call& call) {
        RefuseOthers(call);
        const Json& body = call.body;
        Json changes = Json::Object();
        for (const std::string name : {"profile_name", "nameplate", "frame"})
            if (body.Has(name)) changes.Set(name, ShortText(body[name], name));
        for (auto flag : {"is_searchable", "visible_name_theme"})
            if (body.Has(flag)) changes.Set(flag, body.Get(flag, false));
        if (body.Has("age_range")) changes.Set("age_range", body.Get("age_range", 0));
        if (body.Has("avatar")) changes.Set("avatar", {{"current", ShortText(body["avatar"]["current"], "avatar")}});

        if (changes.Has("profile_name")) changes.Set("profile_name", CheckedName(changes["profile_name"].String()));
        CheckAvatar(call, changes["avatar"].Get("current", ""));
        for (auto place : {"nameplate", "frame"})
            CheckWorn(call, place, changes.Get(place, ""));
        call.players.Change(call.player, changes);
        return call.players.Own({call.player, call.device});
    });

    // The first name is free; a later change costs coins.
    auto cost = [](Call& call) {
        return call.players.Profile(call.player).Get("profile_name", "").empty() ? 0 : kRenameCost;
    };
    on.Get("/api/player/{id}/change/profile_name/", [cost](Call& call) { return Json{{"amount", cost(call)}}; });
    on.Post("/api/player/{id}/change/profile_name/", [cost](Call& call) {
        RefuseOthers(call);
        const std::string name = CheckedName(call.Text("profile_name"));
        call.players.Take(call.player, "coin", cost(call));
        call.players.Change(call.player, {{"profile_name", name}});
        return call.players.Own({call.player, call.device});
    });
}

}  // namespace practice
