/*
 * Swaps a view's template name for that of its second form, where there is one and the switch is
 * on.
 */
#include "match/core/views/seat_forms.h"

namespace match {

std::string SeatForms::TemplateFor(const std::string& view) const {
    static const std::map<std::string, std::string> kSecondForms{
        {"OtherDislikeView", "OtherDislikeVornView"},
        {"OtherLikeView", "OtherLikeVornView"},
        {"OtherVoteView", "OtherVoteVornView"},
        {"PlayerChallengeView", "PlayerChallengeVornView"},
        {"PlayerEmoteButtonView", "PlayerEmoteButtonVornViewNew"},
        {"PlayerNumberView", "PlayerNumberVornView"},
        {"PlayerSpeakView", "PlayerSpeakViewVorn"},
    };
    const auto second = kSecondForms.find(view);
    // With the switch on, "OtherVoteView" gives "OtherVoteVornView", while a name that is not in
    // the table comes back unchanged.
    return useSecondForms && second != kSecondForms.end() ? second->second : view;
}

}  // namespace match
