#include "match/flow/speaking/listener_buttons.h"

#include "foundation/data/data_manager.h"
#include "inventory/assets/inventory_data_sorter_service.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/locale_provider.h"
#include "match/transport/contract/requests.h"

namespace match {

static bool IsStickerOnLoan(const std::string& stickerId) {
    const engine::Json loans = foundation::Data<foundation::LoanInventoryItems<foundation::Loaned::Sticker>>();
    return loans.IsList() &&
           std::ranges::any_of(loans.Items(), [&](auto& loan) { return loan["Slug"] == engine::Json(stickerId); });
}

/// In the order that the player has saved; those without a place in it come last.
static std::vector<std::string> GetInventoryStickerIds() {
    std::vector<std::string> ids = foundation::Data<foundation::StickerInventory>();
    auto* sorter = foundation::ServiceLocator::TryFind<inventory::InventoryDataSorterService>();
    if (!sorter) return ids;
    const inventory::PriorityMap order = sorter->LoadSortedData<inventory::Sticker>();
    std::ranges::stable_sort(ids, {}, [&](auto& id) {
        const auto place = order.find(id);
        const bool isArranged = place != order.end() && place->second > 0;
        return isArranged ? place->second : std::numeric_limits<int>::max();
    });
    return ids;
}

/// The match goes on without stickers if need be.
ListenerButtons::ListenerButtons() {
    if (!LocaleProvider::IsForeignLanguage()) engine::Guarded("sticker panel", [this] { BuildStickerPanel(); });
}

void ListenerButtons::BuildStickerPanel() {
    auto& panel = screen_->GetOrCreate<StickerPanelView>();
    cleaner_->RegisterViewToGetClean<StickerPanelState>(panel);
    std::set<std::string> offered;  // the wallet may hold one twice
    for (auto& id : GetInventoryStickerIds()) {
        if (!StickerPicture::IsKnown(id) || !offered.insert(id).second) continue;
        panel.AddSticker(id, IsStickerOnLoan(id),
                         {this, [this, id] {
                              server_->SendRequest(model_->FromMe(PlayerStickerRequest{.StickerId = id}));
                              stickerPanelButtonView->Rest(COOLDOWN_TIME).Forget();
                          }});
    }
    stickerPanelButtonView = &screen_->GetOrCreate<StickerPanelButtonView>();
    stickerPanelButtonView->SetOnClickAction({&panel, &StickerPanelView::Show});
    cleaner_->RegisterViewToGetClean<DaySpeakingState>(*stickerPanelButtonView);
}

template <class V> V& ListenerButtons::HandButton(bool visible) {
    auto& button = screen_->GetOrCreate<V>();
    cleaner_->RegisterViewToGetClean<DaySpeakingState>(button);
    button.SetHand(HandItemResolver::GetHandUrl(*model_, model_->MyLogicalId));
    button.SetButtonVisibility(visible);
    return button;
}

void ListenerButtons::Show(int speaker) {
    const bool listens = !model_->IsMe(speaker);
    HandButton<LikeOptionView>(listens).SetClickAction({this, [this] { React<PlayerLikeRequest>(); }});
    HandButton<DislikeOptionView>(listens).SetClickAction({this, [this] { React<PlayerDisLikeRequest>(); }});
    if (!stickerPanelButtonView) return;
    if (listens) return stickerPanelButtonView->ShowView();
    stickerPanelButtonView->HideView();
    cleaner_->CleanState<StickerPanelState>();  // it would lie over the speaker's buttons
}

void ListenerButtons::ShowChallenge(bool offered) {
    auto& button = HandButton<ChallengeRequestView>(offered && !model_->IsMyTurn());
    button.GetNode().MakeLast();  // over the role's strip, whichever came first
    button.SetClickAction({this, [this, &button] {
                               server_->SendRequest(model_->FromMe(ChallengeDemandRequest()));
                               button.SetButtonVisibility(false);
                           }});
}

/// One thumb for all that is said in three seconds.
template <class Request> void ListenerButtons::React() {
    const double now = engine::Loop::Get().game.now;
    if (now < reactedAt_ + COOLDOWN_TIME) return;
    reactedAt_ = now;
    server_->SendRequest(model_->FromMe(Request()));
    screen_->GetOrCreate<LikeOptionView>().StartCoolDown(COOLDOWN_TIME);
    screen_->GetOrCreate<DislikeOptionView>().StartCoolDown(COOLDOWN_TIME);
}

}  // namespace match
