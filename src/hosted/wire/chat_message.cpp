#include "hosted/wire/chat_message.h"

hosted::TimeOfDay hosted::TimeOfDay::Of(foundation::TimeSpan time) {
    return {time - std::chrono::floor<std::chrono::days>(time)};
}

void engine::JsonForm<hosted::TimeOfDay>::Read(const Json& from, hosted::TimeOfDay& to) {
    const auto time = foundation::ParseDateTime("1970-01-01T" + from.String());
    if (!time) throw JsonError("not a time of day");
    to = hosted::TimeOfDay::Of(time->time_since_epoch());
}

engine::Json engine::JsonForm<hosted::TimeOfDay>::Write(const hosted::TimeOfDay& time) {
    const std::string moment = foundation::FormatDateTime(foundation::DateTime(time.sinceMidnight));
    const bool isWhole = time.sinceMidnight % std::chrono::seconds(1) == foundation::TimeSpan::zero();
    return moment.substr(moment.find('T') + 1, std::string_view(isWhole ? "hh:mm:ss" : "hh:mm:ss.fff").size());
}
