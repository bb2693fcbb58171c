#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/state_service.h"

namespace matchside {

/// The server's "reduvOd" entry: the switches of the live-match list, and the texts and timings of watching.
/// Each getter returns its fallback for a value that is missing or out of range.
class ReduvOdVipRemoteConfigCache final : public foundation::StateService<ReduvOdVipRemoteConfigCache> {
public:
    static void SetRawJson(const std::string& json);

    /// None for a missing or empty text.
    static std::optional<std::string> GetText(const std::string& key);
    static int GetCtaIntervalSeconds(int fallback) { return PositiveOr(Config().CtaIntervalSeconds, fallback); }
    static int GetCtaDwellSeconds(int fallback) { return PositiveOr(Config().CtaDwellSeconds, fallback); }
    static double GetAnimationSeconds(double fallback) { return PositiveOr(Config().AnimationSeconds, fallback); }
    static bool IsActive(bool fallback) { return Config().IsActive.value_or(fallback); }
    static bool IsGeneralTabEnabled(bool fallback) { return Config().GeneralTabEnabled.value_or(fallback); }
    static bool IsVipTabEnabled(bool fallback) { return Config().VipTabEnabled.value_or(fallback); }
    static int GetListPageSize(int fallback);

private:
    struct Dto {
        std::map<std::string, std::string> Texts;
        int CtaIntervalSeconds = 0, CtaDwellSeconds = 0, ListPageSize = 0;
        double AnimationSeconds = 0;
        std::optional<bool> IsActive, GeneralTabEnabled, VipTabEnabled;
        FIELDS(kSnakeCase, kLenient, Texts, CtaIntervalSeconds, CtaDwellSeconds, AnimationSeconds,
               (IsActive, "isActive"), GeneralTabEnabled, VipTabEnabled, ListPageSize)
    };
    template <class T> static T PositiveOr(T value, T fallback) { return value > 0 ? value : fallback; }
    static const Dto& Config() { return Get().config_; }

    Dto config_;
};

}  // namespace matchside
