#include "match/roles/ties/popup_lottery_of_death_view.h"

#include <cmath>

#include "match/core/assets/cosmetics.h"
#include "match/core/link/server_clock.h"
#include "match/core/texts/seat_number.h"
#include "match/seats/widgets/identity_views.h"

using namespace engine;

namespace match {
namespace {

constexpr std::size_t kRoundsOnReel = 9, kMiddleRound = 4;
constexpr double kOvershootInWidths = 0.45, kWidthsBeforeStart = 3;
constexpr double kSecondsToReadVictim = 2;

/// From 0 up to `length`, also for a negative number.
double Wrapped(double number, double length) { return number - length * std::floor(number / length); }

}  // namespace

const TypeOf<PlayerVisualContainerView> PlayerVisualContainerView::type{
    "Vorn.PlayerVisualContainerView", {Base<VornView>(), Field("content", &PlayerVisualContainerView::content)}};
const TypeOf<Popup_LotteryOfDeathView> Popup_LotteryOfDeathView::type{
    "Vorn.Popup_LotteryOfDeathView",
    {Base<PopupView>(), Field("playerVisualContainer", &Popup_LotteryOfDeathView::playerVisualContainer),
     Field("startPlayerVisualContainer", &Popup_LotteryOfDeathView::startPlayerVisualContainer),
     Field("message", &Popup_LotteryOfDeathView::message),
     Field("delayStartRoulette", &Popup_LotteryOfDeathView::delayStartRoulette),
     Field("stopSettleDuration", &Popup_LotteryOfDeathView::stopSettleDuration),
     Field("closePopupDelayDuration", &Popup_LotteryOfDeathView::closePopupDelayDuration),
     Field("scrollSpeed", &Popup_LotteryOfDeathView::scrollSpeed),
     Field("scrollStopMoveSpeed", &Popup_LotteryOfDeathView::scrollStopMoveSpeed)}};

Task<> PlayerVisualContainerView::SetPlayer(int logicalId, PlayerVisualAttributes who) {
    player_ = logicalId;
    auto& avatar = Templates::Build<AvatarIconView>(*content);
    avatar.SetSeat(logicalId, false);
    avatar.SetAvatarIcon(who.AvatarId);
    Templates::Build<PlayerNameView>(*content).SetPlayerName(who.Name, who.ProfileTheme);
    Templates::Build<PlayerNumberView>(*content).SetPlayerNumber(logicalId + 1);
    const std::string frame = who.ItemUrl(CosmeticItemsType::AvatarFrameItem);
    if (!frame.empty()) avatar.SetAvatarFrame(co_await Cosmetics::AvatarFrame(frame));
}

void Popup_LotteryOfDeathView::DoRoulette(const std::vector<int>& players, int victim, double seconds) {
    FillReel(players);
    LayOutReel(players.size() > 2);
    ChooseTarget(victim, players.size());
    SetOffset(0);
    running_ = Run(seconds - delayStartRoulette - stopSettleDuration - closePopupDelayDuration);
}

void Popup_LotteryOfDeathView::FillReel(const std::vector<int>& players) {
    const Needs<GameModel> model;
    for (std::size_t round = 0; round < kRoundsOnReel; ++round)
        for (int player : players) {
            auto& portrait = Templates::Build<PlayerVisualContainerView>(*playerVisualContainer);
            portrait.SetPlayer(player, model->Players.at(player)).Forget();
            reel_.push_back({.portrait = &portrait});
        }
    width_ = reel_.front().portrait->GetNode().rect.Size().x;
}

/// In one row, or from the start to its left and its right in turn.
void Popup_LotteryOfDeathView::LayOutReel(bool alternating) {
    const double start = startPlayerVisualContainer->rect.position.x;
    for (int i = 0; i < int(reel_.size()); ++i) {
        const int aside = i % 2 == 0 ? -i / 2 : i / 2 + 1;
        reel_[std::size_t(i)].x = start + width_ * (alternating ? aside : i - kWidthsBeforeStart);
    }
}

void Popup_LotteryOfDeathView::ChooseTarget(int victim, std::size_t players) {
    const auto found = std::find_if(reel_.begin() + std::ptrdiff_t(kMiddleRound * players), reel_.end(),
                                    [victim](auto& place) { return place.portrait->Player() == victim; });
    if (found == reel_.end())
        errorLog("[Popup_LotteryOfDeathView] couldn't find target in repository - using default view as fallback.");
    target_ = found == reel_.end() ? reel_.front() : *found;
}

Task<> Popup_LotteryOfDeathView::Run(double rouletteDecisionDuration) {
    co_await RealSeconds(delayStartRoulette);
    if (rouletteDecisionDuration > 0)
        co_await Scroll(scrollSpeed * rouletteDecisionDuration, rouletteDecisionDuration).Finished();

    const double overshoot = width_ * kOvershootInWidths, way = DistanceToTarget() + overshoot;
    auto secondsFor = [this](double distance) { return std::min(stopSettleDuration, distance / scrollStopMoveSpeed); };
    co_await Scroll(way, secondsFor(way)).SetEase(Ease::OutCubic).Finished();
    co_await Scroll(-overshoot, secondsFor(overshoot)).SetEase(Ease::InOutBack).Finished();
    ShowVictim(closePopupDelayDuration);
}

void Popup_LotteryOfDeathView::Hurry() {
    if (running_->Done()) return;
    running_->Stop();
    Tween::Kill(*playerVisualContainer);
    SetOffset(offset_ + DistanceToTarget());
    ShowVictim(kSecondsToReadVictim);
}

Tween Popup_LotteryOfDeathView::Scroll(double distance, double seconds) {
    return Tween::Number(*playerVisualContainer, offset_, offset_ + distance, seconds,
                         [this](double offset) { SetOffset(offset); });
}

/// The reel is a ring: what leaves on the right comes in on the left.
void Popup_LotteryOfDeathView::SetOffset(double offset) {
    offset_ = offset;
    const double half = ReelLength() / 2, inView = playerVisualContainer->rect.Size().x / 2 + width_;
    for (auto& [portrait, x] : reel_) {
        Node& node = portrait->GetNode();
        node.rect.position.x = Wrapped(x + offset + half, ReelLength()) - half;
        node.SetActive(std::abs(node.rect.position.x) < inView);
    }
}

/// Always forwards, so that the reel doesn't turn back when it slows down.
double Popup_LotteryOfDeathView::DistanceToTarget() const { return Wrapped(-(target_.x + offset_), ReelLength()); }

void Popup_LotteryOfDeathView::ShowVictim(double seconds) {
    message->SetText(Texts::Get("match_cards.lottery.drawn", {SeatNumber(target_.portrait->Player())}));
    Tween::PunchScale(target_.portrait->GetNode(), {0.15, 0.15}, 0.4, 4);
    Tween::Wait(*this, seconds).SetRealTime().OnComplete(this, [this] { ClosePopup(); });
}

void LotteryOfDeathPresenter::Present(const RejoinResponseModel<RandomExitAnnouncementResponse>& lottery) {
    const DateTime now = GameplayUtility::GetDateTimeUtc();
    if (lottery.response.EndTime > now) Show(lottery.response, std::max(now, lottery.response.StartTime));
}

void LotteryOfDeathPresenter::Show(const RandomExitAnnouncementResponse& lottery, DateTime start) {
    std::vector<int> players;
    for (int player : lottery.Participants)
        if (model_->Players.contains(player) && std::ranges::find(players, player) == players.end())
            players.push_back(player);
    if (players.empty()) return;
    title_->SetRawTitle(Texts::Get("match_cards.lottery.title"));
    auto& popup = screen_->Create<Popup_LotteryOfDeathView>();
    popup.OpenPopup();
    popup.DoRoulette(players, lottery.Victim, std::chrono::duration<double>(lottery.EndTime - start).count());
    phase_->AtEnd({&popup, &Popup_LotteryOfDeathView::Hurry});
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::DeathLottery).Forget();
}

}  // namespace match
