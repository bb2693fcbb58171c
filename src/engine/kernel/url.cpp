/*
 * Escapes and decodes URL text and takes URLs and queries apart, leaving the character rules to
 * GLib. QueryValue cuts the query out and hands it to ParseQuery, which splits first and decodes
 * afterwards. Url::Parse leaves path and query escaped, so they can be sent on unchanged.
 */
#include "engine/kernel/url.h"

#include <glib.h>

#include <algorithm>

#include "engine/kernel/strings.h"

namespace engine {

std::string Escaped(std::string_view text) {
    // An empty view may hold a null pointer, which GLib rejects by returning null.
    if (text.empty()) return "";
    g_autofree char* escaped = g_uri_escape_bytes(reinterpret_cast<const guint8*>(text.data()), text.size(), nullptr);
    return escaped;
}

std::string Unescaped(std::string_view text) {
    std::string spaced(text);
    // This must precede the decoding, so that "a+b%2Bc" becomes "a b+c" and an escaped plus
    // survives.
    std::ranges::replace(spaced, '+', ' ');
    g_autoptr(GBytes) bytes = g_uri_unescape_bytes(spaced.c_str(), gssize(spaced.size()), nullptr, nullptr);
    if (!bytes) return std::string(text);
    gsize size = 0;
    auto* data = static_cast<const char*>(g_bytes_get_data(bytes, &size));
    return std::string(data, data + size);
}

std::map<std::string, std::string> ParseQuery(std::string_view query) {
    std::map<std::string, std::string> parameters;
    for (auto& pair : Split(query, '&')) {
        const auto equals = pair.find('=');
        if (pair.empty()) continue;
        // Splitting at the first "=" keeps later ones in the value: "a=b=c" gives "b=c". A name
        // without "=" gets an empty value.
        parameters[Unescaped(pair.substr(0, equals))] = equals == pair.npos ? "" : Unescaped(pair.substr(equals + 1));
    }
    return parameters;
}

std::optional<std::string> QueryValue(std::string_view url, const std::string& name) {
    // A "?" after "#" belongs to the fragment and starts no query.
    url = url.substr(0, url.find('#'));
    const auto question = url.find('?');
    if (question == url.npos) return std::nullopt;
    const auto parameters = ParseQuery(url.substr(question + 1));
    const auto found = parameters.find(name);
    return found == parameters.end() ? std::nullopt : std::optional(found->second);
}

std::optional<Url> Url::Parse(std::string_view text) {
    // GLib reads a C string and would accept just the part before a zero byte.
    if (text.find('\0') != text.npos) return std::nullopt;
    g_autoptr(GUri) uri = g_uri_parse(std::string(text).c_str(), G_URI_FLAGS_ENCODED, nullptr);
    const char* host = uri ? g_uri_get_host(uri) : nullptr;
    if (!host || !*host) return std::nullopt;
    Url url{.scheme = Lower(g_uri_get_scheme(uri)), .host = host, .path = g_uri_get_path(uri)};
    // GLib reports a missing port as -1.
    if (const int port = g_uri_get_port(uri); port >= 0) url.port = port;
    if (const char* query = g_uri_get_query(uri)) url.query = query;
    return url;
}

}  // namespace engine
