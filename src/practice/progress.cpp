#include "practice/features.h"
#include "practice/server.h"

namespace practice {

void Progress(Server& on) {
    on.Get("/api/maturity_level/", [](Call& call) {
        Json levels = Json::Array();
        for (auto& start : call.server.Data("progress.json")["levels"].Items())
            levels.Add({{"id", levels.Size() + 1}, {"index", levels.Size() + 1}, {"start_maturity", start}});
        return Json{{"results", levels}};
    });

    on.Get("/api/reward/package/list_with_item/", [](Call& call) {
        Json packages = Json::Array();
        for (auto& package : call.server.Data("rewards.json")["packages"].Items())
            if (call.Query("type").empty() || package.Get("type", 0) == call.Number("type", 0)) packages.Add(package);
        return packages;
    });

    on.Get("/api/match/result/history/", [](Call& call) {  // newest first; matches add to it
        Json results = call.store.Get(call.player, "match_history");
        if (results.IsNull()) return Json::Array();
        auto& list = results.MutableItems();
        list.resize(std::min(list.size(), std::size_t(std::max(0, call.Number("limit", 10)))));
        return results;
    });

    // Channels of the game, each with a reward for the first visit
    on.Get("/api/media_link/", [](Call& call) {
        Json claimed = call.store.Get(call.player, "media_links");
        if (claimed.IsNull()) claimed = Json::Array();
        return Json{{"links", call.server.Data("rewards.json")["media_links"]},
                    {"already_media_link_claimed", claimed}};
    });
    on.Get("/api/media_link/{id}/reward", [](Call& call) {
        Json claimed = call.store.Get(call.player, "media_links");
        for (auto& link : call.server.Data("rewards.json")["media_links"].Items()) {
            if (link["id"].Int() != call.Id()) continue;
            for (std::size_t i = 0; i < claimed.Size(); ++i)
                if (claimed[i].Int() == call.Id())
                    throw Refusal(409, "already_media_link_claimed", "این جایزه را گرفته‌ای");
            claimed.Add(call.Id());
            call.store.Set(call.player, "media_links", claimed);
            call.players.Reward(call.player, link["reward"]);
            return Json{{"package", link["reward"]}};
        }
        throw Refusal(404, "not_found", "چنین پیوندی نیست");
    });
}

}  // namespace practice
