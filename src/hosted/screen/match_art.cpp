#include "hosted/screen/match_art.h"

#include "match/flow/role_mappings.h"
#include "match/roles/cards/card_views.h"

namespace hosted {

using foundation::SoundType;

namespace {

constexpr std::array kRolesWithCards{RoleList::NormalCitizen, RoleList::Doctor,       RoleList::Detective,
                                     RoleList::Mayor,         RoleList::Professional, RoleList::DieHard,
                                     RoleList::Psychiatrist,  RoleList::Godfather,    RoleList::DrLecter,
                                     RoleList::NormalVavuz,   RoleList::God};

struct DialogueArt {
    NightActionState state;
    match::GameplayPopupIdentifier popup;
    SoundType question = SoundType::Default;
    std::vector<const char*> buttonStyles{"button.green"};
    const char* lastButtonKey = nullptr;  // where the shared popup has one button less
};

const std::vector<DialogueArt>& Dialogues() {
    using State = NightActionState;
    using enum match::GameplayPopupIdentifier;
    static const std::vector<DialogueArt> dialogues{
        {State::DrLecter, DoctorLecterPopup, SoundType::AskActionsLecter},
        {State::Vavuz, GodFatherShotPopup, SoundType::AskActionsVavuz, {"button.red"}},
        {State::VavuzShot, GodFatherShotPopup, SoundType::AskActionsVavuz, {"button.red"}},
        {State::DrLecterShot, GodFatherShotPopup, SoundType::AskActionsVavuz, {"button.red"}},
        {State::VavuzAbilities, GodFatherAbilityPopup, SoundType::Default, {"button.red", "button.violet"}},
        {State::VavuzSixthSense, GodFatherGuessRolePopup},
        {State::Doctor, DoctorSavePopup, SoundType::AskActionsDoctor},
        {State::Detective, DetectiveAbilityPopup, SoundType::AskActionsDetective},
        {State::Psychiatrist,
         PsychologyPopup,
         SoundType::AskActionsPsychiatrist,
         {"button.green", "button.violet"},
         "hosted_table.nobody"},
        {State::Professional,
         ProfessionalShotPopup,
         SoundType::AskActionsProfessional,
         {"button.red", "button.violet"}},
        {State::Diehard, DiehardAbilityPopup, SoundType::AskActionsDiehard, {"button.green", "button.violet"}},
        {State::MayorDecision,
         MayorAbilityPopup,
         SoundType::AskActionsMayor,
         {"button.green", "button.red", "button.violet"}},
        {State::MayorConfirm,
         MayorKickOutPopup,
         SoundType::Default,
         {"button.red", "button.violet"},
         "hosted_table.back"},
        {State::Vertigo, VertigoAbilityPopup},
        {State::FinalShot, FinalShotAbilityPopup, SoundType::AskVavuzWhenThereIsAFinalShot, {"button.red"}},
        {State::RedCarpet, RedCarpetAbilityPopup},
        {State::GreenPath, GreenPathAbilityPopup},
        {State::BeautifulMind, BeautifulMindAbilityPopup},
        {State::Handshake, ChaosHandshakePopup},
        {State::FinalVote, EliminationVotePopup, SoundType::Default, {"button.red", "button.violet"}}};
    return dialogues;
}

}  // namespace

match::PlayerHighLightAssetIdentifier InGameStaticConfigs::GetPlayerGlow(PlayerGlowType glow) {
    using Light = match::PlayerHighLightAssetIdentifier;
    if (glow == PlayerGlowType::Green) return Light::Green;
    return glow == PlayerGlowType::Yellow || glow == PlayerGlowType::Orange ? Light::Yellow : Light::White;
}

match::PlayerSelectorAssetIdentifier InGameStaticConfigs::GetSelectorSprite(PlayerSelectorType selector) {
    using Mark = match::PlayerSelectorAssetIdentifier;
    switch (selector) {
    case PlayerSelectorType::Heal: return Mark::Doctor;
    case PlayerSelectorType::Inquiry: return Mark::Detective;
    case PlayerSelectorType::Silence: return Mark::Psychologist;
    default: return Mark::Default;
    }
}

const match::RevealedRoleCosmeticAsset& InGameStaticConfigs::GetPublicRole(bool isVavuz) {
    return match::GetAsset(isVavuz ? match::WinnerSide::Vavuz : match::WinnerSide::Citizen);
}

ButtonSoundType TextButtonModel::GetSoundType() const {
    switch (soundType) {
    case SoundType::ConfirmButton: return ButtonSoundType::Confirm;
    case SoundType::CancelButton: return ButtonSoundType::Back;
    default: return ButtonSoundType::Click;
    }
}

std::optional<NightActionOptionModel> NightActionOptionConfig::GetStateOptions(NightActionState state) {
    const auto art = std::ranges::find(Dialogues(), state, &DialogueArt::state);
    if (art == Dialogues().end()) return {};
    const auto& popup = match::GetAsset(art->popup);
    NightActionOptionModel options{state, popup.Title(), popup.Message(), popup.abilityImage, {}, art->question};
    for (std::size_t index = 0; index < art->buttonStyles.size(); ++index) {
        const bool isOwn = art->lastButtonKey && index + 1 == art->buttonStyles.size();
        options.buttons.push_back({isOwn ? engine::Texts::Get(art->lastButtonKey) : popup.ButtonText(index),
                                   art->buttonStyles[index],
                                   isOwn ? SoundType::CancelButton : SoundType::ConfirmButton});
    }
    return options;
}

LastMoveStruct LastMoveConfig::GetLastMoveDetail(LastMove card) {
    const auto shared = ToCardType(card);
    const auto& art = match::GetAsset(shared);
    return {card, match::GetText(shared), match::CardText(shared, "rule"), art.icon};
}

std::vector<RoleCard> RoleCardsConfigs::GetConfig() {
    std::vector<RoleCard> cards;
    for (RoleList role : kRolesWithCards)
        cards.push_back({role, match::RoleMappings::GetDescriptionWithGoal(ToRoleType(role))});
    return cards;
}

int RoleCardsConfigs::GetRoleIndex(RoleList role) {
    const auto found = std::ranges::find(kRolesWithCards, role);
    return found == kRolesWithCards.end() ? -1 : int(found - kRolesWithCards.begin());
}

}  // namespace hosted
