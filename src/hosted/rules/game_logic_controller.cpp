#include "hosted/rules/game_logic_controller.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/util/utility.h"
#include "hosted/rules/game_model.h"

namespace hosted {

namespace rules = match::rules;

void GameLogicController::GiveRolesToPlayers(const std::vector<RoleList>& shuffledRoles) {
    model_.roleCardController.shuffledRoleCards = shuffledRoles;
    for (int seat = 0; seat < model_.playerCount; ++seat)
        model_.playerController.GetPlayerById(seat)->playerRoleModel = {.roleType =
                                                                            shuffledRoles.at(std::size_t(seat))};
}

std::vector<rules::Seat> GameLogicController::Seats() const {
    const auto& players = model_.playerController;
    std::vector<rules::Seat> seats;
    for (int id = 0; id < players.Shape().players; ++id) {
        const auto& role = players.GetPlayerById(id)->playerRoleModel;
        seats.push_back({.role = ToRoleType(role.DealtRole()),
                         .lives = players.IsAlive(id) && id != players.lastExitPlayerId,
                         .hardened = role.roleType == RoleList::DieHard && role.shieldUsed == 0});
    }
    return seats;
}

SeatIds GameLogicController::Round() const { return rules::Round(Seats(), model_.dayCounter); }

bool GameLogicController::CheckGameFinished() {
    constexpr int kCommandsBeforeAnyResult = 3;
    const auto winner = rules::Winner(Seats());
    const bool hasBegun = model_.joinedInProgress || model_.commandManager->HistoryCount() >= kCommandsBeforeAnyResult;
    if (!winner || !hasBegun) return false;
    model_.IsVavuzWon = *winner == match::WinnerSide::Vavuz;
    if (model_.IsVavuzWon)
        model_.Raise(analytics::MatchWinVavuz());
    else
        model_.Raise(analytics::MatchLoseVavuz());
    const auto& players = model_.playerController;
    if (!players.Shape().Player(players.myId)) return true;  // the game master and spectators have no side
    if (players.GetMe()->playerRoleModel.IsVavuz() == bool(model_.IsVavuzWon))
        model_.Raise(analytics::MatchWin());
    else
        model_.Raise(analytics::MatchLose());
    return true;
}

SeatIds GameLogicController::WhoCanBeVoted() const {
    const auto& cards = model_.playerController.lastMoveModel;
    return Without(Without(Round(), cards.greenPathPlayerId), cards.redCarpetPlayerId);
}

SeatIds GameLogicController::CalculateInitialVotes() const {
    SeatIds defendants = Round();
    const int needed = rules::HandsNeeded(int(defendants.size()));
    std::erase_if(defendants, [&](int seat) {
        if (seat == model_.playerController.lastMoveModel.redCarpetPlayerId) return false;
        const auto row = model_.initialVotes.find(seat);
        return row == model_.initialVotes.end() || std::ranges::count(row->second, 1) < needed;
    });
    return defendants;
}

SeatIds GameLogicController::CalculateFinalVotes() const {
    const auto& players = model_.playerController;
    const SeatIds& defendants = players.inDefensePlayerIds;
    const SeatIds living = players.GetInGamePlayerIds();
    std::map<int, int> counts;
    for (auto& [defendant, voters] : model_.finalVotes)
        counts[defendant] = int(voters.size());
    if (defendants.size() == 1)
        return counts[defendants[0]] >= rules::HandsNeeded(int(living.size())) ? defendants : SeatIds();
    if (defendants.size() == living.size()) return defendants;  // nobody is left to judge, so the draw decides
    return rules::MostVoted(defendants, counts);
}

bool GameLogicController::CanMayorAct() const {
    const auto& players = model_.playerController;
    const int mayor = players.GetRoleId(RoleList::Mayor);
    return players.IsAlive(mayor) && !Contains(players.inDefensePlayerIds, mayor);
}

bool GameLogicController::AssertBeautifulMind(Pair<int, RoleList> guess) const {
    return guess.Item1 != kNobody && model_.playerController.GetRole(guess.Item1) == guess.Item2;
}

std::vector<GameLogicController::NightChoice> GameLogicController::NightChoices(int seat) const {
    using Kind = MessageOpcodes;
    using State = NightActionState;
    using Selector = PlayerSelectorType;
    const auto& players = model_.playerController;
    const auto seats = Seats();
    SeatIds living, vavuz, city;
    for (int id = 0; id < int(seats.size()); ++id) {
        if (!seats[std::size_t(id)].lives) continue;
        living.push_back(id);
        (rules::IsVavuz(seats[std::size_t(id)].role) ? vavuz : city).push_back(id);
    }
    if (seat == players.tempVavuzId) return {{Kind::FinalShot, State::FinalShot, Selector::ShotTarget, living}};
    if (!Contains(living, seat)) return {};

    const auto& role = players.GetPlayerById(seat)->playerRoleModel;
    const SeatIds others = Without(living, seat);
    const int notToHeal = role.limitedAbilityUsed < rules::kSelfHeals ? kNobody : seat;
    std::vector<NightChoice> choices;
    auto offer = [&](Kind kind, State state, Selector selector, SeatIds targets) {
        if (!targets.empty()) choices.push_back({kind, state, selector, std::move(targets)});
    };
    State shot = State::VavuzShot;
    switch (role.roleType) {
    case RoleList::Doctor: offer(Kind::DoctorHeal, State::Doctor, Selector::Heal, Without(living, notToHeal)); break;
    case RoleList::Detective: offer(Kind::DetectiveInquiry, State::Detective, Selector::Inquiry, others); break;
    case RoleList::Professional: offer(Kind::SniperShot, State::Professional, Selector::ShotTarget, others); break;
    case RoleList::Psychiatrist:
        offer(Kind::PsychiatristSilence, State::Psychiatrist, Selector::Silence, Without(others, players.silencedId));
        break;
    case RoleList::DieHard:
        if (role.limitedAbilityUsed < rules::kInquiries && living.size() < seats.size())
            offer(Kind::DieHardInquiry, State::Diehard, Selector::Default, {0, 1});
        break;
    case RoleList::DrLecter:
        offer(Kind::DrLecterHeal, State::DrLecter, Selector::Heal, Without(vavuz, notToHeal));
        shot = State::DrLecterShot;
        break;
    case RoleList::Godfather: shot = State::VavuzAbilities; break;
    default: break;
    }
    if (seat == rules::Shooter(seats)) offer(Kind::VavuzTarget, shot, Selector::ShotTarget, city);
    return choices;
}

int GameLogicController::GetNightActivePlayerCount() const {
    int count = 0;
    for (int seat = 0; seat < model_.playerCount; ++seat)
        count += !NightChoices(seat).empty();
    return count;
}

rules::NightOrders GameLogicController::Orders() const {
    const auto& players = model_.playerController;
    rules::NightOrders orders{.shooter = rules::Shooter(Seats())};
    for (auto& action : players.nightActions) {
        const int target = action.selectedId;
        if (players.IsVavuzShot(action)) {
            (action.selectedRole == RoleList::Default ? orders.vavuzShot : orders.sensed) = target;
            orders.sensedRole = ToRoleType(action.selectedRole);
            continue;
        }
        switch (action.role) {
        case RoleList::DrLecter: orders.lecterHeal = target; break;
        case RoleList::Doctor: orders.doctor_heal = target; break;
        case RoleList::Professional: orders.professionalShot = target; break;
        case RoleList::Psychiatrist: orders.mute = target; break;
        case RoleList::DieHard: orders.inquiry = target == 1; break;
        case RoleList::TempVavuz: orders.finalShot = target; break;
        default: break;
        }
    }
    return orders;
}

EndOfTheNightCommandData GameLogicController::HandleNightCalculations() const {
    const auto& players = model_.playerController;
    const auto orders = Orders();
    const auto outcome = rules::Resolve(orders, Seats());
    EndOfTheNightCommandData night;
    night.dayAnnouncementData = {outcome.dead, outcome.muted, outcome.inquiry, players.godKickPlayerIds};

    auto& results = night.nightResults;
    auto record = [&](int seat, int target, AbilityType type, bool success) {
        const AbilityUse use{target != kNobody, target != kNobody && success, {type}};
        if (use.isUsed) results.abilitySuccess.push_back({use, seat});
        return use;
    };
    auto died = [&](int seat) { return Contains(outcome.dead, seat); };
    auto wasShot = [&](int seat) {
        return Contains({orders.vavuzShot, orders.finalShot, orders.professionalShot}, seat);
    };
    const int doctor = players.GetRoleId(RoleList::Doctor), lecter = players.GetRoleId(RoleList::DrLecter);
    const int dieHard = players.GetRoleId(RoleList::DieHard), professional = players.GetRoleId(RoleList::Professional);
    const auto inquiry = std::ranges::find(players.nightActions, RoleList::Detective, &RoleActionsData::role);
    const int suspect = inquiry == players.nightActions.end() ? kNobody : inquiry->selectedId;
    const int victim = orders.sensed == kNobody ? orders.vavuzShot : orders.sensed;

    using enum AbilityType;
    results.doctorSuccess =
        record(doctor, orders.doctor_heal, Heal, wasShot(orders.doctor_heal) && !died(orders.doctor_heal));
    results.drLecterSuccess = record(lecter, orders.lecterHeal, Heal, wasShot(orders.lecterHeal));
    results.sniperSuccess = record(professional, orders.professionalShot, Shot,
                                   IsVavuz(players.GetRole(orders.professionalShot)) && died(orders.professionalShot));
    results.vavuzKillSuccess = record(orders.shooter, victim, Shot, died(victim));
    results.detectiveSuccess = record(players.GetRoleId(RoleList::Detective), suspect, Inquiry,
                                      rules::LooksGuilty(ToRoleType(players.GetRole(suspect))));
    results.psychiatristSuccess =
        record(players.GetRoleId(RoleList::Psychiatrist), orders.mute, Silence, outcome.muted != kNobody);
    results.dieHardAbilityUsed = record(dieHard, outcome.inquiry ? dieHard : kNobody, None, true);
    results.diehardUsedShield = outcome.hardHit;

    if (results.doctorSuccess.isUsed && orders.doctor_heal == doctor) night.rolesData[doctor] = 1;
    if (results.drLecterSuccess.isUsed && orders.lecterHeal == lecter) night.rolesData[lecter] = 1;
    if (outcome.inquiry) night.rolesData[dieHard] = 1;
    return night;
}

void GameLogicController::CountSuccess(int seat) {
    if (auto* player = model_.playerController.GetPlayerById(seat)) ++player->playerRoleModel.successes;
}

/// The mayor does well to remove one of the vavuz, or to cancel a vote among citizens.
void GameLogicController::UpdateMayorStats(MayorAction action, const SeatIds& inDefensePlayerIds) {
    const auto& players = model_.playerController;
    auto isVavuz = [&](int seat) { return IsVavuz(players.GetRole(seat)); };
    if (action.selectedId == kNobody ? std::ranges::none_of(inDefensePlayerIds, isVavuz) : isVavuz(action.selectedId))
        CountSuccess(players.GetRoleId(RoleList::Mayor));
}

void GameLogicController::UpdateNightMatchStats(const NightResultsData& results) {
    for (auto& [use, seat] : results.abilitySuccess)
        if (use.success) CountSuccess(seat);
}

MatchStatsData GameLogicController::GenerateMatchStats() const {
    const auto& players = model_.playerController;
    MatchStatsData stats{.match_status = model_.IsVavuzWon < 0 ? "cancelled" : "finished",
                         .winner_side = model_.IsVavuzWon,
                         .end_time = foundation::Utility::GetUtcTime(foundation::Utility::GetDateTimeUtc())};
    const SeatIds living = Round();
    for (auto& player : players.players) {
        const int seat = player.GetId();
        const auto& role = player.playerRoleModel;
        if (seat == players.godId)
            stats.god = {player.playerData.uuid, players.godScores, players.godReports};
        else
            stats.players.push_back({player.playerData.uuid, seat, role.DealtRole(), Contains(living, seat),
                                     players.IsOffline(seat), role.successes});
    }
    return stats;
}

}  // namespace hosted
