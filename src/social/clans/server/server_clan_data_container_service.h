#pragma once
#include "foundation/services/service_locator.h"
#include "social/clans/server/api.h"

namespace social::clans {

/// The server's ids of clan types, tag types and extensions, which requests have to name. A lookup gives none until the
/// base load has stored what it needs.
class ServerClanDataContainerService final : public engine::Object, public foundation::Service {
public:
    void InitializeClanTypes(std::vector<ClanTypeDto> clanTypes) { clanTypes_ = std::move(clanTypes); }
    void InitializeTagTypes(std::vector<SingleTagTypeDto> tagTypes) { tagTypes_ = std::move(tagTypes); }
    void AddClanTagTypeExtensions(int tagCharactersCount, int id) { extensionIds_[tagCharactersCount] = id; }

    std::optional<int> RetrieveClanTypeID(const std::string& clanTypeName) const {
        const auto found = std::ranges::find(clanTypes_, clanTypeName, &ClanTypeDto::Name);
        return found == clanTypes_.end() ? std::nullopt : std::optional(found->Id);
    }
    std::optional<int> RetrieveTagTypeID(int tagLetterCount) const {
        const auto found = std::ranges::find(tagTypes_, tagLetterCount, &SingleTagTypeDto::CharactersCount);
        return found == tagTypes_.end() ? std::nullopt : std::optional(found->Id);
    }
    std::optional<int> RetrieveTagTypeExtensionID(int tagLetterCount) const {
        const auto found = extensionIds_.find(tagLetterCount);
        return found == extensionIds_.end() ? std::nullopt : std::optional(found->second);
    }
    std::optional<int> GetMaxMemberCount() const {
        return clanTypes_.empty() ? std::nullopt : std::optional(clanTypes_.front().MaxMemberCount);
    }

private:
    std::vector<ClanTypeDto> clanTypes_;
    std::vector<SingleTagTypeDto> tagTypes_;
    std::map<int, int> extensionIds_;  // by letter count
};

}  // namespace social::clans
