#pragma once
#include "match/live/sponsor/sponsorship_view.h"
#include "match/seats/table/player_info_presenter.h"

namespace match {

/// Starts the sponsors' pictures each time the players are seated. A restricted build shows none.
class SponsorshipPresenter final : public engine::Object {
public:
    SponsorshipPresenter();
    void Present();

private:
    engine::Task<> FetchAndShow();
    SponsorshipView& GetOrCreateView();

    Needs<MatchScreen> screen_;
    Needs<PlayerInfoPresenter> players_;
    engine::Ref<SponsorshipView> view_;
};

}  // namespace match
