/*
 * Keeps a registry that connects a message's C++ type, its full class name on the wire, and
 * functions that read, write and inspect it through a void pointer. The Table constructor fills it
 * group by group, with template helpers that turn a list of classes and a place into entries.
 * WireType::Find goes from name and assembly to an entry, WireType::Of from a C++ type, and
 * WireType::All gives the list. The table is built at the first of these calls and is constant
 * from then on, so pointers to entries stay valid.
 */
#include <typeindex>

#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/chat.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/names.h"
#include "match/transport/contract/session.h"
#include "match/transport/contract/spectators.h"
#include "match/transport/contract/votes.h"
#include "match/transport/packet/wire_type.h"

namespace match {
namespace {

// Decided at compile time: a class with a member T::phase gives that value, and one without it
// still compiles and gives Phase::None. A misspelt member therefore causes no error.
template <class T> constexpr Phase PhaseOf() {
    if constexpr (requires { T::phase; })
        return T::phase;
    else
        return Phase::None;
}

// Finds the turn by the member's name, PlayerTurnDto before TurnDto, so renaming such a member
// silently turns the result into null. DefenseSpeakingTurnResponse, for example, gives the address
// of its TurnDto. The pointer leads into the message and is valid no longer than the message is.
template <class T> const PlayerTurnDto* TurnOf(const T& message) {
    if constexpr (requires { message.PlayerTurnDto; })
        return &message.PlayerTurnDto;
    else if constexpr (requires { message.TurnDto; })
        return &message.TurnDto;
    else
        return nullptr;
}

// Both maps hold positions in types rather than pointers, because the vector may move its entries
// while it grows.
struct Table {
    std::vector<WireType> types;
    // std::less<> lets Find look up a string_view without building a std::string first.
    std::map<std::string, std::size_t, std::less<>> byName;
    std::unordered_map<std::type_index, std::size_t> byClass;

    // The functions stored here cast a void pointer to T without a check, so they may be given
    // nothing but a message of the entry's own class.
    template <class T> void AddOne(const std::string& assembly, const std::string& place) {
        std::string name = engine::TypeName(typeid(T));
        // Cuts the namespace off: in "match::Ping" the last colon is at 6, so seven characters go
        // and "Ping" stays. Without a colon rfind gives npos, which plus one is 0, and nothing is
        // erased.
        name.erase(0, name.rfind(':') + 1);
        // The size before push_back is the position the new entry will get, so this has to come
        // first. A name added twice would lead to the later entry, while the earlier one stayed in
        // types.
        byName[place + '.' + name] = byClass[typeid(T)] = types.size();
        types.push_back({assembly, place + '.' + name, name,
                         [](const engine::Json& from) -> std::shared_ptr<const void> {
                             // make_shared keeps the deleter for T, so the right destructor runs
                             // even though the caller holds a pointer to const void.
                             auto message = std::make_shared<T>();
                             engine::ReadValue(from, *message);
                             return message;
                         },
                         [](const void* from) { return engine::WriteValue(*static_cast<const T*>(from)); },
                         [](const void* from) -> const Response* {
                             // The way to Response leads through T, since the compiler can adjust
                             // the address of a base just when it knows the derived class. A class
                             // that isn't a Response gives null.
                             if constexpr (std::is_base_of_v<Response, T>)
                                 return static_cast<const T*>(from);
                             else
                                 return nullptr;
                         },
                         PhaseOf<T>(), [](const void* from) { return TurnOf(*static_cast<const T*>(from)); }});
    }
    /// The classes of one place; those of the rules' contract are named by the rest of it.
    template <class... T> void Add(const std::string& assembly, const std::string& place) {
        (AddOne<T>(assembly, place), ...);
    }
    // A rest that isn't empty has to bring its leading dot, as AddOne puts one just before the
    // class name: ".Vote" gives names::kRequests, then ".Vote", then ".DefenseVoteDemandRequest".
    template <class... T> void Requests(const std::string& rest = "") {
        Add<T...>(names::kRules, names::kRequests + rest);
    }
    // Roles are under ".Roles" here but under ".Role" among the requests. The spelling is part of
    // the full name that Find compares, so the two can't be made alike without changing the names.
    template <class... T> void Responses(const std::string& rest = "") {
        Add<T...>(names::kRules, names::kResponses + rest);
    }

