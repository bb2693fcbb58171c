#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace foundation {

/// Recognises links to an application's page in the Cafe Bazaar store and opens them in the store's own app.
namespace BazaarLinkOpener {
/// The link in the store app's scheme; nothing for any other link.
std::optional<std::string> TryGetBazaarUri(std::string_view url);
/// False when the app didn't take it, as on every device that isn't Android.
bool StartBazaar(const std::string& action, const std::string& bazaarUri);
bool IsPackageName(std::string_view value);
}  // namespace BazaarLinkOpener

/// The way of every link that leads out of the game: the store's app if it can take it, or else the system.
namespace ApplicationOpenUrlHelper {
/// False when nothing on the device opens it.
bool OpenUrl(const std::string& url);
}  // namespace ApplicationOpenUrlHelper

}  // namespace foundation
