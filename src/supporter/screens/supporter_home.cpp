// What the feature does on the home page. The page's template carries both components.
#include "engine/kernel/type.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/application/look_again.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "supporter/model/support_banner_draft_handler.h"
#include "supporter/screens/rotating_banners.h"
#include "supporter/server/advance_supporter_data_getter_requester_service.h"
#include "supporter/server/supporter_requesters.h"
#include "supporter/submit/submit_supporter_panel_presenter.h"
#include "ui/home/home_board.h"
#include "ui/navigation/navigation_events.h"

using namespace engine;
using foundation::Listen;
using foundation::ServiceLocator;

namespace supporter {

/// Starts the rotating banner, and offers the submit panel for supports that the player was given.
class SupportBannerPresenterMain final : public Component {
public:
    static const TypeOf<SupportBannerPresenterMain> type;

    void OnCreate() override {
        auto* data = ServiceLocator::TryFind<AdvanceSupporterDataGetterRequesterService>();
        if (!data) return;  // the template is only drawn
        Listen<foundation::MainMenuLoaded_GameStartupEvent>(this, [this] {
            auto& buffer = ServiceLocator::Find<foundation::FeatureInitBufferService>();
            // The turn is taken when the menu has loaded, not when the buffered callback runs. Its
            // copies live in that callback and then in OfferGiftedSupports, which keeps the place
            // in the popup queue while the server is asked.
            const Turn turn = foundation::Popups().HoldTurn(foundation::PopupQueuePriority::ReceivedGifts);
            buffer.Register("advancesupporter", {this, [this, turn] { Present(turn); }});
        });
        Listen<foundation::LookAgain>(this, &SupportBannerPresenterMain::ShowBanners);
        Listen<shop::payment::LatePurchaseDelivered>(this, [this] { OfferBoughtSupports().Forget(); });
        // Handles data that arrives after the menu has loaded, with an empty turn since no place
        // in the queue was held. If the menu isn't loaded yet, the startup listener above does the
        // work.
        data->cameLate.Add(this, [this] {
            if (foundation::FlagsHolder::Get().IsMainMenuLoaded) Present({});
        });
    }

private:
    using Turn = foundation::QueuedPopups::Turn;

    void Present(const Turn& turn) {
        ShowBanners();
        // The check is repeated here because ShowBanners tests the feature only for itself.
        if (IsSupporterFeatureActive()) OfferGiftedSupports(turn).Forget();
    }

    void ShowBanners() {
        auto* banners = RetrievePresenter<MainMenuSupporterBannerPresenter>();
        if (banners && IsSupporterFeatureActive()) banners->Present(*mainMenuSupportBannerSection).Forget();
    }

    // The unnamed parameter is there for its lifetime: the coroutine's frame holds the turn until
    // the supports have been offered.
    Task<> OfferGiftedSupports(Turn /*held*/) {
        const auto gifted = co_await UnusedSupportBannersGetterRequester::Request("?reason=honorary&reason=reward");
        // A failed request counts as no gifts, and Offer still runs so that the icon is refreshed.
        Offer(gifted.value_or(Banners()));
    }
    /// Of a purchase that was confirmed late, no panel follows at once.
    Task<> OfferBoughtSupports() {
        if (!IsSupporterFeatureActive()) co_return;
        const auto bought = UnusedSupportBannersGetterRequester::RequestUntilKnown("?reason=purchase");
        // The request is a task of its own, so it is tied to this component; otherwise it could go
        // on asking after the component is gone.
        bought.StopWith(*this);
        Offer(co_await bought);
    }
    // Enqueues a panel for each support that has no draft in the cache, so one whose draft exists
    // isn't offered again.
    void Offer(const Banners& supports) {
        for (auto& support : supports)
            if (!SupportBannerDraftHandler::RetrieveSupportBannerFromCache(support->Id()))
                RetrievePresenter<SubmitSupporterPanelPresenter>()->EnqueueWithDraftData(support);
        // Raised even for an empty list, because the icon counts by its own request and not from
        // the supports given here.
        foundation::Raise(UpdateDraftedSupportsIconView(), this);
    }

    Ref<Node> mainMenuSupportBannerSection;
};

/// The icon with the number of supports that are not yet published.
class DraftedSupportsIconInitializer final : public Component {
public:
    static const TypeOf<DraftedSupportsIconInitializer> type;

    void OnCreate() override {
        if (!ServiceLocator::TryFind<ui::HomeBoard>()) return;  // the template is only drawn
        Listen<UpdateDraftedSupportsIconView>(this, &DraftedSupportsIconInitializer::Refresh);
        Listen<ui::PageChangedEvent>(this, [this](const ui::PageChangedEvent& change) {
            if (change.page == ui::GamePages::HOME) Refresh();
        });
        Listen<foundation::LookAgain>(this,
                                      &DraftedSupportsIconInitializer::Refresh);  // another phone may publish them
    }

private:
    // Show and Hide must use the same name, or the icon couldn't be removed again.
    static constexpr const char* kIcon = "supporter_drafts";
    static constexpr int kIconOrder = 60;

    void Refresh() {
        if (!IsSupporterFeatureActive()) return;
        // Drops a count that is still on its way, so an older answer can't overwrite the icon
        // after a newer one.
        request_.End();
        ShowCount().StopWith(request_);
    }

    Task<> ShowCount() {
        // Passes no reason, unlike the two offers above, so the count isn't limited to gifts or to
        // purchases.
        const auto known = UnusedSupportBannersGetterRequester::RequestUntilKnown();
        // Ending request_ must stop this inner request along with the coroutine that waits for it.
        known.StopWith(request_);
        const Banners unused = co_await known;
        auto& home = ServiceLocator::Find<ui::HomeBoard>();
        // With nothing left to publish the icon goes away instead of showing a badge of 0; with 3
        // unused supports the badge reads "3".
        if (unused.empty()) co_return home.Hide(kIcon);
        home.Show({.name = kIcon,
                   .picture = "megaphone",
                   .text = "@supporter.drafts.icon",
                   .side = ui::HomeIcon::Side::Left,
                   .order = kIconOrder,
                   .action = {this, &DraftedSupportsIconInitializer::OpenList},
                   .badge = std::to_string(unused.size())});
    }

    void OpenList() {
        if (auto* drafts = RetrievePresenter<DraftedSupportBannerPresenter>())
            drafts->PresentDraftedSupportBanners().Forget();
    }

    // Renewed by each Refresh, so at most one count is in progress.
    Lifetime request_{this};
};

// Defined after the classes, where their members are complete and can be named.
const TypeOf<SupportBannerPresenterMain> SupportBannerPresenterMain::type{
    "Features.AdvanceSupporter.SupportBannerPresenterMain",
    {Field("mainMenuSupportBannerSection", &SupportBannerPresenterMain::mainMenuSupportBannerSection)}};
const TypeOf<DraftedSupportsIconInitializer> DraftedSupportsIconInitializer::type{
    "Features.AdvanceSupporter.DraftedSupportsIconInitializer", {}};

}  // namespace supporter
