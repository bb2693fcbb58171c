/*
 * Shows the clan's join requests as a paged list and tells how the answers to them have ended. The
 * clan's data brings page 1, which waits in firstPage_ until the list asks for it through
 * LoadPage; other pages are asked of the setuper and come back through its propagator to Receive.
 * The notifiers of a successful answer reach both the presenter that shows the toast and the one
 * that removes the row.
 */
#include "account/lookup/show_profile_requested.h"
#include "account/user/user_presenters.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/pagination.h"
#include "social/clans/screens/common/screen_flows.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace social::clans {

/// The row stays until the server has answered.
class ClanJoinSingleRequestPresentation final : public Component {
public:
    static const TypeOf<ClanJoinSingleRequestPresentation> type;
    void Setup(const ClanJoinRequest& request) {
        request_ = request;
        account::UserPresenterBuilder::BuildPresentersForUserAttributes(GetNode(), request.userModel);
    }

private:
    void Accept() { Actor<ClanJoinRequestAcceptor>().AcceptJoinRequest(request_.id, request_.userModel.id); }
    void Decline() { Actor<ClanJoinRequestDecliner>().DeclineJoinRequest(request_.id); }
    void OpenProfile() { foundation::Raise(account::ShowProfileRequested(request_.userModel.id), this); }

    ClanJoinRequest request_;
};
const TypeOf<ClanJoinSingleRequestPresentation> ClanJoinSingleRequestPresentation::type{
    "Features.Clan.ClanJoinSingleRequestPresentation",
    {Operation("Accept", &ClanJoinSingleRequestPresentation::Accept),
     Operation("Decline", &ClanJoinSingleRequestPresentation::Decline),
     Operation("OpenProfile", &ClanJoinSingleRequestPresentation::OpenProfile)}};

/// Lies on the clan page, and tells how an answer has ended, also when the popup is closed by then.
class ClanJoinAnswerPresenter final : public Component {
public:
    static const TypeOf<ClanJoinAnswerPresenter> type;

    void OnCreate() override {
        // Doesn't touch the overlay, unlike PresentFailureWithServerText, because Accept and
        // Decline go to their actors without showing one.
        const auto failed = [](const ClanActionFailureResult& failure) {
            ClanMessages().PresentWithServerText(failure);
            RequestPageRefresh();
        };
        Notifier<ClanAcceptJoinRequestSucceedNotifier>().RegisterListener(
            this, [](int) { ui::Toast(ui::ToastKey::ClanJoinRequestAccepted); });
        Notifier<ClanDeclineJoinRequestSucceedNotifier>().RegisterListener(
            this, [](int) { ui::Toast(ui::ToastKey::ClanJoinRequestRejected); });
        Notifier<ClanAcceptJoinRequestFailureNotifier>().RegisterListener(this, failed);
        Notifier<ClanDeclineJoinRequestFailureNotifier>().RegisterListener(this, failed);
    }
};
const TypeOf<ClanJoinAnswerPresenter> ClanJoinAnswerPresenter::type{"Features.Clan.ClanJoinAnswerPresenter", {}};

/// The requests tab of the manage-clan popup. Its first page comes with the clan's data.
class ClanJoinRequestsPresenter final : public Component {
public:
    static const TypeOf<ClanJoinRequestsPresenter> type;

    void OnCreate() override {
        const auto bind = [](Row& row, const ClanJoinRequest& request, int, Lifetime&) { row.Setup(request); };
        // Has to exist before the registrations below: one is made on the list controller itself,
        // and the other handlers use it.
        pages_ = Make<Pages>(*list, PageLoader(this, &ClanJoinRequestsPresenter::LoadPage),
                             ui::ListOptions<Row, ClanJoinRequest>{"Clan_Request_Row", bind});
        Propagator<ManageClanDataPropagator>().Register(this, &ClanJoinRequestsPresenter::PropagateData);
        Propagator<ClanJoinRequestsDataPropagator>().Register(pages_.get(), &Pages::Receive);

        Notifier<ClanAcceptJoinRequestSucceedNotifier>().RegisterListener(
            this, &ClanJoinRequestsPresenter::RemoveAnswered, Hears::Both);
        Notifier<ClanDeclineJoinRequestSucceedNotifier>().RegisterListener(
            this, &ClanJoinRequestsPresenter::RemoveAnswered, Hears::Both);
    }

private:
    using Row = ClanJoinSingleRequestPresentation;
    using Pages = PaginationLoadingController<Row, ClanJoinRequest>;

    /// Comes after each load of the clan, and shows who has taken a request back.
    void PropagateData(const ClanMainData& data) {
        // The total counts all requests, the vector only those delivered. With 25 in total and 10
        // delivered, page 2 comes next; with 10 of 10 there is no next page, and the list ends.
        const bool hasMore = data.totalNumberOfJoinRequests > std::ssize(data.clanJoinRequests);
        firstPage_ = PaginatedData<ClanJoinRequest>{data.clanJoinRequests, hasMore ? std::optional(2) : std::nullopt};
        // Receive hands any page to whoever is waiting, without comparing page numbers. A response
        // asked for before this load could thus pass for a page of the new list.
        Setuper<ClanJoinRequestsDataSetupper>().DropPendingResponses();
        // Comes after firstPage_ is set, so that the request for page 1 finds it.
        pages_->Refresh();
    }

    void LoadPage(int pageNumber) {
        // The kept page serves once. A later request for page 1 finds it empty and goes to the
        // setuper. Receive may be called from inside the loader, because the controller sets up
        // its pending completion before it calls the loader.
        if (pageNumber == 1 && firstPage_)
            pages_->Receive(std::exchange(firstPage_, std::nullopt));
        else
            Setuper<ClanJoinRequestsDataSetupper>().Setup(pageNumber);
    }

    // Takes the row out of the loaded items at once, without waiting for a reload. An id that
    // isn't in the list removes nothing, but the page refresh is requested all the same.
    void RemoveAnswered(int requestId) {
        pages_->RemoveIf([requestId](const ClanJoinRequest& request) { return request.id == requestId; });
        RequestPageRefresh();
    }

    void OnClickInfo() { OpenGuide(UIData<RequestClanUIDataContainer>().GetUIData()); }

    Ref<ui::ListView> list;
    Own<Pages> pages_;
    LoadedPage<ClanJoinRequest> firstPage_;  // until it is shown
};
const TypeOf<ClanJoinRequestsPresenter> ClanJoinRequestsPresenter::type{
    "Features.Clan.ClanJoinRequestsPresenter",
    {Field("list", &ClanJoinRequestsPresenter::list),
     Operation("OnClickInfo", &ClanJoinRequestsPresenter::OnClickInfo)}};

}  // namespace social::clans
