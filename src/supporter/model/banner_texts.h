#pragma once
#include "supporter/model/support_banner_model.h"

namespace supporter {

namespace RelativeTimeHelper {
/// How long ago, by the device's clock, in its two largest units. A month has 30 days.
std::string ToRelativeTime(foundation::DateTime submitTime);
std::string TrimWithEllipsis(const std::string& text, int maxLength);
}  // namespace RelativeTimeHelper

/// 999, 1.5k, 2.3M
std::string FormatAmount(int amount);

/// The address of a user's profile, from an id with or without its at sign. Empty for a blank id.
std::string BuildSocialLink(SocialMediaType network, const std::string& id);

/// Whether a link leads to a profile at that network. What others have published may lead anywhere.
bool IsProfileLink(SocialMediaType network, const std::string& link);

/// A number in a text, or nothing when the text is anything else.
std::optional<int> ParseId(std::string_view text);

}  // namespace supporter
