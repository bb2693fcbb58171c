/*
 * Builds and shows the tab in which a clan's tag is extended or renewed. GetPresentationDTO
 * chooses the titles, colours, button key and action by the tag's state, and the presentation
 * writes them out without knowing that state. A press runs the stored action, which puts up an
 * overlay and then calls the matching actor.
 */
#include "social/clans/screens/tags/clan_extend_tag_presenter.h"

#include "engine/device/texts.h"
#include "social/clans/actions/tag_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social::clans {

ClanExtendTagPresentationDTO ClanExtendTagPresenter::GetPresentationDTO(const ExtendTagData& data) {
    constexpr int kYellow = 0xF4E88F, kRed = 0xFF4031, kWhite = 0xFFFFFF;
    // Needed by both branches: the penalty one sets it into a sentence, the other shows it bare.
    const std::string timeLeft = RemainingTimeText(TimeLeftOf(data.clanTagData, data.tagState));
    // Renewal is offered in this state alone; the others fall through to the extension. RenewTag
    // takes no duration, so the lambda drops the argument to fit the signature that ExtendTag has.
    if (data.tagState == TagState::InPenaltyTime)
        return {data.clanTagData.tagName,
                data.tagExtensionDuration,
                data.cost,
                {Texts::Get("clans.tag.renew_title"), kWhite},
                {Texts::Get("clans.tag.chance_left", {timeLeft}), kRed},
                "clans.tag.renew",
                [](TimeSpan) { RenewTag(); }};
    return {
        data.clanTagData.tagName, data.tagExtensionDuration, data.cost, {Texts::Get("clans.tag.time_left"), kYellow},
        {timeLeft, kYellow},      "clans.tag.extend",        &ExtendTag};
}

void ClanExtendTagPresenter::ExtendTag(TimeSpan duration) {
    // The overlay goes up first, so it is already there when the actor starts.
    ShowOverlay();
    Actor<ClanTagExtender>().ExtendTag(duration);
}

void ClanExtendTagPresenter::RenewTag() {
    ShowOverlay();
    Actor<ClanTagRenewer>().RenewTag();
}

const TypeOf<ExtendTagPresentation> ExtendTagPresentation::type{
    "Features.Clan.ExtendTagPresentation",
    {Field("tagName", &ExtendTagPresentation::tagName),
     Field("expirationTimeTitle", &ExtendTagPresentation::expirationTimeTitle),
     Field("expirationTimeMessage", &ExtendTagPresentation::expirationTimeMessage),
     Field("extenstionTime", &ExtendTagPresentation::extenstionTime),
     Field("extendTagButton", &ExtendTagPresentation::extendTagButton),
     Operation("OnClickInfo", &ExtendTagPresentation::OnClickInfo)}};

void ExtendTagPresentation::Setup(const ClanExtendTagPresentationDTO& tab) {
    // Rounded down for the text alone: 30 days and 12 hours read as 30, while the action gets the
    // full duration.
    const auto days = std::chrono::floor<std::chrono::days>(tab.tagExtensionDuration);
    tagName->SetText(tab.tagName);
    extenstionTime->SetKey("clans.tag.extension", {ui::NumberText(days.count())});
    Write(*expirationTimeTitle, tab.expirationTimeTitle);
    Write(*expirationTimeMessage, tab.expirationTimeMessage);
    // The lambda copies the whole DTO, because tab is a reference that may be gone by the time of
    // the press. The duration passed on is therefore the one this Setup was given.
    extendTagButton->Present(tab.cost, tab.buttonKey, {this, [tab] { tab.extendTagAction(tab.tagExtensionDuration); }});
}

void ExtendTagPresentation::Write(Label& label, const ClanExtendTagTextPresentationData& data) {
    // Text and colour are written together, so a label that goes from the penalty's red back to
    // yellow keeps nothing of the earlier state.
    label.SetText(data.text);
    label.color = Color::Hex(data.color);
}

void ExtendTagPresentation::OnClickInfo() { OpenGuide(UIData<ExtendTagUIDataContainer>().GetUIData()); }

}  // namespace social::clans
