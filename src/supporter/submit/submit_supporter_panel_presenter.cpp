#include "supporter/submit/submit_supporter_panel_presenter.h"

#include "account/lookup/player_profile_getter_request_service.h"
#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "net/http/send_once.h"
#include "rewards/receiver/reward_receiver_service.h"
#include "supporter/banner/support_banner_view_manager.h"
#include "supporter/model/banner_texts.h"
#include "supporter/model/support_banner_draft_handler.h"
#include "supporter/server/supporter_requesters.h"
#include "supporter/submit/submit_views.h"
#include "supporter/submit/support_submission_events.h"
#include "ui/links/redirect_gate.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/late_outcome.h"

using namespace engine;
using foundation::Popups;
using foundation::Raise;
using foundation::ServiceLocator;

namespace supporter {
namespace {

enum class BannerForm { Submission, Draft };  // a draft keeps the social ids as they were typed
enum class OpenedFrom { NewSupport, Draft };

void ToastOf(const char* key) { ui::Toast(Texts::Get(key)); }

int MottoLimitOf(const std::string& supportType) {
    constexpr int kDefaultMottoLimit = 80;
    const auto& limits = BaseData().GetSupportTiersCharLimit();
    const auto limit = limits.find(std::to_string(BaseData().RetrieveSupporterTypeTier(supportType)));
    return limit == limits.end() ? kDefaultMottoLimit : limit->second;
}

/// A support was published or given up, perhaps after its panel has closed and another one was opened for it.
struct SupportUsed : foundation::GameEvent {
    explicit SupportUsed(int id) : id(id) {}
    int id;
};

/// Goes on after the panel has closed.
Task<net::Reply<net::NoData>> TellOutcome(Task<net::Reply<net::NoData>> sent, std::string action, int supportId) {
    const auto reply = co_await ui::ToastWhenLate(std::move(sent), Texts::Get("supporter.action." + action));
    if (!reply && !reply.isLate) ui::ToastFailure(reply);
    if (reply) {
        Raise(UpdateDraftedSupportsIconView());
        Raise(SupportUsed(supportId));
    }
    co_return reply;
}

/// A banner that is not published can't be reacted to or reported.
SupportBannerVornView& ShowUnpublished(const BannerPtr& model, Node& placement) {
    auto& view = SupportBannerViewManager::CreateSupportBannerView(model, SupportBannerStyle::SupportTab, placement);
    view.RetrieveAttributeView<SupportReportAttributeVornView>().SetActivationState(false);
    view.bottomSectionImage->GetNode().SetActive(false);
    return view;
}

/// The work of one open panel. It lies on the panel's node, and ends with it.
class SubmitSession final : public Component {
public:
    /// With the draft of this support, if there is one.
    static void Begin(SubmitSupporterPanelVornView& panel, const BannerPtr& support, OpenedFrom origin);
    static bool IsOpenFor(int supportId);
    /// However the panel ends, what was typed stays.
    void OnDestroy() override { KeepInputs(); }

private:
    void WireButtons();
    void ShowCard();
    /// Stores a draft at once, without the names and the pictures that only the server knows.
    void KeepInputs();
    Task<> ShowPreview();
    Task<> Submit();
    Task<> SaveDraftAndClose();
    /// Saves a draft and closes. If these very inputs could not be saved before, as without a network, it only closes.
    Task<> GoBack();
    Task<> AskToCancel();
    void ClosePopups();
    /// The same without a draft, which would serve no more.
    void CloseUsed();

    /// With what the player has typed and needs no look-up.
    static BannerPtr StartBanner(const BannerInputs& inputs, BannerForm form);
    /// The player's name and face as this device knows them.
    static void AddKnownProfile(SupportBannerModel& banner);
    /// The mention as far as it was typed, without the player's name and picture.
    static void AddTypedMention(SupportBannerModel& draft, const BannerInputs& inputs);
    /// Adds what the support itself tells.
    void FinishBanner(SupportBannerModel& banner) const;
    /// Null when a look-up has failed, which the player was told.
    Task<BannerPtr> Compose(BannerForm form);
    Task<bool> AddMention(BannerPtr banner, BannerInputs inputs, BannerForm form);
    Task<bool> AddReply(BannerPtr banner, std::string supportId);
    Task<bool> AddOwnProfile(BannerPtr banner);
    SubmitSupporterDto BuildSubmission() const;
    void SendEvents(const SubmitSupporterDto& dto);

