#pragma once
#include "social/clans/model/containers.h"
#include "social/clans/model/records.h"

namespace social::clans {

/// Makes the screens' records from what the containers hold now. A record is none when what it tells of is missing: the
/// clan, its tag, or the price of founding one.
struct ClanDataGenerator {
    static std::optional<ClanMainData> GenerateClanMainData();
    static std::optional<EditClanData> GenerateEditClanData();
    static std::optional<CreateClanData> GenerateCreateClanData();
    static SubmitTagData GenerateClanSubmitTagData();
    static std::optional<ExtendTagData> GenerateClanExtendTagData();
    static std::optional<ReacquireTagData> GenerateClanReacquireTagData();

    static TagState GenerateTagState(const std::optional<ClanTag>& tag, const TagRules& rules);
};

}  // namespace social::clans
