#pragma once
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "engine/view/toggle.h"
#include "settings/notifications/notification_settings.h"

namespace settings {

/// The switch of one category.
class NotificationCategoryRow final : public engine::Component {
public:
    static const engine::TypeOf<NotificationCategoryRow> type;
    void OnCreate() override;
    void Show();

private:
    NotificationCategory category = NotificationCategory::DirectChat;
};

/// The block of the settings popup with the notification switches. It sends the last edits when it is hidden.
class NotificationSettingsSection final : public engine::Component {
public:
    static const engine::TypeOf<NotificationSettingsSection> type;
    static constexpr double ExpandDuration = 0.28;

    void Setup();
    void Refresh();
    /// Opens or closes the details within so many seconds.
    void SetExpanded(bool expanded, double seconds);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnExpandClicked() { SetExpanded(!expanded_, ExpandDuration); }
    void OnRetryClicked() { NotificationSettings::Get().LoadPush().Forget(); }
    void OnOpenOsSettingsClicked() { NotificationOsPermission::OpenSettings(); }
    void SetOpenAmount(double amount);

    engine::Ref<engine::Toggle> mainToggle;
    engine::Ref<engine::Label> titleText, summaryText;
    engine::Ref<engine::Node> customBadge, chevron, details, detailsContent, osPermissionWarning, loadFailed;
    bool expanded_ = false;
    double openAmount_ = 0;
};

}  // namespace settings
