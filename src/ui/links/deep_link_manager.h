#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"
#include "foundation/services/state_service.h"
#include "ui/links/deep_link.h"

namespace ui {

// The player is back from a pay page, with the key of the purchase that this device has begun.
struct ZarinPalPurchaseSuccessEvent : foundation::GameEvent {};
struct ZarinPalPurchaseFailedEvent : foundation::GameEvent {};
struct FallbackMarketPurchaseSuccessEvent : foundation::GameEvent {};
struct FallbackMarketPurchaseFailureEvent : foundation::GameEvent {};

/// Builds share links, and follows the links that the device hands to the game. A feature serves its section:
///
///     DeepLinkManager::Get().Serve(DeepLinkType::JoinLobby, {this, &LobbyJoin::TryJoinLobbyWithDeepLink});
///
/// A link waits for the RedirectGate, and a match that the player enters meanwhile cancels a link to a lobby or to a
/// spectator's seat. Only the return from a pay page is followed at once, also during a match. Before the feature is
/// called, the value of a lobby, referral or spectator link is stored in its OpenedUsing…DeepLink field, and a return
/// from a pay page is raised as one of the events above. A link that fails its check reaches nobody.
class DeepLinkManager final : public foundation::StateService<DeepLinkManager> {
public:
    using Handler = engine::Callback<void(const DeepLink&)>;

    DeepLinkManager();
    void Serve(DeepLinkType type, Handler handler) { handlers_[type] = std::move(handler); }
    /// The share form of a link.
    std::string GenerateDeepLinkUrl(DeepLinkType type, DeepLink::Parameters linkParams) const;
    /// Like a lobby link.
    void JoinLobbyFromNotification(int lobbyId);

private:
    void OnLinkOpened(std::string url);
    void Enqueue(DeepLink link);
    void ShowAlreadyInLobby();
    engine::Task<> FollowWhenReady(DeepLinkType type);

    std::map<DeepLinkType, Handler> handlers_;
    std::map<DeepLinkType, DeepLink> waiting_;  // the newest of each type
};

}  // namespace ui
