#include <set>

#include "practice/match/referee.h"

namespace practice {

using namespace match;

/// What is open in a night: each role's choice may be made once. To choose nobody is to hold back.
struct Referee::Night {
    Referee& referee;
    DateTime least;  // it ends when all have chosen, but no sooner
    NightOrders orders;
    std::vector<Ear> ears;
    std::set<int> open;
    int last = 0;

    /// Offers a choice, which the night then waits for; gives its number.
    template <class Question> int Ask(int seat, const std::vector<int>& targets) {
        if (seat == kNobody || targets.empty()) return 0;
        referee.Say(seat, Among(Question(), targets));
        return Open();
    }
    int Open() { return *open.insert(++last).first; }
    /// False when that choice has been made already.
    bool Close(int choice) {
        if (!open.erase(choice)) return false;
        if (open.empty())
            referee.due_ =
                std::max(referee.In(referee.rules_.result), least);  // the last one may have an answer to read
        return true;
    }
    /// Hears the answer. `take` is told of it.
    template <class Request, class F> void Hear(int choice, int seat, std::vector<int> targets, F take) {
        if (choice)
            ears.push_back(referee.Listen<Request>([=, this](int who, const Request& wish) mutable {
                if (who != seat || (wish.TargetId != kNobody && !Has(targets, wish.TargetId)) || !Close(choice))
                    return false;
                take(wish);
                return true;
            }));
    }
    template <class Question, class Request> void Offer(int seat, const std::vector<int>& targets, int& order) {
        Hear<Request>(Ask<Question>(seat, targets), seat, targets, [&order](auto& wish) { order = wish.TargetId; });
    }
};

// A night: each role is offered its choice, all are carried out at once, and the morning tells what came of them.
Story<> Referee::PlayNight() {
    SayToAll(DayToNightTransitionResponse());
    co_await For(rules_.dusk);
    const DateTime end = In(rules_.night), late = In(rules_.night + rules_.late);
    SayToAll(Within(NightAnnouncementResponse{.NightNumber = day_}, now_, end));
    Night night{*this,
                In(rules_.night_least),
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
    night.Hear<DetectiveInspectionAbilityRequest>(
        night.Ask<UseInspectionAbilityResponse>(detective, suspects), detective, suspects, [&](auto& wish) {
            if ((inspected = wish.TargetId) == kNobody) return;
            const RoleType role =
                At(inspected).role;  // the godfather looks like a citizen, and to dizzy eyes everybody does
            Say(detective,
                InspectionResultResponse{.IsPositive = IsVavuz(role) && role != RoleType::GodFatherRoleType &&
                                                       detective != orders.dizzy});
        });

    const int die_hard = SeatOf(RoleType::DieHardRoleType);
    if (die_hard != kNobody && inquiries_ > 0 && !Dead().empty()) {
        Say(die_hard, UseDieHardInquiryResponse());
        // A no is never sent, so without a yes the night takes all its time.
        night.ears.push_back(
            Listen<DieHardInquiryExecutionRequest>([&, die_hard, choice = night.Open()](int who, auto&) {
                return who == die_hard && night.Close(choice) && (orders.inquiry = true);
            }));
    }

    // The shot belongs to the godfather, then to the doctor of the vavuz, then to the last of them.
    const auto targets = Mates(false);
    const int godfather = SeatOf(RoleType::GodFatherRoleType), lecter = SeatOf(RoleType::DoctorLecterRoleType);
    orders.shooter = godfather != kNobody ? godfather
                     : lecter != kNobody  ? lecter
                                          : SeatOf(RoleType::NormalVavuzRoleType);
    auto shoot = [&](auto& wish) { orders.vavuz_shot = wish.TargetId; };
    auto friends = Mates(true);
    if (!lecterSelf_) std::erase(friends, lecter);
    const int heal = lecter == kNobody ? 0 : night.Ask<UseDoctorLecterVavuzPendingHealResponse>(lecter, friends);
    night.Hear<DoctorLecterHealAbilityRequest>(heal, lecter, friends, [&](auto& wish) {
        orders.lecter_heal = wish.TargetId;
        if (orders.shooter == lecter) GoOn();
    });
    if (orders.shooter == godfather) {
        int choice = night.Ask<UseGodFatherAbilityResponse>(godfather, targets);
        night.Hear<GodFatherShotAbilityRequest>(choice, godfather, targets, shoot);
        night.Hear<SixthSenseAbilityRequest>(choice, godfather, targets, [&](auto& wish) {
            orders.sensed = wish.TargetId;
            orders.sensed_role = wish.PlayerRole;
        });
    } else if (orders.shooter == lecter) {
        if (heal) co_await For(rules_.night / 2);  // one choice after the other
        night.Hear<DoctorLecterShotAbilityRequest>(night.Ask<UseDoctorLecterPendingShotResponse>(lecter, targets),
                                                   lecter, targets, shoot);
    } else {
        night.Hear<NormalVavuzShotAbilityRequest>(night.Ask<UseNormalVavuzPendingShotResponse>(orders.shooter, targets),
                                                  orders.shooter, targets, shoot);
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

    SayToAll(NightToDayTransitionResponse());
    co_await For(rules_.dawn);
    if (marked != kNobody) SayToAll(RemoveFinalShotEffectResponse{{.PlayerId = marked}});
    NightActionResultResponse report{.HasDieHardRequestedInquiry = outcome.inquiry,
                                     .PsychiatristMutedPlayer = muted_,
                                     .PlayersEliminatedByNightActions = outcome.dead};
    if (outcome.inquiry) {
        report.LastInquiryData.LastInquiryDayNumber = day_;
        for (RoleType role : kRoles)  // in the order of the roles, which tells nobody's seat
            if (SeatOf(role) == kNobody) report.LastInquiryData.RevealedRoles.push_back(role);
    }
    SayToAll(report);
    co_await For(rules_.report);
    if (outcome.dead.empty()) co_return;
    SayToAll(NightEliminationResponse{.AlreadyDeadPlayers = dead, .NewEliminatedPlayers = outcome.dead});
    for (int seat : outcome.dead)
        Say(seat, PlayerDeathResponse());
    co_await For(rules_.farewell);
    Decided();
}

}  // namespace practice
