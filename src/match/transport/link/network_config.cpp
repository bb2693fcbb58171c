/*
 * Turns the server's JSON into a connection configuration, and that into an ordered list of
 * endpoints to try. New text has to parse before it replaces the stored one, and the stored text
 * is parsed again when it is read, so both ways go through the same repairs and defaults. The
 * selector combines the configuration with a UDP address from elsewhere and the name of the
 * transport that last worked. One table of names links text and transport kinds in both
 * directions.
 */
#include "match/transport/link/network_config.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"

namespace match {

using namespace foundation;

namespace {

/// "host:port", "host" or an address of any scheme.
std::pair<std::string, int> ParseHostPort(std::string value, const std::string& fallbackHost, int fallbackPort) {
    value = engine::Trimmed(value);
    if (value.empty()) return {fallbackHost, fallbackPort};
    if (value.find("://") != value.npos)
        if (auto uri = engine::Url::Parse(value)) return {uri->host, uri->port > 0 ? *uri->port : fallbackPort};
    // What follows the last colon is a port only if all of it is a number: "host:7000" gives 7000,
    // while "host:" or "host:70x" comes back whole as the host, with the fallback port.
    auto colon = value.rfind(':');
    if (colon != value.npos && colon > 0) {
        int port = 0;
        const char *first = value.data() + colon + 1, *last = value.data() + value.size();
        if (auto [end, fault] = std::from_chars(first, last, port); first < last && end == last && fault == std::errc())
            return {value.substr(0, colon), port};
    }
    return {value, fallbackPort};
}

const std::pair<const char*, GameTransportKind> kNames[] = {
    {"udp", GameTransportKind::Udp}, {"ws", GameTransportKind::WebSocket}, {"wss", GameTransportKind::SecureWebSocket}};
// Ignores case and surrounding spaces, so " WSS " is found; an unknown name gives nothing, which
// callers skip.
std::optional<GameTransportKind> KindOfName(const std::string& name) {
    for (auto& [known, kind] : kNames)
        if (engine::Lower(engine::Trimmed(name)) == known) return kind;
    return std::nullopt;
}

}  // namespace

std::optional<GameServerNetworkConfig> GameServerNetworkConfig::Parse(const std::string& json) {
    // Empty text and a JSON null give nothing without a warning; text that can't be read is logged
    // below.
    if (engine::Trimmed(json).empty()) return std::nullopt;
    try {
        auto read = engine::Json::Parse(json);
        if (read.IsNull()) return std::nullopt;
        auto config = engine::FromJson<GameServerNetworkConfig>(read);
        const TransportSection usual;
        // A time below 1 takes its default, so a ConnectTimeoutMs of 0 becomes 10000.
        for (auto time : {&TransportSection::ConnectTimeoutMs, &TransportSection::WsPingIntervalMs,
                          &TransportSection::WsCloseAfterNoMessageMs})
            if (config.Transport.*time < 1) config.Transport.*time = usual.*time;
        return config;
    } catch (const engine::JsonError& error) {
        LogWarning("[GameServerNetworkConfig] invalid game_server_network_config: {}", error.what());
        return std::nullopt;
    }
}

bool GameServerNetworkConfig::IsAutoMode() const { return engine::Lower(Transport.Mode) == "auto"; }

std::chrono::seconds GameServerNetworkConfig::ReconnectWindow() const {
    // The defaults give 7 - 5 = 2 seconds. A margin larger than the grace period gives 0 rather
    // than a negative window, and subtracting in 64 bits can't overflow.
    return std::chrono::seconds(
        std::max<std::int64_t>(0, std::int64_t(Reconnect.GracePeriodSeconds) - Reconnect.ClientMarginSeconds));
}

int GameServerNetworkConfig::BackoffForAttempt(int attempt) const {
    auto& waits = Reconnect.BackoffMs;
    // With the default list, attempts 0 to 3 wait 500, 1000, 2000 and 4000 ms, and later ones stay
    // at 4000. Entries under 100 are raised to 100, and an empty list means 1000.
    return waits.empty() ? 1000 : std::max(100, waits[std::min(std::size_t(attempt), waits.size() - 1)]);
}

void GameServerNetworkConfigStore::Update(const std::string& json, const std::string& source) {
    auto config = GameServerNetworkConfig::Parse(json);
    if (!config) return;
    // Stores the parsed configuration written out again, not the incoming text, so repaired times
    // are kept as well.
    SetData<GameServerNetworkConfigJson>(config->ToJson());
    LogInfo("[GameServerNetworkConfig] updated from {}: mode={} force={} reconnect={}", source, config->Transport.Mode,
            config->Transport.ForceTransport, config->Reconnect.Enabled ? "True" : "False");
}

GameServerNetworkConfig GameServerNetworkConfigStore::Current() {
    return GameServerNetworkConfig::Parse(Data<GameServerNetworkConfigJson>()).value_or(GameServerNetworkConfig());
}

std::string GameServerNetworkConfigStore::LastSuccessfulTransport() {
    return Data<LastSuccessfulGameServerTransport>();
}

void GameServerNetworkConfigStore::RememberSuccessfulTransport(GameTransportKind kind) {
    SetData<LastSuccessfulGameServerTransport>(GameServerTransportSelector::NameOf(kind));
}

std::string GameServerTransportSelector::NameOf(GameTransportKind kind) {
    for (auto& [name, known] : kNames)
        if (known == kind) return name;
    return "udp";
}

std::vector<GameServerEndpoint> GameServerTransportSelector::Select(const GameServerNetworkConfig& config,
                                                                    const std::string& legacyUdpHost, int legacyUdpPort,
                                                                    const std::string& lastSuccessfulTransport) {
    auto& transport = config.Transport;
    std::vector<GameServerEndpoint> endpoints;
    auto add = [&](GameTransportKind kind) {
        if (kind == GameTransportKind::Udp) {
            // Host and port fall back separately: a bare "host" still takes the legacy port.
            auto [host, port] = ParseHostPort(transport.Udp, legacyUdpHost, legacyUdpPort);
            if (!engine::Trimmed(host).empty() && port > 0)
                endpoints.push_back({.Kind = kind, .Host = host, .Port = port});
            return;
        }
        std::string url = engine::Trimmed(kind == GameTransportKind::WebSocket ? transport.WsUrl : transport.WssUrl);
        // An address counts only under its own kind: a wss address in WsUrl adds nothing. The
        // endpoint's scheme is the parsed one, and the rest of the text stays as given.
        if (auto uri = engine::Url::Parse(url); uri && uri->scheme == NameOf(kind))
            endpoints.push_back({.Kind = kind, .Url = uri->scheme + url.substr(uri->scheme.size())});
    };

    if (config.IsAutoMode()) {
        std::vector<GameTransportKind> order;
        for (auto& name : transport.AutoOrder)
            if (auto kind = KindOfName(name); kind && std::ranges::find(order, *kind) == order.end())
                order.push_back(*kind);
        // Moves the transport that last worked to the front and keeps the others in order; one
        // that the server doesn't list is not added.
        if (auto last = KindOfName(lastSuccessfulTransport))
            if (auto place = std::ranges::find(order, *last); place != order.end())
                std::rotate(order.begin(), place, place + 1);
        // The one link that nobody on the way can read. Without an address it is left out.
        std::erase(order, GameTransportKind::SecureWebSocket);
        // Erased first, it stands in the list just once, even when AutoOrder lacks it. With the
        // default order and "ws" as the last to work, the result is wss, ws, udp.
        order.insert(order.begin(), GameTransportKind::SecureWebSocket);
        for (auto kind : order)
            add(kind);
    } else if (auto forced = KindOfName(transport.ForceTransport)) {
        add(*forced);
    }
    // UDP is the last resort in both modes. It may have no address either, and then the list stays
    // empty.
    if (endpoints.empty()) {
        if (!config.IsAutoMode())
            LogWarning("[TransportSelector] forced transport '{}' has no address; using UDP", transport.ForceTransport);
        add(GameTransportKind::Udp);
    }
    return endpoints;
}

}  // namespace match
