/*
 * Plays a lottery reel that stops at a player the caller has already selected; nothing is drawn
 * here. Setup finds that player and builds six portraits, and PlayReel then animates a single
 * number, the place in the middle of the frame. SetReelPosition turns this number into portraits,
 * reusing the six for a row that repeats the players over and over.
 */
#include "hosted/popups/popup_random_exit.h"

#include "engine/kernel/template.h"
#include "engine/motion/tween.h"
#include "foundation/util/utility.h"
#include "match/core/texts/seat_number.h"

namespace hosted {

using namespace engine;

namespace {

constexpr int kReelPlaces = 100, kReelSlots = 6;
constexpr double kReelPlaceWidth = 270, kReelPortraitScale = 1.35;

}  // namespace

const TypeOf<Popup_RandomExit> Popup_RandomExit::type{
    "Features.Hosted.Popup_RandomExit",
    {Base<MatchPopup>(), Field("contentParent", &Popup_RandomExit::contentParent),
     Field("text", &Popup_RandomExit::text)}};

void Popup_RandomExit::Setup(std::vector<PlayerData> playersData, int selectedPlayer, Callback<void()> doneAction) {
    // Set before the search, so the caller's action is in place even if the player isn't found and
    // the popup closes at once.
    CallWhenGone(std::move(doneAction));
    players_ = std::move(playersData);
    const auto selected = std::ranges::find(players_, selectedPlayer, &PlayerData::userId);
    // An empty list ends here too, which keeps PlayReel from dividing by zero.
    if (selected == players_.end()) return Close();
    text->SetKey("hosted_popups.PopupsStaticTexts.RandomExitWillHappen", {ui::NumberText(std::ssize(players_))});
    for (int i = 0; i < kReelSlots; ++i) {
        slots_.push_back({&Templates::Build<match::PlayerPortraitView>(*contentParent)});
        slots_.back().portrait->GetNode().rect.scale = {kReelPortraitScale, kReelPortraitScale};
    }
    PlayReel(int(selected - players_.begin()));
}

void Popup_RandomExit::PlayReel(int selectedPlayerIndex) {
    constexpr double kOutOfFrame = -3, kSecondsToRead = 5;
    const int count = int(players_.size());
    const int repeatTimes = kReelPlaces / count;
    const double lastTied = count - 1;
    // Whole rounds are added to the index, so the reel stops at the right player. With 4 players
    // and index 2 there are 25 rounds, and the destination is 2 + 4 * 23 = 94, where 94 % 4 is 2
    // again.
    const double destination = selectedPlayerIndex + count * (repeatTimes - 2);
    // Half a place off, between two portraits: 93.5 or 94.5 for a destination of 94. The last
    // slide settles it.
    const double nearMiss = destination + (foundation::Utility::GetRandomBool(0.5) ? 0.5 : -0.5);
    auto slide = [this](double from, double to, double seconds, Ease ease) {
        return Tween::Number(*this, from, to, seconds, [this](double place) { SetReelPosition(place); }).SetEase(ease);
    };
    // Sets the portraits before the first wait. At -3 only place 0 is active, 810 to the right of
    // the middle.
    SetReelPosition(kOutOfFrame);
    // The reel passes every player once, returns to the first, and then makes the long run. The
    // name appears after 18.5 seconds.
    Sequence(*this)
        .AppendWait(0.5)
        .Append(slide(kOutOfFrame, lastTied, 2, Ease::OutCirc))
        .AppendWait(1)
        .Append(slide(lastTied, 0, 2, Ease::OutSine))
        .AppendWait(1)
        .Append(slide(0, nearMiss, 7, Ease::OutQuart))
        .Append(slide(nearMiss, destination, 5, Ease::OutSine))
        .Call(this, [this, selectedPlayerIndex] {
            const int drawn = players_[std::size_t(selectedPlayerIndex)].userId;
            text->SetKey("match_cards.lottery.drawn", {match::SeatNumber(drawn)});
            CloseAfter(kSecondsToRead);
        });
}

void Popup_RandomExit::SetReelPosition(double middle) {
    // For a middle of 94 the places are 92 to 97, at x from -540 to 810.
    const int first = int(std::floor(middle)) - kReelSlots / 2 + 1;
    for (int place = first; place < first + kReelSlots; ++place) {
        // A place keeps its slot while it is in view, so only the portrait that leaves is reused.
        // Adding kReelSlots keeps the index from going negative: the lowest place, -5, gives slot
        // 1.
        Slot& slot = slots_[std::size_t((place + kReelSlots) % kReelSlots)];
        Node& node = slot.portrait->GetNode();
        node.SetActive(place >= 0);
        if (place < 0) continue;
        node.rect.position.x = (place - middle) * kReelPlaceWidth;
        const int player = place % int(players_.size());
        // This runs at each step of the slide, so a portrait is filled again only when its player
        // changes.
        if (std::exchange(slot.player, player) != player) ShowPlayer(*slot.portrait, &players_[std::size_t(player)]);
    }
}

}  // namespace hosted
