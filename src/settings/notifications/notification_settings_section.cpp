/*
 * Draws the notification block of the settings popup and passes the player's flips on to
 * NotificationSettings. The service answers with Changed, on which Refresh reads all the state
 * again and redraws the switches, the summary and the warnings. Edits are sent when the game loses
 * focus or the section is disabled. Opening and closing runs on one number, openAmount_, from 0
 * for closed to 1 for open.
 */
#include "settings/notifications/notification_settings_section.h"

#include "engine/app/app.h"
#include "engine/motion/tween.h"
#include "engine/view/canvas.h"
#include "foundation/application/look_again.h"

namespace settings {

using namespace engine;
using Section = NotificationSettingsSection;

const TypeOf<NotificationCategoryRow> NotificationCategoryRow::type{
    "Features.Settings.NotificationCategoryRow", {Field("category", &NotificationCategoryRow::category)}};

const TypeOf<NotificationSettingsSection> NotificationSettingsSection::type{
    "Features.Settings.NotificationSettingsSection",
    {Field("mainToggle", &Section::mainToggle), Field("titleText", &Section::titleText),
     Field("summaryText", &Section::summaryText), Field("customBadge", &Section::customBadge),
     Field("chevron", &Section::chevron), Field("details", &Section::details),
     Field("detailsContent", &Section::detailsContent), Field("osPermissionWarning", &Section::osPermissionWarning),
     Field("loadFailed", &Section::loadFailed), Operation("OnExpandClicked", &Section::OnExpandClicked),
     Operation("OnRetryClicked", &Section::OnRetryClicked),
     Operation("OnOpenOsSettingsClicked", &Section::OnOpenOsSettingsClicked)}};

namespace {

constexpr double DisabledAlpha = 0.5;
constexpr double kCustomBadgeGap = 12;
constexpr double kOpenChevronAngle = 180;

// Usable and dimmed are separate because a switch that is being sent is locked while its value is
// known; only an unknown value is dimmed.
struct SwitchLook {
    bool on, usable, dimmed;
};

void ShowSwitch(Toggle& toggle, SwitchLook look) {
    toggle.SetSilently(look.on);
    auto& group = toggle.GetNode().FindOrAdd<CanvasGroup>();
    group.interactable = look.usable;
    group.alpha = look.dimmed ? DisabledAlpha : 1;
}

}  // namespace

void NotificationCategoryRow::OnCreate() {
    GetNode().At("Text").Find<Label>()->SetText(NotificationSummary::ShortName(category));
    GetNode().Find<Toggle>()->changed.Add(this, [this](bool on) { NotificationSettings::Get().Set(category, on); });
}

void NotificationCategoryRow::Show() {
    const auto& wanted = NotificationSettings::Get();
    // The reminders row is never unknown, as its value does not come from the server.
    const bool isUnknown = PushSettings::IsPush(category) && wanted.PushLoad() != PushSettingsLoad::Loaded;
    ShowSwitch(*GetNode().Find<Toggle>(),
               {.on = wanted.IsOn(category), .usable = wanted.CanChange(category), .dimmed = isUnknown});
}

void NotificationSettingsSection::OnCreate() {
    mainToggle->changed.Add(this, [](bool on) { NotificationSettings::Get().SetAll(on); });
    // Runs both when focus is lost and when it returns. The refresh on return picks up a
    // notification permission that was changed in the system settings meanwhile.
    App::focused.Add(this, [this](bool isFocused) {
        if (!isFocused && GetNode().Active())
            NotificationSettings::Get().SavePending().Forget();  // it may never return
        Refresh();
    });
}

void NotificationSettingsSection::OnEnable() {
    NotificationSettings::Get().Changed.Add(&WhileEnabled(), [this] { Refresh(); });
    // Retries only after a failure, so values that are already loaded are not fetched again.
    foundation::Listen<foundation::LookAgain>(&WhileEnabled(), [this] {
        if (NotificationSettings::Get().PushLoad() == PushSettingsLoad::Failed) OnRetryClicked();
    });
}

void NotificationSettingsSection::OnDisable() {
    Tween::Kill(*this, true);
    // At shutdown the locator or the service may already be gone, and then there is nothing to
    // save to.
    auto* wanted =
        foundation::ServiceLocator::IsInited() ? foundation::ServiceLocator::TryFind<NotificationSettings>() : nullptr;
    if (!wanted) return;
    // Must come before SavePending, which raises Changed and would otherwise refresh a section
    // that is being disabled.
    wanted->Changed.Remove(&WhileEnabled());
    wanted->SavePending().Forget();
}

// Closes without animation and draws what is known now; the load then redraws through Changed when
// it starts and when it ends.
void NotificationSettingsSection::Setup() {
    SetExpanded(false, 0);
    Refresh();
    NotificationSettings::Get().LoadPush().Forget();
}

void NotificationSettingsSection::Refresh() {
    const auto& wanted = NotificationSettings::Get();
    const bool isLoaded = wanted.PushLoad() == PushSettingsLoad::Loaded;
    const bool hasFailed = wanted.PushLoad() == PushSettingsLoad::Failed;
    const int countOn = NotificationSummary::CountOn(wanted.Push(), wanted.RemindersOn());

    // On as soon as one switch is on, so with 2 of 6 on, a flip turns everything off. It is locked
    // while anything is being sent, because SetAll would skip those switches.
    ShowSwitch(*mainToggle, {.on = countOn > 0, .usable = isLoaded && !wanted.AnyPushSending(), .dimmed = !isLoaded});
    for (auto* row : details->FindAll<NotificationCategoryRow>())
        row->Show();
    if (isLoaded)
        summaryText->SetText(NotificationSummary::Text(wanted.Push(), wanted.RemindersOn()));
    else
        summaryText->SetKey(hasFailed ? "notifications.load_failed" : "notifications.loading");

    // Shown only for a mixture, that is for 1 to 5 of the six switches on.
    customBadge->SetActive(isLoaded && countOn > 0 && countOn < NotificationSummary::kRowCount);
    const Rect& title = titleText->GetNode().rect;
    // Puts the badge to the left of the title's text, measured from the title's x. With x 300, a
    // text 120 wide and a box 200 wide, that is 300 - 120 - 12 = 168; the box's width is the limit
    // for a longer text.
    customBadge->rect.position.x =
        title.position.x - std::min(titleText->PreferredWidth(), title.Size().x) - kCustomBadgeGap;
    loadFailed->SetActive(hasFailed);
    osPermissionWarning->SetActive(!NotificationOsPermission::IsAllowed());
    // Measures the details again, since the changes above may have altered their height.
    SetOpenAmount(openAmount_);
}

void NotificationSettingsSection::SetExpanded(bool expanded, double seconds) {
    expanded_ = expanded;
    // The running tween has to stop before a new one starts from the current openAmount_, so a
    // click halfway reverses the movement without a jump.
    Tween::Kill(*this);
    const double target = expanded ? 1 : 0;
    if (seconds <= 0) return SetOpenAmount(target);
    Tween::Number(*this, openAmount_, target, seconds, [this](double amount) { SetOpenAmount(amount); })
        .SetEase(expanded ? Ease::OutCubic : Ease::InOutCubic)
        .SetRealTime();
}

// The details are activated before they are measured. At 0.5, content 400 high gives a preferred
// height of 200, half opacity and a chevron turned by 90 degrees; at 0 the layout work is skipped.
void NotificationSettingsSection::SetOpenAmount(double amount) {
    openAmount_ = amount;
    chevron->rect.rotation = kOpenChevronAngle * amount;
    details->SetActive(amount > 0);
    if (amount <= 0) return;
    Layout::Rebuild(*detailsContent);
    details->FindOrAdd<LayoutElement>().preferred.y = detailsContent->rect.Size().y * amount;
    details->FindOrAdd<CanvasGroup>().alpha = amount;
}

}  // namespace settings
