#pragma once
#include "engine/kernel/record.h"

/// An achievement base is one kind of feat. Its levels differ by their threshold.
namespace rewards {

/// The URLs of a level's three pictures.
struct AchievementImageModel {
    std::string disableLink, inProgressLink, compeleteLink;
    FIELDS((disableLink, "disable"), (inProgressLink, "inprogress"), (compeleteLink, "compelete"))
};

struct AchievementIndicatorModel {
    int Id = 0;
    std::string Uuid, Name;
    FIELDS(kSnakeCase, Id, Uuid, Name)
};

struct AchievementBaseModel {
    int Id = 0;
    std::string Uuid, Name, Description;
    AchievementIndicatorModel indicatorModel;
    AchievementImageModel imageModel;
    FIELDS(kSnakeCase, Id, Uuid, Name, Description, (indicatorModel, "indicator"), (imageModel, "image"))
};

struct AchievementRewardModel {
    int Id = 0, Type = 0, Priority = 0, Weight = 0;
    std::string Name, TypeDisplayValue, ExpiredAt;
    bool IsClaimable = false;
    AchievementImageModel imageModel;
    FIELDS(kSnakeCase, Id, Type, Priority, Weight, Name, TypeDisplayValue, ExpiredAt, IsClaimable,
           (imageModel, "image"))
};

/// A level.
struct AchievementDataModel {
    int Id = 0, Threshold = 0;
    std::string Uuid, Label;
    double AchievementRate = 0;
    AchievementBaseModel achievementBaseModel;
    AchievementRewardModel rewardModel;
    AchievementImageModel imageModel;
    FIELDS(kSnakeCase, kLenient, Id, Threshold, Uuid, Label, AchievementRate,
           (achievementBaseModel, "achievement_base"), (rewardModel, "reward"), (imageModel, "image"))
};
/// A level that another player has earned.
using SingleOtherUserAchievmentModel = AchievementDataModel;

struct ObtainedAchievementModel {
    int Id = 0;
    std::string UpdatedTime;
    bool Claimed = false;
    AchievementDataModel Achievement;
    FIELDS(kSnakeCase, kLenient, Id, UpdatedTime, Claimed, Achievement)
};

/// The player's next level, with the count so far.
struct InProgressAchievementModel : AchievementDataModel {
    int Value = 0, RewardAmount = 0;
    std::string RewardCurrency, RewardImage;
    DERIVED_FIELDS(AchievementDataModel, kSnakeCase, kLenient, Value, RewardAmount, RewardImage,
                   (RewardCurrency, "Coin"))
};

// The queries by base sort by threshold, the lowest first.

/// The catalogue.
struct AllAchievementDataModel {
    std::vector<AchievementDataModel> AllAchievementData;
    std::vector<AchievementDataModel> GetAllAchievementWithAchievementBaseId(int id) const;
    const AchievementBaseModel* GetAchievementBaseWithAchievementBaseId(int id) const;
    const AchievementDataModel* GetAchievementData(int achievementId) const;
};

struct SelfAchievementDataModel {
    std::vector<ObtainedAchievementModel> ObtainedAchievements;
    std::vector<InProgressAchievementModel> InProgressAchievements;
    FIELDS((ObtainedAchievements, "obtained achievements"), (InProgressAchievements, "in progress achievements"))
    std::vector<AchievementDataModel> GetAllObtainedAchievementWithAchievementBaseId(int id) const;
    std::vector<InProgressAchievementModel> GetAllInProgressAchievementWithAchievementBaseId(int id) const;
};

struct OtherUserAchievmentsModel {
    std::vector<SingleOtherUserAchievmentModel> otherUserAchievements;
    std::vector<SingleOtherUserAchievmentModel> GetAllObtainedAchievementWithAchievementBaseId(int id) const;
    /// The highest earned level of each base, in the order in which the bases first appear.
    std::vector<SingleOtherUserAchievmentModel> GetHighestAchievements(const AllAchievementDataModel& all) const;
};

}  // namespace rewards
