#pragma once
#include "engine/kernel/type.h"
#include "social/clans/model/records.h"

namespace social::clans {

class ClanActionPresenter;
class ClanNotificationPresentation;
class ClanTagManagementPresenter;
class ClanTagStateSectionPresenter;

/// The page of a clan's member: the clan's profile, the state of its tag, and its history.
class ClanMainPagePresenter final : public engine::Component {
public:
    static const engine::TypeOf<ClanMainPagePresenter> type;
    void OnCreate() override;
    /// Shows what the containers hold.
    void Setup();

private:
    void Propagate(const ClanMainData& data);
    void RefreshClan();
    void OpenEditClanPopup();

    engine::Ref<engine::Node> profile;
    engine::Ref<engine::Node> settingsButton;  // these three are the leader's
    engine::Ref<engine::Node> tagButton;
    engine::Ref<engine::Node> submitTagButton;  // in the place of a missing tag
    engine::Ref<ClanNotificationPresentation> notificationPresentation;
    engine::Ref<ClanTagStateSectionPresenter> tagStateSectionPresenter;
    engine::Ref<ClanActionPresenter> actionPresenter;
};

}  // namespace social::clans
