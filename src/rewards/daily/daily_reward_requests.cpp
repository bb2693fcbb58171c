#include "rewards/daily/daily_reward_requests.h"

#include <charconv>

#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "net/http/refusal.h"
#include "net/http/send_once.h"
#include "rewards/result/late_claim.h"

using namespace engine;
using namespace foundation;

namespace rewards::daily {
namespace {

struct DailyRewardDataGetterRequest : net::Request<DailyRewardList> {
    DailyRewardDataGetterRequest() : Request(GET, "/api/daily_reward/") {}
};
struct DailyRewardClaimRequest : net::Request<DailyRewardList> {
    DailyRewardClaimRequest() : Request(GET, "/api/daily_reward/claim/") {}
};

std::string ServerNowText() { return std::to_string(Utility::GetUtcTime(Utility::GetDateTimeUtc())); }

std::optional<RewardItem> MapItem(const DailyRewardItemDto& item) {
    using inventory::CurrencyType;
    const auto is = [&](CurrencyType type, const char* namePart) {
        return item.CurrencyType == int(type) && Lower(item.CurrencyName).find(namePart) != std::string::npos;
    };
    if (is(CurrencyType::Token, "coupon"))
        return RewardCouponItemImplementation{item.CurrencyId, item.CurrencyName, item.Amount, item.ImageId};
    if (is(CurrencyType::Countable, "coin"))
        return RewardCurrencyItemImplementation{item.CurrencyId, item.CurrencyName, item.Amount,
                                                RewardItemType::CoinReward};
    if (is(CurrencyType::Countable, "gem"))
        return RewardCurrencyItemImplementation{item.CurrencyId, item.CurrencyName, item.Amount,
                                                RewardItemType::GemReward};
    return std::nullopt;
}

DailyReward MapTrack(const DailyRewardDto& record, DailyRewardType type) {
    DailyReward track{.type = type,
                      .rewardsSetId = record.SetId,
                      .currentLevel = record.LastStep + 1,
                      .finalLevel = record.NumberOfSteps};
    for (auto& entry : record.Packages) {
        DailyRewardPackage package{
            .name = entry.Name, .isClaimed = record.LastStep >= entry.Step, .claimableDayNumber = entry.Step};
        for (auto& item : entry.Items)
            if (auto mapped = MapItem(item)) package.rewardItems.push_back(*mapped);
        track.rewardPackages.push_back(std::move(package));
    }
    return track;
}

/// The milestones first.
std::vector<DailyReward> CopyOfTracks() {
    std::vector<DailyReward> tracks;
    for (auto type : {DailyRewardType::Milestone, DailyRewardType::Streak})
        if (auto* track = ServiceLocator::Find<DailyRewardContainer>().GetDailyReward(type)) tracks.push_back(*track);
    return tracks;
}

/// The server's count holds: it may have ended the streak since the tracks were loaded. Only a track that it has begun
/// anew no longer says which day was claimed.
void CollectClaimedItems(const DailyReward& before, std::vector<RewardItem>& items) {
    const DailyReward* after = ServiceLocator::Find<DailyRewardContainer>().GetDailyReward(before.type);
    const bool isCounted = after && after->currentLevel > 1;
    const DailyReward& track = isCounted ? *after : before;
    const int day = isCounted ? after->currentLevel - 1 : before.currentLevel;
    const DailyRewardPackage* package = track.GetRewardPackage(day);
    if (!package) return;
    items.insert(items.end(), package->rewardItems.begin(), package->rewardItems.end());
    const char* name = track.type == DailyRewardType::Milestone ? "Monthly" : "Weekly";
    Raise(analytics::DailyRewardEvent(name, day, track.rewardsSetId, package->name));
}

}  // namespace

std::vector<DailyReward> DailyRewardAdapter::MapDailyRewards(const DailyRewardList& records) {
    std::vector<DailyReward> tracks;
    for (auto& record : records) {
        if (record.Type == "1") tracks.push_back(MapTrack(record, DailyRewardType::Streak));
        if (record.Type == "2") tracks.push_back(MapTrack(record, DailyRewardType::Milestone));
    }
    return tracks;
}

std::optional<std::int64_t> DailyRewardAdapter::LastClaimTime(const DailyRewardList& records) {
    std::optional<std::int64_t> latest;
    for (auto& record : records)
        latest = std::max(latest, record.LastStepUpdateTime);
    return latest;
}

bool IsToday(const std::string& storedTime) {
    constexpr std::int64_t kSecondsPerDay = 86400;
    std::int64_t time = 0;
    std::from_chars(storedTime.data(), storedTime.data() + storedTime.size(), time);
    return time / kSecondsPerDay == Utility::GetUtcTime(Utility::GetDateTimeUtc()) / kSecondsPerDay;
}

DailyRewardDataGetterRequestService::DailyRewardDataGetterRequestService() {
    WhenAccountEnds({this, [] {
                         SetData<DailyRewardDataCache>("");
                         SetData<DailyRewardLastClaimTime>("");
                     }});
}

Task<LoadOutcome> DailyRewardDataGetterRequestService::Fetch() {
    auto response = co_await DailyRewardDataGetterRequest().Send();
    if (response) Store(*response);
    co_return net::OutcomeOf(response);
}

void DailyRewardDataGetterRequestService::Store(const DailyRewardList& records) {
    const std::string text = ToJson(records).Text();
    if (text != Data<DailyRewardDataCache>()) SetData<DailyRewardDataCache>(text);
    const auto claimed = DailyRewardAdapter::LastClaimTime(records);
    SetData<DailyRewardLastClaimTime>(claimed ? std::to_string(*claimed) : "");
    ServiceLocator::Find<DailyRewardContainer>().InitializeDailyRewards(DailyRewardAdapter::MapDailyRewards(records));
    *storedAt_ = ServerNowText();
}

Task<> DailyRewardDataGetterRequestService::LoadForToday() {
    if (IsToday(*storedAt_)) co_return;
    const bool isUnderWay = *latest_ && !(*latest_)->Done();
    if (!co_await (isUnderWay ? **latest_ : SendDailyRewardDataGetterRequest())) LoadCachedCopy();
}

void DailyRewardDataGetterRequestService::LoadCachedCopy() {
    const auto copy = Json::TryParse(Data<DailyRewardDataCache>());
    DailyRewardList records;
    if (copy && record::ReadItem(*copy, records, true))
        ServiceLocator::Find<DailyRewardContainer>().InitializeDailyRewards(
            DailyRewardAdapter::MapDailyRewards(records));
}

Task<DailyRewardClaim> DailyRewardClaimer::ClaimRewardPackages() {
    using Outcome = DailyRewardClaim::Outcome;
    auto& data = ServiceLocator::Find<DailyRewardDataGetterRequestService>();
    const std::vector<DailyReward> before = CopyOfTracks();
    DailyRewardClaim claim;
    if (std::ranges::any_of(before, [](auto& track) { return track.CanClaimReward(track.currentLevel); })) {
        const auto findClaimed = [](const DailyRewardList& records, int) {
            const auto time = DailyRewardAdapter::LastClaimTime(records);
            return time && IsToday(std::to_string(*time)) ? std::optional(records) : std::nullopt;
        };
        auto response =
            co_await net::SendOnce(DailyRewardClaimRequest(), DailyRewardDataGetterRequest(), 0, findClaimed);
        claim.isTold = ToldLateClaim(response);
        if (!response) {
            // It may have been claimed on another device.
            if (net::IsRefusal(response)) co_await data.SendDailyRewardDataGetterRequest();
            claim.outcome = IsToday(Data<DailyRewardLastClaimTime>()) ? Outcome::AlreadyClaimed : Outcome::Failed;
            co_return claim;
        }
        data.Store(*response);
        for (auto& track : before)
            CollectClaimedItems(track, claim.items);
    }
    SetData<DailyRewardLastClaimTime>(ServerNowText());
    co_return claim;
}

}  // namespace rewards::daily
