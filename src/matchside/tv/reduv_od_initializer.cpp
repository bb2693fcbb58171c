/*
 * Owns the presenter of the live-match list for as long as a home scene lasts, and reopens the
 * list when the flag left by watching asks for it.
 */
#include "matchside/tv/reduv_od_initializer.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/settings/restriction_service.h"
#include "matchside/tv/reduv_od_presenter.h"

using namespace foundation;

namespace matchside {

ReduvOdInitializer::ReduvOdInitializer() {
    Listen<MetaSceneWasLoaded>(this, &ReduvOdInitializer::SetUp);
    Listen<MainMenuLoaded_GameStartupEvent>(this, [this] { ReopenAfterWatching().Forget(); });
}

ReduvOdInitializer::~ReduvOdInitializer() = default;

void ReduvOdInitializer::SetUp() {
    // Dropped before the restriction check, so a restricted player doesn't keep the presenter of
    // the former scene.
    presenter_.reset();
    auto* restriction = ServiceLocator::TryFind<RestrictionService>();
    if (restriction && restriction->IsRestricted()) return;
    presenter_ = engine::Make<ReduvOdPresenter>();
    presenter_->Initialize();
}

engine::Task<> ReduvOdInitializer::ReopenAfterWatching() {
    co_await engine::NextFrame();
    // The flag is cleared only if there is a presenter to act on it.
    if (presenter_ && std::exchange(FlagsHolder::Get().MustOpenReduvOdOnMeta, false)) presenter_->ReopenFromSpectate();
}

}  // namespace matchside
