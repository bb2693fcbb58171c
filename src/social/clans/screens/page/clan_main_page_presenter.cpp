#include "social/clans/screens/page/clan_main_page_presenter.h"

#include "engine/kernel/log.h"
#include "engine/view/graphics.h"
#include "social/clans/actions/notifiers.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/clan_presenters.h"
#include "social/clans/screens/common/pagination.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/page/clan_action_message_strategy_factory.h"
#include "social/clans/screens/tags/clan_tag_management_presenter.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social::clans {

/// One line of the history.
class ClanActionPresentation final : public Component {
public:
    static const TypeOf<ClanActionPresentation> type;
    void Setup(const ClanActionMessageDTO& line) {
        actionText->SetText(line.message);
        icon->sprite = Sprite::Named(line.icon);
    }

private:
    Ref<Label> actionText;
    Ref<Image> icon;
};
const TypeOf<ClanActionPresentation> ClanActionPresentation::type{
    "Features.Clan.ClanActionPresentation",
    {Field("actionText", &ClanActionPresentation::actionText), Field("icon", &ClanActionPresentation::icon)}};

/// The clan's history, page by page.
class ClanActionPresenter final : public Component {
public:
    static const TypeOf<ClanActionPresenter> type;

    void OnCreate() override {
        const auto load = [](int pageNumber) { Setuper<ClanActionsHistoryDataSetupper>().Setup(pageNumber); };
        const auto bind = [](ClanActionPresentation& row, const ClanActionMessageDTO& line, int, Lifetime&) {
            row.Setup(line);
        };
        pages_ = Make<Pages>(*list, PageLoader(load), Options{"Clan_History_Line", bind});
        Propagator<ClanActionsHistoryDataPropagator>().Register(this, &ClanActionPresenter::PropagateData);
    }

    /// The lines of the same clan stay until the new ones have arrived.
    void Setup(int clanId) {
        if (std::exchange(clanId_, clanId) == clanId)
            pages_->Refresh();
        else
            pages_->ResetPageNumber();
    }

private:
    using Pages = PaginationLoadingController<ClanActionPresentation, ClanActionMessageDTO>;
    using Options = ui::ListOptions<ClanActionPresentation, ClanActionMessageDTO>;

    void PropagateData(const LoadedPage<ClanAction>& page) {
        if (!page) return pages_->Receive(std::nullopt);
        PaginatedData<ClanActionMessageDTO> lines{.nextPageNumber = page->nextPageNumber};
        for (const ClanAction& action : page->data) {
            try {
                lines.data.push_back(ClanActionMessageStrategyFactory::GetStrategy(action).CreateMessage(action));
            } catch (const std::exception& error) {
                error_log(error.what());
            }
        }
        pages_->Receive(lines);
    }

    Ref<ui::ListView> list;
    Own<Pages> pages_;
    int clanId_ = 0;
};
const TypeOf<ClanActionPresenter> ClanActionPresenter::type{"Features.Clan.ClanActionPresenter",
                                                            {Field("list", &ClanActionPresenter::list)}};

/// What is said of a tag that needs attention.
struct ClanTagStateSectionPresentationDTO {
    const char* messageKey;
    std::string time;
    const char* buttonKey;
};

struct ClanTagStatePresentationDTOStrategy {
    const char* messageKey;
    const char* buttonKey;

    ClanTagStateSectionPresentationDTO CreatePresentation(TimeSpan timeLeft) const {
        return {messageKey, RemainingTimeText(timeLeft), buttonKey};
    }
};
constexpr ClanTagStatePresentationDTOStrategy CloseToDeadlinePresentationDTOStrategy{"clans.tag.subscription",
                                                                                     "clans.tag.extend"};
constexpr ClanTagStatePresentationDTOStrategy InPenaltyTimePresentationDTOStrategy{"clans.tag.chance",
                                                                                   "clans.tag.renew"};

struct TagStatePresentationDTOFactory {
    /// None for a tag that needs no attention.
    static std::optional<ClanTagStateSectionPresentationDTO> Create(TagState state, TimeSpan timeLeft) {
        if (state == TagState::CloseToDeadline)
            return CloseToDeadlinePresentationDTOStrategy.CreatePresentation(timeLeft);
        if (state == TagState::InPenaltyTime) return InPenaltyTimePresentationDTOStrategy.CreatePresentation(timeLeft);
        return std::nullopt;
    }
};

