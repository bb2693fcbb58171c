/*
 * Hands out the feedback form and takes in players' feedback on finished matches, and also
 * registers the item routes. A submission is checked from the outside in: the feature, the match,
 * the time window, a repeat, the pace, and last the form itself. Nothing is stored until all
 * checks have passed. One stored map per player, keyed by match, serves the checks for repeats,
 * the daily limit and the cooldown.
 */
#include "engine/kernel/utf8.h"
#include "practice/features.h"
#include "practice/match_items.h"
#include "practice/server.h"

namespace practice {
namespace {

// In milliseconds. FeedbackDayOf multiplies by 7 before it halves, which keeps the half hour of
// the 3.5 hour shift: 20:30 UTC already counts as the next day.
constexpr std::int64_t kFeedbackHour = 3'600'000, kFeedbackDay = 24 * kFeedbackHour;

/// Days change at midnight in Tehran.
std::int64_t FeedbackDayOf(std::int64_t millis) { return (millis + kFeedbackHour * 7 / 2) / kFeedbackDay; }

Json UnknownOptions(const Json& config, const Json& slugs) {
    Json unknown = Json::Array();
    for (auto& slug : slugs.Items()) {
        const auto isInList = [&](const char* list) {
            return std::ranges::any_of(config["options"][list].Items(),
                                       [&](auto& known) { return known["slug"] == slug; });
        };
        // A slug may come from either list; one that is in neither is returned to the client.
        if (!isInList("strength") && !isInList("weakness")) unknown.Add(slug);
    }
    return unknown;
}

void CheckFeedbackForm(const Json& config, const Json& body) {
    if (!body["options"].IsList() || int(body["options"].Size()) < config.Get("min_selections", 1))
        throw Refusal(400, "too_few_options", "چند مورد را انتخاب کن");
    const int rating = body.Get("rating", 0);
    // A rating that is sent must be from 1 to 5 even where none is required. A missing one fails
    // only if the configuration requires it.
    if (body.Has("rating") ? rating < 1 || rating > 5 : config.Get("rating_required", false))
        throw Refusal(400, "invalid_rating", "امتیاز از یک تا پنج است");
    if (engine::utf8::Units(body.Get("description", "")) > config.Get("description_max_length", 500))
        throw Refusal(400, "description_too_long", "توضیح بیش از اندازه بلند است");
}

/// One feedback for each match that the player has played to its end.
Answer SubmitMatchFeedback(Call& call) {
    const Json& config = call.server.Data("feedback.json");
    if (!config.Get("is_enabled", false)) throw Refusal(403, "feedback_disabled", "نظرسنجی خاموش است");
    const std::string match = call.Text("match_uuid");
    const std::int64_t now = call.server.Now();
    // The record holds the time when the match ended for this player; without one the player
    // counts as not having been in it.
    const Json finishedAt = call.store.Get(call.player, "finished " + match);
    if (finishedAt.IsNull()) throw Refusal(404, "match_not_found", "در این بازی نبوده‌ای");
    if (now - finishedAt.Int() > config.Get("submit_window_hours", 24) * kFeedbackHour)
        throw Refusal(400, "window_expired", "وقت نظر دادن گذشته است");

    Json given = call.store.Get(call.player, "match_feedback");
    if (given.IsNull()) given = Json::Object();
    if (given.Has(match)) throw Refusal(409, "already_submitted", "نظرت را قبلاً گفته‌ای");
    int today = 0;
    double wait = 0;
    for (auto& [id, earlier] : given.Members()) {
        const std::int64_t time = earlier["time"].Int();
        today += FeedbackDayOf(time) == FeedbackDayOf(now);
        // The longest pause still to wait. With a cooldown of 30 seconds, feedback sent 12 seconds
        // ago leaves 18; older ones give negative values, which the starting 0 outweighs.
        wait = std::max(wait, config.Get("cooldown_seconds", 30) - double(now - time) / 1000);
    }
    // Tested before the cooldown, so that a player who is done for today isn't told to try again
    // in some seconds.
    if (today >= config.Get("daily_submit_limit", 10)) throw Refusal(429, "daily_limit_reached", "برای امروز بس است");
    if (wait > 0) return {Json{{"code", "cooldown"}, {"retry_after", wait}}, 429};

    // Must precede UnknownOptions, which walks through the options as a list.
    CheckFeedbackForm(config, call.body);
    if (const Json unknown = UnknownOptions(config, call.body["options"]); unknown.Size() > 0)
        return {Json{{"code", "invalid_option"}, {"invalid", unknown}}, 400};
    // The time stored here is what later submissions are measured against.
    given.Set(match, {{"time", now}, {"feedback", call.body}});
    call.store.Set(call.player, "match_feedback", given);
    return {Json::Object(), 201};
}

}  // namespace

void Matchside(Server& on) {
    MatchItems(on);
    on.Get("/api/feedback/configuration/", [](Call& call) { return call.server.Data("feedback.json"); });
    on.Post("/api/feedback/feedback/", SubmitMatchFeedback);
}

}  // namespace practice
