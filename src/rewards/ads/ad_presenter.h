#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/keep_current.h"
#include "rewards/ads/ad_manager.h"
#include "ui/popups/dialog_popup.h"

namespace rewards {

/// What the player is told about a video.
ui::DialogDto MessageOf(AdResult result);

enum class AdPlacement { Shop, LuckyWeel };

/// A button that pays for a video. It shows how many videos are left, or the time until the next, as the server has it.
class AdPresenter : public engine::Component {
public:
    static const engine::TypeOf<AdPresenter> type;

    virtual void Setup(AdPlacement adPlacement, int packageId);
    void OnShowAdButtonClicked();
    /// For a page that is left. The next set-up goes on.
    void StopCountdown();
    void OnCreate() override;

    /// They show what this one shows, as all buttons share the day's videos. Unless the template names them, those
    /// beside it.
    std::vector<engine::Ref<AdPresenter>> siblingPresenters;

protected:
    using PackageGetter = const std::optional<AdPackage>& (AdManager::*)() const;
    /// Hidden until there is such a package.
    void SetupWith(AdPlacement adPlacement, PackageGetter package);
    virtual void Count(analytics::AdStatus) {}

private:
    void ShowPackage();
    void FindSiblings();
    engine::Task<bool> Load();
    engine::Task<> ShowAd();
    void ShowOutcome(AdResult result);
    void RestartCountdown();
    engine::Task<> CountDown(std::int64_t seconds);
    void ShowState(bool isAllowed, const std::string& text);

    engine::Ref<engine::Button> showAd;
    engine::Ref<engine::Label> nextAvailableAdText, shopVideoPackageAmount;
    engine::Ref<engine::Node> adImage;  // shown while a video is allowed
    engine::Lifetime countdown_{this};
    foundation::CurrentQuestion question_{{this, &AdPresenter::Load}};
    std::optional<AdPlacement> adPlacement_;
    PackageGetter package_ = nullptr;
    int packageId_ = 0;
    std::optional<engine::Task<>> showing_;
};

/// These two take their package from the AdManager, whatever id they are given. Their templates are named like them.
class CoinAdPresenter final : public AdPresenter {
public:
    static const engine::TypeOf<CoinAdPresenter> type;
    void Setup(AdPlacement adPlacement, int) override;

private:
    void Count(analytics::AdStatus status) override;
};

class GemAdPresenter final : public AdPresenter {
public:
    static const engine::TypeOf<GemAdPresenter> type;
    void Setup(AdPlacement adPlacement, int) override;

private:
    void Count(analytics::AdStatus status) override;
};

}  // namespace rewards
