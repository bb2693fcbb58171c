/*
 * Turns the server's JSON document into a CommonConfigDto with tables instead of one long
 * function. Each Reader in a table takes something out of a JSON object and writes it to the DTO.
 * GetCommonConfigsResponseData runs kDocument on the document's first element, then picks a row of
 * kEntries by the name of each item in "json_config", then a row of kServers for each item in
 * "servers". Readers run in order on one shared DTO, so a later one overwrites or extends what an
 * earlier one wrote. Each runs inside its own Guard, so one bad value doesn't cost the rest.
 */
#include <glib.h>

#include <set>

#include "app/config/common_config_data_collector.h"
#include "engine/kernel/callback.h"
#include "engine/kernel/strings.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/json_getters.h"

namespace app {

using engine::Json;
using namespace foundation::NodeJsonExtention;

namespace {

using D = CommonConfigDto;

// The type of the member picks the overload, so a table row needs just a key and a member. The
// target is a non-const reference, so a member of another type doesn't compile as such a row and
// needs a reader of its own.
void Get(const Json& from, const char* key, bool& to, bool missing) { to = GetBoolean(from, key, missing); }
void Get(const Json& from, const char* key, int& to, int missing) { to = GetInt(from, key, missing); }
void Get(const Json& from, const char* key, float& to, float missing) { to = GetFloat(from, key, missing); }
void Get(const Json& from, const char* key, std::string& to, const std::string& missing) {
    to = GetString(from, key, missing);
}

/// Reads one thing of an object.
struct Reader {
    /// A key, and what a missing one means.
    template <class M>
    Reader(const char* key, M D::* member, std::type_identity_t<M> missing = M())
        : read([=](const Json& from, D& to) { Get(from, key, to.*member, missing); }) {}
    /// Anything else.
    template <class F> requires std::is_invocable_v<F, const Json&, D&>
    Reader(F read) : read(read) {}
    // The closures made from a key hold the bare pointer, not a copy of the text. The key must
    // therefore live as long as the reader, as the string literals in the tables do.
    std::function<void(const Json&, D&)> read;
    // Looked at just in the walk over "json_config". Readers in kDocument and kServers get the
    // whole object whatever this says.
    bool beside = false;  // it reads from the entry itself, not from its "config"
};
using Readers = std::vector<Reader>;

/// A number. The member's own default stays when there is none.
template <class N> Reader Number(const char* key, N D::* member) { return {key, member, D().*member}; }
/// The same for one that the game can't go on with unless it is above zero, such as a timeout.
template <class N> Reader Positive(const char* key, N D::* member) {
    // A fresh D supplies the default at each read, so it stays defined in one place, the DTO. It
    // covers a missing key as well as a value that is zero or below: 0 and -5 both give the
    // default, 3 gives 3.
    return [=](const Json& from, D& to) {
        const N usual = D().*member;
        N sent = 0;
        Get(from, key, sent, usual);
        to.*member = sent > 0 ? sent : usual;
    };
}

/// The whole object, as it came or as text, or one that lies in it.
Reader Whole(Json D::* member) {
    // Anything but an object is replaced by an empty object rather than left null. Code that tests
    // the member with IsNull, as the advertisement steps do, thus sees that the entry was read
    // even if its content was of the wrong kind.
    return [=](const Json& from, D& to) { to.*member = from.IsMap() ? from : Json::Object(); };
}
Reader Text(std::string D::* member) {
    // Doesn't check the kind of value, so whoever parses the text later has to cope with a list or
    // a plain value too.
    return [=](const Json& from, D& to) { to.*member = from.Text(); };
}
Reader TextOf(const char* key, std::string D::* member) {
    // For a part that is carried as text and parsed where it is needed. The force update gate does
    // so with ForceUpdateLink and OverrideForceUpdate.
    return [=](const Json& from, D& to) { to.*member = GetJsonNode(from, key).Text(); };
}
Reader Beside(Reader reader) {
    // The reader came by value, so this marks a copy. It serves flags that stand next to "config"
    // in the entry, such as "is_active" of the advertisement entries.
    reader.beside = true;
    return reader;
}

/// Something of each item of a list. More joins what an earlier entry of the same name brought, List takes its place.
template <class T, class F> Reader More(const char* key, std::vector<T> D::* member, F pick) {
    // Starts from what is already in the member: two "startup_popups" entries with two and one
    // items give three popups.
    return [=](const Json& from, D& to) {
        std::vector<T> all = to.*member;
        for (auto& item : GetJsonArray(from, key).Items())
            all.push_back(pick(item));
        // Stored after the whole list has been picked. An item that throws halfway leaves the
        // member as it was, with no half of the new list in it.
        to.*member = std::move(all);
    };
}
template <class T, class F> Reader List(const char* key, std::vector<T> D::* member, F pick) {
    return [=](const Json& from, D& to) {
        // Starts empty, so two entries with two and one items leave one. An empty list in a later
        // entry clears the member.
        std::vector<T> all;
        for (auto& item : GetJsonArray(from, key).Items())
            all.push_back(pick(item));
        // As in More, the member changes after every item has been picked, or not at all.
        to.*member = std::move(all);
    };
}
// For lists whose items are kept as JSON, with all the keys the server sent.
Json Same(const Json& item) { return item; }
/// An item as the record T knows it, with what it lacks.
template <class T> Json As(const Json& item) { return engine::ToJson(engine::FromJson<T>(item)); }

// Works as a filter through As: a key that isn't a field here doesn't reach the SupportedMarkets
// text. A new key from the server has to be added both as a member and in FIELDS.
struct SupportedMarket {
    int id = 0;
    std::string name, uuid;
    FIELDS(kLenient, id, name, uuid)
};
// Filters the items of "social_media" in the same way, though the result stays a list of JSON
// items and isn't turned into one text.
struct SocialMediaModel {
    std::string name, url, image;
    FIELDS(kLenient, name, url, image)
};

/// For a server that names none. Its host is the build's, "clanChatHost" in configuration/server_connection.json; a
/// build without one has no such address.
std::string DefaultClanChatSocketUrl() {
    // Scheme, port and path are added below, so the build's file has to give the bare host.
    const std::string host = foundation::ConfigurationFile("server_connection").Get("clanChatHost", "");
    return host.empty() ? "" : "ws://" + host + ":3000/clan";
}

// Builds one popup for each item of "startup_popups". A place other than "main-menu", in whatever
// letter case, means Startup, and so does a missing one unless GetString gives that name by
// itself.
MessagePopupFromServer ReadPopup(const Json& from) {
    using Place = MessagePopupFromServerPlace;
    return {.title = GetString(from, "title"),
            .message = GetString(from, "message"),
            .confirmButtonText = GetString(from, "confirm-button-text", "باشه"),
            .shouldHaltGame = GetBoolean(from, "should-halt"),
            .place = engine::Lower(GetString(from, "place")) == "main-menu" ? Place::MainMenu : Place::Startup};
}

/// Members of the document itself.
const Readers kDocument{
    {"is_guest_mode_available", &D::IsGuestActive},
    {"app_name", &D::ServerConfAppName},
    {"game_package_name", &D::ServerConfPackageName},
    {"minimum_supported_bundle_version", &D::MinimumSupportedBundleVersion},
    {"last_bundle_version", &D::LastBundleVersion},
    Number("request_expiration_time", &D::ServerTimeout),
    {"server_time_zone", &D::ServerTimeZone},
    {"is_friendly_available", &D::IsFriendlyMatchAvailable},
    List("social_media", &D::SocialMedia, As<SocialMediaModel>),
    [](const Json& from, D& to) {
        // Collected as a JSON array first and stored as one text, the form in which it goes on to
        // the player's data. An item that throws leaves the earlier value in place.
        Json markets = Json::Array();
        for (auto& market : GetJsonArray(from, "supported_markets").Items())
            markets.Add(As<SupportedMarket>(market));
        to.SupportedMarkets = markets.Text();
    },
    [](const Json& from, D& to) {
        // Avatars are found among the currencies by name: "Gold_Avatar" counts because the name is
        // lowered before the search, "Gold" doesn't. What is kept is the id of the currency's
        // image, not of the currency.
        std::vector<std::string> ids;
        for (auto& currency : GetJsonArray(from, "currencies").Items())
            if (engine::Lower(GetString(currency, "name")).find("avatar") != std::string::npos)
                ids.push_back(GetString(GetJsonNode(currency, "image"), "id"));
        to.AvailableAvatarsIDs = std::move(ids);
    },
};

/// The entries of its list "json_config" by name: what is read of the config of each. Of two with one name the later
/// one counts.
const std::map<std::string, Readers> kEntries{
    // The build and the server
    {"game_is_available", {{"is_available", &D::IsGameAvailable, true}, {"reason", &D::MaintenanceReason}}},
    {"force_update_link", {TextOf("force_update", &D::ForceUpdateLink)}},
    {"override_force_update", {TextOf("override_force_update", &D::OverrideForceUpdate)}},
    {"change_log", {{"content", &D::UpdateMessage}}},
    {"update_popup",
     {[](const Json& from, D& to) { to.UpdatePopup = engine::FromJson<foundation::AppUpdatePopupConfig>(from); }}},
    {"startup_popups", {More("data", &D::MessagePopups, ReadPopup)}},
    {"meta_requests_interval", {Text(&D::MetaRequestsIntervalJsoned)}},
    {"googleplay_market",
     {[](const Json& from, D& to) { to.GoogleplayMarketType = GetString(from, "market") == "ZOVUV" ? 2 : 3; }}},
    {"fallback_market_config", {Whole(&D::FallbackMarketConfig)}},
    {"fallback_market_override", {Whole(&D::FallbackMarketFlags)}},

    // The account
    {"authentication_methods_config",
     {List("authentication_methods", &D::AuthenticationMethods,
           [](const Json& method) { return method.IsString() ? method.String() : method.Text(); })}},
    {"guest_messages",
     {{"create_guest_account_message", &D::CreateGuestAccountMessage},
      {"after-guest-mode_is_over_message", &D::AfterGuestModeIsOverMessage},
      {"after-guest-mode_is_over_message_old_number", &D::afterGuestModeIsOverMessageOldMobileNumber},
      {"after-guest-mode_is_over_message_new_number", &D::afterGuestModeIsOverMessageNewMobileNumber}}},
    {"guest_wallet_sync_policy", {{"shouldCheckAccountBeforeSync", &D::ShouldCheckAccountBeforeSync}}},
    {"new_login_sync_and_change_configuration",
     {{"IsEmailActiveForNewLogin", &D::IsEmailActiveForNewLogin, true},
      {"IsMobileActiveForNewLogin", &D::IsMobileActiveForNewLogin, true}}},
    {"default_avatars",
     {More("avatar", &D::DefaultAvatars,
           [](const Json& avatar) { return GetString(GetJsonNode(GetJsonNode(avatar, "currency"), "image"), "id"); })}},
    {"anonymize_Account_URL", {{"url", &D::AnonymizeAccountLink}}},

    // What players see and use
    {"avatars", {Whole(&D::AvatarEntries)}},
    {"stickers", {Whole(&D::StickerEntries)}},
    {"hands", {Whole(&D::HandEntries)}},
    {"emotes", {Whole(&D::EmoteEntries)}},
    {"sound_packs", {Whole(&D::SoundPackEntries)}},
    {"online_assets", {Whole(&D::OnlineAssetLinks)}},
    {"features_active_list",
     {{"stickers", &D::IsStickersFeatureAvailable, true},
      {"referral", &D::ReferralAvailable},
      {"occasional", &D::OccasionalAvailable}}},
    {"starter_pack", {{"isAvailable", &D::IsStarterPackAvailable}}},
    {"advance_Notification", {[](const Json&, D& to) { to.IsAdvanceNotificationAvailable = true; }}},
    {"local_notification_activation",
     {{"is_active", &D::IsLocalNotificationActive, true},
      Beside([](const Json& entry, D& to) { to.IsLocalNotificationActive &= GetBoolean(entry, "is_active", true); })}},
    {"advance_inbox", {{"is_active", &D::IsAdvanceInboxActive}}},
    {"Clan_feature_activation", {{"is_active", &D::IsClanFeatureActive}}},
    {"clan_chat_activation_config",
     {{"is_sending_active", &D::IsClanChatSendingActive, true},
      {"is_history_active", &D::IsClanChatHistoryActive, true}}},
    {"clan_socketio_config", {[](const Json& from, D& to) {
         // Trimming makes an address of nothing but spaces count as none, which then gives way to
         // the build's own address.
         const std::string url = engine::Trimmed(GetString(from, "url"));
         to.ClanChatSocketUrl = url.empty() ? DefaultClanChatSocketUrl() : url;
     }}},
    {"disable_chat_activation", {{"is_active", &D::IsChatPhoneNumberRestrictionActive}}},
    {"Inventory_feature_activation", {{"is_active", &D::IsInventoryFeatureActive}}},
    {"AdvanceSupporter_feature_activation", {{"is_active", &D::IsAdvanceSupporterFeatureActive}}},
    {"supporter", {{"isActive", &D::IsSupporterActive}, Number("approvedTimeLimit", &D::SupporterApprovedTimeLimit)}},
    {"Gifting_feature_activation", {{"is_active", &D::IsGiftingFeatureActive}}},
    {"In_Game_Shop_feature_activation", {{"is_active", &D::IsInGameShopFeatureActive, true}}},
    {"Kethra_feature_activation",
     {{"is_active", &D::IsKethraActive}, {"name", &D::KethraIconName}, {"image_url", &D::KethraIconUrl}}},
    {"MatchFeedback_hand_hint", {Number("show_every_n", &D::MatchFeedbackHandEveryN)}},
    {"support_button_config",
     {{"shouldOpenEmail", &D::SupportButtonShouldOpenEmail, true}, {"custom_url", &D::SupportButtonCustomUrl}}},

    // Advertisements
    {"advertiesement_Loading_screen", {Whole(&D::LoadingScreenAd), Beside({"is_active", &D::IsLoadingScreenADActive})}},
    {"loading_screen_ad", {Whole(&D::SplashScreenAd), Beside({"is_active", &D::IsSplashScreenADActive})}},
    {"advertisement_table_images",
     {Whole(&D::GameScreenAd),
      List("advertisement_images", &D::GameScreenAdDatas, Same),
      List("advertisement_images", &D::SponsoredAdsImageUrls,
           [](const Json& image) { return GetString(image, "ad_image_url"); }),
      {"ad_image_timeout_in_seconds", &D::AdsStartTimeout},
      {"interval_time_in_seconds", &D::AdsTimeOut}}},
    {"full_image_ad_configs", {{"full_image_ad_configs_list", &D::NativeAdConfigsJsoned}}},

    // Finding a match
    {"GameServerMode_activation_controller_v3", {Whole(&D::GameServerConfigDto)}},
    {"ServerAuthoritativeMatchMaking_feature_activation", {{"is_active", &D::IsServerAuthoritativeMatchMakingActive}}},
    {"matchmaker_socket_config",
     {Positive("reconnection_delay", &D::ReconnectionDelay), Number("reconnection_attempts", &D::ReconnectionAttempts),
      Positive("matchmaker_timeout", &D::MatchmakerTimeout)}},
    {"matchmaker_logger_config",
     {{"endpoint", &D::MatchmakerLoggerEndpoint}, {"activate", &D::MatchmakerLoggerActivate}}},
    {"matchmake_indicator_cap",
     {Number("max", &D::MatchmakingCap),
      {"is_is_experienced_applied", &D::IsExperienceApplied},
      {"is_age_applied", &D::IsAgeApplied},
      Number("is_experienced_match_count_min", &D::MinMatchCountForExperience)}},
    {"failed_matchmaking_timeout", {Positive("duration", &D::FailedMatchmakingMessageTimeoutDuration)}},
    {"lobby_size_debug",
     {{"is_active", &D::ShouldUseMinMaxLobbySize},
      Number("min_size", &D::MinLobbySize),
      Number("max_size", &D::MaxLobbySize)}},
    {"god_active_v2", {{"isActive", &D::IsGodAvtive}, {"isAvailable", &D::IsGodAvailable}}},
    {"god_active_v3", {{"isActive", &D::IsGodAvtive, true}, {"isAvailable", &D::IsGodAvailable, true}}},

    // In a match
    {"game_server_network_config", {Text(&D::GameServerNetworkConfigJson)}},
    {"lite_net_lib_config",
     {Positive("network_tick", &D::LiteNetLibNetworkTick), Positive("ping_interval", &D::LiteNetLibPingInterval),
      Positive("timeout", &D::LiteNetLibConnectionTimeout)}},
    {"health_checker",
     {{"isActive", &D::IsGameServerHealthCheckerActive}, Positive("interval", &D::HealthCheckInterval)}},
    {"afk_timeout", {Positive("duration", &D::AfkTimeoutDuration)}},
    {"kill_timeout_midgame", {Number("mins", &D::KillTimeout)}},
    {"cancel_match_config",
     {Number("threshold", &D::CancelMatchVoteThreshold),
      {"isActive", &D::CancelMatchActive},
      More("reasons_index", &D::CancelMatchReasonIndex, [](const Json& reason) { return GetInt(reason, "reason"); })}},
    {"report_cooldown_configs", {{"time", &D::ReportCooldownTime}, {"active", &D::ReportCooldownActivate}}},
    {"Emote_feature_activation",
     {{"is_active", &D::IsEmoteFeatureActive}, {"min_match_count_to_send_emote", &D::MinMatchCountToSendEmote}}},
    {"notebook_activation", {{"is_active", &D::IsNotebookFeatureActive}}},
    {"pinging_activation", {{"is_active", &D::IsPingingFeatureActive}}},
    {"bottom_action_panel_activation", {{"is_active", &D::IsButtomActionPanelFeatureActive}}},
    {"gameplay_profile", {{"isActive", &D::IsGameplayProfileAvailable}}},
    {"gameplay_art_force", {{"forceType", &D::ArtOverrideForceType}}},
    {"new_art_activation_config",
     {{"should_ask", &D::ShouldAskForTheme, true},
      {"default_theme_on_force_scenario_is_new", &D::DefaultThemeOnForceScenarioIsNew, true},
      Number("askForUsersBeforeThisVersion", &D::AskNewArtForUsersBeforeThisVersion)}},
    {"special_challenge_config", {Text(&D::SpecialChallengeConfigJsoned)}},
    {"spectator_client_config", {Text(&D::SpectatorClientConfigJsoned)}},
    {"spectator_deeplink", {{"isActive", &D::IsSpectatorDeeplinkActive}}},
    {"reduvOd", {{"rejoinTimeout", &D::SpectatorRejoinTimeout}, Text(&D::ReduvOdConfigJsoned)}},
};

/// All others may have spaces around them.
const std::set<std::string> kNamedExactly{"advertiesement_Loading_screen", "loading_screen_ad"};

/// Its list "servers".
const std::map<std::string, Readers> kServers{
    {"nakama", {[](const Json& from, D& to) {
         const std::string url = GetString(from, "url"), scheme = "http://";
         if (!url.starts_with(scheme)) throw engine::JsonError("its address must begin with " + scheme);
         to.NakamaServerIp = url.substr(scheme.size());
     }}},
    {"socket", {{"url", &D::SocketServerIp}}},
    {"game_server", {[](const Json& from, D& to) {
         // The flag lets GLib fill in the default port of schemes it knows, so an http address
         // without a port gets 80. No error object is asked for, so a text that can't be parsed
         // shows up just as null.
         GUri* parsed = g_uri_parse(GetString(from, "url").c_str(), G_URI_FLAGS_SCHEME_NORMALIZE, nullptr);
         // Releases the address on every way out, also when the check below throws. The host text
         // belongs to the GUri, so it has to be copied into the DTO before this owner goes.
         std::unique_ptr<GUri, void (*)(GUri*)> owner(parsed, [](GUri* address) {
             if (address) g_uri_unref(address);
         });
         // Checked before either member is written, so that host and port change together. A port
         // that is absent comes back as -1 and is refused like 0.
         if (!parsed || !g_uri_get_host(parsed) || g_uri_get_port(parsed) <= 0)
             throw engine::JsonError("it has no whole address");
         to.GameServerIp = g_uri_get_host(parsed);
         to.GameServerPort = g_uri_get_port(parsed);
     }}},
    {"matchmaker_server", {{"url", &D::MatchmakerSocketUrl}}},
    {"photon_voice", {[](const Json& from, D& to) {
         // Here "config" is a list of named parts, unlike the object that entries of "json_config"
         // carry. Parts with other names are skipped, and if several match, the last one counts.
         for (auto& part : GetJsonArray(from, "config").Items()) {
             if (GetString(part, "name") != "photon_voice_creds") continue;
             const Json& voice = GetJsonNode(part, "config");
             to.photonVoiceActive = GetBoolean(voice, "active");
             to.photonVoiceUrl = GetString(voice, "url", "~");
             to.photonVoicePort = GetInt(voice, "port");
         }
     }}},
};

/// A fault is logged and loses only the value that is being read.
template <class F> void Guard(const std::string& where, F&& read) {
    // Guards are nested: one around each reader, one around each list. A fault in a reader stops
    // at the inner one and the walk goes on, while a fault in the walk itself ends that list. The
    // joined label is a temporary, but it lives until the call is over, so its c_str() stays valid
    // during the read.
    engine::Guarded(("the server's configuration, " + where).c_str(), read);
}

}  // namespace

// Starts with a DTO of defaults and lets the tables fill it, so a value the server leaves out
// still has a meaning.
CommonConfigDto GetCommonConfigsResponseData(const Json& document) {
    // The configuration is the first element of the document, not the document itself.
    const Json& all = document[0];
    // Stands outside every Guard on purpose of the contract: the caller gets the exception and not
    // a DTO of mere defaults that looks like an answer.
    if (!all.IsMap()) throw engine::JsonError("the server's configuration is no object");
    CommonConfigDto config;
    // Has to come before the readers. "clan_socketio_config" may replace it, and without that
    // entry this address stays.
    config.ClanChatSocketUrl = DefaultClanChatSocketUrl();
    for (auto& reader : kDocument)
        Guard("the document", [&] { reader.read(all, config); });
    // Catches what goes wrong outside the single readers, such as while taking a name. The entries
    // after that point are lost, but what was read so far stays and "servers" is still read.
    Guard("json_config", [&] {
        for (auto& entry : GetJsonArray(all, "json_config").Items()) {
            // Both spellings are needed: the trimmed one to look the entry up, the one sent to
            // tell whether there were spaces around it.
            const std::string sent = GetString(entry, "name"), name = engine::Trimmed(sent);
            // Done before the lookup, so that entries no table knows are kept as well, under their
            // trimmed name and with their config as it came.
            config.Entries.Set(name, entry["config"]);
            auto readers = kEntries.find(name);
            // " hands " is read as "hands", but "loading_screen_ad" with a space before it is
            // skipped here and is found just in Entries.
            if (readers == kEntries.end() || (name != sent && kNamedExactly.contains(name))) continue;
            // The order within a row matters where two readers share a member. For
            // "local_notification_activation" the first sets the flag from the config and the
            // second combines it with the entry's own: true and false give false. The other way
            // round the entry's flag would be overwritten. Rows can share members too: of
            // "god_active_v2" and "god_active_v3" the one later in the server's list wins.
            for (auto& reader : readers->second)
                Guard(name, [&] { reader.read(reader.beside ? entry : GetJsonNode(entry, "config"), config); });
        }
    });
    Guard("servers", [&] {
        // Names are matched as sent here, without trimming. A reader gets the whole server item,
        // since "url" lies directly in it.
        for (auto& server : GetJsonArray(all, "servers").Items())
            if (auto readers = kServers.find(GetString(server, "name")); readers != kServers.end())
                for (auto& reader : readers->second)
                    Guard(readers->first, [&] { reader.read(server, config); });
    });
    return config;
}

}  // namespace app
