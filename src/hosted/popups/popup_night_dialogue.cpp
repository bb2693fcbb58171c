/*
 * Asks a question at night, with a button for each answer and a timer. A tapped button and the end
 * of the countdown both go through DisableAllButtons, which goes on only if CloseWithAnswer
 * succeeds, so the two can't both take effect. Meanwhile ShowHint runs on each frame and follows
 * the player's choice of a seat.
 */
#include "hosted/popups/popup_night_dialogue.h"

#include "engine/kernel/template.h"
#include "foundation/util/log.h"

namespace hosted {

using namespace engine;
using NightDialogue = Popup_NightDialogue;

const TypeOf<Popup_NightDialogue> Popup_NightDialogue::type{
    "Features.Hosted.Popup_NightDialogue",
    {Base<MatchPopup>(), Field("title", &NightDialogue::title), Field("message", &NightDialogue::message),
     Field("timer", &NightDialogue::timer), Field("hint", &NightDialogue::hint),
     Field("picture", &NightDialogue::picture), Field("narrator", &NightDialogue::narrator),
     Field("buttonContainer", &NightDialogue::buttonContainer)}};

void Popup_NightDialogue::Setup(const NightActionOptionModel& options, Callbacks callbacks) {
    // Stored first, because everything below, the countdown included, reads the callbacks from the
    // member.
    callbacks_ = std::move(callbacks);
    CallWhenGone(callbacks_.onGone);
    title->SetText(options.title);
    message->SetText(options.firstMessage);
    picture->sprite = options.picture;
    const auto& look = match::GetAsset(match::GameplayPopupIdentifier::DoctorSavePopup);
    narrator->SetData(look.moderatorExpression, look.moderatorAnimation, true);
    // Stops at the shorter list: three texts with two answers give two buttons.
    for (std::size_t i = 0; i < std::min(options.buttons.size(), callbacks_.answers.size()); ++i) {
        auto& button = Templates::Build<TextButtonPresenter>(*buttonContainer);
        button.GetNode().name = "Answer_" + std::to_string(i + 1);
        button.Setup(options.buttons[i], callbacks_.answers[i], {this, &Popup_NightDialogue::DisableAllButtons});
    }
    buttonContainer->SetActive(!buttonContainer->Children().empty());
    ShowHint();
    foundation::LogInfo("{} popup is open now, you have {} seconds to action", EnumName(options.state),
                        callbacks_.getRemainTimer());
    CountDown().Forget();
}

void Popup_NightDialogue::ShowHint() {
    // The first answer with live data decides. If there is none, no player has to be named and the
    // hint is left alone.
    const auto choice = std::ranges::find_if(callbacks_.answers, [](auto& answer) { return answer.data.Alive(); });
    if (choice == callbacks_.answers.end()) return;
    const bool hasChosen = choice->data() != PhaseAnswer(kNobody);
    // hasChosen_ starts empty, which equals neither true nor false, so the first call always
    // writes the hint. Later frames write only when the choice flips, for example from kNobody to
    // a seat.
    if (std::exchange(hasChosen_, hasChosen) == hasChosen) return;
    hint->GetNode().SetActive(true);
    hint->SetText(Texts::Get(hasChosen ? "match_roles.hint.confirm" : "match_roles.hint.choose"));
}

void Popup_NightDialogue::DisableAllButtons(Done onComplete) {
    if (!CloseWithAnswer()) return;
    for (auto* button : buttonContainer->FindAll<TextButtonPresenter>())
        button->SetCanselect(false);
    // Runs before onComplete, for a tap as well as for the timeout.
    callbacks_.onTimeoutAction();
    onComplete();
}

Task<> Popup_NightDialogue::CountDown() {
    constexpr double kPollSeconds = 0.25;
    do {
        timer->SetText(PresenterUtility::GetPersianTime(callbacks_.getRemainTimer()));
        co_await Seconds(kPollSeconds);
    } while (callbacks_.getRemainTimer() >= 1);
    // The loop ends without writing the last value, so the label could still show 1.
    timer->SetText(PresenterUtility::GetPersianTime(0));
    // No button was tapped, so there is no answer to pass on.
    DisableAllButtons({});
}

}  // namespace hosted
