#pragma once
#include "match/roles/popups/toast.h"
#include "match/seats/emotes/popup_select_emote.h"
#include "match/seats/shop/in_game_shop_entry.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/requests.h"
#include "match/transport/link/game_server.h"

namespace match {

/// New players have to play some matches before they may throw emotes.
struct EmoteOptionAccessibilityChecker {
    static int GetRemainedRequiredMatchCountToSendEmote();
    static bool CanSendEmote() { return GetRemainedRequiredMatchCountToSendEmote() == 0; }
};

/// Gives each seat its emote button, and opens the menu behind it. The speaking turns switch the buttons on. Choosing
/// an emote only asks the server; EmotePresenter pays for it.
class EmoteMenu final : public engine::Object {
public:
    EmoteMenu();
    void Present(const GeneralResponseModel<PlayerEmoteResponse>& echo);

private:
    void CreateAndRegisterEmoteOptionView(int logicalId);
    void Open(int receiverId);
    void Fill(Popup_SelectEmote& popup, int receiverId);
    /// The wallet shows its price once it has flown.
    engine::Task<> UpdatePrices(Popup_SelectEmote& popup, int receiverId);
    bool IsUnanswered(const std::string& emoteName) const;
    SelectEmoteViewModel GenerateSelectEmoteUIData(int receiverId);
    /// The server refuses an emote by not echoing it. The player is told so once a pong shows that it has answered.
    engine::Task<> Send(PlayerEmoteRequest request);
    engine::Task<> SetEmotesPurchaseButtonIntractableState(Popup_SelectEmote& popup,
                                                           std::vector<EmoteViewModel> emotes);
    void HandleInGameShopPopup(Popup_SelectEmote& popup);

    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PlayerInfoPresenter> players_;
    Needs<UIStateCleaner> cleaner_;
    Needs<ToastViewManager> toasts_;
    Needs<InGameShopEntry> shop_;
    std::map<int, PlayerEmoteRequest> unanswered_;  // in the order of sending
    int sentCount_ = 0;
    int pongs_ = 0;
    engine::Ref<Popup_SelectEmote> popup_;
    int receiverId_ = 0;  // of what is chosen there
};

}  // namespace match