    Ref<SubmitSupporterPanelVornView> panel_;
    Ref<SubmitSupporterPanelPreviewVornView> preview_;
    BannerPtr support_;
    OpenedFrom origin_ = OpenedFrom::NewSupport;
    std::optional<BannerInputs> inputsAtLastBack_;
    BannerInputs keptInputs_;  // those that are in a draft, or that need none
    LifeMark account_ = foundation::AccountLifetime().Life();
    std::optional<Task<>> running_;  // a second tap meanwhile does nothing
    std::optional<Task<>> sending_;  // may seek its outcome for long, and the panel can be left meanwhile

    auto OneAtATime(Task<> (SubmitSession::*action)(), std::optional<Task<>> SubmitSession::* last) {
        return [this, action, last] {
            if (!net::IsStillOpen(this->*last)) this->*last = (this->*action)();
        };
    }
    auto OneAtATime(Task<> (SubmitSession::*action)()) { return OneAtATime(action, &SubmitSession::running_); }
};

void SubmitSession::Begin(SubmitSupporterPanelVornView& panel, const BannerPtr& support, OpenedFrom origin) {
    auto& session = panel.GetNode().Add<SubmitSession>();
    session.panel_ = &panel;
    session.support_ = support;
    session.origin_ = origin;
    session.WireButtons();
    session.ShowCard();
    panel.SetMottoCharacterLimit(MottoLimitOf(support->SupportType()));
    for (auto& relation : BaseData().GetMentionTypes())
        panel.AddRelationToggle(relation.slug);
    const BannerPtr draft = SupportBannerDraftHandler::RetrieveSupportBannerFromCache(support->Id());
    panel.SetDraftData(draft ? *draft : *support);
    session.keptInputs_ = panel.GetInputs();
}

bool SubmitSession::IsOpenFor(int supportId) {
    return std::ranges::any_of(Popups().OpenPopups(), [&](auto& popup) {
        auto* session = popup ? popup->GetNode().template Find<SubmitSession>() : nullptr;
        return session && session->support_->Id() == supportId;
    });
}

void SubmitSession::ShowCard() {
    const auto card = std::make_shared<SupportBannerModel>();
    AddKnownProfile(*card);
    FinishBanner(*card);
    panel_->ShowCard(ShowUnpublished(card, *panel_->card));
}

void SubmitSession::AddKnownProfile(SupportBannerModel& banner) {
    banner.Add(SupporterNameAttribute{.Name = foundation::Data<foundation::ProfileName>()});
    banner.Add(SupporterAvatarAttribute{.UserId = ParseId(foundation::Data<foundation::ID>()).value_or(0),
                                        .AvatarId = ParseId(foundation::Data<foundation::AvatarID>()).value_or(0)});
}

void SubmitSession::AddTypedMention(SupportBannerModel& draft, const BannerInputs& inputs) {
    if (!IsBlank(inputs.mentionedUserId))
        draft.Add(MentionedPlayerAvatarAttribute{.OrganizationId = inputs.mentionedUserId});
    if (IsBlank(inputs.relationIconId)) return;
    draft.Add(MentionedPlayerRelationAttribute{inputs.relationIconId});
    draft.Add(MentionedPlayerUsernameAttribute{inputs.mentionedUserId});
}

void SubmitSession::KeepInputs() {
    const BannerInputs inputs = panel_->GetInputs();
    if (inputs == std::exchange(keptInputs_, inputs) || !account_.Alive()) return;
    const BannerPtr draft = StartBanner(inputs, BannerForm::Draft);
    AddTypedMention(*draft, inputs);
    if (const auto repliedId = ParseId(inputs.replySupporterId)) {
        const auto replied = std::make_shared<SupportBannerModel>();
        replied->Add(SupportIdAttribute{*repliedId});
        replied->Add(SupporterNameAttribute{.Name = inputs.replySupporterId});
        draft->Add(RepliedSupportAttribute{replied});
    }
    AddKnownProfile(*draft);
    FinishBanner(*draft);
    SupportBannerDraftHandler::CacheSupportBannerData(draft);
    Raise(UpdateDraftedSupportsIconView());
}

void SubmitSession::WireButtons() {
    App::focused.Add(this, [this](bool isFocused) {
        if (!isFocused) KeepInputs();  // the game may never come back
    });
    foundation::Listen<SupportUsed>(this, [this](const SupportUsed& used) {
        const bool isOwn = sending_ && !sending_->Done();  // which closes the panel itself
        if (used.id == support_->Id() && !isOwn) CloseUsed();
    });
    const auto goBack = [this] {
        if (running_ && !running_->Done()) return ClosePopups();  // a server that hangs keeps nobody here
        running_ = GoBack();
    };
    panel_->closeButton->SetClick(this, goBack);
    panel_->draftButton->SetClick(this, OneAtATime(&SubmitSession::SaveDraftAndClose));
    panel_->backPressed.Add(this, goBack);
    panel_->cancelButton->SetClick(this, OneAtATime(&SubmitSession::AskToCancel, &SubmitSession::sending_));
    panel_->continueButton->SetClick(this, OneAtATime(&SubmitSession::ShowPreview));
}

Task<> SubmitSession::ShowPreview() {
    BannerPtr banner;
    {
        const ui::Loading loading(Texts::Get("busy.picture"));
        banner = co_await Compose(BannerForm::Submission);
    }
    if (!banner) co_return;
    preview_ = Popups().OpenPopup<SubmitSupporterPanelPreviewVornView>();
    preview_->submitButton->SetClick(this, OneAtATime(&SubmitSession::Submit, &SubmitSession::sending_));
    preview_->draftButton->SetClick(this, OneAtATime(&SubmitSession::SaveDraftAndClose));
    ShowUnpublished(banner, *preview_->supportBannerViewPlacement);
}

Task<> SubmitSession::Submit() {
    const ui::Loading loading(Texts::Get("busy.sending"));
    const SubmitSupporterDto dto = BuildSubmission();
    const auto sent = co_await TellOutcome(SubmitSupporterRequester::Request(dto), "submit", support_->Id());
    if (!sent) co_return;
    SendEvents(dto);
    foundation::LookAgainSignal::Get().Request();  // its author looks for it on the home page
    CloseUsed();
    if (!sent.isLate) ToastOf("supporter.submit.sent");
}

Task<> SubmitSession::SaveDraftAndClose() {
    const BannerInputs saved = panel_->GetInputs();
    const BannerPtr draft = co_await Compose(BannerForm::Draft);
    if (!draft) co_return;
    SupportBannerDraftHandler::CacheSupportBannerData(draft);
    keptInputs_ = saved;  // what was typed since is kept when the panel ends
    Raise(UpdateDraftedSupportsIconView(), this);
    ToastOf("supporter.submit.drafted");
    ClosePopups();
}

Task<> SubmitSession::GoBack() {
    if (std::exchange(inputsAtLastBack_, panel_->GetInputs()) == panel_->GetInputs()) co_return ClosePopups();
    co_await SaveDraftAndClose();
}

Task<> SubmitSession::AskToCancel() {
    if (!co_await ui::Popup_Message::Ask({.Title = Texts::Get("supporter.cancel.title"),
                                          .Content = Texts::Get("supporter.cancel.question"),
                                          .Kind = ui::DialogKind::Deletion,
                                          .ConfirmButtonTitle = Texts::Get("supporter.yes"),
                                          .CancelButtonTitle = Texts::Get("supporter.no")}))
        co_return;
    const ui::Loading loading(Texts::Get("busy.removing"));
    const int id = support_->Id();
    if (co_await TellOutcome(CancelSupporterRequester::Request(id), "cancel", id)) CloseUsed();
}

void SubmitSession::ClosePopups() {
    if (preview_) preview_->Close({}, ui::BasePopup::kCloseDelay);
    panel_->Close({}, ui::BasePopup::kCloseDelay);
}

void SubmitSession::CloseUsed() {
    keptInputs_ = panel_->GetInputs();
    ClosePopups();
}

BannerPtr SubmitSession::StartBanner(const BannerInputs& inputs, BannerForm form) {
    auto banner = std::make_shared<SupportBannerModel>();
    if (!IsBlank(inputs.motto)) banner->Add(SupportMottoAttribute{inputs.motto});
    std::vector<SocialMediaDto> links;
    for (auto& [network, id] : inputs.socialIds)
        if (!IsBlank(id)) links.push_back({network, form == BannerForm::Draft ? id : BuildSocialLink(network, id)});
    if (!links.empty()) banner->Add(SupporterSocialMediaAttribute{links});
    return banner;
}

void SubmitSession::FinishBanner(SupportBannerModel& banner) const {
    banner.Add(support_->ValueOf<SupportTypeAttribute>());
    banner.Add(support_->ValueOf<SupportPurchaseTypeAttribute>());
    banner.Add(support_->ValueOf<SupportIdAttribute>());
    banner.Add(SupportReportAttribute());
}

Task<BannerPtr> SubmitSession::Compose(BannerForm form) {
    const BannerInputs inputs = panel_->GetInputs();
    const BannerPtr banner = StartBanner(inputs, form);
    panel_->ResetErrors();
    if (!co_await AddOwnProfile(banner)) co_return nullptr;
    if (!co_await AddMention(banner, inputs, form)) co_return nullptr;
    if (!co_await AddReply(banner, inputs.replySupporterId)) co_return nullptr;
    FinishBanner(*banner);
    co_return banner;
}

Task<bool> SubmitSession::AddMention(BannerPtr banner, BannerInputs inputs, BannerForm form) {
    const std::string& typedId = inputs.mentionedUserId;
    if (IsBlank(typedId) || IsBlank(inputs.relationIconId)) {
        if (form == BannerForm::Draft) AddTypedMention(*banner, inputs);
        const bool lacksSign = form == BannerForm::Submission && !IsBlank(typedId);
        if (lacksSign) panel_->InvokeTaggedPlayerError(Texts::Get("supporter.submit.no_sign"));
        co_return !lacksSign;
    }
    const auto [player, wasAnswered] =
        co_await ServiceLocator::Find<account::PlayerProfileGetterWithOrganizationIdRequestService>().SendRequest(
            typedId);
    if (!player) {
        if (wasAnswered)
            panel_->InvokeTaggedPlayerError(Texts::Get("supporter.submit.wrong_id"));
        else
            ToastOf("supporter.failed");
        co_return false;
    }
    banner->Add(MentionedPlayerRelationAttribute{inputs.relationIconId});
    banner->Add(MentionedPlayerUsernameAttribute{player->ProfileName, player->Id});
    banner->Add(MentionedPlayerAvatarAttribute{
        .AvatarId = ParseId(player->Avatar.Current).value_or(0), .UserId = player->Id, .OrganizationId = typedId});
    co_return true;
}

Task<bool> SubmitSession::AddReply(BannerPtr banner, std::string supportId) {
    if (IsBlank(supportId)) co_return true;
    const std::optional<BannerPtr> replied =
        co_await SpecificSupportDataGetterRequester::GetSupportBannerModel(supportId);
    if (!replied)
        ToastOf("supporter.failed");
    else if (*replied)
        banner->Add(RepliedSupportAttribute{*replied});
    else
        panel_->InvokeReplyIdError(Texts::Get("supporter.submit.wrong_id"));
    co_return replied && *replied;
}

Task<bool> SubmitSession::AddOwnProfile(BannerPtr banner) {
    const std::string myId = foundation::Data<foundation::ID>();
    const auto me = co_await ServiceLocator::Find<account::PlayerProfileGetterRequestService>().SendRequest(myId);
    if (!me) {
        ToastOf("supporter.failed");
        co_return false;
    }
    banner->Add(SupporterNameAttribute{.Name = me->ProfileName});
    banner->Add(SupporterAvatarAttribute{.UserId = ParseId(myId).value_or(0),
                                         .AvatarId = ParseId(me->Avatar.Current).value_or(0)});
    if (!IsBlank(me->Clan.Tag)) banner->Add(SupporterTagAttribute{me->Clan.Tag, me->Clan.Role == "owner"});
    co_return true;
}

SubmitSupporterDto SubmitSession::BuildSubmission() const {
    const BannerInputs inputs = panel_->GetInputs();
    auto linkOn = [&](SocialMediaType network) {
        return BuildSocialLink(network, std::ranges::find(inputs.socialIds, network, &SocialMediaDto::Type)->Link);
    };
    return {.SupportId = std::to_string(support_->Id()),
            .Message = inputs.motto,
            .InstagramLink = linkOn(SocialMediaType::Instagram),
            .TelegramLink = linkOn(SocialMediaType::Telegram),
            .RubikaLink = linkOn(SocialMediaType::Rubika),
            .ReplyTo = inputs.replySupporterId,
            .MentionType = inputs.relationIconId,
            .MentionedUser = inputs.mentionedUserId};
}

void SubmitSession::SendEvents(const SubmitSupporterDto& dto) {
    if (!IsBlank(dto.ReplyTo)) SupportSubmissionWithReplyEventSender::SendEvent();
    if (!IsBlank(dto.MentionedUser)) {
        SupportSubmissionWithMentionEventSender::SendEvent();
        SupportSubmissionWithRelationSignEventSender::SendEvent(dto.MentionType);
    }
    SupportSubmissionWithSpecificTypeEventSender::SendEvent(support_->SupportType());
    if (origin_ == OpenedFrom::Draft) SupportSubmissionFromDraftEventSender::SendEvent();
}

bool IsRewardShowing() {
    auto* receiver = ServiceLocator::TryFind<rewards::RewardReceiverService>();
    return receiver && receiver->Queue().IsProcessing();
}

void OpenSubmitPanel(const BannerPtr& support, OpenedFrom origin) {
    if (SubmitSession::IsOpenFor(support->Id())) return;
    if (auto* panel = Popups().OpenPopup<SubmitSupporterPanelVornView>()) SubmitSession::Begin(*panel, support, origin);
}

}  // namespace

SubmitSupporterPanelPresenter::SubmitSupporterPanelPresenter() {
    foundation::Listen<SupportUsed>(this, [this](const SupportUsed& used) { offers_.erase(used.id); });
}

Task<> SubmitSupporterPanelPresenter::Present() {
    auto unused = co_await UnusedSupportBannersGetterRequester::Request();
    if (!unused) {
        const auto known = UnusedSupportBannersGetterRequester::RequestUntilKnown();
        known.StopWith(foundation::AccountLifetime());
        unused = co_await known;
        co_await ui::RedirectGate::Get().WaitUntilOpen();  // the player has gone on meanwhile
    }
    foundation::Raise(UpdateDraftedSupportsIconView(), this);
    if (unused->empty()) co_return;
    while (IsRewardShowing())
        co_await NextFrame();
    if (!ui::RedirectGate::Get().IsPlayerFree()) co_return;  // the drafts keep it
    if (!Popups().GetPopup<SubmitSupporterPanelVornView>()) OpenSubmitPanel(unused->front(), OpenedFrom::NewSupport);
}

void SubmitSupporterPanelPresenter::PresentWithDraftData(const BannerPtr& model) {
    offers_.erase(model->Id());
    OpenSubmitPanel(model, OpenedFrom::Draft);
}

void SubmitSupporterPanelPresenter::EnqueueWithDraftData(const BannerPtr& model) {
    auto begin = [model](SubmitSupporterPanelVornView& panel) {
        SubmitSession::Begin(panel, model, OpenedFrom::Draft);
    };
    auto& offer = offers_[model->Id()] = Make<Object>();
    Popups().EnqueuePopup<SubmitSupporterPanelVornView>(foundation::PopupQueuePriority::ReceivedGifts,
                                                        {offer.get(), begin});
}

Task<> DraftedSupportBannerPresenter::PresentDraftedSupportBanners() {
    const ui::AwaitedScreen screen;
    const auto unused = co_await UnusedSupportBannersGetterRequester::Request();
    if (!unused) co_return ToastOf("supporter.failed");
    if (unused->empty()) foundation::Raise(UpdateDraftedSupportsIconView(), this);  // published on another phone
    if (unused->empty() || !screen.MayOpen()) co_return;

    const Ref<DraftedSupportBannersVornView> list = Popups().OpenPopup<DraftedSupportBannersVornView>();
    for (auto& support : *unused) {
        const BannerPtr draft = SupportBannerDraftHandler::RetrieveSupportBannerFromCache(support->Id());
        const BannerPtr shown = draft ? draft : support;
        auto& row = Templates::Build<DraftedSupportBannerContainerVornView>(*list->supportBannerViewPlacement);
        ShowUnpublished(shown, *row.viewTransformPlacement);
        row.completeButton->SetClick(list.Get(), [list, shown] {
            RetrievePresenter<SubmitSupporterPanelPresenter>()->PresentWithDraftData(shown);
            list->Close();
        });
        foundation::Listen<SupportUsed>(&row, [&row, id = support->Id()](const SupportUsed& used) {
            if (used.id == id) row.GetNode().SetActive(false);
        });
    }
}

}  // namespace supporter
