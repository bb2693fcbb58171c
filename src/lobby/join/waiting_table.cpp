/*
 * Runs the waiting table: Begin resets it and starts two endless loops, one for the clock and one
 * for the tips, both tied to waiting_ so that Stop ends them together. Seats fill either by name
 * through Seat or one at a time through SeatSomebody, and both finish with ShowCount, which brings
 * the number and the ring in line with the seats. ShowFound swaps the signs of searching for those
 * of a found match.
 */
#include "lobby/join/waiting_table.h"

#include <algorithm>

#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"
#include "foundation/data/data_manager.h"
#include "lobby/join/tip_bar_config.h"
#include "supporter/screens/rotating_banners.h"

using namespace engine;

namespace lobby {

const TypeOf<WaitingTable> WaitingTable::type{
    "Features.MatchMaking.WaitingTable",
    {Field("title", &WaitingTable::title), Field("time", &WaitingTable::time), Field("tip", &WaitingTable::tip),
     Field("count", &WaitingTable::count), Field("ring", &WaitingTable::ring), Field("about", &WaitingTable::about),
     Field("picture", &WaitingTable::picture), Field("seats", &WaitingTable::seats),
     Field("searchSign", &WaitingTable::searchSign), Field("foundSign", &WaitingTable::foundSign),
     Field("leave", &WaitingTable::leave), Field("leaving", &WaitingTable::leaving)}};

// The order found here is the order of the seats: index 0 is the local player's.
void WaitingTable::OnCreate() { seats_ = seats->FindAll<FoundPlayerIndicatorIcon>(); }

void WaitingTable::Begin(const std::string& matchType) {
    if (auto* banners = GetNode().FindBelow<supporter::MatchMakingSupportBannerSection>()) banners->Present();
    // Without this a second Begin would leave two clocks writing to the same label.
    Stop();
    const bool led = matchType.ends_with("_god");
    about->SetKey(led ? "matchmaking.about_master" : "matchmaking.about");
    picture->sprite = Sprite::Named(led ? "crystal_ball" : "masks");
    Seat({});
    ShowFound(false);
    CountSeconds().StopWith(waiting_);
    ShowTips().StopWith(waiting_);
}

Task<> WaitingTable::CountSeconds() {
    for (int seconds = 1;; ++seconds) {
        time->SetText(WaitingTimeText(seconds));
        // Compared for equality, so it is raised once in a wait, while the clock goes on.
        if (seconds == TooLong) waitedTooLong.Raise();
        co_await Seconds(1);
    }
}

Task<> WaitingTable::ShowTips() {
    constexpr double kSecondsPerTip = 10;
    const auto tips = TipBarConfig::OfTheBuild();
    while (true) {
        tip->SetText(tips.GetATipAndCacheTheFactThatItsShown());
        co_await Seconds(kSecondsPerTip);
    }
}

void WaitingTable::Seat(std::vector<std::string> players) {
    const auto me = std::ranges::find(players, foundation::Data<foundation::ID>());
    const bool seated = me != players.end();
    // Moves the local player to the front and keeps the others in order: a, b, me, c becomes me,
    // a, b, c. It must come before the resize, which could otherwise cut the local player off.
    if (seated) std::rotate(players.begin(), me, me + 1);
    players.resize(std::min(players.size(), seats_.size()));

    for (std::size_t seat = seated ? 1 : 0; seat < players.size(); ++seat) {
        const auto stays = std::ranges::find(players, seats_[seat]->Player());
        // Swaps whoever sat here back to this seat. If the seats hold me, b, c and the list is me,
        // c, b, d, seat 1 finds b at index 2, and the list becomes me, b, c, d. The first entry is
        // exempt once the local player is seated, or an earlier seat of theirs would pull them
        // away from the front.
        if (stays != players.end() && (!seated || stays != players.begin())) std::swap(*stays, players[seat]);
    }
    for (std::size_t seat = 0; seat < seats_.size(); ++seat)
        if (seat < players.size())
            seats_[seat]->Seat(players[seat]);
        else
            seats_[seat]->SetDeactiveIconActive();
    ShowCount();
}

void WaitingTable::SeatSomebody() {
    auto free = std::find_if(seats_.begin(), seats_.end(), [](auto* seat) { return !seat->Taken(); });
    // With no free seat left, nobody is added.
    if (free != seats_.end()) (*free)->SetActiveIconActive();
    ShowCount();
}

int WaitingTable::Taken() const {
    return int(std::count_if(seats_.begin(), seats_.end(), [](auto* seat) { return seat->Taken(); }));
}

void WaitingTable::ShowCount() {
    count->SetText(utf8::PersianDigits(std::to_string(Taken())));
    // Ends the last fill first, so that quick arrivals don't leave two tweens pulling at the ring.
    // With 3 of 10 seats taken it then fills to 0.3.
    Tween::Kill(*ring);
    Tween::FillTo(*ring, double(Taken()) / double(seats_.size()), 0.4).SetEase(Ease::OutCubic);
}

void WaitingTable::ShowFound(bool found) {
    for (auto& sign : {searchSign, leave})
        sign->SetActive(!found);
    for (auto& sign : {foundSign, leaving})
        sign->SetActive(found);
    title->SetKey(found ? "matchmaking.full" : "matchmaking.title");
    if (!found) return;
    // Starts small so that the sign pops up to full size.
    foundSign->rect.scale = {0.6, 0.6};
    Tween::Scale(*foundSign, {1, 1}, 0.4).SetEase(Ease::OutBack);
}

}  // namespace lobby
