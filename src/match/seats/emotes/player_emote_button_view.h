#pragma once
#include "engine/view/button.h"
#include "match/core/views/vorn_view.h"
#include "match/seats/emotes/emote_asset.h"

namespace match {

/// Beside a seat: it shows the last emote that hit the player, and opens the emote menu. Show and Hide switch its taps
/// on and off. While they are off, only an emote that has hit stays in view.
class PlayerEmoteButtonView : public VornView {
public:
    static const engine::TypeOf<PlayerEmoteButtonView> type;
    static constexpr int layer = 18;

    void SetIconAsset(const EmoteAsset& asset);
    void SetButtonAction(engine::Callback<void()> action);
    /// For who never throws one: nothing shows before the first hit.
    void WaitForHit() { GetNode().SetActive(false); }
    /// It stays off in a restricted build.
    virtual void Show();
    void Hide() { SetInteractable(false); }
    void ResetView() override { Hide(); }

protected:
    virtual double IconScale() const { return 3; }
    void SetInteractable(bool interactable);

private:
    void FadeInOrOut();
    engine::Ref<engine::Button> button;
    engine::Ref<engine::CanvasGroup> visibility;
    engine::Ref<engine::Panel> back;
    engine::Ref<EmoteIcon> icon;
    bool hasHit_ = false;
};

/// The form with a smaller icon, which ignores the restriction.
class PlayerEmoteButtonVornViewNew final : public PlayerEmoteButtonView {
public:
    static const engine::TypeOf<PlayerEmoteButtonVornViewNew> type;
    void Show() override { SetInteractable(true); }

private:
    double IconScale() const override { return 2; }
};

}  // namespace match
