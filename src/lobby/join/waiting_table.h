#pragma once
#include "engine/view/indicators.h"
#include "lobby/join/found_player_indicator_icon.h"

namespace lobby {

/// What a player sees who waits for a match: a table whose seats fill, how many have come, a clock and tips.
class WaitingTable final : public engine::Component {
public:
    static const engine::TypeOf<WaitingTable> type;
    static constexpr int TooLong = 1200;  // seconds

    void Begin(const std::string& matchType);  // with empty seats
    void Stop() { waiting_.End(); }
    /// Seats these players without gaps: the local player at the bottom, the others where they sat before if possible.
    /// Players beyond the last seat are left out.
    void Seat(std::vector<std::string> players);
    void SeatSomebody();
    bool Full() const { return Taken() == int(seats_.size()); }
    int Taken() const;
    /// The match is found: there is no way back, and the player is told so in the place of the button.
    void ShowFound(bool found);
    bool Found() const { return foundSign->ActiveSelf(); }

    engine::Event<> waitedTooLong;

    void OnCreate() override;

private:
    engine::Task<> CountSeconds();
    engine::Task<> ShowTips();
    void ShowCount();
    engine::Ref<engine::Label> title, about, time, tip, count;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Ring> ring;
    engine::Ref<engine::Node> seats, searchSign, foundSign, leave, leaving;
    std::vector<FoundPlayerIndicatorIcon*> seats_;
    engine::Lifetime waiting_{this};
};

}  // namespace lobby
