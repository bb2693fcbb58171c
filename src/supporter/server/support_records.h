// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "supporter/server/support_banner_adapter.h"

// Other forms of the server's records.
namespace supporter {

struct Level {
    int Id = 0;
    std::string Name;
    int StartCup = 0;
    FIELDS(kSnakeCase, Id, Name, StartCup)
};

struct Player {
    int Id = 0;
    std::string ZolvaneId, Avatar, ProfileName;
    int Xp = 0, Cup = 0, Maturity = 0;
    int CityWins = 0, CityLoses = 0, VavuzWins = 0, VavuzLoses = 0, MagicianWins = 0, MagicianLoses = 0;
    MaturityLevelDto MaturityLevel;
    std::optional<ClanDto> Clan;
    FIELDS(kSnakeCase, kLenient, Id, ZolvaneId, (Avatar, "avatar.current"), ProfileName, Xp, Cup, Maturity, CityWins,
           CityLoses, VavuzWins, VavuzLoses, MagicianWins, MagicianLoses, MaturityLevel, Clan)
};

/// A submitted banner, with the mention and the reply as plain ids.
struct SubmitSupportResponseDto {
    int Id = 0;
    supporter::Player Player;
    std::string Message, InstagramLink, TelegramLink, RubikaLink, Reason, ApprovalDate, SupportType;
    std::string MentionedUser, MentionType, ReplyTo;
    bool Visible = false, Approved = false, Used = false, IsReply = false;
    std::map<std::string, engine::Json> Reactions;
    int ReactionCount = 0;
    FIELDS(kSnakeCase, kLenient, Id, Player, Message, InstagramLink, TelegramLink, RubikaLink, Reason, ApprovalDate,
           SupportType, MentionedUser, MentionType, ReplyTo, Visible, Approved, Used, IsReply, Reactions, ReactionCount)
};

/// An unused support, without what makes it a banner.
struct SupportUsageResultDto {
    std::optional<int> Id;
    std::optional<bool> Approved, Visible, Used;
    std::string SupportType, Reason;
    FIELDS(kSnakeCase, Id, Approved, Visible, Used, SupportType, Reason)
};

struct SupportUsageRootDto {
    std::optional<int> Count;
    std::string Next, Previous;
    std::vector<SupportUsageResultDto> Results;
    FIELDS(kSnakeCase, Count, Next, Previous, Results)
};

}  // namespace supporter
