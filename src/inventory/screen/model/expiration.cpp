/*
 * Turns the server's time texts into an item's end and back, where having no time stands for
 * never, with FromTimestamp as the one parser behind both the adapter and the JSON form.
 */
#include "inventory/screen/model/expiration.h"

#include "engine/kernel/strings.h"

inventory::Expiration inventory::Expiration::FromTimestamp(const std::string& expiresAt) {
    if (engine::IsBlank(expiresAt)) return {};
    const auto time = foundation::ParseDateTime(expiresAt);
    if (!time) throw engine::JsonError("'" + expiresAt + "' is no date and time");
    return {time};
}

void engine::JsonForm<inventory::Expiration>::Read(const Json& from, inventory::Expiration& to) {
    // Null passes as never; a number or a text in place of the object is an error.
    if (!from.IsNull() && !from.IsMap()) throw JsonError("expected an object");
    const Json& time = record::Find(from, "Time", /*ignoreCase=*/true);
    to = inventory::Expiration::FromTimestamp(time.IsNull() ? "" : record::AsString(time));
}

engine::Json engine::JsonForm<inventory::Expiration>::Write(const inventory::Expiration& expiration) {
    // Read ignores HasExpiry and goes by Time alone.
    Json json{{"HasExpiry", expiration.HasExpiry()}};
    if (expiration.Time) json.Set("Time", foundation::FormatDateTime(*expiration.Time));
    return json;
}
