#include "ui/links/deep_link.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"

namespace ui {
namespace {

constexpr std::string_view kPrefix = "gloamtide://game";

struct LinkSection {
    DeepLinkType type;
    std::string_view name;
};
constexpr LinkSection kSections[] = {
    {DeepLinkType::JoinLobby, "join_lobby"},           {DeepLinkType::Referral, "invite_friend"},
    {DeepLinkType::JoinSpectator, "spectate_match"},   {DeepLinkType::ZarinpalShop, "zarinpal_shop"},
    {DeepLinkType::FallbackMarket, "fallback_market"},
};

/// Messengers may escape what follows the share path.
std::string BareForm(const std::string& url) {
    const auto share = url.find(DeepLink::kSharePath);
    if (!url.starts_with("http") || share == url.npos) return url;
    const std::string link = url.substr(share + DeepLink::kSharePath.size());
    return link.starts_with(kPrefix) ? link : engine::Unescaped(link);
}

}  // namespace

std::optional<DeepLink> DeepLink::Parse(std::string url) {
    const auto parts = engine::Split(BareForm(engine::Trimmed(url)), '?');
    if (parts.size() < 2) return {};
    if (parts[0] != kPrefix && parts[0] != std::string(kPrefix) + "/") return {};  // browsers add the slash
    const auto* section = std::ranges::find(kSections, parts[1], &LinkSection::name);
    if (section == std::end(kSections)) return {};

    DeepLink link{section->type};
    for (std::size_t i = 2; i < parts.size(); ++i) {
        const std::string part(parts[i]);
        if (const auto mark = part.find('!'); mark != part.npos)
            link.parameters.emplace_back(part.substr(0, mark), part.substr(mark + 1));
    }
    return link;
}

std::string DeepLink::Text() const {
    const auto* section = std::ranges::find(kSections, type, &LinkSection::type);
    if (section == std::end(kSections)) throw std::invalid_argument("there are no links for " + engine::EnumName(type));
    std::string text = std::string(kPrefix) + "?" + std::string(section->name);
    for (auto& [key, value] : parameters)
        text += "?" + key + "!" + value;
    return text;
}

std::string DeepLink::Value(std::string_view key) const {
    for (auto& [name, value] : parameters)
        if (name == key) return value;
    return "";
}

}  // namespace ui
