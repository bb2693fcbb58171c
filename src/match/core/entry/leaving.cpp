#include "match/core/entry/leaving.h"

#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/transport/registry/presenter_registry.h"

using namespace foundation;

namespace match {

void MetaNavigator::NavigateToMeta() {
    PostMatchWindow::Reset();
    InMatchReconnect::GiveUp();
    Raise(LeavingMatch());
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToMeta(false);
}

void MatchDataCleaner::CleanMatch() {
    SetData<IsInGameShopPurchaseResultSuccessful>(false);
    SetData<InGamePurchasedShopPackageItemIdentifier>("");
    SetData<ClientGuid>("");
    SetData<RiziMatchId>("");
    SetData<IsRejoining>(false);
    SetData<IsServerAuthoritativeSpectator>(false);
    SpectatorJoinSnapshotState::Reset();
    SetData<InGameShopPerGameplayCachedResponseData>(engine::Json());
    PresenterRegistry::Clear();
}

}  // namespace match
