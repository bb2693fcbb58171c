#include "social/clans/screens/tags/clan_tag_management_presenter.h"

#include "engine/device/texts.h"
#include "social/clans/actions/tag_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/screens/tags/clan_search_tag_presenter.h"
#include "social/clans/screens/tags/submit_tag_presentation.h"
#include "ui/popups/base_popup.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social::clans {

struct ClanExtendTagTextPresentationData {
    std::string text;
    int color;
};

/// What the extend tab shows, and what its button does.
struct ClanExtendTagPresentationDTO {
    std::string tagName;
    TimeSpan tagExtensionDuration;
    std::optional<Cost> cost;
    ClanExtendTagTextPresentationData expirationTimeTitle, expirationTimeMessage;
    const char* buttonKey;
    void (*extendTagAction)(TimeSpan duration);
};

/// Extends the tag while it is valid, and renews it in the penalty time.
struct ClanExtendTagPresenter {
    static ClanExtendTagPresentationDTO GetPresentationDTO(const ExtendTagData& data) {
        constexpr int kYellow = 0xF4E88F, kRed = 0xFF4031, kWhite = 0xFFFFFF;
        const std::string timeLeft = RemainingTimeText(TimeLeftOf(data.clanTagData, data.tagState));
        if (data.tagState == TagState::InPenaltyTime)
            return {data.clanTagData.tagName,
                    data.tagExtensionDuration,
                    data.cost,
                    {Texts::Get("clans.tag.renew_title"), kWhite},
                    {Texts::Get("clans.tag.chance_left", {timeLeft}), kRed},
                    "clans.tag.renew",
                    [](TimeSpan) { RenewTag(); }};
        return {data.clanTagData.tagName,
                data.tagExtensionDuration,
                data.cost,
                {Texts::Get("clans.tag.time_left"), kYellow},
                {timeLeft, kYellow},
                "clans.tag.extend",
                &ExtendTag};
    }

private:
    static void ExtendTag(TimeSpan duration) {
        ShowOverlay();
        Actor<ClanTagExtender>().ExtendTag(duration);
    }
    static void RenewTag() {
        ShowOverlay();
        Actor<ClanTagRenewer>().RenewTag();
    }
};

class ExtendTagPresentation final : public Component {
public:
    static const TypeOf<ExtendTagPresentation> type;

    void Setup(const ClanExtendTagPresentationDTO& tab) {
        const auto days = std::chrono::floor<std::chrono::days>(tab.tagExtensionDuration);
        tagName->SetText(tab.tagName);
        extenstionTime->SetKey("clans.tag.extension", {ui::NumberText(days.count())});
        Write(*expirationTimeTitle, tab.expirationTimeTitle);
        Write(*expirationTimeMessage, tab.expirationTimeMessage);
        extendTagButton->Present(tab.cost, tab.buttonKey,
                                 {this, [tab] { tab.extendTagAction(tab.tagExtensionDuration); }});
    }

private:
    static void Write(Label& label, const ClanExtendTagTextPresentationData& data) {
        label.SetText(data.text);
        label.color = Color::Hex(data.color);
    }
    void OnClickInfo() { OpenGuide(UIData<ExtendTagUIDataContainer>().GetUIData()); }

    Ref<Label> tagName;
    Ref<Label> expirationTimeTitle;
    Ref<Label> expirationTimeMessage;
    Ref<Label> extenstionTime;
    Ref<PurchaseButtonPresentation> extendTagButton;
};
const TypeOf<ExtendTagPresentation> ExtendTagPresentation::type{
    "Features.Clan.ExtendTagPresentation",
    {Field("tagName", &ExtendTagPresentation::tagName),
     Field("expirationTimeTitle", &ExtendTagPresentation::expirationTimeTitle),
     Field("expirationTimeMessage", &ExtendTagPresentation::expirationTimeMessage),
     Field("extenstionTime", &ExtendTagPresentation::extenstionTime),
     Field("extendTagButton", &ExtendTagPresentation::extendTagButton),
     Operation("OnClickInfo", &ExtendTagPresentation::OnClickInfo)}};

/// The tab itself is the warning: one tap gives the tag up.
class ClanRelinquishTagPresenter final : public Component {
public:
    static const TypeOf<ClanRelinquishTagPresenter> type;

private:
    void RelinquishTag() {
        ShowOverlay();
        Actor<ClanTagRelinquisher>().RelinquishTag();
    }
    void OnClickInfo() { OpenGuide(UIData<CancelTagUIDataContainer>().GetUIData()); }
};
const TypeOf<ClanRelinquishTagPresenter> ClanRelinquishTagPresenter::type{
    "Features.Clan.ClanRelinquishTagPresenter",
    {Operation("RelinquishTag", &ClanRelinquishTagPresenter::RelinquishTag),
     Operation("OnClickInfo", &ClanRelinquishTagPresenter::OnClickInfo)}};

