#pragma once
#include <optional>
#include <string>
#include <vector>

namespace ui {

enum class DeepLinkType {
    JoinLobby,
    AddFriend,
    JoinGroup,
    GiftCode,
    Referral,
    JoinSpectator,
    ZarinpalShop,
    FallbackMarket
};

/// A link into the game: "gloamtide://game?join_lobby?id!12". Its share form puts the main server's address and
/// "/api/dl/?" in front of that.
struct DeepLink {
    using Parameters = std::vector<std::pair<std::string, std::string>>;
    static constexpr std::string_view kSharePath = "/api/dl/?";

    /// Reads either form. Nothing for any other text, and for a section that the game doesn't know.
    static std::optional<DeepLink> Parse(std::string url);
    /// The bare form. Throws for AddFriend, JoinGroup and GiftCode, which have no section.
    std::string Text() const;
    /// Empty when there is no such parameter.
    std::string Value(std::string_view key) const;

    DeepLinkType type;
    Parameters parameters;
};

}  // namespace ui
