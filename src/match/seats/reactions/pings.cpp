/*
 * Carries a ping from the player's choice to the arrows on the table. The executor checks the
 * sender, then asks the server to relay the ping or, in test mode, hands a made-up response
 * straight to the presenter. The presenter looks up both seats and passes them to the indicator
 * view, which builds the badge at the receiver, lays the trail from the sender and destroys both
 * when the motion ends. The view's map of indications, keyed by receiver, keeps a second ping off
 * a seat that still shows one.
 */
#include "match/seats/reactions/pings.h"

#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "foundation/settings/feature_switches.h"
#include "match/core/model/gameplay_states.h"
#include "match/transport/registry/gameplay_test_mode.h"

using namespace engine;

namespace match {

const TypeOf<PingingIndicatorView> PingingIndicatorView::type{
    "Vorn.PingingIndicatorView",
    {Base<VornView>(), Field("appearDuration", &PingingIndicatorView::appearDuration),
     Field("receiverHoldDuration", &PingingIndicatorView::receiverHoldDuration),
     Field("disappearDuration", &PingingIndicatorView::disappearDuration),
     Field("disappearScale", &PingingIndicatorView::disappearScale)}};

// A missing activation service counts as switched off. Both the sending and the showing side ask
// this, so a ping that arrives while the feature is off isn't drawn either.
bool IsPingingActive() {
    auto* activation = foundation::ServiceLocator::TryFind<foundation::PingingActivationService>();
    return activation && activation->IsActive();
}

bool PingingIndicatorView::TryIndicate(const VornView& sender, const VornView& receiver, PingType pingType) {
    const std::string look = "PingIndication_" + EnumName(pingType);
    // Looking up the receiver adds an empty entry if there is none. Only ResetView erases entries,
    // so a seat is free again once the Ref tests false after its node is destroyed.
    auto& shown = activeIndications[&receiver];
    if (shown || !Templates::Has(look)) return false;

    Node& indication = Templates::Build(look, GetNode());
    shown = &indication;
    // The node has to stand on the receiver before the next line converts the sender's position
    // into its space, because LayTrail counts on the receiver being at the origin.
    indication.rect.SetWorldPosition(receiver.GetNode().rect.WorldPosition());
    LayTrail(indication, indication.rect.FromWorld(sender.GetNode().rect.WorldPosition()));

    auto& group = *indication.Find<CanvasGroup>();
    Node& badge = indication.At("Badge");
    // Each Join runs together with the Append before it. With the default durations that is 0.2 s
    // to appear, 3 s to hold and 0.2 s to vanish, so the node is destroyed after 3.4 s, and the
    // arrows with it, being its children.
    Sequence(indication)
        .Append(Tween::Fade(group, 1, appearDuration).SetEase(Ease::OutQuad))
        .Join(Tween::Scale(badge, {1, 1}, appearDuration).SetEase(Ease::OutBack))
        .AppendWait(receiverHoldDuration)
        .Append(Tween::Fade(group, 0, disappearDuration).SetEase(Ease::InQuad))
        .Join(Tween::Scale(badge, {disappearScale, disappearScale}, disappearDuration).SetEase(Ease::InBack))
        .Call(&indication, [&indication] { indication.Destroy(); });
    return true;
}

/// In the indication's space, where the receiver sits at the origin. The trail bows towards the middle of the table, so
/// that it passes the seats in between and has room to be seen between neighbours.
void PingingIndicatorView::LayTrail(Node& indication, Vec2 from) {
    constexpr double kBow = 330, kClearOfSeats = 104, kStep = 36, kSecondsPerStep = 0.025;
    constexpr int kSamples = 200;
    const Vec2 halfway = from * 0.5;
    const Vec2 middle = indication.rect.FromWorld(GetNode().FindAbove<MatchScreen>()->table->rect.WorldPosition());
    const Vec2 inwards = middle - halfway;
    // Moves the control point from halfway towards the table's middle by at most kBow. At 660 from
    // the middle the factor is 0.5, a shift of 330; at 200 it is 1, so the point is the middle
    // itself. The max also prevents a division by zero when halfway and the middle coincide. The
    // curve itself bows by half the shift, 165 at most.
    const Vec2 bend = halfway + inwards * (kBow / std::max(inwards.Length(), kBow));

    Node& pattern = indication.At("Arrow");
    Vec2 last = from;
    // The samples leave out both ends. They are far denser than the arrows, and the distance tests
    // below choose which of them get one.
    for (int sample = 1, arrows = 0; sample < kSamples; ++sample) {
        const double t = double(sample) / kSamples;
        // A quadratic Bézier curve from the sender over the bend to the receiver. The third term,
        // t² times the end point, is missing because the end point is the origin.
        const Vec2 at = from * ((1 - t) * (1 - t)) + bend * (2 * t * (1 - t));
        // Keeps arrows 104 clear of both seats and at least 36 apart. Measuring from the last
        // arrow, not by t, keeps the spacing even where the curve runs faster.
        if ((at - from).Length() < kClearOfSeats || at.Length() < kClearOfSeats || (at - last).Length() < kStep)
            continue;
        // Subtracting the middle gives a position relative to the table's centre, as kTexts needs
        // it. `last` stays as it is, so the trail resumes at the first sample beyond the texts.
        if (MatchScreen::kTexts.Contains(at - middle)) continue;
        // The curve's derivative without its factor of 2, which doesn't matter since only the
        // direction is used.
        const Vec2 heading = (bend - from) * (1 - t) - bend * t;
        Node& arrow = Copy(pattern, indication);
        arrow.rect.position = at;
        last = at;
        // In degrees, counted from the x axis: a heading of (1, 0) gives 0 and (0, 1) gives 90, so
        // the pattern has to point along x when unturned.
        arrow.rect.rotation = std::atan2(heading.y, heading.x) * 180 / M_PI;
        // Only arrows that were placed count towards the delay: the first starts at once, the
        // eleventh after 0.25 s, so the trail grows from the sender to the receiver.
        Tween::Scale(arrow, {1, 1}, appearDuration).SetEase(Ease::OutBack).SetDelay(arrows++ * kSecondsPerStep);
    }
}

void PingingIndicatorView::ResetView() {
    GetNode().DestroyChildren();
    activeIndications.clear();
}

void PingingIndicatorPresenter::Present(const GeneralResponseModel<PlayerPingResponse>& message) {
    const PlayerPingResponse& ping = message.response;
    auto* sender = seats_->TryGetView<PlayerInfoParentView>(ping.PlayerId);
    auto* receiver = seats_->TryGetView<PlayerInfoParentView>(ping.ReceiverId);
    // Tested before the view is fetched, so a ping that can't be shown doesn't create one. What
    // TryIndicate returns is ignored: a ping that finds its receiver taken is dropped, not queued.
    if (!IsPingingActive() || !sender || !receiver) return;

    auto& indicator = screen_->GetOrCreate<PingingIndicatorView>();
    cleaner_->RegisterViewToGetClean<DayActionsState>(indicator);
    indicator.TryIndicate(*sender, *receiver, ping.PingType);
}

// True means only that the presenter got the ping; Present may still drop it.
bool PingingIndicatorDevTool::TrySimulateServerPing(int sender, int receiver, PingType pingType) {
    auto* presenter = MatchObjects::TryFind<PingingIndicatorPresenter>();
    if (!presenter) {
        foundation::LogWarning("[PingingIndicatorDevTool] PingingIndicatorPresenter is not initialized yet.");
        return false;
    }
    presenter->Present(
        GeneralResponseModel<PlayerPingResponse>{{.PlayerId = sender, .ReceiverId = receiver, .PingType = pingType}});
    foundation::LogInfo("[PingingIndicatorDevTool] Simulated PlayerPingResponse: sender={}, receiver={}, type={}",
                        sender, receiver, engine::EnumName(pingType));
    return true;
}

void PlayerPingActionExecutor::Execute(PingType pingType, int receiverId) {
    const int me = model_->MyLogicalId;
    // The test for kNobody comes before IsAlive, which is therefore never asked about a player
    // that doesn't exist.
    if (!IsPingingActive() || me == GameModel::kNobody || !model_->IsAlive(me) || receiverId == me) return;
    // In test mode the request goes to the server only if there is no presenter to take the ping.
    if (GameplayTestMode::Get().IsActive && PingingIndicatorDevTool::TrySimulateServerPing(me, receiverId, pingType))
        return;
    server_->SendRequest(model_->FromMe(PlayerPingRequest{.ReceiverId = receiverId, .PingType = pingType}));
}

}  // namespace match
