#include "matchside/tv/reduv_od_presenter.h"

#include "engine/device/texts.h"
#include "matchside/tv/reduv_od_ports.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"
#include "ui/home/home_board.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"

using engine::Task;
using foundation::ServiceLocator;

namespace matchside {
namespace {

Task<Rejection> UnderOverlay(Task<Rejection> work) {
    ui::Loading loading(engine::Texts::Get("busy.match"));
    co_return co_await work;
}

void ShowError(const std::string& message) {
    ui::Popup_Message::Show(
        {.Title = engine::Texts::Get("tv.error.title"), .Content = message, .Kind = ui::DialogKind::Error});
}

}  // namespace

void ReduvOdPresenter::Initialize() {
    if (!ReduvOdVipRemoteConfigCache::IsActive(false)) return;
    ServiceLocator::Find<ui::HomeBoard>().Show({.name = "ReduvOdBtn",
                                                .picture = "television",
                                                .text = "@tv.title",
                                                .side = ui::HomeIcon::Side::Left,
                                                .action = {this, &ReduvOdPresenter::OpenPopup}});
}

void ReduvOdPresenter::OpenPopup() {
    if (view_) return view_->Close({}, ui::BasePopup::kCloseDelay);
    if (!isConnecting_) ConnectAndShow().Forget();
}

Task<> ReduvOdPresenter::ConnectAndShow() {
    isConnecting_ = true;
    const Rejection failure = co_await UnderOverlay(ServiceLocator::Find<ReduvOdGameServerGate>().EnsureConnected());
    isConnecting_ = false;
    if (failure) co_return ShowError(*failure);
    ReduvOdListSnapshot::Get().Clear();
    ShowPopup();
}

void ReduvOdPresenter::ReopenFromSpectate() {
    if (!view_ && !isConnecting_) ShowPopup();
}

void ReduvOdPresenter::ShowPopup() {
    view_ = foundation::Popups().OpenPopup<ReduvOdPopupView>();
    if (!view_) return;
    view_->watchClicked.Add(this, [this](std::string matchGuid) { OnWatch(matchGuid).Forget(); });
    view_->BuildTabs(LocalReduvOdCategoriesProvider::GetCategories(), ReduvOdListSnapshot::Get());
    ReduvOdListSnapshot::Get().Clear();
}

Task<> ReduvOdPresenter::OnWatch(std::string matchGuid) {
    if (std::exchange(isJoining_, true)) co_return;
    view_->SaveSnapshot(ReduvOdListSnapshot::Get());
    const Rejection rejection = co_await UnderOverlay(ServiceLocator::Find<ReduvOdSpectatorJoiner>().Join(matchGuid));
    isJoining_ = false;
    if (!rejection) co_return;
    ReduvOdListSnapshot::Get().Clear();
    ShowError(*rejection);
}

}  // namespace matchside
