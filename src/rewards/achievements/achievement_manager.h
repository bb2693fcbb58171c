#pragma once
#include "foundation/services/service_locator.h"
#include "rewards/achievements/achievement_models.h"

namespace rewards {

/// Loads achievements for the profiles, and fills the achievements page.
class AchievementManager final : public engine::Object, public foundation::Service {
public:
    static constexpr int kOwnPlayer = 0;

    // Empty when the request fails. The caller shows the loading overlay, if it wants one.
    engine::Task<std::optional<AllAchievementDataModel>> GetAllAchievement();
    engine::Task<std::optional<SelfAchievementDataModel>> GetPlayerRawAchievementDataFromServer();
    engine::Task<std::optional<OtherUserAchievmentsModel>> GetOtherUserAchivementRequest(int userId);

    /// Opens the page with all achievements of a player.
    void OpenPage(int userId = kOwnPlayer);
    /// Fills the open page.
    void StartShowingAchievment();
    void ClearContentParent();
    /// Says that a picture is missing, at most once each time the page is shown.
    void CreateErrorPopUp();

    engine::Event<const AllAchievementDataModel&> OnRecieveAllAchievementCallBack;
    engine::Event<const SelfAchievementDataModel&> OnRecieveUserAchievementCallBack;
    engine::Event<const OtherUserAchievmentsModel&> OnRecieveOtherUserAchievementCallBack;
    engine::Event<> OnCleanCallBack;

private:
    engine::Task<> ShowPage(int userId, engine::Lifetime& showing);
    engine::Task<bool> LoadPage(int userId, engine::Lifetime& showing);

    int viewedPlayer_ = kOwnPlayer;  // until the page asks for its data
    bool didWeShowErrorMessage_ = false;
    engine::Lifetime showing_{this};
};

}  // namespace rewards
