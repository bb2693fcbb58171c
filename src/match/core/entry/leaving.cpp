/*
 * Takes the player from the match's scene to the home screen, and forgets the match's data.
 * `NavigateToMetaWithoutLink` prepares a toast and then goes through `NavigateToMeta`, which notes
 * the scene being left, winds up the match's states and requests the change. `CleanMatch` is a
 * separate step that neither of them calls directly. The time left to talk after a match is
 * reckoned here too.
 */
#include "match/core/entry/leaving.h"

#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/utility.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/transport/registry/presenter_registry.h"
#include "seasons/pass/season_pass_currency_meta_presenter.h"
#include "ui/toasts/toasts.h"

using namespace foundation;

namespace match {
namespace {
constexpr int kLinkLostToastSeconds = 7;

// A reference instead of a flag: it turns empty when the scene's root is gone, so nobody needs to
// reset it.
engine::Ref<engine::Node> sceneBeingLeft;

}  // namespace

void PostMatchWindow::Reset() {
    Get().IsEnded = false;
    Get().matchOverAt_ = DateTime::max();
}

void PostMatchWindow::NoteMatchWasOver(DateTime moment) { Get().matchOverAt_ = std::min(Get().matchOverAt_, moment); }

double PostMatchWindow::SecondsLeft() {
    const DateTime now = Utility::GetDateTimeUtc();
    // A match noted as over 100 seconds ago leaves 200 of the 300; after 400 seconds the result is
    // 0. While nothing is noted, `matchOverAt_` is the maximum, so `min` yields `now` and the full
    // 300 remain.
    const std::chrono::duration<double> since = now - std::min(now, Get().matchOverAt_);
    return std::max(0.0, kSeconds - since.count());
}

bool MetaNavigator::IsLeaving() { return bool(sceneBeingLeft); }

void MetaNavigator::NavigateToMetaWithoutLink() {
    if (IsLeaving()) return;
    if (SpectatorReadOnlyGuard::IsSpectatorSession()) FlagsHolder::Get().MustOpenReduvOdOnMeta = true;
    if (auto* toasts = ServiceLocator::TryFind<ui::ToastController>())
        toasts->FireToast(engine::Texts::Get("match.link_lost"), kLinkLostToastSeconds, ui::TriggerPlace::MetaLoaded);
    NavigateToMeta();
}

void MetaNavigator::NavigateToMeta() {
    // Set first, so that whoever reacts to the steps below already finds `IsLeaving()` true.
    sceneBeingLeft = &engine::World::Get().Root();
    PostMatchWindow::Reset();
    InMatchReconnect::GiveUp();
    seasons::SeasonPassPostMatchRefresher::Refresh();
    Raise(LeavingMatch());
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToMeta(false);
}

void MatchDataCleaner::CleanMatch() {
    SetData<IsInGameShopPurchaseResultSuccessful>(false);
    SetData<InGamePurchasedShopPackageItemIdentifier>("");
    SetData<ClientGuid>("");
    SetData<RiziMatchId>("");
    SetData<IsRejoining>(false);
    // From here on `IsSpectatorSession()` is false, so whatever depends on it must be asked before
    // the cleaning.
    SetData<IsServerAuthoritativeSpectator>(false);
    SpectatorJoinSnapshotState::Reset();
    SetData<InGameShopPerGameplayCachedResponseData>(engine::Json());
    PresenterRegistry::Clear();
}

}  // namespace match
