/*
 * Shows granted rewards, waits for a tap and sends them one by one to their counters in the HUD.
 * Creation suspends the HUD's own refresh, Play builds an item for each reward and calls Transfer
 * on each in turn, and Transfer launches the small pictures with Fly and raises the counter with
 * Arrive. The refresh resumes when the view is destroyed, which Play itself brings about at its
 * end. Taps reach the coroutine through two flags set by the background.
 */
#include "rewards/receiver/reward_presentation_view.h"

#include "engine/kernel/template.h"
#include "engine/view/layout.h"
#include "foundation/settings/sounds.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "ui/navigation/meta_hud_controller.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::ServiceLocator;
using foundation::SoundType;
using Phase = rewards::RewardPresentationPhase;

namespace rewards {

const TypeOf<RewardPresentationView> RewardPresentationView::type{
    "Features.RewardReceiver.RewardPresentationView",
    {Field("background", &RewardPresentationView::background), Field("dark", &RewardPresentationView::dark),
     Field("words", &RewardPresentationView::words), Field("items", &RewardPresentationView::items),
     Field("pieces", &RewardPresentationView::pieces)}};

namespace {

// Pictures per reward. Fly also divides the circle by it, which puts them about 26 degrees apart
// before the extra turn.
constexpr int kPieces = 14;
ui::MetaHUDController* Hud() { return ServiceLocator::TryFind<ui::MetaHUDController>(); }

/// Where a counter is, seen from the canvas of `node`: the home screen's may be scaled otherwise.
Vec2 CounterSeenFrom(const Node& node, const std::string& counter) {
    // Needs a HUD: callers check Hud() first, as Transfer does with `flies`.
    const Vec2 place = Hud()->GetCoinOrGemPosition(counter);
    auto* hud = dynamic_cast<Component*>(Hud());
    Canvas* from = hud ? CanvasOf(hud->GetNode()) : nullptr;
    // Goes through screen coordinates, which both canvases share. If the HUD has no canvas, the
    // place is used unchanged.
    return from ? CanvasOf(node)->Root().ScreenToWorld(from->Root().WorldToScreen(place)) : place;
}

}  // namespace

/// The counters stand still until their coins arrive.
void RewardPresentationView::OnCreate() {
    if (auto* hud = Hud()) hud->SetCurrencyRefreshSuspended(true);
    // The first tap takes the rewards, and a later one hurries what is left.
    background->clicked.Add(this, [this] { (taken_ ? hurried_ : taken_) = true; });
}

void RewardPresentationView::OnDestroy() {
    auto* hud = Hud();
    if (!hud) return;
    // Resumes the refresh before asking for an update, so that the counters end at the real
    // amounts even if the view goes before the last arrival.
    hud->SetCurrencyRefreshSuspended(false);
    hud->UpdateHUDData();
}

Task<> RewardPresentationView::Play(std::shared_ptr<RewardPresentationSession> session) {
    auto& rewards = session->presentation.items;
    session->Phase = Phase::Intro;
    // Has the same order as `rewards`; the transfer loop uses one index for both.
    std::vector<Ref<Node>> shown;
    for (auto& [reward, destination] : rewards) {
        Node& item = *shown.emplace_back(&Templates::Build("Reward_Item", *items));
        item.At("Picture").Find<Image>()->sprite = Sprite::Named(reward.identifier);
        item.At("Amount").Find<Label>()->SetText(ui::NumberText(reward.amount));
        // Starts at nothing, so that the delayed tween makes the item pop up.
        item.rect.scale = {};
        Tween::Scale(item, {1, 1}, 0.45)
            .SetEase(Ease::OutBack, 2)
            .SetDelay(0.1 + 0.12 * double(shown.size()))
            .SetRealTime();
    }
    auto& group = GetNode().FindOrAdd<CanvasGroup>();
    group.alpha = 0;
    Tween::Fade(group, 1, 0.25).SetRealTime();
    foundation::PlaySound(SoundType::OnLoadClaimReward);
    co_await RealSeconds(0.7);

    session->Phase = Phase::AwaitInteraction;
    // Forgets a tap made during the intro, which would otherwise take the rewards before the hint
    // is seen.
    taken_ = false;
    Node& hint = words->At("Hint");
    Tween::Fade(hint.FindOrAdd<CanvasGroup>(), 1, 0.2).SetRealTime();
    while (!taken_)
        co_await NextFrame();

    session->Phase = Phase::Transfer;
    items->Find<LayoutGroup>()->SetEnabled(false);  // each stays until its turn comes
    Tween::Fade(words->FindOrAdd<CanvasGroup>(), 0, 0.2).SetRealTime();
    Tween::Fade(*dark, 0.45, 0.4).SetRealTime();
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        // For rewards of 10, 20 and 30 coins this comes to 50, 30 and 0. Arrive holds that much
        // back, so that each item raises the counter by its own share.
        int in_flight = 0;  // what comes later to the same counter
        for (std::size_t later = i + 1; later < rewards.size(); ++later)
            if (rewards[later].destination.value == rewards[i].destination.value)
                in_flight += rewards[later].reward.amount;
        auto moved = Transfer(*shown[i], rewards[i], in_flight);
        co_await moved;
    }

