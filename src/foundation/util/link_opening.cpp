/*
 * Sends links out of the game, trying the store's app before the system. TryGetBazaarUri takes a
 * web link apart from front to back and rebuilds it in the store's scheme; OpenUrl hands that to
 * StartBazaar and falls back to the link as it was given when there is no store form or the app
 * doesn't take it.
 */
#include "foundation/util/link_opening.h"

#include <glib.h>

#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/log.h"

namespace foundation {
namespace {

constexpr std::string_view kStoreHost = "cafebazaar.ir";
constexpr std::string_view kStoreScheme = "bazaar://";

// Ignores case in `text`, so `start` must be in lower case. On a mismatch `text` stays whole,
// which lets callers try one start after another.
bool TakeStart(std::string_view& text, std::string_view start) {
    if (engine::Lower(text.substr(0, start.size())) != start) return false;
    text.remove_prefix(start.size());
    return true;
}

}  // namespace

bool BazaarLinkOpener::IsPackageName(std::string_view value) {
    if (value.find('.') == value.npos) return false;
    for (std::size_t at = 0; at < value.size();)
        if (char32_t c = engine::utf8::Read(value, at); c != '_' && c != '.' && !g_unichar_isalnum(c)) return false;
    return true;
}

std::optional<std::string> BazaarLinkOpener::TryGetBazaarUri(std::string_view url) {
    const std::string trimmed = engine::Trimmed(url);
    std::string_view rest = trimmed;
    if (TakeStart(rest, kStoreScheme)) return trimmed;
    if (!TakeStart(rest, "https://") && !TakeStart(rest, "http://")) return std::nullopt;
    // Query and fragment go first, so that a '/', '@' or ':' in them can't be mistaken for a part
    // of the host.
    rest = rest.substr(0, rest.find_first_of("?#"));

    std::string_view host = rest.substr(0, rest.find('/')), path = rest.substr(host.size());
    // What stands before the last '@' is user data, not the host. It goes before the port is cut,
    // as it may hold a ':' itself.
    if (std::size_t user = host.rfind('@'); user != host.npos) host.remove_prefix(user + 1);
    host = host.substr(0, host.find(':'));
    TakeStart(host, "www.");
    if (engine::Lower(host) != kStoreHost) return std::nullopt;

    while (path.starts_with('/'))
        path.remove_prefix(1);
    while (path.ends_with('/'))
        path.remove_suffix(1);
    if (!TakeStart(path, "app/")) return std::nullopt;
    // Only the first part counts: "/app/a.b/more" gives "a.b".
    std::string_view package = path.substr(0, path.find('/'));
    if (!IsPackageName(package)) return std::nullopt;
    return std::string(kStoreScheme) + "details?id=" + std::string(package);
}

bool BazaarLinkOpener::StartBazaar(const std::string& action, const std::string& bazaarUri) {
    std::string reason = "no app takes it";
    try {
        if (engine::Device::Get().OpenIntent(action, bazaarUri, "com.farsitel.bazaar")) return true;
    } catch (const std::exception& e) {
        reason = e.what();
    }
    LogWarning("[BazaarLinkOpener] Bazaar could not open {}: {}", bazaarUri, reason);
    return false;
}

bool ApplicationOpenUrlHelper::OpenUrl(const std::string& url) {
    auto store = BazaarLinkOpener::TryGetBazaarUri(url);
    if (store && BazaarLinkOpener::StartBazaar("android.intent.action.VIEW", *store)) return true;
    return engine::Device::Get().OpenLink(url);
}

}  // namespace foundation
