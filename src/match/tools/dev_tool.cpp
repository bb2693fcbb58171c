/*
 * Turns what is typed into the console into the times, turns, seats and roles that made-up
 * messages need.
 */
#include "match/tools/dev_tool.h"

#include "match/core/link/server_clock.h"

namespace match {

DateTime DevTool::In(double seconds) {
    return GameplayUtility::GetDateTimeUtc() + std::chrono::milliseconds(std::llround(seconds * 1000));
}

PlayerTurnDto DevTool::Turn(int seat, double seconds, std::optional<int> next) {
    constexpr int kSeats = 10;
    // Seats wrap around without `next`: after seat 9 comes (9 + 1) % 10 = 0.
    return {.CurrentTurn = seat,
            .NextTurn = next.value_or((seat + 1) % kSeats),
            .TurnStartTime = In(0),
            .TurnEndTime = In(seconds)};
}

std::vector<int> DevTool::Ids(const std::string& text) {
    std::vector<int> ids;
    for (auto& part : engine::Split(text, ',')) {
        const std::string digits = engine::Trimmed(part);
        if (digits.empty()) continue;
        // A sign isn't a digit, so "-1" is refused too.
        if (!engine::IsDigits(digits)) throw std::invalid_argument("'" + digits + "' is no seat");
        ids.push_back(std::stoi(digits));
    }
    return ids;
}

RoleType DevTool::Role(const std::string& text) {
    const std::string name = engine::Trimmed(text);
    // "doctor" becomes "doctorRoleType", which Named then matches whatever its case.
    return Named<RoleType>(engine::Lower(name).ends_with("roletype") ? name : name + "RoleType");
}

}  // namespace match