    session->Phase = Phase::Outro;
    co_await RealSeconds(Paced(0.5));
    auto faded = Tween::Fade(group, 0, 0.25).SetRealTime().Finished();
    co_await faded;
    // Comes last, because it destroys the node this view belongs to.
    GetNode().Destroy();
}

/// To the middle, a burst, and off to its counter. Without one on the screen it just goes.
Task<> RewardPresentationView::Transfer(Node& item, GrantedRewardPresentationItem reward, int in_flight) {
    foundation::PlaySound(SoundType::RewardReceiverMagic);
    Tween::Scale(item, {1.25, 1.25}, Paced(0.3)).SetEase(Ease::OutBack).SetRealTime();
    auto centred = Tween::MoveWorld(item, items->rect.WorldPosition(), Paced(0.3))
                       .SetEase(Ease::OutCubic)
                       .SetRealTime()
                       .Finished();
    co_await centred;
    co_await RealSeconds(Paced(0.15));

    // Decided once, so that the counter rises only for a reward whose pictures were sent.
    const bool flies = Hud() && !reward.destination.value.empty();
    foundation::PlaySound(SoundType::RewardReceiverWhoosh);
    if (flies)
        for (int piece = 0; piece < kPieces; ++piece)
            Fly(item.At("Picture"), CounterSeenFrom(item, reward.destination.value), piece);
    Tween::Fade(item.FindOrAdd<CanvasGroup>(), 0, Paced(0.25)).SetRealTime();
    Tween::Scale(item, {0.7, 0.7}, Paced(0.25)).SetRealTime();
    // At normal pace the first pictures land after 0.6 seconds and the last after about 0.89. The
    // counter thus rises as they begin to land, and the wait after it covers the rest.
    co_await RealSeconds(Paced(0.65));
    if (flies) Arrive(reward, in_flight);
    co_await RealSeconds(Paced(0.35));
}

/// One of many small pictures: it jumps out of the reward and swings over to the counter.
void RewardPresentationView::Fly(Node& from, Vec2 to, int piece) {
    // A child of `pieces` and not of the item, which fades out while the pictures fly.
    Node& node = pieces->AddChild("Piece");
    node.rect.SetSize({84, 84});
    Image& image = node.Add<Image>();
    image.sprite = from.Find<Image>()->sprite;
    image.keep_aspect = true;
    // Otherwise a picture could catch the tap meant for the background.
    image.catches_touches = false;

    // The extra turn and the four distances, from 150 to 270, break up an even ring. Piece 5
    // leaves at about 3.04 radians and goes out 190.
    const double angle = 2 * M_PI * piece / kPieces + 0.4 * (piece % 3);
    const Vec2 start = from.rect.WorldPosition(),
               out = start + Vec2{std::cos(angle), std::sin(angle)} * (150 + 40 * (piece % 4));
    // Lies near the counter's column but only about halfway up, which bends the path. From (0, 0)
    // to (400, 800) it is (300, 440).
    const Vec2 bend{to.x + 0.25 * (out.x - to.x), out.y + 0.55 * (to.y - out.y)};
    node.rect.SetWorldPosition(start);
    auto fly = [&node, start, out, bend, to](double way) {
        // The first 35% of the time is the jump outwards and the rest the flight; `off` stays 0
        // until `burst` has reached 1, so the two don't overlap.
        const double burst = std::min(1.0, way / 0.35), off = std::max(0.0, (way - 0.35) / 0.65), left = 1 - off;
        const Vec2 from = start + (out - start) * Eased(Ease::OutCubic, burst);
        const double run = Eased(Ease::InQuad, off), rest = 1 - run;
        // A quadratic Bezier curve from the end of the jump past `bend` to the counter. During the
        // jump `run` is 0, which leaves just the moving start point.
        node.rect.SetWorldPosition(from * (rest * rest) + bend * (2 * rest * run) + to * (run * run));
        // Grows from 0.4 to full size early in the jump and shrinks to 0.6 on the way to the
        // counter.
        node.rect.scale = Vec2{1, 1} * (0.6 + 0.4 * left) * std::min(1.0, 0.4 + 2 * burst);
    };
    // Each picture takes 0.022 seconds longer than the one before, so they land in a stream.
    Tween::Steps(node, Paced(0.6 + 0.022 * piece), fly).SetRealTime().OnComplete(&node, [&node] { node.Destroy(); });
}

void RewardPresentationView::Arrive(const GrantedRewardPresentationItem& reward, int in_flight) {
    auto* hud = Hud();
    // Checked again, since the HUD may have gone during the flight.
    if (!hud) return;
    const std::string& counter = reward.destination.value;
    const int held = ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf(counter);
    // With 160 held, 50 still to come and 100 shown, the counter gains 10. If it already shows
    // more than that, the step is 0 and never negative.
    hud->IncreseCoinOrGemCount(std::max(0, held - in_flight - hud->GetCoinOrGemCount(counter)), counter, true);
}

}  // namespace rewards
