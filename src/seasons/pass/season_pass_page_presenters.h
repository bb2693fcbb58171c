#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"
#include "foundation/services/state_service.h"
#include "seasons/pass/model/season_pass_model.h"

/// Decide when the season's popups open. Pictures are downloaded first, behind the loading overlay.
namespace seasons {

struct OpenSeasonPassEndNoticePage : foundation::GameEvent {};

/// Queues the introduction once a season, but not before a new player's first match.
class SeasonPassIntroPagePresenter final : public engine::Object, public foundation::Service {
public:
    engine::Task<> TryShowIntroPage();
};

class SeasonPassEndNoticePagePresenter final : public engine::Object, public foundation::Service {
public:
    SeasonPassEndNoticePagePresenter();

private:
    engine::Task<> Show();
};

class SeasonPassMainPagePresenter final : public foundation::StateService<SeasonPassMainPagePresenter> {
public:
    /// Does nothing while the page is open. After the season's end it loads the next one first, and opens only if the
    /// player still waits for it.
    void Setup();
    /// Instead of selling for a season that has ended: closes its pages, and opens the next season's.
    void OpenAnew();

private:
    engine::Task<> Open();
};

struct SeasonPassTicketOfferPagePresenter {
    static void Setup();
};

struct SeasonPassSubscribePagePresenter {
    static void Setup(SubscriptionType plan);
};

}  // namespace seasons
