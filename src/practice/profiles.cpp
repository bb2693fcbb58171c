#include "engine/kernel/utf8.h"
#include "practice/features.h"
#include "practice/server.h"
#include "practice/wardrobe/holdings.h"

namespace practice {
namespace {

/// An avatar that is for sale must be held, for good or on loan.
void CheckAvatar(Call& call, const std::string& id) {
    const std::string currency = "avatar_" + id;
    if (!CurrencyNamed(call.server, currency).IsNull() && Holdings(call.server, call.player).Amount(currency) == 0)
        throw Refusal(403, "avatar_not_owned", "این آواتار را نداری");
}

void RefuseOthers(Call& call) {
    if (call.Id() != call.player) throw Refusal(403, "permission_denied", "این نمایه از آن شما نیست");
}

void CheckName(const std::string& name) {
    int letters = engine::utf8::Units(name);
    if (letters < 2 || letters > 20) throw Refusal(400, "invalid_profile_name", "نام باید بین ۲ تا ۲۰ حرف باشد");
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
        if (call.Id() == call.player) return call.players.Own(call.player);
        if (!call.players.Exists(call.Id())) throw Refusal(404, "not_found", "چنین بازیکنی نیست");
        return call.players.Card(call.Id());
    });

    on.Post("/api/player/{id}/update/", [](Call& call) {
        RefuseOthers(call);
        Json changes = Json::Object();
        for (auto name :
             {"profile_name", "avatar", "age_range", "is_searchable", "nameplate", "frame", "visible_name_theme"})
            if (call.body.Has(name)) changes.Set(name, call.body[name]);
        if (changes.Has("profile_name")) CheckName(changes["profile_name"].Or(std::string()));
        CheckAvatar(call, changes["avatar"].Get("current", ""));
        call.players.Change(call.player, changes);
        return call.players.Own(call.player);
    });

    // The first name is free; a later change costs coins.
    auto cost = [](Call& call) {
        return call.players.Profile(call.player).Get("profile_name", "").empty() ? 0 : kRenameCost;
    };
    on.Get("/api/player/{id}/change/profile_name/", [cost](Call& call) { return Json{{"amount", cost(call)}}; });
    on.Post("/api/player/{id}/change/profile_name/", [cost](Call& call) {
        RefuseOthers(call);
        std::string name = call.Text("profile_name");
        CheckName(name);
        call.players.Take(call.player, "coin", cost(call));
        call.players.Change(call.player, {{"profile_name", name}});
        return call.players.Own(call.player);
    });
}

}  // namespace practice
