#pragma once
#include "engine/kernel/record.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"
#include "foundation/util/date_time.h"

namespace rewards {

/// One slice: the first item of a reward package.
struct RewardsListDto {
    int ID = 0, Amount = 0;
    std::string Name, ImageID;
    std::string ImageUrl;  // of what has no kind of its own, such as a chair
    FIELDS(kLenient, (ID, "id"), (ImageID, "image.id"))
    void AfterRead(const engine::Json& from);
};

struct GetRewardsPopupLuckyWheelResponseDto {
    int Id = 0;
    std::vector<RewardsListDto> RewardPackages;
    FIELDS(kSnakeCase, Id, RewardPackages)
};

/// What came of a spin.
struct WheelSpin {
    enum class Outcome {
        Won,      // `slice` is the prize
        Granted,  // the prize is there, but the answer that named it was lost
        None,     // nothing was granted
        Told      // the player no longer waited, and a toast has told the outcome
    };
    Outcome outcome = Outcome::None;
    std::size_t slice = 0;
    std::string failure;  // why nothing was granted, if the server said it
};

/// The wheel's slices, the time of the next spin, and the spin itself, whose prize the server picks.
class LuckyWheelManager final : public engine::Object, public foundation::Service {
public:
    /// Loads the wheel and opens it in place of all popups, or says that it failed.
    void OpenWheel();

    /// The slices and the time of the next spin, behind the loading overlay.
    engine::Task<bool> GetRewardsFromServer();
    engine::Task<bool> GetNextAvailableSpinTimeFromServer();
    /// Asks the server, as the wheel may have been turned on another device.
    engine::Task<bool> IsSpinDue();
    engine::Task<WheelSpin> GetSingleClaimedRewardFromServer();
    /// Whether the last spin's outcome isn't known yet. Tells the player so.
    bool IsSpinOpen() const;

    const std::vector<RewardsListDto>& GetRewards() const { return wheel_.RewardPackages; }
    /// By the server's clock; zero or less when a spin is allowed.
    foundation::TimeSpan GetNextSpinTimeSpan() const;

private:
    engine::Task<> LoadAndOpen();
    engine::Task<WheelSpin> SendSpin();

    GetRewardsPopupLuckyWheelResponseDto wheel_;
    foundation::PerAccount<std::int64_t> nextSpinTime_;  // Unix seconds
    std::optional<engine::Task<>> opening_;
    std::optional<engine::Task<WheelSpin>> spin_;
};

}  // namespace rewards