class ClanTagStateSectionPresentation final : public Component {
public:
    static const TypeOf<ClanTagStateSectionPresentation> type;
    void Setup(const ClanTagStateSectionPresentationDTO& warning) {
        tagStateMessage->SetKey(warning.messageKey);
        tagStateTime->SetText(warning.time);
        buttonText->SetKey(warning.buttonKey);
    }

private:
    Ref<Label> tagStateMessage;
    Ref<Label> tagStateTime;
    Ref<Label> buttonText;
};
const TypeOf<ClanTagStateSectionPresentation> ClanTagStateSectionPresentation::type{
    "Features.Clan.ClanTagStateSectionPresentation",
    {Field("tagStateMessage", &ClanTagStateSectionPresentation::tagStateMessage),
     Field("tagStateTime", &ClanTagStateSectionPresentation::tagStateTime),
     Field("buttonText", &ClanTagStateSectionPresentation::buttonText)}};

/// Warns of a tag that is about to expire or can still be won back. Without a tag it takes no room.
class ClanTagStateSectionPresenter final : public Component {
public:
    static const TypeOf<ClanTagStateSectionPresenter> type;

    void Setup(TagState state, const std::optional<ClanTagData>& tag) {
        const TimeSpan timeLeft = tag ? TimeLeftOf(*tag, state) : TimeSpan();
        const auto warning = TagStatePresentationDTOFactory::Create(state, timeLeft);
        GetNode().SetActive(state != TagState::NoneTag);
        activeTagSection->SetActive(state == TagState::ActiveTag);
        tagStateSectionPresentation->GetNode().SetActive(warning.has_value());
        if (warning) tagStateSectionPresentation->Setup(*warning);
    }

private:
    Ref<Node> activeTagSection;
    Ref<ClanTagStateSectionPresentation> tagStateSectionPresentation;
};
const TypeOf<ClanTagStateSectionPresenter> ClanTagStateSectionPresenter::type{
    "Features.Clan.ClanTagStateSectionPresenter",
    {Field("activeTagSection", &ClanTagStateSectionPresenter::activeTagSection),
     Field("tagStateSectionPresentation", &ClanTagStateSectionPresenter::tagStateSectionPresentation)}};

/// How many players ask to join.
class ClanNotificationPresentation final : public Component {
public:
    static const TypeOf<ClanNotificationPresentation> type;
    void Setup(int notificationCount) {
        GetNode().SetActive(notificationCount > 0);
        notificationCounterText->SetText(ui::NumberText(notificationCount));
    }

private:
    Ref<Label> notificationCounterText;
};
const TypeOf<ClanNotificationPresentation> ClanNotificationPresentation::type{
    "Features.Clan.ClanNotificationPresentation",
    {Field("notificationCounterText", &ClanNotificationPresentation::notificationCounterText)}};

const TypeOf<ClanMainPagePresenter> ClanMainPagePresenter::type{
    "Features.Clan.ClanMainPagePresenter",
    {Field("profile", &ClanMainPagePresenter::profile), Field("settingsButton", &ClanMainPagePresenter::settingsButton),
     Field("tagButton", &ClanMainPagePresenter::tagButton),
     Field("submitTagButton", &ClanMainPagePresenter::submitTagButton),
     Field("notificationPresentation", &ClanMainPagePresenter::notificationPresentation),
     Field("tagStateSectionPresenter", &ClanMainPagePresenter::tagStateSectionPresenter),
     Field("actionPresenter", &ClanMainPagePresenter::actionPresenter),
     Operation("OpenEditClanPopup", &ClanMainPagePresenter::OpenEditClanPopup)}};

void ClanMainPagePresenter::OnCreate() {
    Notifier<ClanCosmeticEditionSucceedNotifier>().RegisterListener(this, &ClanMainPagePresenter::RefreshClan);
    Notifier<ClanNameEditionSucceedNotifier>().RegisterListener(this, [this](const std::string&) { RefreshClan(); });
    Propagator<ClanMainDataPropagator>().Register(this, &ClanMainPagePresenter::Propagate);
}

void ClanMainPagePresenter::Setup() { Setuper<ClanMainClanDataSetupper>().Setup(); }

void ClanMainPagePresenter::Propagate(const ClanMainData& data) {
    const bool isLeader = data.userClanRole == ClanRole::Leader;
    settingsButton->SetActive(isLeader);
    tagButton->SetActive(isLeader);
    submitTagButton->SetActive(isLeader && data.tagState == TagState::NoneTag);

    GetNode().FindAbove<ClanTagManagementPresenter>()->SetTagState(data.tagState);
    tagStateSectionPresenter->Setup(data.tagState, data.clanData.tag);
    PresentOwnClan(*profile, data);
    actionPresenter->Setup(data.clanData.identification.id);

    notificationPresentation->Setup(data.totalNumberOfJoinRequests);
}

void ClanMainPagePresenter::RefreshClan() { ReloadClanAndClosePopups(*this).Forget(); }

void ClanMainPagePresenter::OpenEditClanPopup() { Setuper<ClanEditClanClanDataSetupper>().Setup(); }

}  // namespace social::clans
