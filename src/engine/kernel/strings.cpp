/*
 * Text helpers for ASCII case, trimming, splitting, Base64 and MD5, with GLib doing the case
 * mapping, encoding and hashing. They keep no state and return strings of their own, so a result
 * never refers to its argument. Both directions of Base64 go through GLib's standard alphabet and
 * swap characters for the URL form, and decoding encodes its result again to check the input.
 */
#include "engine/kernel/strings.h"

#include <glib.h>

#include <algorithm>

namespace engine {
namespace {

const guchar* Bytes(std::string_view text) { return reinterpret_cast<const guchar*>(text.data()); }

std::string Mapped(std::string_view text, gchar (*map)(gchar)) {
    std::string mapped(text);
    std::ranges::transform(mapped, mapped.begin(), map);
    return mapped;
}

/// Turns one Base64 alphabet into the other.
gchar SwapAlphabet(gchar c) {
    // Each character maps to the one at the same place: + to -, / to _, and back again. Being its
    // own inverse, one function serves encoding and decoding.
    constexpr std::string_view from = "+/-_", to = "-_+/";
    const auto at = from.find(c);
    return at == from.npos ? c : to[at];
}

}  // namespace

std::string Lower(std::string_view text) { return Mapped(text, g_ascii_tolower); }
std::string Upper(std::string_view text) { return Mapped(text, g_ascii_toupper); }
bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, g_ascii_tolower, g_ascii_tolower);
}

std::string Trimmed(std::string_view text, std::string_view bytes) {
    const auto first = text.find_first_not_of(bytes);
    if (first == text.npos) return "";
    // For "  ab " the first kept byte is at 2 and the last at 3, which gives a length of 2.
    return std::string(text.substr(first, text.find_last_not_of(bytes) - first + 1));
}

bool IsBlank(std::string_view text) { return text.find_first_not_of(kWhitespace) == text.npos; }
bool IsDigits(std::string_view text) { return !text.empty() && text.find_first_not_of("0123456789") == text.npos; }

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    // `begin` may equal the size, so a separator at the end still yields an empty part: "a," takes
    // "a", then starts at 2 and takes "".
    for (std::size_t begin = 0; !text.empty() && begin <= text.size();) {
        const auto end = std::min(text.find(separator, begin), text.size());
        parts.emplace_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string text;
    for (auto& part : parts) {
        // Compares addresses rather than texts, so a later part that equals the first still gets
        // its separator.
        if (&part != &parts.front()) text += separator;
        text += part;
    }
    return text;
}

std::string ToBase64(std::string_view bytes, Base64Alphabet alphabet) {
    g_autofree gchar* text = g_base64_encode(Bytes(bytes), bytes.size());
    if (alphabet == Base64Alphabet::Standard) return text;
    return Mapped(Trimmed(text, "="), SwapAlphabet);
}

std::optional<std::string> FromBase64(std::string_view text, Base64Alphabet alphabet) {
    std::string standard(text);
    // Restores the padding that the URL form leaves off: 6 characters get 2 signs, 8 get none.
    if (alphabet == Base64Alphabet::Url) standard = Mapped(text, SwapAlphabet).append((4 - text.size() % 4) % 4, '=');
    gsize size = 0;
    g_autofree guchar* decoded = g_base64_decode(standard.c_str(), &size);
    std::string bytes(decoded, decoded + size);
    // GLib skips what it doesn't know.
    if (ToBase64(bytes, alphabet) != text) return std::nullopt;
    return bytes;
}

std::string Md5(std::string_view bytes) {
    g_autofree gchar* digits = g_compute_checksum_for_data(G_CHECKSUM_MD5, Bytes(bytes), bytes.size());
    return digits;
}

}  // namespace engine
