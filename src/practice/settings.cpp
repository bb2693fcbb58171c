/*
 * Takes log uploads from clients, checks that their content parses as a JSON list, and keeps the
 * latest few request bodies for each player.
 */
#include "practice/features.h"
#include "practice/server.h"

namespace practice {
namespace {

constexpr std::size_t kKeptLogBatches = 5;

Json KeepLogBatch(Call& call) {
    const std::string name = call.Text("name");
    const auto lines = Json::TryParse(call.Text("content"));
    if (!lines || !lines->IsList()) throw Refusal(400, "invalid", "the content is no JSON array");
    Json batches = call.store.Get(call.player, "logs");
    batches.Add(call.body);
    // Each call adds one batch, so dropping one is enough: the sixth upload pushes out the first.
    if (batches.Size() > kKeptLogBatches) batches.MutableItems().erase(batches.MutableItems().begin());
    call.store.Set(call.player, "logs", batches);
    call.server.Say(fmt::format("player {} sent {} log lines", call.player, lines->Size()));
    return Json{{"name", name}};
}

}  // namespace

void Settings(Server& on) { on.Post("/api/common/log/", KeepLogBatch); }

}  // namespace practice
