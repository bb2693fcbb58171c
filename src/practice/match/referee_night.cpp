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
    bool shotWaitsForHeal = false;

    // Each offers one role its choice, when its player is still in the game.
    void OfferHeal();
    void OfferProfessionalShot();
    void OfferMute();
    void OfferInspection();
    void OfferInquiry();
    bool OfferLecterHeal();  // false when nobody has it
    void OfferVavuzShot();
    void OfferGodfatherShot();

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

void Referee::Night::OfferHeal() {
    const int doctor = referee.SeatOf(RoleType::DoctorRoleType);
    const auto patients = referee.Living(referee.doctorSelf_ ? kNobody : doctor);
    Offer<UseHealAbilityResponse, DoctorHealAbilityRequest>(doctor, patients, orders.doctor_heal);
}

void Referee::Night::OfferProfessionalShot() {
    const int professional = referee.SeatOf(RoleType::ProfessionalRoleType);
    Offer<UseProfessionalAbilityResponse, ProfessionalShotAbilityRequest>(professional, referee.Living(professional),
                                                                          orders.professionalShot);
}

void Referee::Night::OfferMute() {
    const int psychiatrist = referee.SeatOf(RoleType::PsychiatristRoleType);
    auto patients = referee.Living(psychiatrist);
    std::erase(patients, referee.lastMuted_);
    Offer<UsePsychiatristMuteAbilityResponse, PsychiatristMuteRequest>(psychiatrist, patients, orders.mute);
}

void Referee::Night::OfferInspection() {
    const int detective = referee.SeatOf(RoleType::DetectiveRoleType);
    const auto suspects = referee.Living(detective);
    const int choice = OpenChoice<UseInspectionAbilityResponse>(detective, suspects);
    OnChoice<DetectiveInspectionAbilityRequest>(choice, detective, suspects, [this, detective](auto& request) {
        if (request.TargetId == kNobody) return;
        // To a dizzy detective everybody looks like a citizen.
        const bool guilty = LooksGuilty(referee.At(request.TargetId).role) && detective != orders.dizzy;
        referee.SendTo(detective, InspectionResultResponse{.IsPositive = guilty});
    });
}

void Referee::Night::OfferInquiry() {
    const int dieHard = referee.SeatOf(RoleType::DieHardRoleType);
    if (dieHard == kNobody || referee.inquiries_ <= 0 || referee.Dead().empty()) return;
    referee.SendTo(dieHard, UseDieHardInquiryResponse());

    // A client never sends a no, so without a yes the night takes all its time. A practice player passes.
    const int choice = Open();
    subscriptions.push_back(referee.Listen<SkippingSpeakRequestModel>(
        [=, this](int who, auto&) { return who == dieHard && Close(choice); }));
    subscriptions.push_back(referee.Listen<DieHardInquiryExecutionRequest>([=, this](int who, auto&) {
        if (who != dieHard || !Close(choice)) return false;
        orders.inquiry = true;
        return true;
    }));
}

bool Referee::Night::OfferLecterHeal() {
    const int lecter = referee.SeatOf(RoleType::DoctorLecterRoleType);
    auto friends = referee.LivingOfSide(true);
    if (!referee.lecterSelf_) std::erase(friends, lecter);
    const int choice = OpenChoice<UseDoctorLecterVavuzPendingHealResponse>(lecter, friends);
    OnChoice<DoctorLecterHealAbilityRequest>(choice, lecter, friends, [this](auto& request) {
        orders.lecterHeal = request.TargetId;
        if (shotWaitsForHeal) referee.EndPause();
    });
    return choice;
}

void Referee::Night::OfferVavuzShot() {
    const int shooter = orders.shooter;
    const auto targets = referee.LivingOfSide(false);
    if (shooter == referee.SeatOf(RoleType::GodFatherRoleType))
        OfferGodfatherShot();
    else if (shooter == referee.SeatOf(RoleType::DoctorLecterRoleType))
        Offer<UseDoctorLecterPendingShotResponse, DoctorLecterShotAbilityRequest>(shooter, targets, orders.vavuzShot);
    else
        Offer<UseNormalVavuzPendingShotResponse, NormalVavuzShotAbilityRequest>(shooter, targets, orders.vavuzShot);
}

/// A shot or the sixth sense.
void Referee::Night::OfferGodfatherShot() {
    const int godfather = orders.shooter;
    const auto targets = referee.LivingOfSide(false);
    const int choice = OpenChoice<UseGodFatherAbilityResponse>(godfather, targets);
    OnChoice<GodFatherShotAbilityRequest>(choice, godfather, targets,
                                          [this](auto& request) { orders.vavuzShot = request.TargetId; });
    OnChoice<SixthSenseAbilityRequest>(choice, godfather, targets, [this](auto& request) {
        orders.sensed = request.TargetId;
        orders.sensedRole = request.PlayerRole;
    });
}

// A night: each role is offered its choice, all are carried out at once, and the morning tells what came of them.
Story<> Referee::PlayNight() {
    Broadcast(DayToNightTransitionResponse());
    co_await Wait(rules_.dusk);
    const DateTime end = TimeAfter(rules_.night), late = TimeAfter(rules_.night + rules_.late);
    Broadcast(WithWindow(NightAnnouncementResponse{.NightNumber = day_}, now_, end));

    Night night{*this,
                TimeAfter(rules_.night_least),
                {.shooter = Shooter(seats_),
                 .finalShot = std::exchange(marked_, kNobody),
                 .dizzy = std::exchange(dizzy_, kNobody)}};
    night.OfferHeal();
    night.OfferProfessionalShot();
    night.OfferMute();
    night.OfferInspection();
    night.OfferInquiry();

    const NightOrders& orders = night.orders;
    const int doctor = SeatOf(RoleType::DoctorRoleType), lecter = SeatOf(RoleType::DoctorLecterRoleType);
    night.shotWaitsForHeal = night.OfferLecterHeal() && orders.shooter == lecter;
    if (night.shotWaitsForHeal) co_await Wait(rules_.night / 2);
    night.shotWaitsForHeal = false;
    night.OfferVavuzShot();
    co_await Pause{*this, late};

    doctorSelf_ -= orders.doctor_heal == doctor && doctor != kNobody;
    lecterSelf_ -= orders.lecterHeal == lecter && lecter != kNobody;
    inquiries_ -= orders.inquiry;
    const NightOutcome outcome = Resolve(orders, seats_);
    lastMuted_ = outcome.muted;
    co_await Dawn(outcome, orders.finalShot);
}

Story<> Referee::Dawn(NightOutcome outcome, int marked) {
    const auto dead = Dead();
    if (outcome.hardHit) At(SeatOf(RoleType::DieHardRoleType)).hardened = false;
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
        inquiry_ = {.LastInquiryDayNumber = day_};
        for (RoleType role : kRoles)  // in the order of the roles, which tells nobody's seat
            if (SeatOf(role) == kNobody) inquiry_.RevealedRoles.push_back(role);
        mayorDone_ |= SeatOf(RoleType::MayorRoleType) == kNobody;  // all know now that no decision can come
    }
    report.LastInquiryData = inquiry_;  // who comes back may read an earlier one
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
