#pragma once
#include "engine/kernel/task.h"
#include "growth/ecosystem/model.h"

namespace growth::ecosystem {

/// Every operation throws when it fails; a refused link throws a LinkException.
class KethraRepository : public engine::Object {
public:
    virtual engine::Task<Ecosystem> GetEcosystem() = 0;
    virtual engine::Task<LinkResult> LinkAccount(int targetGameId, std::string targetAppId) = 0;
    virtual engine::Task<std::vector<PendingReward>> GetPendingRewards() = 0;
    virtual engine::Task<std::vector<ClaimedReward>> ClaimAll() = 0;
    virtual engine::Task<std::vector<ClaimedReward>> ClaimFrom(std::string sourceGamePrefix) = 0;
};

class ServerKethraRepository final : public KethraRepository {
public:
    engine::Task<Ecosystem> GetEcosystem() override;
    engine::Task<LinkResult> LinkAccount(int targetGameId, std::string targetAppId) override;
    engine::Task<std::vector<PendingReward>> GetPendingRewards() override;
    engine::Task<std::vector<ClaimedReward>> ClaimAll() override;
    engine::Task<std::vector<ClaimedReward>> ClaimFrom(std::string sourceGamePrefix) override;
};

/// Works without a server, on the samples of configuration/kethra_samples.json.
class MockKethraRepository final : public KethraRepository {
public:
    MockKethraRepository();
    engine::Task<Ecosystem> GetEcosystem() override;
    engine::Task<LinkResult> LinkAccount(int targetGameId, std::string targetAppId) override;
    engine::Task<std::vector<PendingReward>> GetPendingRewards() override;
    engine::Task<std::vector<ClaimedReward>> ClaimAll() override { return Claim(std::nullopt); }
    engine::Task<std::vector<ClaimedReward>> ClaimFrom(std::string prefix) override { return Claim(prefix); }

private:
    engine::Task<std::vector<ClaimedReward>> Claim(std::optional<std::string> prefix);

    Ecosystem ecosystem_;
    std::vector<PendingReward> pending_;
};

}  // namespace growth::ecosystem
