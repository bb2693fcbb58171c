/*
 * Implements small parts of the match screen: buttons, cards, plates, a number badge and a
 * scrolling name. Several receive their content and action through Setup, which also binds the
 * click, so it has to run before the first tap. TextButtonPresenter and HoldButtonComponent also
 * work frame by frame, the one to follow the current answer, the other to measure a press. Each
 * part keeps its state to itself and reports through callbacks or events where it reports at all.
 */
#include "hosted/screen/widgets.h"

#include "engine/kernel/utf8.h"
#include "foundation/util/log.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::SoundType;

namespace hosted {

const TypeOf<TextButtonPresenter> TextButtonPresenter::type{
    "Features.Hosted.TextButtonPresenter",
    {Base<BasePresenter>(), Field("image", &TextButtonPresenter::image),
     Field("textMeshPro", &TextButtonPresenter::textMeshPro), Field("button", &TextButtonPresenter::button)}};
const TypeOf<LastMovePresenter> LastMovePresenter::type{
    "Features.Hosted.LastMovePresenter", {Base<match::TurningCardView>(), Field("button", &LastMovePresenter::button)}};
const TypeOf<PublicRolePresenter> PublicRolePresenter::type{
    "Features.Hosted.PublicRolePresenter",
    {Base<BasePresenter>(), Field("buttonText", &PublicRolePresenter::buttonText),
     Field("image", &PublicRolePresenter::image), Field("medal", &PublicRolePresenter::medal),
     Field("button", &PublicRolePresenter::button)}};
const TypeOf<RoleInquiryPresnter> RoleInquiryPresnter::type{
    "Features.Hosted.RoleInquiryPresnter", {Base<BasePresenter>(), Field("plate", &RoleInquiryPresnter::plate)}};
const TypeOf<NightStatePresenter> NightStatePresenter::type{
    "Features.Hosted.NightStatePresenter",
    {Base<BasePresenter>(), Field("image", &NightStatePresenter::image),
     Field("button", &NightStatePresenter::button)}};
const TypeOf<TextOnImagePresenter> TextOnImagePresenter::type{
    "Features.Hosted.TextOnImagePresenter",
    {Base<BasePresenter>(), Field("background", &TextOnImagePresenter::background),
     Field("textMeshPro", &TextOnImagePresenter::textMeshPro)}};
const TypeOf<WarnPresenter> WarnPresenter::type{"Features.Hosted.WarnPresenter",
                                                {Field("skeletonAnimation", &WarnPresenter::skeletonAnimation),
                                                 Field("targetBoneName", &WarnPresenter::targetBoneName)}};
const TypeOf<MatchResultBackgroundFitter> MatchResultBackgroundFitter::type{
    "Features.Hosted.MatchResultBackgroundFitter", {Base<BasePresenter>()}};
const TypeOf<PlayerNameAutoScroll> PlayerNameAutoScroll::type{
    "Features.Hosted.PlayerNameAutoScroll",
    {Field("mainText", &PlayerNameAutoScroll::mainText), Field("waitTime", &PlayerNameAutoScroll::waitTime),
     Field("Speed", &PlayerNameAutoScroll::Speed), Field("textPosBegin", &PlayerNameAutoScroll::textPosBegin),
     Field("boundaryTextEnd", &PlayerNameAutoScroll::boundaryTextEnd)}};
const TypeOf<HoldButtonComponent> HoldButtonComponent::type{
    "Features.Hosted.HoldButtonComponent",
    {Field("buttonSprite", &HoldButtonComponent::buttonSprite), Field("fillSprite", &HoldButtonComponent::fillSprite),
     Field("buttonText", &HoldButtonComponent::buttonText), Field("enabledSprite", &HoldButtonComponent::enabledSprite),
     Field("disabledSprite", &HoldButtonComponent::disabledSprite),
     Field("enabledText", &HoldButtonComponent::enabledText), Field("disabledText", &HoldButtonComponent::disabledText),
     Field("holdDuration", &HoldButtonComponent::holdDuration),
     Field("isTextChangable", &HoldButtonComponent::isTextChangable)}};

void TextButtonPresenter::Setup(const TextButtonModel& buttonModel, DialogueCallbackModel callback,
                                Callback<void(Done)> disableAllButtons) {
    callback_ = std::move(callback);
    disableAllButtons_ = std::move(disableAllButtons);
    // True only if the sound is something other than the plain click and the button isn't of the
    // Back kind.
    narratorConfirms_ =
        buttonModel.soundType != SoundType::ButtonClick && buttonModel.GetSoundType() != ButtonSoundType::Back;
    image->style = buttonModel.style;
    textMeshPro->SetLook(buttonModel.style);
    textMeshPro->SetText(buttonModel.text);
    button->sound = EnumName(buttonModel.soundType);
    button->SetClick(this, &TextButtonPresenter::OnClick);
    // Makes a button usable again that an earlier click had locked.
    canSelect_ = true;
    button->interactable = CanClickButton();
}

bool TextButtonPresenter::CanClickButton() const {
    // Without a data callback nothing blocks the button. With one, only an answer holding the int
    // kNobody does; an empty answer differs from it and leaves the button clickable.
    return !callback_.data.Alive() || callback_.data() != PhaseAnswer(kNobody);
}

void TextButtonPresenter::SetCanselect(bool state) {
    canSelect_ = state;
    // Off in both cases. After SetCanselect(true), the next OnFrame switches it on if the answer
    // allows it.
    button->interactable = false;
}

void TextButtonPresenter::OnFrame(double) {
    // Polled, so the button follows the answer without being told of a change. The canSelect_ test
    // keeps a clicked button from being switched on again.
    if (canSelect_) button->interactable = CanClickButton();
}

void TextButtonPresenter::OnClick() {
    constexpr float kSecondsBeforeConfirmation = 0.2f;
    if (narratorConfirms_) foundation::PlaySound(SoundType::StoryTellerConfirm, 1, kSecondsBeforeConfirmation);
    // Locks the button before anything is sent, so a second tap can't answer twice.
    SetCanselect(false);
    // The button doesn't run its own action but hands it over, leaving the call to the receiver.
    disableAllButtons_(callback_.action);
}

void LastMovePresenter::Setup(const LastMoveStruct& card, Answer<LastMove> setLastMove, bool canSelect) {
    lastMove_ = card.lastMove;
    button->interactable = canSelect;
    // The handler holds its own copy of setLastMove but reads lastMove_ at the moment of the
    // click.
    button->SetClick(this, [this, setLastMove] { setLastMove(lastMove_); });
}

void LastMovePresenter::ShowCard(const LastMoveStruct& detail) {
    lastMove_ = detail.lastMove;
    button->feedback = false;
    // A card on show can't be chosen, so it neither reacts to a touch nor accepts one.
    button->interactable = false;
    Tween::Scale(GetNode(), {2, 2}, 1).SetEase(Ease::OutQuad);
    TurnOver(ToCardType(lastMove_));
}

PublicRole PublicRole::Of(std::vector<RoleList> roles, RoleList trueRole) {
    const auto found = std::ranges::find(roles, trueRole);
    const int index = found == roles.end() ? -1 : int(found - roles.begin());
    // The index is worked out before the move, since found points into roles. The third role of
    // four gives 2, a role that isn't listed gives -1, and among duplicates the first counts.
    return {std::move(roles), index};
}

void PublicRolePresenter::Setup(RoleList selectedRole, Answer<RoleList> doneAction) {
    buttonText->SetText(PresenterUtility::TranslateRoleToPersian(selectedRole));
    image->sprite = InGameStaticConfigs::GetPublicRole(IsVavuz(selectedRole)).boarder;
    // A role without a counterpart in match::RoleType leaves the medal untouched.
    if (const auto shared = ToRoleType(selectedRole); shared != match::RoleType::None) medal->SetRole(shared);
    button->feedback = doneAction.Alive();
    // Without a living action the plate is for display only.
    button->interactable = doneAction.Alive();
    button->SetClick(this, [selectedRole, doneAction] { doneAction(selectedRole); });
}

void RoleInquiryPresnter::Setup(RoleList role) {
    plate->Setup(role);
    // Stays at size zero, and so unseen, until Show lets it grow.
    GetNode().rect.scale = {0, 0};
}

void RoleInquiryPresnter::Show(int index) {
    constexpr double kSecondsEach = 0.25;
    // Index 0 starts after 0.25 seconds and index 1 after 0.5, so each plate begins to grow just
    // as the one before it is done.
    Tween::Scale(GetNode(), {1, 1}, kSecondsEach).SetDelay((index + 1) * kSecondsEach);
}

void NightStatePresenter::Setup(const Sprite& sprite, Done doneAction) {
    image->sprite = sprite;
    button->SetClick(this, [this, doneAction] {
        doneAction();
        // Set after the action, so a scale that the action itself assigns doesn't undo the
        // enlargement.
        image->GetNode().rect.scale = {2, 2};
    });
}

void TextOnImagePresenter::SetNumber(bool state, int number) {
    GetNode().SetActive(state);
    // Written even when the node is hidden.
    textMeshPro->SetText(ui::NumberText(number));
}

void WarnPresenter::OnStart() {
    // A missing bone is only logged; nothing is stopped or replaced.
    if (!skeletonAnimation->BoneAt(targetBoneName)) foundation::LogWarning("Target bone not found");
}

void MatchResultBackgroundFitter::OnEnable() {
    // An aspect of 0.75 exceeds 0.5625 and takes the stage scale, while 0.46 keeps 1. The 9.0
    // matters: 9 / 16 in integers is 0, and every screen would pass the test.
    const double scale = Screen::Aspect() > 9.0 / 16 ? PresenterUtility::CalcPresenterScale(0, 0).stage : 1;
    GetNode().rect.scale = {scale, scale};
}

void PlayerNameAutoScroll::OnStart() {
    constexpr int kLettersThatFit = 9;
    // Nine units are centred and stay still; ten start at the edge and scroll. The length is
    // measured only here, so the name has to be set before OnStart.
    const bool isLong = utf8::Units(mainText->Text()) > kLettersThatFit;
    mainText->style.align = isLong ? Align::Start : Align::Center;
    if (isLong) Scroll().Forget();
}

// Loops without an end of its own. boundaryTextEnd has to be negative and Speed and textPosBegin
// positive for the durations to come out positive: with -120, 40 and 80, the name leaves in 3
// seconds, jumps to 80, returns to 0 in 2 and rests for waitTime.
Task<> PlayerNameAutoScroll::Scroll() {
    Node& label = mainText->GetNode();
    while (true) {
        co_await Tween::MoveX(label, boundaryTextEnd, -boundaryTextEnd / Speed).Finished();
        label.rect.position.x = textPosBegin;
        co_await Tween::MoveX(label, 0, textPosBegin / Speed).Finished();
        co_await Seconds(waitTime);
    }
}

void HoldButtonComponent::OnFrame(double seconds) {
    if (!isPressed_) return;
    hasHoldDuration_ += seconds;
    fillSprite->amount = hasHoldDuration_ / holdDuration;
    if (hasHoldDuration_ < holdDuration) return;
    // Also clears the press through ResetPress, so holding on doesn't toggle again on the next
    // frame. Listeners of OnHoldClick find the new state already in place.
    SetEnabled(!isEnabled_);
    OnHoldClick.Raise();
}

void HoldButtonComponent::OnRelease(Touch&) {
    constexpr double kSecondsOfATap = 0.5;
    // A completed hold has already cleared isPressed_ and set the duration to 0; without the first
    // test it would pass for a tap and bring up the hint. A hold given up after 0.5 seconds or
    // more gets no hint.
    if (isPressed_ && hasHoldDuration_ < kSecondsOfATap)
        ui::Toast(ui::ToastKey::HoldButtonHint, {ui::NumberText(std::llround(holdDuration))}, 1);
    ResetPress();
}

// Changes the look without raising OnHoldClick, and drops a press that is under way.
void HoldButtonComponent::SetEnabled(bool isEnabled) {
    isEnabled_ = isEnabled;
    buttonSprite->style = isEnabled_ ? enabledSprite : disabledSprite;
    if (isTextChangable) buttonText->SetKey(isEnabled_ ? enabledText : disabledText);
    ResetPress();
}

void HoldButtonComponent::ResetPress() {
    isPressed_ = false;
    hasHoldDuration_ = 0;
    // Empties the fill at once, so a press given up early leaves no partial bar.
    fillSprite->amount = 0;
}

}  // namespace hosted
