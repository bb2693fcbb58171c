#pragma once
#include "account/ranking/leaderboard_single_row_controller.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"

namespace supporter {

/// A supporter, or a support package, of the older list.
struct SupporterRowData {
    std::string name, avatarId, profileTheme;
    int userId = 0;
    int packageId = 0;  // -1 in lists
    std::string motto, time, telegramId, instagramId, rubikaId;
    std::string type;  // "purchase", "reward" or "honorary"
    bool isUsed = true;
    std::optional<account::ClanDigstedDTO> ClanDigstedDto;
    FIELDS(kLenient, (name, "player.profile_name"), (avatarId, "player.avatar.current"), (userId, "player.id"),
           (packageId, "id"), (motto, "message"), (time, "approval_date"), (telegramId, "telegram_link"),
           (instagramId, "instagram_link"), (rubikaId, "rubika_link"), (type, "reason"),
           (ClanDigstedDto, "player.clan"))
    void AfterRead(const engine::Json& from);
};

struct SupporterResponse {
    std::vector<SupporterRowData> supporterRowDatas;
    SupporterRowData thisPlayerSupporterSingleRowData;
};

/// The older, simpler service of supporters. It keeps the last response of each kind; a failure gives false.
class SupporterManager final : public engine::Object, public foundation::Service {
public:
    engine::Task<bool> GetSupportersRowDataFromServer();
    engine::Task<bool> GetSpecificSupporterRowDataFromServer(int playerId);
    engine::Task<bool> GetSelfSupporterPackageFromServer();
    /// Publishes the package, or with `visible` false discards it.
    engine::Task<bool> PostSupporterPackageToServer(int packageId, SupporterRowData row, bool visible);

    const SupporterResponse& GetSupportersShownRowData() const { return *supporterShownDataCache_; }
    const SupporterResponse& GetSpecificSupporterShownRowData() const { return *specificSupporterShownDataCache_; }
    const SupporterResponse& GetSelfSupporterShownRowData() const { return *selfSupporterShownDataCache_; }

private:
    foundation::PerAccount<SupporterResponse> supporterShownDataCache_, specificSupporterShownDataCache_,
        selfSupporterShownDataCache_;
};

}  // namespace supporter
