#pragma once
#include "supporter/model/support_banner_model.h"

namespace supporter {

struct ClanDto {
    std::string Tag, Role;
    FIELDS(kIgnoreCase, Tag, Role)
};

struct PlayerDto {
    std::optional<int> Id;
    std::string ZolvaneId, Avatar, ProfileName;
    engine::Json ProfileTheme;
    std::optional<ClanDto> Clan;
    FIELDS(kSnakeCase, kIgnoreCase, kLenient, Id, ZolvaneId, (Avatar, "avatar.current"), ProfileName, ProfileTheme,
           Clan)
};
using MentionedUserDto = PlayerDto;

/// What the server tells of a banner that another one replies to.
struct ReplyToDto {
    std::optional<int> Id;
    std::optional<PlayerDto> Player;
    std::optional<MentionedUserDto> MentionedUser;
    std::string Message, Reason, ApprovalDate, SupportType, MentionType;
    FIELDS(kSnakeCase, kIgnoreCase, Id, Player, MentionedUser, Message, Reason, ApprovalDate, SupportType, MentionType)
};

struct SupportBannerDto : ReplyToDto {
    std::string InstagramLink, TelegramLink, RubikaLink, MyReaction;
    std::optional<ReplyToDto> ReplyTo;
    std::map<std::string, int> Reactions;
    DERIVED_FIELDS(ReplyToDto, kSnakeCase, kIgnoreCase, InstagramLink, TelegramLink, RubikaLink, MyReaction, ReplyTo,
                   Reactions)
};

struct SupportDtos {
    std::optional<std::string> Next;
    std::vector<std::optional<SupportBannerDto>> Results;
    FIELDS(kSnakeCase, kIgnoreCase, Next, Results)
};

/// A model gets an attribute only where the record has the data for it.
namespace SupportBannerAdapter {
Banners ConvertToSupportBannerModels(const SupportDtos& page);
BannerPtr ConvertToSupportBannerModel(const SupportBannerDto& dto);
BannerPtr ConvertToRepliedSupportBannerModel(const ReplyToDto& dto);
}  // namespace SupportBannerAdapter

}  // namespace supporter
