/*
 * Builds the auction's decorations from templates named "Auction_..." and animates them with
 * tweens. Spawn puts a picture at a world point, a helper gives it its motion, and DestroyAfter
 * ties its removal to the end of that motion, so callers need not keep the pieces. Paths and the
 * first jump of a coin are worked out in the parent's local space, whereas the public functions
 * take world points. FlyToken, Punch and Dip return their tween so that the caller can wait for it
 * or stop it; the confetti and the currency run on their own.
 */
#include "match/roles/auction/auction_effects.h"

#include "engine/kernel/template.h"
#include "engine/motion/particles.h"
#include "foundation/util/utility.h"

namespace match::auction_effects {

using namespace engine;
using foundation::Utility::GetRandomNumber;

namespace {

constexpr double kMaxSpin = 540;  // degrees, of a flying piece

Node& Spawn(const std::string& name, Node& parent, Vec2 world) {
    Node& node = Templates::Build("Auction_" + name, parent);
    node.name = name;
    node.rect.SetWorldPosition(world);
    return node;
}

// Hangs the removal on completion, so the motion passed in must be the one that ends last for this
// node.
void DestroyAfter(Tween motion, Node& node) {
    motion.OnComplete(&node, [&node] { node.Destroy(); });
}

Vec2 RandomDirection() { return Affine::Turn(GetRandomNumber(0, 360)) * Vec2{1, 0}; }

void PulseAura(Image& aura) {
    constexpr double kSeconds = 0.45, kMinAlpha = 0.3, kMinScale = 0.85;
    for (Tween pulse :
         {Tween::Fade(aura, kMinAlpha, kSeconds), Tween::Scale(aura.GetNode(), {kMinScale, kMinScale}, kSeconds)})
        pulse.SetEase(Ease::InOutSine).SetLoops(-1, Rounds::BackAndForth);
}

// Leaves a fading copy of the token where it is now. The copy takes over the token's current scale
// and rotation, so ghosts taken along the way show how it grew and turned.
void LeaveGhost(Node& token) {
    constexpr double kSeconds = 0.55, kStartAlpha = 0.7, kShrink = 0.55;
    Node& ghost = Copy(token, *token.Parent());
    ghost.name = "BidTrailGhost";
    ghost.SetIndex(token.Index());
    auto& group = ghost.Add<CanvasGroup>();
    group.alpha = kStartAlpha;
    // Shrinks relative to the copied scale: a ghost taken at scale 0.8 ends at 0.44.
    Tween::Scale(ghost, ghost.rect.scale * kShrink, kSeconds).SetEase(Ease::InQuad);
    DestroyAfter(Tween::Fade(group, 0, kSeconds).SetEase(Ease::OutQuad), ghost);
}

void Land(Node& parent, Vec2 at) {
    constexpr double kSeconds = 0.28, kEndScale = 1.6;
    Node& wave = Spawn("BidShockwave", parent, at);
    Tween::Scale(wave, {kEndScale, kEndScale}, kSeconds).SetEase(Ease::OutCubic);
    DestroyAfter(Tween::Fade(*wave.Find<Image>(), 0, kSeconds).SetEase(Ease::OutQuad), wave);
    Spawn("BidBurst", parent, at);
}

// Throws one piece along a bent path that imitates gravity. For a throw of {100, 0} and a life of
// 1 second the piece passes start + {50, 25} and ends at start + {100, -110}, since the fall is
// life * 220 / 2. A longer life therefore also means a deeper fall.
void ThrowConfetti(Node& piece) {
    constexpr double kGravity = 220, kLift = 25;
    constexpr Span kSpeed{90, 180}, kLife{0.7, 1.1};
    const Vec2 start = piece.rect.LocalPosition();
    const Vec2 way = RandomDirection() * GetRandomNumber(kSpeed.from, kSpeed.to);
    const double life = GetRandomNumber(kLife.from, kLife.to);
    const Vec2 middle = start + way * Vec2{0.5, 0.6} + Vec2{0, kLift};
    const Vec2 end = start + way * Vec2{1, 1.2} - Vec2{0, life * kGravity / 2};
    piece.rect.rotation = GetRandomNumber(0, 360);
    Tween::Path(piece, {middle, end}, life).SetEase(Ease::OutQuad);
    Tween::TurnBy(piece, GetRandomNumber(-kMaxSpin, kMaxSpin), life);
    DestroyAfter(Tween::Fade(*piece.Find<Image>(), 0, life).SetEase(Ease::InQuad), piece);
}

void FlyCurrency(Node& flyer, Vec2 end, double delay) {
    constexpr double kGrow = 0.2, kSplash = 0.22, kConverge = 0.7, kVanish = 0.18, kEndScale = 0.35, kFlatten = 0.7;
    constexpr Span kSplashDistance{40, 90};
    const Vec2 way = RandomDirection() * GetRandomNumber(kSplashDistance.from, kSplashDistance.to);
    // Taking the absolute value makes the coins jump upwards whatever the direction drawn: {30,
    // -40} becomes a jump of {30, 28}.
    const Vec2 splash = flyer.rect.LocalPosition() + Vec2{way.x, std::abs(way.y) * kFlatten};
    // Starts at no size, so the flyer stays unseen while it waits for its delay.
    flyer.rect.scale = {0, 0};
    flyer.rect.rotation = GetRandomNumber(0, 360);
    Sequence flight(flyer);
    // After the delay the flyer grows, jumps, converges and vanishes, 1.3 seconds in all. The
    // turning starts when the growing ends and lasts as long as the jump and the convergence
    // together.
    flight.AppendWait(delay)
        .Append(Tween::Scale(flyer, {1, 1}, kGrow).SetEase(Ease::OutBack))
        .Append(Tween::MoveLocal(flyer, splash, kSplash).SetEase(Ease::OutQuad))
        .Append(Tween::MoveWorld(flyer, end, kConverge).SetEase(Ease::InOutSine))
        .Append(Tween::Scale(flyer, {kEndScale, kEndScale}, kVanish).SetEase(Ease::InQuad))
        .Join(Tween::Fade(*flyer.Find<Image>(), 0, kVanish).SetEase(Ease::InQuad))
        .Insert(delay + kGrow, Tween::TurnBy(flyer, GetRandomNumber(-kMaxSpin, kMaxSpin), kSplash + kConverge));
    DestroyAfter(flight, flyer);
}

}  // namespace

// Sends the token and its sparks along the same arc, then shrinks the token within
// kLandingSeconds; the shockwave follows when that is over, 1.74 seconds after the start.
Tween FlyToken(Node& parent, Vec2 from, Vec2 to, Vec2 shockwaveAt) {
    constexpr double kArcHeight = 160, kTurn = 270;
    constexpr int kGhosts = 6;
    const Vec2 end = parent.rect.FromWorld(to);
    // The arc has just a middle and an end because the pieces already stand at its start. From {0,
    // 0} to {400, 0} it passes {200, 160}.
    const std::vector<Vec2> arc{(parent.rect.FromWorld(from) + end) * 0.5 + Vec2{0, kArcHeight}, end};

    Node& sparks = Spawn("BidSparks", parent, from);
    Tween::Path(sparks, arc, kFlightSeconds).SetEase(Ease::InOutSine).OnComplete(&sparks, [&sparks] {
        sparks.Find<Particles>()->StopEmitting();
    });

    Node& token = Spawn("BidEffectTraveler", parent, from);
    // Begins turned back by as much as it will turn in flight, so it arrives upright.
    token.rect.rotation = -kTurn;
    PulseAura(*token.At("BidEffectAura").Find<Image>());
    Sequence flight(token);
    flight.Append(Tween::Scale(token, {1, 1}, kFlightSeconds))
        .Join(Tween::Path(token, arc, kFlightSeconds).SetEase(Ease::InOutSine))
        .Join(Tween::TurnBy(token, kTurn, kFlightSeconds).SetEase(Ease::InOutSine))
        .Append(Tween::Scale(token, {0, 0}, kLandingSeconds).SetEase(Ease::InQuad));
    // Dividing by one more than the number of ghosts keeps them off both ends of the flight: they
    // appear every 0.2 seconds, from 0.2 to 1.2.
    for (int ghost = 1; ghost <= kGhosts; ++ghost)
        flight.CallAt(kFlightSeconds * ghost / (kGhosts + 1), &token, [&token] { LeaveGhost(token); });
    // The flight carries several completions: this one, the token's removal below, and one that
    // the caller may add. Each has to be added to the others and not replace them. This one
    // belongs to the parent, as the token is about to go.
    flight.OnComplete(&parent, [&parent, shockwaveAt] { Land(parent, shockwaveAt); });
    DestroyAfter(flight, token);
    return flight;
}

void BurstConfetti(Node& parent, Vec2 at) {
    constexpr int kPieces = 14;
    const std::vector<Color> colors{
        {1, 0.85, 0.35, 1}, {1, 0.55, 0.7, 1}, {0.55, 1, 0.7, 1}, {0.4, 0.85, 1, 1}, {1, 0.7, 0.4, 1}};
    for (int i = 0; i < kPieces; ++i) {
        Node& piece = Spawn("Confetti", parent, at);
        piece.Find<Image>()->color = foundation::Utility::SelectRandomFromList(colors);
        ThrowConfetti(piece);
    }
}

void DrainCurrency(Node& parent, const Sprite& picture, Vec2 from, Vec2 to) {
    constexpr int kFlyers = 5;
    constexpr double kStagger = 0.025;
    for (int i = 0; i < kFlyers; ++i) {
        Node& flyer = Spawn("CurrencyDrainFlyer", parent, from);
        flyer.Find<Image>()->sprite = picture;
        // Staggers the flyers by 0.025 seconds, so the fifth starts 0.1 seconds after the first.
        FlyCurrency(flyer, to, i * kStagger);
    }
}

Tween Punch(Node& node, double strength, double seconds) {
    constexpr int kVibrato = 6;
    constexpr double kElasticity = 0.4;
    return Tween::PunchScale(node, {strength, strength}, seconds, kVibrato, kElasticity);
}

// The way back ends at 1 and not at the alpha that the group had before.
Tween Dip(CanvasGroup& group, double alpha, double downSeconds, double upSeconds) {
    return Sequence(group)
        .Append(Tween::Fade(group, alpha, downSeconds).SetEase(Ease::OutQuad))
        .Append(Tween::Fade(group, 1, upSeconds).SetEase(Ease::InQuad));
}

}  // namespace match::auction_effects
