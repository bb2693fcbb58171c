#pragma once
#include "supporter/model/support_banner_model.h"

namespace supporter {

struct ClanDto {
    std::string Tag, Role;
    FIELDS(kIgnoreCase, Tag, Role)
};

struct MaturityLevelDto {
    std::optional<int> Id, Index, StartMaturity, NextLevelStartMaturity;
    FIELDS(kSnakeCase, kIgnoreCase, Id, Index, StartMaturity, NextLevelStartMaturity)
};

struct PlayerDto {
    std::optional<int> Id;
    std::string ZolvaneId, Avatar, ProfileName;
    engine::Json ProfileTheme;
    std::optional<ClanDto> Clan;
    // A banner does without these.
    std::optional<int> Xp, Cup, Level, CityWins, CityLoses, VavuzWins, VavuzLoses;
    std::optional<MaturityLevelDto> MaturityLevel;
    FIELDS(kSnakeCase, kIgnoreCase, kLenient, Id, ZolvaneId, (Avatar, "avatar.current"), ProfileName, ProfileTheme,
           Clan, Xp, Cup, Level, CityWins, CityLoses, VavuzWins, VavuzLoses, MaturityLevel)
};
using MentionedUserDto = PlayerDto;
using ReplyToPlayerDto = PlayerDto;

/// What the server tells of a banner that another one replies to.
struct ReplyToDto {
    std::optional<int> Id;
    std::optional<ReplyToPlayerDto> Player;
    std::optional<MentionedUserDto> MentionedUser;
    std::string Message, Reason, ApprovalDate, SupportType, MentionType;
    FIELDS(kSnakeCase, kIgnoreCase, Id, Player, MentionedUser, Message, Reason, ApprovalDate, SupportType, MentionType)
};

struct SupportBannerDto : ReplyToDto {
    std::string InstagramLink, TelegramLink, RubikaLink, MyReaction;
    std::optional<ReplyToDto> ReplyTo;
    std::map<std::string, int> Reactions;
    // A banner does without these.
    std::optional<bool> Visible, Approved, Used, IsReply;
    std::optional<int> ReactionCount;
    DERIVED_FIELDS(ReplyToDto, kSnakeCase, kIgnoreCase, InstagramLink, TelegramLink, RubikaLink, MyReaction, ReplyTo,
                   Reactions, kLenient, Visible, Approved, Used, IsReply, ReactionCount)
};

struct SupportDtos {
    std::optional<std::string> Next, Previous;
    std::optional<int> Count;
    std::vector<std::optional<SupportBannerDto>> Results;
    FIELDS(kSnakeCase, kIgnoreCase, Next, Results, kLenient, Previous, Count)
};

/// A model gets an attribute only where the record has the data for it.
namespace SupportBannerAdapter {
Banners ConvertToSupportBannerModels(const SupportDtos& page);
BannerPtr ConvertToSupportBannerModel(const SupportBannerDto& dto);
BannerPtr ConvertToRepliedSupportBannerModel(const ReplyToDto& dto);
}  // namespace SupportBannerAdapter

}  // namespace supporter
