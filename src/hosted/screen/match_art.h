#pragma once
#include "foundation/settings/sounds.h"
#include "hosted/ports/seat_ports.h"
#include "match/core/assets/match_assets.h"

// The pictures and texts of a hosted match. They are those of the server-run match, looked up by this one's enums.
namespace hosted {

struct InGameStaticConfigs {
    static match::PlayerHighLightAssetIdentifier GetPlayerGlow(PlayerGlowType glow);
    static match::PlayerSelectorAssetIdentifier GetSelectorSprite(PlayerSelectorType selector);
    /// The plate, emblem and colour of a side.
    static const match::RevealedRoleCosmeticAsset& GetPublicRole(bool isVavuz);
};

enum class ButtonSoundType { Click, Cancel, Confirm, Inquiry, SelectPlayer, SelectPlayerError, Close, Back };

struct TextButtonModel {
    std::string text;
    std::string style;  // of the box and of its text: "button.green"
    foundation::SoundType soundType = foundation::SoundType::ConfirmButton;
    ButtonSoundType GetSoundType() const;
};

/// What the night dialogue says in one state.
struct NightActionOptionModel {
    NightActionState state = NightActionState::Default;
    std::string title;
    std::string firstMessage;
    engine::Sprite picture;
    std::vector<TextButtonModel> buttons;                             // in the order of GetNightStateDoneActions
    foundation::SoundType question = foundation::SoundType::Default;  // the narrator's
};
struct NightActionOptionConfig {
    /// None for the state Default.
    static std::optional<NightActionOptionModel> GetStateOptions(NightActionState state);
};

struct LastMoveStruct {
    LastMove lastMove = LastMove::Default;
    std::string name;
    std::string description;
    engine::Sprite icon;
};
struct LastMoveConfig {
    /// Throws for LastMove::Default.
    static LastMoveStruct GetLastMoveDetail(LastMove card);
};

struct RoleCard {
    RoleList role = RoleList::Default;
    std::string description;  // rich text
};
struct RoleCardsConfigs {
    /// The cards of all roles that are dealt, and the game master's.
    static std::vector<RoleCard> GetConfig();
    /// Its index among them, or -1.
    static int GetRoleIndex(RoleList role);
};

}  // namespace hosted
