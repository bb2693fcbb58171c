#include "account/auth/player_object.h"

#include "account/auth/player_record.h"
#include "account/progress/xp_system_manager.h"
#include "account/user/user_model_container.h"
#include "engine/device/store.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"

namespace account {

using namespace foundation;
using engine::Json;

namespace {

std::string IdOf(const Json& player) {
    std::string id = PlayerRecord::Read(player).Id;
    if (id.empty()) throw engine::JsonError("this is no player");
    return id;
}

/// What opens the account stays, unless the server sends a text in its place.
template <class Field> void UpdateCredential(const Json& value) {
    if (value.IsString() && !value.String().empty()) SetData<Field>(value.String());
}

void ClearCredentials() {
    SetData<AccessToken>("");
    SetData<RefreshToken>("");
    SetData<JwtToken>("");
    SetData<PasswordToken>("");
    SetData<LastSignIn>("");
    engine::Secrets::Flush();
    SetData<UserName>("");  // only now: the preferences may be written at any moment
}

void StoreCredentials(const Json& credentials) {
    const std::string oldPassword = Data<PasswordToken>();
    UpdateCredential<AccessToken>(credentials["access"]);
    UpdateCredential<RefreshToken>(credentials["refresh"]);
    UpdateCredential<JwtToken>(credentials["jwt"]);
    UpdateCredential<PasswordToken>(credentials["token"]);
    if (Data<PasswordToken>() != oldPassword) engine::Secrets::Flush();  // the server may not take the old one again
}

int YesOrNo(bool yes) { return yes ? 1 : -1; }

void StoreWallet(const Json& wallet) {
    if (wallet.IsNull()) return;
    try {
        auto holdings = engine::FromJson<inventory::WalletDataGetterResponse>(wallet);
        ServiceLocator::Find<inventory::WalletDataGetterRequestService>().PropagateResponse(holdings);
    } catch (const std::exception& e) {
        LogWarning("the player's wallet can't be read: {}", e.what());
    }
}

}  // namespace

void AuthDataResponseDeserializer::CacheData(const Json& player) {
    const auto record = PlayerRecord::Read(player);
    const std::string id = IdOf(player);
    // A game that is killed halfway must not come back with one account's name and another's password.
    const bool anotherAccount = id != Data<ID>();
    const std::string oldName = Data<UserName>();
    if (anotherAccount) ClearCredentials();
    SetData<UUID>(record.Uuid);
    UpdateCredential<UserName>(player["username"]);
    SetData<MobileNumber>(record.MobileNumber);
    SetData<SyncedMobile>(record.MobileNumber);
    SetData<ID>(id);
    SetData<ZolvaneID>(record.ZolvaneId);
    if (!player.Has("cohort"))
        engine::errorLog("Cohort Check for user: " + id + "\ndata does NOT contain key \"cohort\"\n");
    SetData<CohortName>(record.CohortName);
    SetData<SessionNumber>(record.SessionNumber);
    if (std::string app = record.AppId; !app.empty()) SetData<GameAppId>(app);
    if (anotherAccount || oldName != Data<UserName>()) engine::Preferences::Flush();
    if (player["credentials"].IsMap()) StoreCredentials(player["credentials"]);
}

void PlayerStatsResponseDeserializer::CacheData(const Json& player) {
    const auto record = PlayerRecord::Read(player);
    const int wins[] = {record.VavuzWins, record.CityWins};
    SetData<CupCount>(record.Cup);
    SetData<PlayerWinsAsVavuz>(wins[0]);
    SetData<PlayerWinsAsCity>(wins[1]);
    SetData<TotalPlayedGamesCount>(wins[0] + wins[1] + record.VavuzLoses + record.CityLoses);
    SetData<LevelCount>(0);
    SetData<IsSearchable>(record.IsSearchable);
    SetData<SyncedEmail>(record.Email);
}

void PlayerDisplayInfoResponseDeserializer::CacheData(const Json& player) {
    const auto record = PlayerRecord::Read(player);
    SetData<AvatarID>(record.AvatarId);
    SetData<ProfileName>(record.ProfileName);
    SetData<InstallDate>(record.CreatedTime);
}

void ProfileResponseDeserializer::CacheData(const Json& player) {
    const auto record = PlayerRecord::Read(player);
    AuthDataResponseDeserializer::CacheData(player);
    PlayerStatsResponseDeserializer::CacheData(player);
    PlayerDisplayInfoResponseDeserializer::CacheData(player);
    SetData<IsUserOnTrialMode>(YesOrNo(record.Mode == "trial"));
    SetData<IsLiveLoggingActive>(YesOrNo(record.LiveLogging));
    SetData<AgeClassificationCode>(record.AgeRange);
    SetData<AdsCount>(record.AdsCount);
    SetData<JoinedDate>(record.DateJoined);
    StoreWallet(player["wallet"]);
    ServiceLocator::Find<XpSystemManager>().thisPlayersXp = engine::FromJson<PlayerXpData>(player);
    ServiceLocator::Find<UserModelInitializerService>().Initialize(GenerateUserModel(player));
}

void StoreOwnProfile(const Json& player) {
    if (IdOf(player) != Data<ID>()) throw engine::JsonError("another player has signed in");
    ProfileResponseDeserializer::CacheData(player);
}

void SingleUserDataResponseData::AfterRead(const Json& from) {
    StoreOwnProfile(from);
    ++ProfileChanges::Get().count;
}

void ForgetPlayer() { EndAccount(); }

void ReplacePlayer(const Json& player) {
    IdOf(player);  // or else the present one stays
    ForgetPlayer();
    ProfileResponseDeserializer::CacheData(player);
}

}  // namespace account
