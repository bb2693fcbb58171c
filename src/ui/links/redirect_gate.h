#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/state_service.h"

namespace ui {

/// Says when a link or a tapped notification may take the player to another screen: on the home scene, once the player
/// has a name, and never out of a search, a change of pages or scenes, or the loading overlay.
class RedirectGate final : public foundation::StateService<RedirectGate> {
public:
    static constexpr double SettleSeconds = 0.75;

    /// For what must not be covered or closed, such as a lobby, or a question that comes first.
    void CloseWhileAlive(engine::Object& holder);
    /// Ends once the gate has been open for SettleSeconds. Meanwhile no offer opens by itself, only to be closed again.
    engine::Task<> WaitUntilOpen();
    /// At this moment. An overlay of one's own has to end first.
    bool IsOpen();
    /// For what opens by itself, also in other scenes: on the home scene the gate has to be open.
    bool IsPlayerFree();

    int newestAwaited = 0;  // see AwaitedScreen

private:
    std::vector<engine::Ref<engine::Object>> holders_;
};

/// A screen that opens once the server has answered. The answer may come late, so it opens only where the player still
/// is, and a newer tap takes its place:
///
///     AwaitedScreen screen;
///     auto banners = co_await GetBanners();
///     if (screen.MayOpen()) Show(banners);
class AwaitedScreen {
public:
    AwaitedScreen() : number_(++RedirectGate::Get().newestAwaited) { NotePlace(); }
    /// For one that has itself taken the player elsewhere while it loads.
    void NotePlace();
    /// The player is on the same page of the same scene, under the same popup, and has asked for no other screen. If
    /// the gate was open, it still is.
    bool MayOpen() const;
    /// For one that closes what lies open, or leads to another page.
    bool MayLeadAway() const { return MayOpen() && RedirectGate::Get().IsPlayerFree(); }

private:
    struct Place {
        engine::LifeMark scene, popup;  // the popup on top, if there is one
        int page = 0;
        bool operator==(const Place&) const = default;
    };
    static Place PlayersPlace();

    int number_;
    Place place_;
    bool wasGateOpen_ = false;
};

}  // namespace ui
