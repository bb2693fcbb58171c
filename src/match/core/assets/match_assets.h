#pragma once
#include "match/core/assets/asset_table.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/core/views/message_dialog_view.h"
#include "match/transport/contract/types.h"

/// The art that members of enumerations stand for. What each looks like is in configuration/match_assets.json, what it
/// says in texts/LOCALE/match_assets.json; both are ordered by the enumerations' names.
///
///     auto& banner = GetAsset(PhaseAnnouncerAssetUniqueIdentifiers::CitizenWin);
///     picture->sprite = GetAsset(RoleType::DetectiveRoleType).roleIcon;
///
/// A member that has none throws std::out_of_range.
namespace match {

/// What stands in the middle of a banner; some have nothing, or the players whom they are about.
enum class PhaseAnnouncerAssetUniqueIdentifiers {
    StartGame = 1,
    RoleDistribution,
    InquiryVoteAnnouncement,
    MySpeakingTurn = 10,
    MyDefendSpeakingTurn,
    CitizenWin = 50,
    VavuzWin,
    IndependentWin,
    AnnounceStartVoting,
    MidDaySleep,
    DayEliminatedPlayers,
    ChaosShouldBeRepeated,
    ChaosHasStarted,
    EliminationVotingResult,
    NightEliminatedPlayers,
    FakeGunShotResult,
    RealGunShotResult,
    EarlyMidDaySleep,
    BombChoosenPassword,
    BombDefuse,
    BombExplode,
    BodyGuardSacrifice,
    RevealBombPasswordForBodyGuard,
    GunDidntUsed,
    PlayerExit,
    MayorUseAbilityAnnouncement,
    MayorDidntUseAbilityAnnouncement,
    MayorCancelVotingAnnouncement,
    BeautifulMindSuccessGuess,
    BeautifulMindFailedToGuess,
    GameMasterNightElimination,
    GameMasterInstantElimination,
};
struct PhaseAnnouncerAsset {
    PhaseAnnouncerAssetUniqueIdentifiers id{};
    ArtPicture sprite;
    std::shared_ptr<const engine::SkeletonData> skeletonDataAsset;
    std::string spineAnimation;
    std::string GetTitleText() const { return GetText(id); }
    bool GetFixTypeDuration() const { return duration > 0; }
    /// The typing time of the whole title if it is fixed, else of one letter.
    double GetPhaseAnnouncerDuration() const { return duration > 0 ? duration : 0.05; }
    double duration = 0;
};
const PhaseAnnouncerAsset& GetAsset(PhaseAnnouncerAssetUniqueIdentifiers id);

/// The dialogs in which players decide.
enum class GameplayPopupIdentifier {
    GodFatherAbilityPopup,
    GodFatherShotPopup,
    GodFatherGuessRolePopup,
    MagicianAbilityPopup,
    MagicianRemovedAbilityPopup,
    MagicianShotPopup,
    BomberShotPopup,
    BomberAbilityPopup,
    BomberPasswordPopup,
    ZodiacShotPopup,
    ProfessionalShotPopup,
    DoctorSavePopup,
    OceanAbilityPopup,
    OceanWakeupPopup,
    DetectiveAbilityPopup,
    DetectiveLikePopup,
    DetectiveDislikePopup,
    GunnerAbilityPopup,
    GunnerGunsPopup,
    GunReceivedPopup,
    GunHolderShotPopup,
    BodyguardAbilityPopup,
    BodyguardPasswordPopup,
    PlayerPasswordPopup,
    NightReportPopup,
    EliminationVotePopup,
    ChaosHandshakePopup,
    DiehardAbilityPopup,
    DoctorLecterPopup,
    PsychologyPopup,
    MayorAbilityPopup,
    MayorKickOutPopup,
    VertigoAbilityPopup,
    GreenPathAbilityPopup,
    RedCarpetAbilityPopup,
    FinalShotAbilityPopup,
    BeautifulMindAbilityPopup,
    NightReportPopupWithInquiry,
};
struct GameplayPopupAsset {
    GameplayPopupIdentifier popupIdentifier{};
    std::shared_ptr<const engine::SkeletonData> moderatorExpression;  // the narrator
    std::string moderatorAnimation;
    ArtPicture abilityImage;
    std::vector<ButtonAssetIdentifier> buttons;
    std::string Title() const { return Text("Title"); }
    std::string Message() const { return Text("Message"); }
    std::string ButtonText(std::size_t index) const { return Text("Button" + std::to_string(index + 1)); }

private:
    std::string Text(const std::string& part) const;
};
const GameplayPopupAsset& GetAsset(GameplayPopupIdentifier id);

struct RoleConfigAsset {
    RoleType role{};
    WinnerSide roleSide{};
    ArtPicture roleIcon;     // the person alone
    ArtPicture roleTexture;  // the face of the card; fits the "face" of the figure "card"
    std::string RoleName() const { return GetText(role); }
    std::string RoleDescription() const;
};
const RoleConfigAsset& GetAsset(RoleType role);
/// The neighbours in the book of roles, which wraps around.
RoleType GetNextRoleConfigType(RoleType current);
RoleType GetPreviousRoleConfigType(RoleType current);

struct LastMoveCardAsset {
    LastMoveCardType card{};
    ArtPicture icon;
    ArtPicture texture;  // the face of the card, as of a role
};
const LastMoveCardAsset& GetAsset(LastMoveCardType card);

/// The look of a side.
struct RevealedRoleCosmeticAsset {
    engine::Sprite boarder;  // a plate for a role's name; its ends keep their shape
    ArtPicture emblem;
    engine::Color color;  // light enough to write with
};
const RevealedRoleCosmeticAsset& GetAsset(WinnerSide side);

enum class GameResultAssetUniqueId { PlayerWin, PlayerLose };
struct GameResultAsset {
    ArtPicture resultTitleSprite, resultFrameSprite;  // above the player's portrait, and around it
};
const GameResultAsset& GetAsset(GameResultAssetUniqueId id);

/// Marks around a seat: that it was chosen, and that it can be.
enum class PlayerSelectorAssetIdentifier { Default, Detective, Doctor, Psychologist, GameMaster };
enum class PlayerHighLightAssetIdentifier { White, Green, Yellow };
struct SeatMarkAsset {
    std::shared_ptr<const engine::SkeletonData> skeletonDataAsset;
    std::string spineAnimation;
};
const SeatMarkAsset& GetAsset(PlayerSelectorAssetIdentifier id);
const SeatMarkAsset& GetAsset(PlayerHighLightAssetIdentifier id);

}  // namespace match
