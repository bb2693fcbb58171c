/*
 * Looks up the texts of the VIP offer by key and fills in their marks. Each lookup asks the remote
 * configuration first and falls back to the built-in text, so both sources go through the same
 * clean-up.
 */
#include "match/live/vip/reduv_od_vip_text_provider.h"

#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"

namespace match {
namespace {

void ReplaceEvery(std::string& text, std::string_view mark, std::string_view by) {
    // The search goes on behind the inserted text, so a replacement that contains the mark isn't
    // replaced again and the loop ends. The mark must not be empty.
    for (auto at = text.find(mark); at != std::string::npos; at = text.find(mark, at + by.size()))
        text.replace(at, mark.size(), by);
}

}  // namespace

std::string ReduvOdVipTextProvider::Text(const std::string& key) {
    const auto remote = matchside::ReduvOdVipRemoteConfigCache::GetText(key);
    std::string text = remote ? *remote : engine::Texts::Get("match_vip." + key);
    // A backslash followed by an n, two characters in the text, becomes a real line break.
    ReplaceEvery(text, "\\n", "\n");
    return text;
}

std::string ReduvOdVipTextProvider::RefusalToast(CannotTagMatchAsVipReason reason) {
    using enum CannotTagMatchAsVipReason;
    switch (reason) {
    case InsufficientWallet: return Text("toast_insufficient_funds");
    case AlreadyVip: return Text("toast_already_vip");
    case PlayerNotInMatch: return Text("toast_not_in_match");
    case FeatureDisabled: return Text("toast_not_configured");
    default: return Text("toast_failed");
    }
}

std::string ReduvOdVipTextProvider::NotifyOthersTagged(int playerNumber, const std::string& playerName) {
    const std::string number = engine::utf8::PersianDigits(std::to_string(playerNumber));
    std::string text = Text("notify_others_tagged");
    // Texts may use either mark for the number. The name goes in last, so a player called "{0}"
    // keeps that name.
    ReplaceEvery(text, "{player_number}", number);
    ReplaceEvery(text, "{0}", number);
    ReplaceEvery(text, "{player_name}", playerName);
    return text;
}

}  // namespace match
