#include "growth/ecosystem/kethra_repository.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"
#include "net/http/send_once.h"
#include "rewards/result/late_claim.h"

using engine::Json;
using engine::RealSeconds;
using engine::Task;

namespace growth::ecosystem {
namespace {

/// An object with a list of rewards for each source game, and the games' names beside them.
struct PendingRewardsResponse {
    std::vector<PendingReward> rewards;
    FIELDS()
    void AfterRead(const Json& from) {
        constexpr std::string_view kNames = "prefix_to_name_mapping";
        for (auto& [source, list] : from.Members()) {
            if (source == kNames || list.IsNull()) continue;
            for (auto& entry : list.Items()) {
                auto& reward = rewards.emplace_back(engine::FromJson<PendingReward>(entry));
                const std::string prefix = entry.Get("source_game_prefix", source);
                reward.SourceGameName = from[kNames].Get(prefix, prefix);
            }
        }
    }
};

// An optional response may be null, which reads as an empty one.
struct GetEcosystemRequest : net::Request<std::optional<Ecosystem>> {
    GetEcosystemRequest() : Request(GET, "/api/inter_app/ecosystem/") {}
};
struct LinkAccountRequest : net::Request<std::optional<LinkResult>> {
    LinkAccountRequest(int targetGame, const std::string& targetAppId)
        : Request(POST, "/api/inter_app/identity/link/",
                  {{"target_game", targetGame}, {"target_app_id", targetAppId}}) {}
};
struct GetPendingRewardsRequest : net::Request<std::optional<PendingRewardsResponse>> {
    GetPendingRewardsRequest() : Request(GET, "/api/inter_app/cross_reward/pending/") {}
};
using ClaimResponse = std::optional<std::vector<ClaimedReward>>;
struct ClaimAllRequest : net::Request<ClaimResponse> {
    ClaimAllRequest() : Request(POST, "/api/inter_app/cross_reward/claim-all/") {}
};
struct ClaimFromRequest : net::Request<ClaimResponse> {
    explicit ClaimFromRequest(const std::string& sourceGamePrefix)
        : Request(POST, "/api/inter_app/cross_reward/claim/", {{"source_game_prefix", sourceGamePrefix}}) {}
};

template <class T> T DataOrThrow(net::Reply<std::optional<T>> response) {
    if (!response) throw std::runtime_error("Game bridge request failed: " + response.text);
    return response->value_or(T());
}

/// From one game, or from all when the prefix is empty. It goes on after its repository's end.
Task<std::vector<ClaimedReward>> SendClaim(net::Request<ClaimResponse> claim, std::string sourceGamePrefix) {
    const auto findClaimed = [](const std::optional<PendingRewardsResponse>& waiting,
                                const std::string& prefix) -> std::optional<ClaimResponse> {
        const auto isWanted = [&](auto& reward) { return prefix.empty() || reward.SourceGamePrefix == prefix; };
        if (waiting && std::ranges::any_of(waiting->rewards, isWanted)) return std::nullopt;
        return ClaimResponse();
    };
    const auto response = co_await net::SendOnce(claim, GetPendingRewardsRequest(), sourceGamePrefix, findClaimed);
    rewards::ToldLateClaim(response);
    co_return DataOrThrow(response);
}

std::string IdNotFound() { return engine::Texts::Get("growth.bridge.id_not_found"); }

/// Three capitals, a dash or an underscore, and digits.
bool IsWellFormedId(std::string_view id) {
    constexpr std::size_t kPrefixLength = 3;
    return id.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ") == kPrefixLength &&
           (id[kPrefixLength] == '-' || id[kPrefixLength] == '_') && engine::IsDigits(id.substr(kPrefixLength + 1));
}

}  // namespace

Task<Ecosystem> ServerKethraRepository::GetEcosystem() {
    const std::string selfId = foundation::Data<foundation::GameAppId>();
    Ecosystem ecosystem = DataOrThrow(co_await GetEcosystemRequest().Send());
    ecosystem.SelfId = selfId;
    co_return ecosystem;
}

/// Without a readable response nobody has looked the id up, so that is no refusal.
Task<LinkResult> ServerKethraRepository::LinkAccount(int targetGameId, std::string targetAppId) {
    auto response = co_await LinkAccountRequest(targetGameId, targetAppId).Send();
    if (net::IsRefusal(response))
        throw LinkException(engine::IsBlank(response.detail) ? IdNotFound() : response.detail);
    co_return DataOrThrow(response);
}

Task<std::vector<PendingReward>> ServerKethraRepository::GetPendingRewards() {
    co_return DataOrThrow(co_await GetPendingRewardsRequest().Send()).rewards;
}

Task<std::vector<ClaimedReward>> ServerKethraRepository::ClaimAll() { return SendClaim(ClaimAllRequest(), ""); }

Task<std::vector<ClaimedReward>> ServerKethraRepository::ClaimFrom(std::string sourceGamePrefix) {
    return SendClaim(ClaimFromRequest(sourceGamePrefix), sourceGamePrefix);
}

MockKethraRepository::MockKethraRepository() {
    const Json samples = foundation::ConfigurationFile("kethra_samples");
    ecosystem_ = engine::FromJson<Ecosystem>(samples);
    ecosystem_.SelfId = samples["self_id"].String();
    pending_ = engine::FromJson<PendingRewardsResponse>(samples["pending"]).rewards;
}

Task<Ecosystem> MockKethraRepository::GetEcosystem() {
    co_await RealSeconds(0.15);
    co_return ecosystem_;
}

Task<LinkResult> MockKethraRepository::LinkAccount(int targetGameId, std::string targetAppId) {
    co_await RealSeconds(0.3);
    const std::string id = engine::Trimmed(targetAppId);
    if (!IsWellFormedId(id)) throw LinkException(IdNotFound());
    auto game = std::ranges::find(ecosystem_.Games, targetGameId, &Game::Id);
    if (game == ecosystem_.Games.end()) co_return LinkResult{id, id.substr(0, id.find_first_of("-_")), true};
    game->LinkedAppId = id;
    co_return LinkResult{id, game->Prefix, !std::exchange(game->IsLinked, true)};
}

Task<std::vector<PendingReward>> MockKethraRepository::GetPendingRewards() {
    co_await RealSeconds(0.1);
    co_return pending_;
}

Task<std::vector<ClaimedReward>> MockKethraRepository::Claim(std::optional<std::string> prefix) {
    co_await RealSeconds(0.2);
    std::vector<ClaimedReward> claimed;
    for (auto& reward : std::exchange(pending_, {})) {
        if (!prefix || reward.SourceGamePrefix == *prefix)
            claimed.push_back(reward);
        else
            pending_.push_back(reward);
    }
    co_return claimed;
}

}  // namespace growth::ecosystem
