/*
 * Decides what the page says about the state of a clan's tag. Setup works out the time left, lets
 * a factory choose between two constant strategies or none, and shows the active section, the
 * warning or nothing at all. The strategies supply text keys, and the time is added as finished
 * text.
 */
#include "social/clans/screens/page/clan_tag_state_section_presenter.h"

#include "social/clans/screens/common/screen_flows.h"

using namespace engine;

namespace social::clans {

// Message and button travel as keys, which SetKey resolves when they are shown. The pointers refer
// to string literals, so copies of them stay valid.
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
        // The empty result is what hides the warning; ActiveTag and NoneTag both end here.
        return std::nullopt;
    }
};

const TypeOf<ClanTagStateSectionPresentation> ClanTagStateSectionPresentation::type{
    "Features.Clan.ClanTagStateSectionPresentation",
    {Field("tagStateMessage", &ClanTagStateSectionPresentation::tagStateMessage),
     Field("tagStateTime", &ClanTagStateSectionPresentation::tagStateTime),
     Field("buttonText", &ClanTagStateSectionPresentation::buttonText)}};

void ClanTagStateSectionPresentation::Setup(const ClanTagStateSectionPresentationDTO& warning) {
    tagStateMessage->SetKey(warning.messageKey);
    tagStateTime->SetText(warning.time);
    buttonText->SetKey(warning.buttonKey);
}

const TypeOf<ClanTagStateSectionPresenter> ClanTagStateSectionPresenter::type{
    "Features.Clan.ClanTagStateSectionPresenter",
    {Field("activeTagSection", &ClanTagStateSectionPresenter::activeTagSection),
     Field("tagStateSectionPresentation", &ClanTagStateSectionPresenter::tagStateSectionPresentation)}};

void ClanTagStateSectionPresenter::Setup(TagState state, const std::optional<ClanTagData>& tag) {
    // Without tag data a default TimeSpan stands in, so the empty optional isn't read. Whether a
    // warning appears depends on the state alone.
    const TimeSpan timeLeft = tag ? TimeLeftOf(*tag, state) : TimeSpan();
    const auto warning = TagStatePresentationDTOFactory::Create(state, timeLeft);
    // NoneTag turns the whole node off, ActiveTag shows the active section, and CloseToDeadline
    // and InPenaltyTime show the warning in its place. A state handled neither here nor in the
    // factory would leave the node on with both parts hidden.
    GetNode().SetActive(state != TagState::NoneTag);
    activeTagSection->SetActive(state == TagState::ActiveTag);
    tagStateSectionPresentation->GetNode().SetActive(warning.has_value());
    // Texts of an earlier warning stay in the hidden node and are overwritten in the same call
    // that shows it again.
    if (warning) tagStateSectionPresentation->Setup(*warning);
}

}  // namespace social::clans
