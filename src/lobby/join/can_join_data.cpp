/*
 * Turns the server's answer to a join request into connection data, or into a stored block.
 * AfterRead fills the record and passes each named setting to ReadSetting, or a refusal to
 * StoreBlock. CacheMatchInfo then copies the record into the global data store, from where the
 * match can read it. GetRemainingBlockTime makes text from the end of a block.
 */
#include "lobby/join/can_join_data.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "ui/texts/localized_text.h"

namespace lobby {

using engine::Json;
using namespace foundation;

namespace {

/// One named setting of a kind of server. What it names replaces what an earlier one said.
void ReadSetting(const std::string& kind, const std::string& name, const Json& config, CanJoinResponseData& to) {
    // Both the kind of the server and the name of the setting must match; any other pair is
    // ignored.
    if (kind == "nakama2" && name == "nakama2_client_key") {
        to.nakamaServerKey = config.Get("key", "");
        to.scheme = config.Get("scheme", "");
    } else if (kind == "vivox" && name == "vivox_creds") {
        to.vivoxActive = config.Get("active", false);
        // Missing texts of the voice servers become "~", not an empty string.
        to.vivoxServerURI = config.Get("server", "~");
        to.vivoxIssuer = config.Get("issuer", "~");
        to.vivoxDomain = config.Get("domain", "~");
        to.vivoxSecretKey = config.Get("secret_key", "~");
    } else if (kind == "photon_voice" && name == "photon_voice_creds") {
        to.photonVoiceActive = config.Get("active", false);
        to.photonVoiceUrl = config.Get("url", "~");
        to.photonVoicePort = config.Get("port", 0);
    }
}

}  // namespace

void CanJoinResponseData::AfterRead(const Json& from) {
    // The presence of "servers" alone decides, so even an empty list counts as permission.
    canJoin = from.Has("servers");
    if (!canJoin) {
        // A refusal sets only the address and the deadline; the other fields keep their values.
        nakamaIP = ".";
        deadline = StoreBlock(from);
        return;
    }
    for (auto& server : from["servers"].Items()) {
        if (!server.IsMap()) throw engine::JsonError("a server is no object");
        const std::string kind = server["type"].Get("name", "");
        // If several servers are of this kind, the last one gives the address and port.
        if (kind == "nakama2") {
            nakamaIP = server.Get("ip", "");
            nakamaPort = server.Get("port", 0);
        }
        // A server without a list of settings is accepted and adds none.
        if (server["config"].IsList())
            for (auto& setting : server["config"].Items())
                ReadSetting(kind, setting.Get("name", ""), setting["config"], *this);
    }
}

std::int64_t StoreBlock(const Json& refusal) {
    // Refusals for other reasons return here and leave a block stored earlier untouched.
    if (refusal.Get("code", "") != "you_are_blocked") return 0;
    const Json &block = refusal["block_info"], &god = refusal["god_block_info"];
    std::int64_t deadline = block.Get("un_block_time", std::int64_t(0));
    SetData<UnBlockTime>(int(deadline));
    SetData<BlockReason>(block.Get("block_reason", ""));
    // Both blocks are stored, but the god block decides the result, even if it ends sooner. With
    // un_block_time 5000 in the ordinary block and 3000 in the god block, UnBlockTime is 5000,
    // GodUnBlockTime is 3000 and 3000 is returned.
    if (god.Get("is_blocked", false)) {
        deadline = god.Get("un_block_time", std::int64_t(0));
        SetData<GodUnBlockTime>(int(deadline));
        SetData<GodBlockReason>(god.Get("block_reason", ""));
    }
    return deadline;
}

// Copies the fields without looking at canJoin, so it belongs after a permission: a refused answer
// would store "." as the address.
void CacheMatchInfo(const CanJoinResponseData& data) {
    SetData<NakamaIP>(data.nakamaIP);
    SetData<NakamaPort>(data.nakamaPort);
    SetData<NakamaScheme>(data.scheme);
    SetData<NakamaMatchmakingQuery>("");
    SetData<NakamaServerKey>(data.nakamaServerKey);
    SetData<VivoxServerURI>(data.vivoxServerURI);
    SetData<VivoxIssuer>(data.vivoxIssuer);
    SetData<VivoxDomain>(data.vivoxDomain);
    SetData<VivoxSecretKey>(data.vivoxSecretKey);
    SetData<VivoxActive>(data.vivoxActive);
    SetData<PhotonVoiceActive>(data.photonVoiceActive);
    SetData<PhotonVoiceUrl>(data.photonVoiceUrl);
    SetData<PhotonVoicePort>(data.photonVoicePort);
}

std::string GetRemainingBlockTime(std::int64_t deadline) {
    using Texts = ui::GeneralStaticTexts;
    const std::int64_t left = Utility::GetRemainedTime(deadline);
    std::string text;
    const std::pair<int, ui::LocalizedText> parts[] = {{Utility::GetRemainedDay(left), Texts::Day},
                                                       {Utility::GetRemainedHour(left), Texts::Hour},
                                                       {Utility::GetRemainedMinute(left), Texts::Minute}};
    for (auto& [number, unit] : parts) {
        // If all three parts are zero, the text stays empty.
        if (number == 0) continue;
        // The sign is written apart from the digits because the width of 2 would count it: -5
        // gives "-05", where formatting it directly would give "-5".
        text += fmt::format("{}{:02} {} ", number < 0 ? "-" : "", std::abs(number), std::string(unit));
    }
    return text;
}

}  // namespace lobby