    Table();
    static const Table& Get() {
        // A local static is built once, at the first call, even if several threads arrive
        // together. Nothing changes it afterwards, so lookups need no lock.
        static const Table table;
        return table;
    }
};

// Every message that travels, by the place where its class lives.
Table::Table() {
    // The assembly matters as much as the place: Find accepts an entry just when both agree with
    // what is given here.
    Add<Ping, Pong, FakeJoinedMatchMaking, FakeMatchMade>(names::kFrameworks, names::kHealth);
    Add<AuthInfo, ClientMatchToken, QueryForRunningMatches, RunningMatchesResponse, JoinToRoomRequest,
        JoinSpectatorToRoomRequest, LeaveSpectatorFromRoomRequest, MakeMatchVipRequest>(names::kAdapters,
                                                                                        names::kSession);
    // The chat's requests belong to the adapters, whereas its responses are in the rules' contract
    // under ".Chat".
    Add<JoinToChatRoomRequest, SendMessageRequest>(names::kAdapters, names::kChatRoom);
    // Added directly because names::kCommands is a place that neither Requests nor Responses
    // builds.
    Add<CancelGameNotification>(names::kRules, names::kCommands);

    // Without a rest these sit right in names::kRequests. Moving a class to another group changes
    // its full name, and Find then no longer knows it by the old one.
    Requests<ExitGameRequestModel, PlayerLikeRequest, PlayerDisLikeRequest, PlayerStickerRequest, PlayerEmoteRequest,
             PlayerPingRequest, SkippingSpeakRequestModel>();
    Requests<DefenseVoteDemandRequest, MidDayEliminationVoteDemandRequest, NormalEliminationVoteDemandRequest>(".Vote");
    Requests<NormalVavuzShotAbilityRequest>(".Role.Vavuz.NormalVavuz");
    Requests<GodFatherShotAbilityRequest, SixthSenseAbilityRequest>(".Role.Vavuz.GodFather");
    Requests<DoctorLecterHealAbilityRequest, DoctorLecterShotAbilityRequest>(".Role.Vavuz.DoctorLecter");
    Requests<PsychiatristMuteRequest>(".Role.Citizen.Psychiatrist");
    Requests<ProfessionalShotAbilityRequest>(".Role.Citizen.Professional");
    Requests<MayorCancelVotingRequest, MayorDirectEliminationRequest, MayorRefusingToMakeDecisionRequest>(
        ".Role.Citizen.Mayor");
    Requests<DoctorHealAbilityRequest>(".Role.Citizen.Doctor");
    Requests<DieHardInquiryExecutionRequest>(".Role.Citizen.DieHard");
    Requests<DetectiveInspectionAbilityRequest>(".Role.Citizen.Detective");
    Requests<GreenPathUseRequest, RedCarpetUseRequest, VertigoUseRequest, LastMoveCardSelectionRequest,
             TestLastMoveCardSelection>(".LastMoveCard");
    Requests<FinalShotAttemptRequest>(".LastMoveCard.FinalShot");
    Requests<BeautifulMindUseAbilityRequest>(".LastMoveCard.BeautifulMind");
    Requests<GameMasterInstantEliminationRequest, GameMasterNightEliminationRequest, GameMasterPrivateWarningRequest,
             GameMasterPublicWarningRequest, GameMasterRevokeVotePermissionRequest,
             GameMasterReserveChallengeSpeakingRequest, GameMasterRevokeChallengeSpeakingRequest,
             GameMasterSkipTurnRequest, GameMasterScoreRequest>(".GameMaster");
    Requests<ChaosHandshakingSelectionRequest>(".Chaos");
    Requests<BidOnSpecialChallengeRequest, ChallengeAcceptRequest, ChallengeDemandRequest>(".Challenge");
    Requests<BombDefusalPasswordRequest, BombGuardianIgnoreRequest, BombGuardianSacrificialDefuseRequest>(
        ".BombDefusal");

    // Groups follow the place and not the subject: GameMasterModeStartGameSuccessResponseModel and
    // SpectatorFinishGameResponse belong here, although ".GameMaster" and ".Spectator" exist
    // further down.
    Responses<StartGameSuccessResponseModel, GameMasterModeStartGameSuccessResponseModel, BlindDayAnnouncementResponse,
              BlindDayPlayerSpeakingResponse, IntroNightAnnouncementResponse, IntroNightVisiblePlayersResponse,
              RoleDistributionResponse, DayAnnouncementResponse, DayPlayerSpeakingResponse, NightAnnouncementResponse,
              NightActionResultResponse, NightEliminationResponse, PlayerDeathResponse, LeftGameResponseModel,
              RejoinNotificationResponse, PlayerLikeResponse, PlayerDislikeResponse, PlayerStickerResponse,
              PlayerEmoteResponse, PlayerPingResponse, FinishGameResponse, SpectatorFinishGameResponse, GameEnded,
              FailedResponseModel, DefenseVotingAnnouncementResponse, NotUsedLastCardMoveResponse>();
    Responses<DayToNightTransitionResponse, NightToDayTransitionResponse>(".Transition");
    // VoteTurnResponse, the base of four of these, is left out, so asking WireType::Of for it
    // throws; a message has to be of one of the derived classes.
    Responses<NormalEliminationVotePlayerTurnResponse, SpectatorNormalEliminationVotePlayerTurnResponse,
              VoteDemandResponse, VoteDefendantIndicatorResponse, DefenseSpeakingTurnResponse,
              DefenseVotePlayerTurnResponse, SpectatorDefenseVotePlayerTurnResponse,
              EliminatedPlayerAnnouncementResponse, MidDayEliminationVoteAnnouncementResponse,
              MidDayEliminationVotingResponse, MidDayEliminationVoteResultResponse, RandomExitAnnouncementResponse>(
        ".Vote");
    Responses<UseNormalVavuzPendingShotResponse>(".Roles.Vavuz.NormalVavuz");
    Responses<UseGodFatherAbilityResponse>(".Roles.Vavuz.GodFather");
    Responses<UseDoctorLecterVavuzPendingHealResponse, UseDoctorLecterPendingShotResponse>(".Roles.Vavuz.DoctorLecter");
    // The place ends at the side, with no segment for the role as the Vavuz and Citizen groups
    // have.
    Responses<UseZodiacShotAbilityResponse>(".Roles.Independent");
    Responses<UsePsychiatristMuteAbilityResponse>(".Roles.Citizen.Psychiatrist");
    Responses<UseProfessionalAbilityResponse>(".Roles.Citizen.Professional");
    Responses<UseHealAbilityResponse>(".Roles.Citizen.Doctor");
    Responses<UseInspectionAbilityResponse, InspectionResultResponse>(".Roles.Citizen.Detective");
    Responses<UseDieHardInquiryResponse>(".Roles.Citizen.DieHard");
    Responses<MidDayMayorDecisionMakingAnnouncementResponse, MidDayMayorDecisionMakingPendingResponse,
              MidDayMayorDecisionMakingDeniedResponse, MayorCancelledVotingResponse, MayorDirectlyEliminatedResponse,
              MayorRefusedMakingDecisionResponse>(".Roles.Citizen.Mayor");
    Responses<LastMoveCardAnnouncement, LastMoveCardSelectionResultResponse>(".LastMoveCard");
    Responses<GreenPathAnnouncementResponse, GreenPathSelectAPlayerResponse, GreenPathSelectionResult,
              RemoveGreenPathEffectResponse, RemoveVertigoResponse>(".LastMoveCard.GreenPath");
    Responses<RedCarpetAnnouncementResponse, RedCarpetSelectAPlayerResponse, RedCarpetSelectionResponse,
              RemoveRedCarpetEffectResponse>(".LastMoveCard.RedCarpet");
    Responses<VertigoAnnouncementResponse, VertigoSelectAPlayerResponse, VertigoSelectionResponse>(
        ".LastMoveCard.Vertigo");
    Responses<InsomniaAdvanceDayResponse>(".LastMoveCard.Insomnia");
    Responses<FinalShotAssignmentAnnouncementResponse, UsePendingFinalShotResponse, RemoveFinalShotEffectResponse>(
        ".LastMoveCard.FinalShot");
    Responses<BeautifulMindAnnouncementResponse, BeautifulMindUseAbilityResponse, BeautifulMindResultResponse>(
        ".LastMoveCard.BeautifulMind");
    Responses<ChaosStartedAnnouncementResponse, ChaosHandshakingResponse, ChaosHandshakeSelectResponse,
              ChaosHandshakingResultResponse>(".Chaos");
    Responses<ChallengeDemandResponse, ChallengeAcceptResponse, PlayerChallengeAvailabilityResponse>(".Challenge");
    Responses<SpecialChallengeAuctionOpenedResponse, SpecialChallengeBidAcceptedResponse,
              CannotBuySpecialChallengeResponse, UpdateInventoryResponse, SpecialChallengeAuctionWonResponse,
              SpecialChallengeAuctionEndedResponse, SpecialChallengeSpeakingResponse>(".SpecialChallenge");
    Responses<GameMasterActionPermissionGrantedResponse, GameMasterActionRejectedResponse,
              GameMasterActionsPermissionRevokeResponse, GameMasterPlayerRoleBinding,
              GameMasterInstantEliminationResponse, GameMasterNightEliminationResponse,
              GameMasterPrivateEliminationResponse, GameMasterPublicWarningResponse, GameMasterPrivateWarningResponse,
              GameMasterPublicRevokedVotePermissionResponse, GameMasterPrivateRevokedVotePermissionResponse,
              GameMasterPrivateSkippedTurnResponse, GameMasterReservedChallengeSpeakingResponse,
              GameMasterRevokedChallengeSpeakingResponse, GameMasterChallengeSpeakingResponse,
              GameMasterUsedUpEliminationAbilityResponse, GameMasterUsedUpChallengeAbilityResponse,
              GameMasterUsedUpRevokeVotePermissionAbilityResponse, GameMasterScoreAvailabilityResponse>(".GameMaster");
    Responses<JoinedChatResponse, SendMessageResponse>(".Chat");
    Responses<SpectatorStartGameResponse, SpectatorPresenceResponse, CannotJoinAsSpectatorResponse>(".Spectator");
    Responses<MatchTaggedAsVipResponse, CannotTagMatchAsVipResponse>(".Vip");
}

}  // namespace

// The entries come in the order in which the constructor adds them.
const std::vector<WireType>& WireType::All() { return Table::Get().types; }

// Tries the full name first, then the bare class name for a few messages, and gives null when
// neither fits. The assembly has to match in both cases.
const WireType* WireType::Find(std::string_view name, std::string_view assembly) {
    auto& table = Table::Get();
    const auto named = table.byName.find(name);
    // A known name with another assembly isn't refused yet; it still goes through the search by
    // short name below.
    if (named != table.byName.end() && table.types[named->second].assembly == assembly)
        return &table.types[named->second];

    // We don't know in which namespace a server keeps these, so any will do.
    const std::string_view shortName = name.substr(name.rfind('.') + 1);
    // With "Some.Place.Pong" the short name is "Pong", which finds the entry although its place
    // differs; a name without a dot is compared whole. These four must stay in the table, since Of
    // throws for a class it doesn't hold.
    for (auto* bare :
         {&typeid(ClientMatchToken), &typeid(RunningMatchesResponse), &typeid(Pong), &typeid(FakeMatchMade)})
        if (const WireType& type = Of(*bare); type.shortName == shortName && type.assembly == assembly) return &type;
    // An unknown name comes from outside and is an ordinary result for the caller to handle,
    // unlike an unknown class in Of.
    return nullptr;
}

// Needs the exact class, as a derived class has a type_index of its own and isn't found through
// its base.
const WireType& WireType::Of(const std::type_info& type) {
    auto& table = Table::Get();
    auto found = table.byClass.find(type);
    // A class that was never added is a mistake in the program, hence a logic_error that names it.
    // A new message has to be listed in the constructor before it can be looked up here.
    if (found == table.byClass.end())
        throw std::logic_error(engine::TypeName(type) + " is missing in the table of messages");
    return table.types[found->second];
}

}  // namespace match
