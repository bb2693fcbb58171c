#pragma once
#include "engine/view/portrait.h"

namespace lobby {

/// A seat at the table where players wait for their match: empty, or with somebody on it.
class FoundPlayerIndicatorIcon final : public engine::Component {
public:
    static const engine::TypeOf<FoundPlayerIndicatorIcon> type;
    void SetActiveIconActive() { Show(true); }  // somebody, no matter who
    void SetDeactiveIconActive() { Show(false); }
    /// Seats a player by id and loads the profile. An id that isn't a number shows an anonymous player.
    void Seat(const std::string& player);
    const std::string& Player() const { return player_; }
    bool Taken() const { return activeIcon->ActiveSelf(); }

private:
    void Show(bool taken);
    void ShowProfile(const std::string& name, const std::string& avatar, bool own = false);
    engine::Task<> LoadProfile(std::string player);
    engine::Ref<engine::Node> activeIcon, deactiveIcon;
    engine::Ref<engine::Portrait> portrait;
    engine::Ref<engine::Panel> plate;
    engine::Ref<engine::Label> playerName;
    std::string player_;
};

}  // namespace lobby
