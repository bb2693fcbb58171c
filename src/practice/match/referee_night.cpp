#include <set>

#include "practice/match/referee.h"

namespace practice {

using namespace match;

/// What is open in a night: each role's choice may be made once. To choose nobody is to hold back.
struct Referee::Night {
    Referee& referee;
    DateTime least;  // it ends when all have chosen, but no sooner
    NightOrders orders;
    std::vector<Subscription> subscriptions;
    std::set<int> open;
    int last = 0;

    /// Offers a choice, which the night then waits for; gives its number.
    template <class Question> int OpenChoice(int seat, const std::vector<int>& targets) {
        if (seat == kNobody || targets.empty()) return 0;
        referee.SendTo(seat, WithTargets(Question(), targets));
        return Open();
    }
    int Open() { return *open.insert(++last).first; }
    /// False when that choice has been made already.
    bool Close(int choice) {
        if (!open.erase(choice)) return false;
        // The last player to choose may have a result to read.
        if (open.empty()) referee.due_ = std::max(referee.TimeAfter(referee.rules_.result), least);
        return true;
    }
    /// Passes the player's valid choice to `apply`.
    template <class Request, class F> void OnChoice(int choice, int seat, std::vector<int> targets, F apply) {
        if (choice)
            subscriptions.push_back(referee.Listen<Request>([=, this](int who, const Request& request) mutable {
                if (who != seat || (request.TargetId != kNobody && !Has(targets, request.TargetId)) || !Close(choice))
                    return false;
                apply(request);
                return true;
            }));
    }
    template <class Question, class Request> void Offer(int seat, const std::vector<int>& targets, int& order) {
        OnChoice<Request>(OpenChoice<Question>(seat, targets), seat, targets,
                          [&order](auto& request) { order = request.TargetId; });
    }
};

// A night: each role is offered its choice, all are carried out at once, and the morning tells what came of them.
Story<> Referee::PlayNight() {
    Broadcast(DayToNightTransitionResponse());
    co_await Wait(rules_.dusk);
    const DateTime end = TimeAfter(rules_.night), late = TimeAfter(rules_.night + rules_.late);
    Broadcast(WithWindow(NightAnnouncementResponse{.NightNumber = day_}, now_, end));
    Night night{*this,
                TimeAfter(rules_.night_least),
                {.final_shot = std::exchange(marked_, kNobody), .dizzy = std::exchange(dizzy_, kNobody)}};
    auto& orders = night.orders;

    const int doctor = SeatOf(RoleType::DoctorRoleType), detective = SeatOf(RoleType::DetectiveRoleType);
    const int psychiatrist = SeatOf(RoleType::PsychiatristRoleType),
              professional = SeatOf(RoleType::ProfessionalRoleType);
    night.Offer<UseHealAbilityResponse, DoctorHealAbilityRequest>(doctor, Living(doctorSelf_ ? kNobody : doctor),
                                                                  orders.doctor_heal);
    night.Offer<UseProfessionalAbilityResponse, ProfessionalShotAbilityRequest>(professional, Living(professional),
                                                                                orders.professional_shot);
    auto patients = Living(psychiatrist);
    std::erase(patients, lastMuted_);
    night.Offer<UsePsychiatristMuteAbilityResponse, PsychiatristMuteRequest>(psychiatrist, patients, orders.mute);

    int inspected = kNobody;
    const auto suspects = Living(detective);
    night.OnChoice<DetectiveInspectionAbilityRequest>(
        night.OpenChoice<UseInspectionAbilityResponse>(detective, suspects), detective, suspects, [&](auto& request) {
            inspected = request.TargetId;
            if (inspected == kNobody) return;
            // To a dizzy detective everybody looks like a citizen.
            const RoleType role = At(inspected).role;
            SendTo(detective, InspectionResultResponse{.IsPositive = LooksGuilty(role) && detective != orders.dizzy});
        });

    const int die_hard = SeatOf(RoleType::DieHardRoleType);
    if (die_hard != kNobody && inquiries_ > 0 && !Dead().empty()) {
        SendTo(die_hard, UseDieHardInquiryResponse());
        // A client never sends a no, so without a yes the night takes all its time. A practice player passes.
        const int choice = night.Open();
        night.subscriptions.push_back(Listen<SkippingSpeakRequestModel>(
            [&, die_hard, choice](int who, auto&) { return who == die_hard && night.Close(choice); }));
        night.subscriptions.push_back(Listen<DieHardInquiryExecutionRequest>([&, die_hard, choice](int who, auto&) {
            if (who != die_hard || !night.Close(choice)) return false;
            orders.inquiry = true;
            return true;
        }));
    }

    const auto targets = LivingOfSide(false);
    const int godfather = SeatOf(RoleType::GodFatherRoleType), lecter = SeatOf(RoleType::DoctorLecterRoleType);
    orders.shooter = Shooter(seats_);
    auto shoot = [&](auto& request) { orders.vavuz_shot = request.TargetId; };
    auto friends = LivingOfSide(true);
    if (!lecterSelf_) std::erase(friends, lecter);
    const int heal = lecter == kNobody ? 0 : night.OpenChoice<UseDoctorLecterVavuzPendingHealResponse>(lecter, friends);
    night.OnChoice<DoctorLecterHealAbilityRequest>(heal, lecter, friends, [&](auto& request) {
        orders.lecter_heal = request.TargetId;
        if (orders.shooter == lecter) EndPause();
    });
    if (orders.shooter == godfather) {
        int choice = night.OpenChoice<UseGodFatherAbilityResponse>(godfather, targets);
        night.OnChoice<GodFatherShotAbilityRequest>(choice, godfather, targets, shoot);
        night.OnChoice<SixthSenseAbilityRequest>(choice, godfather, targets, [&](auto& request) {
            orders.sensed = request.TargetId;
            orders.sensed_role = request.PlayerRole;
        });
    } else if (orders.shooter == lecter) {
        if (heal) co_await Wait(rules_.night / 2);  // one choice after the other
        night.OnChoice<DoctorLecterShotAbilityRequest>(
            night.OpenChoice<UseDoctorLecterPendingShotResponse>(lecter, targets), lecter, targets, shoot);
    } else {
        night.OnChoice<NormalVavuzShotAbilityRequest>(
            night.OpenChoice<UseNormalVavuzPendingShotResponse>(orders.shooter, targets), orders.shooter, targets,
            shoot);
    }
    co_await Pause{*this, late};

    doctorSelf_ -= orders.doctor_heal == doctor && doctor != kNobody;
    lecterSelf_ -= orders.lecter_heal == lecter && lecter != kNobody;
    inquiries_ -= orders.inquiry;
    lastMuted_ = orders.mute;
    co_await Dawn(Resolve(orders, seats_), orders.final_shot);
}

Story<> Referee::Dawn(NightOutcome outcome, int marked) {
    const auto dead = Dead();
    if (outcome.hard_hit) At(SeatOf(RoleType::DieHardRoleType)).hardened = false;
    for (int seat : outcome.dead)
        At(seat).lives = false;
    muted_ = outcome.muted;

    Broadcast(NightToDayTransitionResponse());
    co_await Wait(rules_.dawn);
    if (marked != kNobody) Broadcast(RemoveFinalShotEffectResponse{{.PlayerId = marked}});
    NightActionResultResponse report{.HasDieHardRequestedInquiry = outcome.inquiry,
                                     .PsychiatristMutedPlayer = muted_,
                                     .PlayersEliminatedByNightActions = outcome.dead};
    if (outcome.inquiry) {
        report.LastInquiryData.LastInquiryDayNumber = day_;
        for (RoleType role : kRoles)  // in the order of the roles, which tells nobody's seat
            if (SeatOf(role) == kNobody) report.LastInquiryData.RevealedRoles.push_back(role);
    }
    Broadcast(report);
    co_await Wait(rules_.report);
    if (outcome.dead.empty()) co_return;
    Broadcast(NightEliminationResponse{.AlreadyDeadPlayers = dead, .NewEliminatedPlayers = outcome.dead});
    for (int seat : outcome.dead)
        SendTo(seat, PlayerDeathResponse());
    co_await Wait(rules_.farewell);
    Decided();
}

}  // namespace practice
