#include "ui/links/deep_link_manager.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "net/http/server_connection.h"
#include "ui/links/redirect_gate.h"
#include "ui/popups/popup_message.h"

namespace ui {

using namespace foundation;
using enum DeepLinkType;

namespace {

constexpr std::size_t kMaxLobbyIdDigits = 9;  // so that it fits an int

bool IsPayPageReturn(DeepLinkType type) { return type == ZarinpalShop || type == FallbackMarket; }

bool IsInLobby() { return FlagsHolder::Get().IsMainMenuLoaded && !Data<LastFriendlyLobbyID>().empty(); }

std::string FirstValue(const DeepLink& link) { return link.parameters.empty() ? "" : link.parameters[0].second; }

template <class Field> bool StoreValue(const DeepLink& link) {
    if (FirstValue(link).empty()) return false;
    SetData<Field>(FirstValue(link));
    return true;
}

bool HandleLobbyDeepLink(const DeepLink& link) {
    const std::string id = FirstValue(link);
    return engine::IsDigits(id) && id.size() <= kMaxLobbyIdDigits && StoreValue<OpenedUsingLobbyDeepLink>(link);
}

/// At once, since a newcomer may leave before signing up.
engine::Task<> KeepReferralCode(DeepLink link) {
    while (!ServiceLocator::TryFind<DataManager>())
        co_await engine::NextFrame();
    StoreValue<OpenedUsingReferralDeepLink>(link);
}

/// The home page may have redeemed the code by now.
bool IsStillToRedeem(const DeepLink& link) {
    return !FirstValue(link).empty() && Data<OpenedUsingReferralDeepLink>() == FirstValue(link);
}

template <class SecretKey, class Success, class Failure> bool HandlePaymentReturn(const DeepLink& link) {
    if (Data<SecretKey>().empty() || link.Value("id") != Data<SecretKey>()) return false;
    const std::string status = engine::Lower(link.Value("purchase"));
    if (status != "ok" && status != "nok") return false;
    SetData<SecretKey>("");  // a return counts once
    if (status == "ok") Raise(Success());
    if (status == "nok") Raise(Failure());
    return true;
}

/// Does what belongs to the link whoever serves it. False for one that is to be ignored.
bool Accept(const DeepLink& link) {
    switch (link.type) {
    case JoinLobby: return HandleLobbyDeepLink(link);
    case Referral: return IsStillToRedeem(link);
    case JoinSpectator: return StoreValue<OpenedUsingSpectatorDeepLink>(link);
    case ZarinpalShop:
        return HandlePaymentReturn<ZarinPalSecretKey, ZarinPalPurchaseSuccessEvent, ZarinPalPurchaseFailedEvent>(link);
    case FallbackMarket:
        return HandlePaymentReturn<FallbackMarketSecretKey, FallbackMarketPurchaseSuccessEvent,
                                   FallbackMarketPurchaseFailureEvent>(link);
    default: return false;
    }
}

}  // namespace

DeepLinkManager::DeepLinkManager() {
    engine::Device::linkOpened.Add(this, &DeepLinkManager::OnLinkOpened);
    engine::World::Get().sceneUnloaded.Add(this, [this](const std::string& scene) {
        if (scene != "Meta") return;
        waiting_.erase(JoinLobby);
        waiting_.erase(JoinSpectator);
    });
}

std::string DeepLinkManager::GenerateDeepLinkUrl(DeepLinkType type, DeepLink::Parameters linkParams) const {
    const std::string server = ServiceLocator::Find<net::ServerConnection>().GetBaseUrl();
    return server + std::string(DeepLink::kSharePath) + DeepLink{type, std::move(linkParams)}.Text();
}

void DeepLinkManager::JoinLobbyFromNotification(int lobbyId) {
    LogInfo("[DeepLinkManager]: joining lobby from a notification: {}", lobbyId);
    Enqueue({JoinLobby, {{"id", std::to_string(lobbyId)}}});
}

void DeepLinkManager::ShowAlreadyInLobby() {
    Popup_Message::Show({.Title = engine::Texts::Get("links.in_lobby.title"),
                         .Content = engine::Texts::Get("links.in_lobby.message"),
                         .ConfirmButtonTitle = engine::Texts::Get("links.in_lobby.confirm"),
                         .ConfirmButtonAction = [] {}});
}

/// The link itself is never logged: it may hold the key of a purchase.
void DeepLinkManager::OnLinkOpened(std::string url) {
    auto link = DeepLink::Parse(std::move(url));
    if (!link) return LogWarning("[DeepLinkManager]: a link of an unknown kind is ignored");
    Enqueue(std::move(*link));
}

void DeepLinkManager::Enqueue(DeepLink link) {
    const DeepLinkType type = link.type;
    if (type == JoinLobby && IsInLobby()) return ShowAlreadyInLobby();
    if (type == Referral) KeepReferralCode(link).Forget();
    const bool isFirstOfItsType = waiting_.insert_or_assign(type, std::move(link)).second;
    if (isFirstOfItsType) FollowWhenReady(type).Forget();
}

engine::Task<> DeepLinkManager::FollowWhenReady(DeepLinkType type) {
    while (!ServiceLocator::TryFind<DataManager>())  // the link that starts the game comes first
        co_await engine::NextFrame();
    if (!IsPayPageReturn(type)) co_await RedirectGate::Get().WaitUntilOpen();
    while (!FlagsHolder::Get().IsMainMenuLoaded)
        co_await engine::NextFrame();
    const auto waiting = waiting_.extract(type);
    if (waiting.empty()) co_return;
    const DeepLink& link = waiting.mapped();
    const bool isAccepted = Accept(link);
    LogInfo("[DeepLinkManager]: {}{}", engine::EnumName(type), isAccepted ? " link opened" : " link ignored");
    const Handler handler = handlers_[type];
    if (isAccepted) handler(link);
}

}  // namespace ui