class Popup_ClanTagManagement final : public ui::BasePopup {
public:
    static const TypeOf<Popup_ClanTagManagement> type;

    void OnCreate() override {
        BasePopup::OnCreate();
        releasedTagTabState->opened.Add(releasedTags.Get(), &ClanSearchTagPresenter::Setup);
    }

    /// For a clan without a tag.
    void Setup(const SubmitTagData& data) {
        submitTagTabState->OpenTab();
        extendTagTabState->HideTab();
        cancelTagTabState->DeactivateTab();
        submitTagPresentation->Setup(data);
    }

    /// For a clan with a tag.
    void Setup(const ExtendTagData& data) {
        extendTagTabState->OpenTab();
        submitTagTabState->HideTab();
        extendTagPresentation->Setup(ClanExtendTagPresenter::GetPresentationDTO(data));
    }

private:
    Ref<ClanTagTabPresentation> submitTagTabState;
    Ref<ClanTagTabPresentation> extendTagTabState;
    Ref<ClanTagTabPresentation> releasedTagTabState;
    Ref<ClanTagTabPresentation> cancelTagTabState;
    Ref<SubmitTagPresentation> submitTagPresentation;
    Ref<ExtendTagPresentation> extendTagPresentation;
    Ref<ClanSearchTagPresenter> releasedTags;
};
const TypeOf<Popup_ClanTagManagement> Popup_ClanTagManagement::type{
    "Features.Clan.Popup_ClanTagManagement",
    {Base<ui::BasePopup>(), Field("submitTagTabState", &Popup_ClanTagManagement::submitTagTabState),
     Field("extendTagTabState", &Popup_ClanTagManagement::extendTagTabState),
     Field("releasedTagTabState", &Popup_ClanTagManagement::releasedTagTabState),
     Field("cancelTagTabState", &Popup_ClanTagManagement::cancelTagTabState),
     Field("submitTagPresentation", &Popup_ClanTagManagement::submitTagPresentation),
     Field("extendTagPresentation", &Popup_ClanTagManagement::extendTagPresentation),
     Field("releasedTags", &Popup_ClanTagManagement::releasedTags)}};

const TypeOf<ClanTagManagementPresenter> ClanTagManagementPresenter::type{
    "Features.Clan.ClanTagManagementPresenter", {Operation("Setup", &ClanTagManagementPresenter::Setup)}};

template <class Data> void ClanTagManagementPresenter::OpenPopup(const Data& data) {
    if (!isAwaitingData_) return;
    if (auto* popup = foundation::Popups().OpenPopup<Popup_ClanTagManagement>()) popup->Setup(data);
}

void ClanTagManagementPresenter::OnCreate() {
    Propagator<ClanSubmitTagDataPropagator>().Register(this, &ClanTagManagementPresenter::OpenPopup<SubmitTagData>);
    Propagator<ClanExtendTagDataPropagator>().Register(this, &ClanTagManagementPresenter::OpenPopup<ExtendTagData>);

    const auto refresh = [this](const ClanActionSucceedResult& result) {
        RefreshWalletAndClan(*this, result.kind).Forget();
    };
    Notifier<ClanSubmitTagSucceedNotifier>().RegisterListener(this, refresh);
    Notifier<ClanExtendTagSucceedNotifier>().RegisterListener(this, refresh);
    Notifier<ClanRenewTagSucceedNotifier>().RegisterListener(this, refresh);
    Notifier<ClanRelinquishTagSucceedNotifier>().RegisterListener(this, refresh);
    Notifier<ClanSubmitTagFailureNotifier>().RegisterListener(this, &PresentFailureWithServerText);
    Notifier<ClanExtendTagFailureNotifier>().RegisterListener(this, &PresentFailure);
    Notifier<ClanRenewTagFailureNotifier>().RegisterListener(this, &PresentFailure);
    Notifier<ClanRelinquishTagFailureNotifier>().RegisterListener(this, &PresentFailure);
}

// Both setupers hand on their data within the call.
void ClanTagManagementPresenter::Setup() {
    isAwaitingData_ = true;
    const bool hasTag = tagState_ != TagState::NoneTag && Setuper<ClanExtendTagClanDataSetupper>().Setup();
    if (!hasTag) Setuper<ClanSubmitTagClanDataSetupper>().Setup();
    isAwaitingData_ = false;
}

}  // namespace social::clans
