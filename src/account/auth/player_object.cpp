#include "account/auth/player_object.h"

#include "account/auth/lenient_reader.h"
#include "account/progress/xp_system_manager.h"
#include "account/user/user_model_container.h"
#include "engine/device/store.h"
#include "foundation/application/application_meta_data.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"

namespace account {

using namespace foundation;
using engine::Json;

namespace {

std::string IdOf(const Json& player) {
    std::string id = player.IsMap() ? LenientReader{player}.Text("id") : "";
    if (id.empty()) throw engine::JsonError("this is no player");
    return id;
}

int YesOrNo(bool yes) { return yes ? 1 : -1; }

void HandOutWallet(const Json& wallet) {
    if (wallet.IsNull()) return;
    try {
        auto holdings = engine::FromJson<inventory::WalletDataGetterResponse>(wallet);
        ServiceLocator::Find<inventory::WalletDataGetterRequestService>().PropagateResponse(holdings);
    } catch (const std::exception& e) {
        LogWarning(std::string("the player's wallet can't be read: ") + e.what());
    }
}

}  // namespace

void AuthDataResponseDeserializer::CacheData(const Json& player) {
    const LenientReader read{player}, credentials = read.In("credentials");
    const std::string id = IdOf(player);
    // A game that is killed halfway must not come back with one account's name and another's password.
    const bool anotherAccount = id != Data<ID>();
    if (anotherAccount) {
        SetData<PasswordToken>("");
        engine::Secrets::Flush();
    }
    SetData<UUID>(read.Text("uuid"));
    SetData<UserName>(read.Text("username"));
    SetData<MobileNumber>(read.Text("mobile_number"));
    SetData<SyncedMobile>(read.Text("mobile_number"));
    SetData<ID>(id);
    SetData<ZolvaneID>(read.Text("zolvane_id"));
    if (!player.Has("cohort"))
        engine::error_log("Cohort Check for user: " + id + "\ndata does NOT contain key \"cohort\"\n");
    SetData<CohortName>(read.In("cohort").Text("name", "NaN"));
    SetData<SessionNumber>(read.Int("session_number", -1));
    if (std::string app = read.Text("app_id"); !app.empty()) SetData<GameAppId>(app);
    if (anotherAccount) engine::Preferences::Flush();
    if (!credentials.from.IsMap()) return;
    const bool newPassword = credentials.Text("token") != Data<PasswordToken>();
    SetData<AccessToken>(credentials.Text("access"));
    SetData<RefreshToken>(credentials.Text("refresh"));
    SetData<JwtToken>(credentials.Text("jwt"));
    SetData<PasswordToken>(credentials.Text("token"));
    if (newPassword) engine::Secrets::Flush();  // the server may not take the old one again
}

void PlayerStatsResponseDeserializer::CacheData(const Json& player) {
    const LenientReader read{player};
    const int wins[] = {read.Int("vavuz_wins"), read.Int("city_wins")};
    SetData<CupCount>(read.Int("cup"));
    SetData<PlayerWinsAsVavuz>(wins[0]);
    SetData<PlayerWinsAsCity>(wins[1]);
    SetData<TotalPlayedGamesCount>(wins[0] + wins[1] + read.Int("vavuz_loses") + read.Int("city_loses"));
    SetData<LevelCount>(0);
    SetData<IsSearchable>(read.Text("is_searchable"));
    SetData<SyncedEmail>(read.Text("email"));
}

void PlayerDisplayInfoResponseDeserializer::CacheData(const Json& player) {
    const LenientReader read{player};
    SetData<AvatarID>(read.In("avatar").Text("current"));
    SetData<ProfileName>(read.Text("profile_name"));
    SetData<InstallDate>(read.Int("created_time"));
}

void ProfileResponseDeserializer::CacheData(const Json& player) {
    const LenientReader read{player};
    AuthDataResponseDeserializer::CacheData(player);
    PlayerStatsResponseDeserializer::CacheData(player);
    PlayerDisplayInfoResponseDeserializer::CacheData(player);
    SetData<IsUserOnTrialMode>(YesOrNo(read.Text("mode") == "trial"));
    SetData<IsLiveLoggingActive>(YesOrNo(read.Bool("live_logging")));
    SetData<AgeClassificationCode>(read.Int("age_range"));
    SetData<AdsCount>(read.Int("ads_count"));
    SetData<JoinedDate>(read.Text("date_joined"));
    HandOutWallet(player["wallet"]);
    ServiceLocator::Find<XpSystemManager>().thisPlayersXp = read.Int("maturity");
    ServiceLocator::Find<UserModelInitializerService>().Initialize(GenerateUserModel(player));
}

void FromJsonValue(const Json& from, SingleUserDataResponseData&) {
    if (IdOf(from) != Data<ID>()) throw engine::JsonError("another player has signed in");
    ProfileResponseDeserializer::CacheData(from);
}

void ForgetPlayer() {
    Raise(AccountIsLeaving());
    auto& data = ServiceLocator::Find<DataManager>();
    using enum DataFieldCategory;
    for (auto category : {CoreAuth, Profile, Flags, Match, Social, Group})
        data.ResetCategory(category);
    ServiceLocator::Find<ApplicationMetaDataContainer>().SaveIdentity();
    ServiceLocator::Find<XpSystemManager>().thisPlayersXp.reset();
    ServiceLocator::Find<inventory::WalletInitializerService>().InitializeCurrencies({});
    ServiceLocator::Find<UserModelInitializerService>().Initialize({});
}

void ReplacePlayer(const Json& player) {
    IdOf(player);  // or else the present one stays
    ForgetPlayer();
    ProfileResponseDeserializer::CacheData(player);
}

}  // namespace account
